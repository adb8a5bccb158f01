/*
 * Turns stored records of lines, mesh copies and icons into draw calls, and builds the line meshes
 * of a circle and a cube. Each store gathers records on the processor, and its Draw uploads them
 * through UpdateBuffer and issues a single call for all of them, or none when it is empty. The
 * three use passes 0, 1 and 2 of the material they are given, so that material must have them in
 * this order. The render pass hands its command list to DebugDrawer inside a named scope.
 */
#include "editor/marks/debug_drawer.h"
#include "stage/scene/resources.h"

namespace editor {

using stage::CommandList;
using stage::Vector3;

namespace {

struct GizmosPass : stage::RenderPass {
    GizmosPass() { event = stage::afterOpaque; }
    void execute(CommandList& list, const stage::CameraTurn& turn) override {
        list.beginScope("GizmosPass");
        DebugDrawer::RenderGizmos(list, turn);
        list.endScope();
    }
};

stage::Asset<stage::Mesh> lineMesh(const std::vector<Vector3>& positions, const std::vector<std::uint32_t>& pairs) {
    const auto mesh = stage::makeAsset<stage::Mesh>();
    mesh->setPositions(positions);
    mesh->setIndices(pairs, stage::Topology::lines);
    mesh->dropCopy();
    return mesh;
}

} // namespace

void DebugDrawRendererFeature::addPasses(stage::CameraTurn& turn) { turn.add(std::make_shared<GizmosPass>()); }

void LineData::Draw(CommandList& list, const stage::Asset<stage::Material>& material) {
    // There is no vertex mesh: the shader gets two vertex numbers for each record and finds the
    // ends in the buffer. Three lines make 6 vertices.
    if (count())
        list.drawVertices({}, material, 0, stage::Topology::lines, 2 * count(), 1, UpdateBuffer("_perLineBuffer"));
}
void PrimitiveData::Draw(CommandList& list, const stage::Asset<stage::Material>& material) {
    if (count()) list.drawMany(m_mesh, 0, material, 1, count(), UpdateBuffer("_InstanceBuffer"));
}

BillBordData::BillBordData(stage::Asset<stage::Mesh> mesh) : m_mesh(std::move(mesh)) {
    constexpr const char* names[] = {"spotlight", "pointlight", "camera",  "startportal",
                                     "audio",     "particle",   "surface", "decal"};
    // Each name takes two neighbouring slices, so the order of the names decides the slice
    // numbers. Slice 5 is names[2] with the ending 02, that is "Textures/icon/camera02". An icon
    // that fails to load is skipped, and the others keep their places.
    constexpr int side = 256, slices = 2 * int(std::size(names)); // unselected and selected ones
    const auto icons = stage::makeAsset<stage::Texture>(stage::TextureDescription{
        .width = side, .height = side, .levels = 1, .kind = stage::TextureKind::array, .slices = slices});
    icons->name = stage::format("DebugDrawer_{0}x{0}x{1}", side, slices);
    CommandList list;
    for (int i = 0; i < slices; ++i)
        if (const auto icon =
                stage::loadAsset<stage::Texture>(stage::format("Textures/icon/{0}0{1}", names[i / 2], i % 2 + 1)))
            list.copy(icon, {}, icons, {.slice = i});
    list.execute();
    m_values.set("_MainTex", icons);
}
void BillBordData::Draw(CommandList& list, const stage::Asset<stage::Material>& material) {
    if (count()) list.drawMany(m_mesh, 0, material, 2, count(), UpdateBuffer("_InstanceBuffer"));
}

stage::Asset<stage::Mesh> GenerateCircle(int res) {
    // A res of 0 gives a hexagon, and each further step adds 6 points: 1 gives 12, which are 30
    // degrees apart. The remainder in the loop joins the last point to the first.
    const int points = res * 6 + 6;
    std::vector<Vector3> positions;
    std::vector<std::uint32_t> pairs;
    for (int i = 0; i < points; ++i) {
        const float angle = 2 * stage::pi * float(i) / float(points);
        positions.push_back({std::cos(angle), 0, std::sin(angle)});
        pairs.insert(pairs.end(), {std::uint32_t(i), std::uint32_t((i + 1) % points)});
    }
    return lineMesh(positions, pairs);
}

stage::Asset<stage::Mesh> GenerateCube() {
    std::vector<Vector3> positions;
    // Corners 0 to 3 go round the side at z = 0.5, and 4 to 7 lie opposite them in the same order.
    // The pairs below are the first ring, the four edges between the sides, then the second ring.
    for (const float z : {0.5f, -0.5f})
        positions.insert(positions.end(), {{-0.5f, -0.5f, z}, {-0.5f, 0.5f, z}, {0.5f, 0.5f, z}, {0.5f, -0.5f, z}});
    return lineMesh(positions, {0, 1, 1, 2, 2, 3, 3, 0, 0, 4, 1, 5, 2, 6, 3, 7, 4, 7, 7, 6, 6, 5, 5, 4});
}

} // namespace editor
