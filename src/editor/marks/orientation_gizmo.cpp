/*
 * Keeps a small picture of the world's axes in step with the main camera and turns clicks on it
 * into new camera rotations. onUpdate shows or hides the gizmo and turns the axes; onLateUpdate
 * then notes whether the pointer is inside and which view the camera has, and sets buttons and
 * cube to match. Button clicks and onMouseButtonUp rely on what was noted there. Both end in
 * RequestNewOrientation, which only asks the host for the turn.
 */
#include "editor/marks/orientation_gizmo.h"
#include "host/sandbox_manager.h"
#include "settings/runtime_value.h"
#include "stage/device/platform.h"
#include "stage/graphics/renderer.h"
#include "stage/physics/ray_cast.h"
#include "stage/ui/text.h"

namespace editor {

using stage::Quaternion;
using stage::Vector3;

namespace {

// Indexed by View, so the order must be that of the enum.
constexpr const char* captions[] = {"", "Top", "Bottom", "Left", "Right", "Front", "Back"};

// What the buttons say, for each view.
using enum OrientationGizmo::View;
constexpr OrientationGizmo::View buttonCaptions[][4] = {
    {},                         // Other
    {Front, Right, Back, Left}, // Top
    {Back, Right, Front, Left}, // Bottom
    {Top, Back, Bottom, Front}, // Left
    {Top, Front, Bottom, Back}, // Right
    {Top, Left, Bottom, Right}, // Front
    {Top, Right, Bottom, Left}, // Back
};

// A turn and its negation are the same.
bool almostEqual(const Quaternion& a, const Quaternion& b) {
    // Compares with b for a sign of 1 and with its negation for -1: (0, 0, 0, 1) and (0, 0, 0, -1)
    // count as equal.
    const auto within = [&](float sign) {
        constexpr float tolerance = 0.1f;
        return std::abs(a.x - sign * b.x) < tolerance && std::abs(a.y - sign * b.y) < tolerance &&
               std::abs(a.z - sign * b.z) < tolerance && std::abs(a.w - sign * b.w) < tolerance;
    };
    return within(1) || within(-1);
}

} // namespace

const Quaternion& OrientationGizmo::orientationOf(View view) {
    // Indexed by View, with the first entry only filling the place of Other. Being static, the
    // entries outlive the call, so returning a reference is fine.
    static const Quaternion all[] = {
        {},
        Quaternion::euler(-90, -180, 0),
        Quaternion::euler(90, -180, 0),
        Quaternion::look(Vector3::right),
        Quaternion::look(-Vector3::right),
        Quaternion::look(Vector3::forward),
        Quaternion::look(-Vector3::forward),
    };
    return all[view];
}

OrientationGizmo::View OrientationGizmo::viewOf(const Quaternion& rotation) {
    // The six look along different axis directions, at least 90 degrees apart, so no rotation can
    // be within the tolerance of two.
    for (const View view : {Top, Bottom, Left, Right, Front, Back})
        if (almostEqual(orientationOf(view), rotation)) return view;
    return Other;
}

void OrientationGizmo::onWake() {
    for (std::size_t i = 0; i < buttons.size(); ++i)
        buttons[i]->clicked.add([this, i] {
            if (currentOrientation != Other)
                RequestNewOrientation(orientationOf(opposite(buttonCaptions[currentOrientation][i])));
        });
    setActive(false);
}

bool OrientationGizmo::shouldActive() {
    const auto& values = settings::runtimeValue();
    // Shown while nothing runs, or while running with isSeparating set, but never in the UI
    // editor's mode.
    return (!values.isRunning() || values.isSeparating) && !values.isUiEditorMode;
}

// Leaves the object with this script active; otherwise onUpdate would stop and could not show the
// gizmo again.
void OrientationGizmo::setActive(bool active) const {
    gizmoRootTransform->setActive(active);
    buttonCanvas->object()->setActive(active);
    axisCamera->setEnabled(active);
}

void OrientationGizmo::onUpdate() {
    const auto camera = stage::Camera::main();
    if (!camera) return;
    if (gizmoRootTransform->activeSelf() != shouldActive()) setActive(shouldActive());
    // axisCamera stands still, so the axes take the inverse turn to look as they do from the main
    // camera: a camera turned 90 degrees round y turns them by -90.
    gizmoRootTransform->setLocalRotation(camera->object()->rotation().inverse());
}

void OrientationGizmo::onLateUpdate() {
    const auto camera = stage::Camera::main();
    // Leaves m_mouseInsideViewport as it was while hidden, which is why onMouseButtonUp tests for
    // an active gizmo first.
    if (!camera || !gizmoRootTransform->active()) return;
    m_mouseInsideViewport = containsScreenPoint(*buttonCanvas, stage::platform().input.pointer());
    currentOrientation = m_mouseInsideViewport ? viewOf(camera->object()->rotation()) : Other;
    for (std::size_t i = 0; i < buttons.size(); ++i) {
        buttons[i]->object()->setActive(currentOrientation != Other);
        if (currentOrientation != Other)
            buttons[i]->object()->componentBelow<stage::Text>()->setText(
                captions[buttonCaptions[currentOrientation][i]]);
    }
    cube->setActive(m_mouseInsideViewport);
    if (!m_mouseInsideViewport) return;
    const auto side = sideBelowPointer();
    // The renderer's own material, so that hovering doesn't change one shared with others.
    const auto material = cube->component<stage::Renderer>()->ownMaterial();
    material->set("_Hovered", int(side.has_value()));
    if (side) material->set("_HoverNormal", stage::Vector4{side->x, side->y, side->z, 0});
}

std::optional<Vector3> OrientationGizmo::sideBelowPointer() const {
    const auto pixel = screenToLocal(*renderTextureRectTransform, stage::platform().input.pointer());
    if (!pixel) return {};
    // The pixel fits the camera because rectangle and render target have the same size and the
    // pivot is the lower left corner.
    const auto hit = cube->component<stage::Collider>()->cast(axisCamera->screenRay(*pixel));
    if (!hit) return {};
    return cube->rotation().inverse() * hit->normal;
}

bool OrientationGizmo::onMouseButtonUp() const {
    if (!gizmoRootTransform->active() || !m_mouseInsideViewport) return false;
    const auto side = sideBelowPointer();
    if (!side) return false;
    // Looks for the view that faces the clicked side, with its forward opposite to the normal. For
    // the side (0, 1, 0) that is Bottom, which looks along (0, -1, 0). The small distance allows
    // for rounding.
    for (const View view : {Top, Bottom, Left, Right, Front, Back})
        if (stage::distance(orientationOf(view) * Vector3::forward, -*side) < 0.01f) {
            RequestNewOrientation(orientationOf(view));
            return true;
        }
    return false;
}

void OrientationGizmo::RequestNewOrientation(const Quaternion& rotation) {
    // Without a host the request is dropped.
    if (const auto host = host::SandboxManager::instance()) host->SetTargetCameraRotation(rotation);
}

} // namespace editor
