// What graphics are drawn on: the screen, a plane before a camera, or a plane in the world.
#pragma once
#include "stage/ui/ui_component.h"
#include <memory>

namespace stage {

class CanvasPicture;

enum class CanvasMode : std::int32_t { overlay, camera, world };

// The topmost one that is on is the root, and lays down how and where all below it is drawn. An overlay covers the
// screen, whatever is written into its transform; before a camera it fills the view. In the world it stays as it is.
class Canvas final : public UiComponent {
public:
    Canvas();
    ~Canvas() override;
    // Those that are on, in the order in which they were enabled.
    static const std::vector<Canvas*>& all();

    // The nearest and the topmost that are on, at or above an object; null when there is none.
    static Canvas* nearest(const SceneObject& object);
    static Canvas* rootOf(const SceneObject& object);
    Ref<Canvas> root() const;
    bool isRoot() const { return root().get() == this; }
    // Without a camera, one that wants to stand before it is an overlay too.
    bool isOverlay() const;

    // Nested ones answer with the root's values, and keep their own for the time when they are roots.
    CanvasMode mode() const { return root()->m_mode; }
    void setMode(CanvasMode mode);
    Ref<Camera> worldCamera() const { return root()->m_worldCamera; }
    void setWorldCamera(const Ref<Camera>& camera);
    float scaleFactor() const { return root()->m_scaleFactor; } // pixels for each unit, see canvas_scaler.h

    // The lower is drawn first. A nested canvas is sorted among all others only while it overrides, else it is drawn in
    // its place; for a root that flag reads as false.
    int sortingOrder() const { return m_sortingOrder; }
    void setSortingOrder(int order);
    bool overrideSorting() const { return m_overrideSorting && !isRoot(); }
    void setOverrideSorting(bool override);
    // Whose sorting order counts for it: its own, or that of a canvas above.
    Ref<Canvas> sortedWith() const;

    float planeDistance() const { return m_planeDistance; } // from the camera
    void setPlaneDistance(float distance);
    bool pixelPerfect() const { return m_pixelPerfect; } // all graphics keep to the pixels of the screen
    void setPixelPerfect(bool perfect);

    // Through which pointers see it: none for an overlay; in the world the main camera when it has none of its own.
    Ref<Camera> pointerCamera() const;
    // Of sprites and text that is made of pixels: how many make a unit here.
    float referencePixelsPerUnit() const { return root()->m_referencePixelsPerUnit; }
    float textPixelsPerUnit() const;

    // Takes the place that screen, camera and scaler give a root. Costs nothing while they stay as they are.
    void fit();
    // All that it draws, as a root; see canvas_picture.h.
    CanvasPicture& picture();

    void enterObject(CanvasState& state) override;
    void onPlaced() override { fit(); }
    void onRectChanged() override { fit(); }

protected:
    void turnedOn() override;
    void turnedOff() override;

private:
    void cover(Vector2 pixels, const Vector3& lowerLeft, const Quaternion& rotation, float unitsPerPixel);
    void change(auto& value, const auto& to);

    CanvasMode m_mode = CanvasMode::overlay;
    Ref<Camera> m_worldCamera;
    std::int32_t m_sortingOrder = 0;
    bool m_overrideSorting = false, m_pixelPerfect = false;
    float m_planeDistance = 100;

    float m_scaleFactor = 1, m_referencePixelsPerUnit = 100, m_dynamicPixelsPerUnit = 1;
    bool m_fitting = false;
    std::unique_ptr<CanvasPicture> m_picture;

    DESCRIBE(Canvas, m_mode, m_worldCamera, m_sortingOrder, m_overrideSorting, m_planeDistance, m_pixelPerfect)
};

} // namespace stage
