// The rectangle of a UI object: anchored to that of its parent, it decides x and y of the object's local position.
#pragma once
#include "stage/core/describe.h"
#include "stage/core/maths.h"
#include "stage/scene/component.h"
#include <array>
#include <optional>
#include <vector>

namespace stage {

class Camera;
class Canvas;
class UiComponent;

enum class Axis { horizontal, vertical };
constexpr float along(const Vector2& vector, Axis axis) { return axis == Axis::horizontal ? vector.x : vector.y; }
constexpr float& along(Vector2& vector, Axis axis) { return axis == Axis::horizontal ? vector.x : vector.y; }

class RectTransform final : public Component {
public:
    // Stored values. Writing anchors or pivot leaves the others as they are.
    Vector2 anchorMin() const { return m_anchorMin; }
    Vector2 anchorMax() const { return m_anchorMax; }
    Vector2 pivot() const { return m_pivot; }
    Vector2 anchoredPosition() const { return m_anchoredPosition; }
    Vector2 sizeDelta() const { return m_sizeDelta; }
    void setAnchorMin(Vector2 anchor) { set(m_anchorMin, anchor); }
    void setAnchorMax(Vector2 anchor) { set(m_anchorMax, anchor); }
    // Both at one point of the parent.
    void setAnchor(Vector2 point) { setAnchorMin(point), setAnchorMax(point); }
    void setPivot(Vector2 pivot) { set(m_pivot, pivot); }
    void setAnchoredPosition(Vector2 position) { set(m_anchoredPosition, position); }
    void setSizeDelta(Vector2 size) { set(m_sizeDelta, size); }

    // With the local z.
    Vector3 anchoredPosition3D() const;
    void setAnchoredPosition3D(const Vector3& position);
    // From the anchors to the corners. Writing one keeps the other.
    Vector2 offsetMin() const { return m_anchoredPosition - m_pivot * m_sizeDelta; }
    Vector2 offsetMax() const { return m_anchoredPosition + (Vector2{1, 1} - m_pivot) * m_sizeDelta; }
    void setOffsetMin(Vector2 offset) { setOffsets(offset, offsetMax()); }
    void setOffsetMax(Vector2 offset) { setOffsets(offsetMin(), offset); }
    // Keeps the anchors.
    void setSize(Axis axis, float size);
    // Anchors it to the left or the upper edge of its parent, at a distance from there. Its own scale does not count,
    // and goes on both sides of its pivot, unless that is given.
    void setFromEdge(Axis axis, float distance, float size, float scale = 1);
    // Fills the parent's rectangle.
    void stretch();

    // In the object's own space, whose origin is the pivot.
    Vector2 size() const { return m_size; }
    Rect rect() const { return {-m_pivot.x * m_size.x, -m_pivot.y * m_size.y, m_size.x, m_size.y}; }
    // Lower left, upper left, upper right, lower right.
    std::array<Vector3, 4> localCorners() const;
    std::array<Vector3, 4> worldCorners() const;

    void onAdded() override;
    void onParentChanged() override;
    void onChildrenChanged() override;
    void onPlaced() override;

    // The object's, in order of adding.
    const std::vector<UiComponent*>& users() const { return m_users; }
    // The root canvas looks at everything below it again before the next picture.
    void markCanvas(bool anotherRoot = false);

protected:
    void turnedOn() override;
    void turnedOff() override;

private:
    friend class UiComponent;
    friend class CanvasPicture;

    void set(Vector2& value, Vector2 to);
    void setOffsets(Vector2 min, Vector2 max);
    const RectTransform* above() const;
    Vector2 anchorPoint() const; // where the anchored position starts, in the parent's space
    // After any change of stored values, or of the parent's rectangle.
    void place(bool reshaped);

    Vector2 m_anchorMin{0.5f, 0.5f}, m_anchorMax{0.5f, 0.5f}, m_pivot{0.5f, 0.5f};
    Vector2 m_anchoredPosition, m_sizeDelta;
    bool m_known = false; // the anchored position; before that, the object's own place counts

    Vector2 m_size, m_scale{1, 1};
    bool m_placing = false;
    std::vector<UiComponent*> m_users;
    Ref<Canvas> m_root; // that found it last

    DESCRIBE(RectTransform, m_anchorMin, m_anchorMax, m_pivot, m_anchoredPosition, m_sizeDelta, m_known)
};

// Screen points are pixels from the lower left corner. Without a camera, units of the world are pixels.
Ray screenRay(const Camera* camera, Vector2 screenPoint);
Vector2 worldToScreen(const Camera* camera, const Vector3& point);
// On the rectangle's plane; none when the plane is missed.
std::optional<Vector3> screenToWorld(const RectTransform& rect, Vector2 screenPoint, const Camera* camera = nullptr);
std::optional<Vector2> screenToLocal(const RectTransform& rect, Vector2 screenPoint, const Camera* camera = nullptr);
bool containsScreenPoint(const RectTransform& rect, Vector2 screenPoint, const Camera* camera = nullptr);

} // namespace stage
