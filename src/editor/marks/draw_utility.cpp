/*
 * Collects meshes, lines and frames to be shown over the scene and submits them when Draw is
 * called. Some shapes are kept with an owner until that owner clears them, and others are gathered
 * for the next Draw only. Lines are copies of one thin box mesh, stretched from start to end, so
 * that many of them fit into one instanced call. What goes to DebugDrawer is dropped there; the
 * other shapes go through stage::drawOnce.
 */
#include "editor/marks/draw_utility.h"
#include "editor/marks/debug_drawer.h"
#include "editor/marks/gizmo_drawer.h"
#include "graphics/instancing/avatar_instance_manager.h"
#include "settings/runtime_value.h"
#include "stage/graphics/frame_draws.h"
#include "stage/graphics/mesh_tools.h"
#include "stage/scene/resources.h"
#include <optional>

namespace editor {

using stage::Color;
using stage::Matrix4;
using stage::Quaternion;
using stage::Vector3;

namespace {

constexpr float MeshLineScale = 0.01f;

stage::Asset<stage::Mesh> makeLine() {
    const auto box = stage::loadAsset<stage::Mesh>("Models/Primitive_Box");
    // Moved by half its length, a unit box round its origin reaches from z = 0 to z = 1. A
    // placement can then put the origin at the start of a line and use its length as the z scale.
    const stage::MeshPart part{box, 0, Matrix4::trs({0, 0, 0.5f}, {}, {MeshLineScale, MeshLineScale, 1})};
    const auto line = stage::makeAsset<stage::Mesh>();
    stage::combineMeshes(*line, std::span(&part, 1), stage::Combine::merged);
    return line;
}

// None for a line that is too short to be seen.
std::optional<Matrix4> placeLine(const Vector3& start, const Vector3& end, const Vector3& up, float thickness) {
    const Vector3 way = end - start;
    const float length = stage::length(way);
    // Written as a negation so that a length that is not a number is refused too. It also keeps
    // the division below away from 0.
    if (!(length >= 0.0001f)) return {};
    return Matrix4::trs(start, Quaternion::look(way / length, up), {thickness, thickness, length});
}

// Of a box: where each begins and ends, and which way is up for it.
void eachEdge(const Vector3& position, const Quaternion& rotation, const Vector3& size, auto draw) {
    constexpr float strokeWidth = MeshLineScale / 2; // so that corners are closed
    const Vector3 half = size / 2;
    const Vector3 along[] = {{half.x, 0, 0}, {0, half.y, 0}, {0, 0, half.z}};
    const Vector3 axes[] = {Vector3::right, Vector3::up, Vector3::forward};
    for (int axis = 0; axis < 3; ++axis)
        for (const float a : {-1.f, 1.f})
            for (const float b : {-1.f, 1.f}) {
                // For each axis the four sign pairs give the four edges that run along it, 12 in
                // all. A box of size {2, 4, 6} has its first x edge round {0, -2, -3}, reaching
                // 1.005 to either side: half its length and half a line's width.
                const Vector3 middle = along[(axis + 1) % 3] * a + along[(axis + 2) % 3] * b;
                const Vector3 reach = along[axis] + axes[axis] * strokeWidth;
                draw(position + rotation * (middle - reach), position + rotation * (middle + reach),
                     rotation * (axis == 1 ? Vector3::right : Vector3::up));
            }
}

} // namespace

DrawUtility::DrawUtility()
    : m_lineMesh(makeLine())
    , m_cube(stage::loadAsset<stage::Mesh>("Models/Primitive_Box"))
    , boundMat(stage::loadAsset<stage::Material>("Materials/Boundmat"))
    , semiTransMat(stage::loadAsset<stage::Material>("Materials/Semitransmat"))
    , semiTransMatGreen(stage::loadAsset<stage::Material>("Materials/GreenTransmat")) {}

// Meant to run once a frame: it empties the gathered lines and drops the frames without an owner,
// so a second run would not show them again.
void DrawUtility::Draw() {
    DebugDrawer::FrameCleanup();
    // While the game runs and is not separating, the frames go before they can be drawn.
    if (settings::runtimeValue().isRunning() && !settings::runtimeValue().isSeparating) m_frameDic.clear();
    if (m_boundEnabled)
        for (const Frame& frame : m_frameDic) DebugDrawer::DrawWireCube(frame.placement, Color{0, 1, 0}, 0.1f);
    // Comes after the loop above, so that a frame given with an empty owner is passed on once
    // before it goes.
    ClearFrameBound({}); // nobody's last for a frame

    // These placements are copied and not moved, because they must still be there at the next
    // Draw. Groups whose owners have all been cleared stay in the list and are skipped.
    for (const InstanceStruct& kept : m_drawDic)
        if (kept.mesh && !kept.placements.empty())
            stage::drawOnce({.mesh = kept.mesh,
                             .material = kept.material,
                             .placements = kept.placements,
                             .layer = kept.layer,
                             .receivesShadows = false});
    // Must come before the loop over the free lines, which draws and empties what is added here.
    // Extents are half sizes, hence the doubling.
    for (const stage::Bounds& box : graphics::AvatarInstanceManager::Instance().displayedClusters())
        eachEdge(box.center, {}, box.extents * 2, [&](const Vector3& start, const Vector3& end, const Vector3& up) {
            DrawFreeLine(start, end, up, {1, 0, 0, 0.5f});
        });
    for (InstanceFreeLineArray& lines : m_instanceFreeLineDic) {
        stage::PropertyBlock values;
        // The colour goes into a block for this call, as boundMat is shared by all the groups and
        // by the kept lines.
        values.set("_Color", lines.color);
        stage::drawOnce({.mesh = m_lineMesh,
                         .material = boundMat,
                         .placements = std::move(lines.placements),
                         .block = std::move(values),
                         .receivesShadows = false});
    }
    m_instanceFreeLineDic.clear();

    GizmoDrawer::Instance().Draw();
    // Two points make a line, and a line needs a colour: 5 points with 3 colours give 2 lines. The
    // rest is ignored.
    for (std::size_t i = 0; i < std::min(m_vertices.size() / 2, m_colors.size()); ++i) {
        const Vector3& color = m_colors[i];
        DebugDrawer::DrawLine(m_vertices[2 * i], m_vertices[2 * i + 1], Color{color.x, color.y, color.z});
    }
}

// For one frame

void DrawUtility::DrawFreeLine(const Vector3& start, const Vector3& end, const Vector3& up, const Color& color) {
    const auto placement = placeLine(start, end, up, 1);
    if (!placement) return;
    // Lines of exactly the same colour share a group and thus one draw call; a slightly different
    // colour opens a new one.
    auto lines = std::ranges::find(m_instanceFreeLineDic, color, &InstanceFreeLineArray::color);
    if (lines == m_instanceFreeLineDic.end()) lines = m_instanceFreeLineDic.insert(lines, {color, {}});
    lines->placements.push_back(*placement);
}

// Submitted at once and not stored, so it has to be called again for each frame in which the mesh
// should be seen.
void DrawUtility::drawPhantomMesh(const stage::Asset<stage::Mesh>& mesh, const Matrix4& placement, int layer) const {
    if (!mesh) return;
    stage::PropertyBlock values;
    values.set("_Ghost", 1);
    stage::drawOnce({.mesh = mesh,
                     .material = semiTransMat,
                     .placements = {placement},
                     .block = std::move(values),
                     .layer = layer});
}

void DrawUtility::DrawSemiTransCube(const Vector3& position, const Quaternion& rotation, const Vector3& scale,
                                    const Color& color) const {
    DebugDrawer::DrawCube(Matrix4::trs(position, rotation, scale), color, 1);
}

// Replaces both lists whole. Draw reads them without emptying them, so they stay until the next
// call.
void DrawUtility::NewDrawFreeLine(std::vector<Vector3> points, std::vector<Vector3> colors) {
    m_vertices = std::move(points);
    m_colors = std::move(colors);
}

// Until they are cleared

void DrawUtility::keep(const stage::Asset<stage::Mesh>& mesh, const stage::Asset<stage::Material>& material, int layer,
                       const engine::sGuid& owner, const Matrix4& placement) {
    // A group is found by mesh and material alone and holds the layer it was made with. Owners and
    // placements run in parallel: the same index means the same shape, so both must change
    // together.
    auto kept = std::ranges::find_if(m_drawDic,
                                     [&](const InstanceStruct& k) { return k.mesh == mesh && k.material == material; });
    if (kept == m_drawDic.end()) kept = m_drawDic.insert(kept, {mesh, material, layer, {}, {}});
    kept->owners.push_back(owner);
    kept->placements.push_back(placement);
}

void DrawUtility::ClearMeshInstance(const stage::Asset<stage::Mesh>& mesh,
                                    const stage::Asset<stage::Material>& material, const engine::sGuid& owner) {
    for (InstanceStruct& kept : m_drawDic) {
        if (kept.mesh != mesh || kept.material != material) continue;
        // Moves the shapes that stay to the front, in their order, and cuts off the rest. With
        // owners A, B, A, C, clearing A leaves B and C and a length of 2. An owner with several
        // shapes in the group loses them all.
        std::size_t left = 0;
        for (std::size_t i = 0; i < kept.owners.size(); ++i) {
            if (kept.owners[i] == owner) continue;
            kept.owners[left] = kept.owners[i];
            kept.placements[left++] = kept.placements[i];
        }
        kept.owners.resize(left);
        kept.placements.resize(left);
    }
}

void DrawUtility::DrawLine(const Vector3& start, const Vector3& end, const Vector3& up, const Color& color,
                           const engine::sGuid& owner, const stage::Asset<stage::Material>& material, int layer,
                           float thickness) {
    const auto placement = placeLine(start, end, up, thickness);
    if (!placement || !material) return;
    // The colour is set on the material itself, so all lines kept with that material show the one
    // given last.
    material->set("_Color", color);
    keep(m_lineMesh, material, layer, owner, *placement);
}

void DrawUtility::DrawFrameBound(const stage::SceneObject& object, const engine::sGuid& owner, int layer) {
    // Adds 12 lines to what the owner already has and replaces nothing. To move the box, its lines
    // must first be cleared with ClearMeshInstance, for m_lineMesh and boundMat.
    eachEdge(object.position(), object.rotation(), object.localScale(),
             [&](const Vector3& start, const Vector3& end, const Vector3& up) {
                 DrawLine(start, end, up, {0, 1, 0.59f}, owner, boundMat, layer, 1);
             });
}

void DrawUtility::DrawCubeBound(const stage::SceneObject& object, const engine::sGuid& owner, int layer) {
    // A little larger than what it is round.
    DrawSemiTransCube(object.position(), object.rotation(), object.localScale() + Vector3::one * 0.005f, owner, layer);
}

// Unlike the overload with a colour, this one is kept for its owner and drawn by each Draw until
// it is cleared.
void DrawUtility::DrawSemiTransCube(const Vector3& position, const Quaternion& rotation, const Vector3& scale,
                                    const engine::sGuid& owner, int layer) {
    keep(m_cube, semiTransMatGreen, layer, owner, Matrix4::trs(position, rotation, scale));
}

void DrawUtility::DrawFrame(const stage::SceneObject& object, const engine::sGuid& owner, int layer) {
    // An owner has at most one frame on a layer, so calling this again moves the frame instead of
    // adding another.
    std::erase_if(m_frameDic, [&](const Frame& frame) { return frame.owner == owner && frame.layer == layer; });
    m_frameDic.push_back({owner, layer, Matrix4::trs(object.position(), object.rotation(), object.localScale())});
}

// Takes the owner's frames from all layers. Lines kept by DrawFrameBound are stored elsewhere and
// stay.
void DrawUtility::ClearFrameBound(const engine::sGuid& owner) {
    std::erase_if(m_frameDic, [&](const Frame& frame) { return frame.owner == owner; });
}

} // namespace editor
