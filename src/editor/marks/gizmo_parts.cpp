/*
 * Behaviours that sit on gizmo objects and build or report what a template cannot hold by itself.
 * A click on an icon is sent to the engine with the guid of its object; the mirror makes its plane
 * when it wakes and takes its material later from GizmoManager; the cone sets up its five lines
 * when it starts.
 */
#include "editor/marks/gizmo_parts.h"
#include "bindings/host_api/classes.h"
#include "render_host/objects/sandbox_object_manager.h"
#include "stage/core/log.h"
#include "stage/graphics/mesh_tools.h"

namespace editor {

using stage::Vector3;

void GizmoClick::onPointerClick(stage::PointerData&) {
    stage::log("gizmoIconClicked");
    if (const auto entity = object()->component<render_host::SandboxObjectManager>())
        engine::ssMirelApi::_instance().sendGizmoIconClicked(entity->objectGuid);
}

void GizmoMirror::onWake() {
    constexpr float half = 0.1f;
    const auto mesh = stage::makeAsset<stage::Mesh>();
    mesh->name = "Scripted_Plane_New_Mesh";
    mesh->setPositions(std::vector<Vector3>{{-half, -half, 0}, {half, -half, 0}, {half, half, 0}, {-half, half, 0}});
    mesh->setUv(0, std::vector<stage::Vector2>{{0, 0}, {0, 1}, {1, 1}, {1, 0}});
    // The same two triangles twice, the second time wound the other way, so the plane has a front
    // on both sides.
    mesh->setTriangles(std::vector<std::uint32_t>{0, 1, 2, 0, 2, 3, 0, 2, 1, 0, 3, 2});
    if (mirrorPlane) mirrorPlane->object()->component<stage::MeshHolder>()->setSharedMesh(mesh);
}

void GizmoMirror::UpdateMaterial(const stage::Asset<stage::Material>& material) {
    if (mirrorPlane) mirrorPlane->setSharedMaterial(material);
    // Set even without a plane, so GizmoManager will not offer a material again.
    hasMaterial = true;
}

void WireConeGenerator::onStart() {
    const stage::Ref<stage::LineRenderer> lines[] = {m_lineLeft, m_lineRight, m_lineUp, m_lineDown, m_lineRing};
    // All five lines are needed; if one is missing, none is touched.
    if (!std::ranges::all_of(lines, [](const auto& line) { return bool(line); })) return;
    m_lineRing->points.clear();
    constexpr int RingPointCount = 40;
    for (int i = 0; i <= RingPointCount; ++i) { // the last closes the ring
        // Steps of 9 degrees, 41 points in all, on a circle of radius 1 at z = 1.
        const float angle = float(i) * 2 * stage::pi / float(RingPointCount);
        m_lineRing->points.push_back({std::cos(angle), std::sin(angle), 1});
    }
    // The four sides run from the origin to points on that ring, such as (-1, 0, 1).
    m_lineLeft->points = {{}, {-1, 0, 1}};
    m_lineRight->points = {{}, {1, 0, 1}};
    m_lineUp->points = {{}, {0, 1, 1}};
    m_lineDown->points = {{}, {0, -1, 1}};
    // One copy serves all five lines, so m_color does not reach the material it was copied from.
    const auto material = m_Material->copy();
    material->set("_Color", m_color);
    for (const auto& line : lines) {
        line->setSharedMaterial(material);
        line->widthMultiplier = 0.01f;
        // The points are relative to the object, so its placement and scale shape the cone.
        line->useWorldSpace = false;
    }
}

} // namespace editor
