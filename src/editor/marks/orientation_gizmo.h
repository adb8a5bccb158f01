// The axes of the world, in a corner of the screen while somebody edits. Below a pointer they become a cube: a click on
// one of its sides, or on a button beside it, turns the editor's camera to look at the world from there.
#pragma once
#include "stage/core/describe.h"
#include "stage/graphics/camera.h"
#include "stage/scene/script.h"
#include "stage/ui/button.h"

namespace editor {

class OrientationGizmo : public stage::Script {
public:
    // The sides of the world from which a camera looks. Those on one axis stand beside each other.
    enum View { Other, Top, Bottom, Left, Right, Front, Back };
    static const stage::Quaternion& orientationOf(View view);
    static View opposite(View view) { return View(((view - 1) ^ 1) + 1); }
    // Within a tenth of each number; Other from anywhere else.
    static View viewOf(const stage::Quaternion& rotation);

    static constexpr int ViewportWidth = 190, ViewportHeight = 145; // of the picture

    // Of the template.
    stage::Ref<stage::Camera> axisCamera;
    stage::Ref<stage::SceneObject> gizmoRootTransform; // turns with the world
    stage::Ref<stage::SceneObject> cube;               // of side 1, with a collider
    stage::Ref<stage::RectTransform> buttonCanvas;
    stage::Ref<stage::RectTransform> renderTextureRectTransform; // its units are the picture's pixels
    std::vector<stage::Ref<stage::Button>> buttons;              // above, right, below, left

    void onWake() override;
    void onUpdate() override;
    void onLateUpdate() override;
    // A finger or mouse button was lifted. Whether that asked for a turn of the camera.
    bool onMouseButtonUp() const;

private:
    static bool shouldActive();
    void setActive(bool active) const;
    std::optional<stage::Vector3> sideBelowPointer() const; // the normal, in the cube's own space
    static void RequestNewOrientation(const stage::Quaternion& rotation);

    bool m_mouseInsideViewport = false;
    View currentOrientation = Other;

    DESCRIBE(OrientationGizmo, axisCamera, gizmoRootTransform, cube, buttonCanvas, renderTextureRectTransform, buttons)
};

} // namespace editor
