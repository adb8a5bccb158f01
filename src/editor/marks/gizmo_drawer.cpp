/*
 * Collects the engine's shapes and passes them to DebugDrawer once for each Draw(). Lines, circles
 * and cubes wait in lists by priority and are gone after one drawing. Icons and quads pass through
 * two sets: new ones enter m_next, become m_shown at the end of a Draw(), and are drawn by the one
 * after it. In between, the getters show what can be touched.
 */
#include "editor/marks/gizmo_drawer.h"
#include "editor/marks/debug_drawer.h"
#include "stage/core/log.h"
#include "stage/graphics/camera.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"

namespace editor {

using stage::Matrix4;
using stage::Vector3;

void GizmoDrawer::add(auto Shapes::* list, const auto& shape, engine::eGizmoPriority priority) {
    // As an unsigned number a negative priority becomes huge, so this one comparison turns away
    // values at both ends.
    if (const auto number = std::size_t(priority); number < m_shapes.size()) (m_shapes[number].*list).push_back(shape);
}
void GizmoDrawer::drawLines(const gizmoLine& line, engine::eGizmoPriority priority) {
    add(&Shapes::lines, line, priority);
}
void GizmoDrawer::drawWireCircle(const gizmoWireCircle& circle, engine::eGizmoPriority priority) {
    add(&Shapes::circles, circle, priority);
}
void GizmoDrawer::drawWireCube(const gizmoWireCube& cube, engine::eGizmoPriority priority) {
    add(&Shapes::cubes, cube, priority);
}

Vector3 GizmoDrawer::getQuadsScale() {
    const auto camera = stage::Camera::main();
    if (!camera) return {};
    constexpr float side = 6;
    const stage::Rect pixels = camera->pixels();
    // With a width of 1200 pixels, x is 12 / 1200 = 0.01, which is 6 pixels out of half the width.
    // The depth follows the width too.
    return {side * 2 / pixels.width, side * 2 / pixels.height, side * 2 / pixels.width};
}

void GizmoDrawer::Draw() {
    using Drawer = DebugDrawer;
    // The index is the priority, so lower numbers are handed over first.
    for (Shapes& shapes : m_shapes) {
        for (const gizmoLine& line : shapes.lines) Drawer::DrawLine(line.start, line.end, line.color);
        for (const gizmoWireCircle& circle : shapes.circles)
            Drawer::DrawWireCircle(Matrix4::trs(circle.center, circle.rotate, Vector3::one * circle.radius),
                                   circle.color, 0.25f);
        for (const gizmoWireCube& cube : shapes.cubes) Drawer::DrawWireCube(cube.mat, cube.color, 0.1f);
        shapes.lines.clear();
        shapes.circles.clear();
        shapes.cubes.clear();
    }
    for (const gizmoIcon& icon : m_shown.icons) Drawer::DrawIcon(icon.pos, Vector3::one, icon.nameId, 0.25f);
    for (const gizmoQuad& quad : m_shown.quads) Drawer::DrawNode(quad.pos, getQuadsScale(), quad.color, 0.25f);
    m_shown.icons.clear();
    m_shown.quads.clear();
    // Has to come after the clearing: m_shown is empty by now, so m_next starts the next round
    // empty instead of getting back the old icons and quads.
    std::swap(m_shown, m_next);
}

void GizmoDrawer::showOrientationGizmo(const std::string& prefabPath, const Vector3& position,
                                       const stage::Quaternion& rotation) {
    // After a failure the reference is still empty, so a later call tries again.
    if (m_orientationGizmo) return;
    // Nobody would take away something else.
    if (const auto prefab = stage::loadAsset<stage::Template>(prefabPath);
        prefab && prefab->root->component<OrientationGizmo>())
        m_orientationGizmo = stage::copy(prefab->root.get(), position, rotation)->component<OrientationGizmo>();
    else
        stage::logError("Failed to find prefab at <{0}>", prefabPath);
}

} // namespace editor
