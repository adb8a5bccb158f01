/*
 * Draws previews of probes, lines and quads without meshes: a draw states how many instances of 64
 * corners it wants, and the shaders are given properties and buffers to place them by. Probes go
 * out at once, while lines and quads gather in a queue each until it is submitted or full. A draw
 * lands in the given command list, or without one in the frame's pictures. Apart from that,
 * UniformGridCulling walks a grid from coarse to fine and passes on the cells that are seen.
 */
#include "graphics/volumetric_lightmap/volumetric_probe_previewer.h"
#include "graphics/path_tracing/math_util.h"
#include "graphics/volumetric_lightmap/volumetric_light_data.h"
#include "stage/core/log.h"
#include "stage/core/text.h"
#include "stage/graphics/command_list.h"
#include "stage/graphics/frame_draws.h"
#include "stage/graphics/gpu_buffer.h"
#include "stage/scene/of_app.h"

namespace PathTracing {

using stage::Bounds;
using stage::CommandList;
using stage::Int3;
using stage::Topology;
using stage::Vector3;

namespace {

using stage::Vector4;

// Enough for 16 quads or 32 lines, so the shapes packed into an instance have to fit that.
constexpr int corners = 64; // of an instance

Vector4 corner(const Vector3& v) { return MathUtil::ToVector4(v); }
// Of a box: bit 0 stands for the right side, bit 1 for the upper one, bit 2 for the one behind.
Vector3 cornerOf(const Vector3& min, const Vector3& max, int sides) {
    return {sides & 1 ? max.x : min.x, sides & 2 ? max.y : min.y, sides & 4 ? max.z : min.z};
}
// The two ends of an edge differ in one bit: four edges of the left side, four of the right, then
// the four that join them.
constexpr int edgesOfBox[12][2] = {{0, 2}, {2, 6}, {6, 4}, {4, 0}, {1, 3}, {3, 7},
                                   {7, 5}, {5, 1}, {0, 1}, {2, 3}, {4, 5}, {6, 7}};
// Corners go around the face, neighbours differing in one bit; out of turn the quad would cross
// itself.
constexpr int facesOfBox[6][4] = {{0, 4, 6, 2}, {1, 3, 7, 5}, {2, 6, 7, 3}, {0, 1, 5, 4}, {0, 2, 3, 1}, {4, 5, 7, 6}};

const stage::Asset<stage::Material>& materialOf(stage::Asset<stage::Material>& material, const char* shader) {
    if (material) return material;
    const auto found = stage::Shader::find(shader);
    if (!found) stage::logError(stage::format("Shader({0}) not found.", shader));
    // Kept even without a shader, so that the error is logged once and not at every draw. Dispose
    // empties the slot, and the next draw fills it again.
    return material = stage::makeAsset<stage::Material>(found); // without a shader it draws nothing
}

void draw(CommandList* list, const stage::Asset<stage::Material>& material, Topology topology, int instances,
          const Bounds& bounds, const stage::PropertyBlock& block) {
    if (list)
        list->drawVertices({}, material, 0, topology, corners, instances, block);
    else
        stage::drawOnce({.material = material,
                         .block = block,
                         .topology = topology,
                         .vertices = corners,
                         .times = instances,
                         .bounds = bounds,
                         .castsShadows = false,
                         .receivesShadows = false});
}

} // namespace

VolumetricProbePreviewer& VolumetricProbePreviewer::Instance() { return stage::ofApp<VolumetricProbePreviewer>(); }
void VolumetricProbePreviewer::Dispose() { m_ProbePreviewMat = m_lines.material = m_quads.material = nullptr; }

void VolumetricProbePreviewer::DrawProbe(CommandList* list, VolumetricLightData& light, const Vector3& min,
                                         const Vector3& max, float radiusScale, float minScreenFraction) {
    const Int3 grid = light.grid();
    const auto places = light.places();
    // In 64 bits, as a grid of 2048 along each axis has over 8 billion probes.
    const auto probes = places ? places->count() : std::int64_t(grid.x) * grid.y * grid.z;
    const auto instances = MathUtil::RoundBy(probes, QUAD_PER_INSTANCE);
    stage::PropertyBlock block;
    block.set("_VolumeGrid", corner(MathUtil::ToVector3(grid)));
    if (places) block.set("_PlaceBuffer", places);
    block.set("_RadiusScale", radiusScale);
    block.set("_MinScreenFraction", minScreenFraction);
    block.set("_InstancesPerGeometry", QUAD_PER_INSTANCE);
    const auto& material = materialOf(m_ProbePreviewMat, "Hidden/VolumetricProbePreview");
    for (const char* keyword : {"_VOLUMETRICGI_ON", "_SHORDER_THREE"}) // also while surfaces show none of it
        material->setKeyword(keyword, true);
    // Counted in instances, not probes. _BatchOffset says at which instance a draw goes on: with a
    // limit of 100, 250 instances would go out as 100, 100 and 50.
    for (std::int64_t first = 0; first < instances; first += MAX_PROBE_PER_BATCH) {
        block.set("_BatchOffset", int(first));
        draw(list, material, Topology::quads, int(std::min<std::int64_t>(instances - first, MAX_PROBE_PER_BATCH)),
             Bounds::between(min, max), block);
    }
}

template <class Shape>
void VolumetricProbePreviewer::add(Queue<Shape>& queue, CommandList* list, const Shape& shape, bool immediate) {
    // One shape comes at a time, so testing for equality catches the limit. The queue does not
    // note the list: waiting shapes go into whichever list is given at the submit, so submit
    // before changing lists.
    queue.shapes.push_back(shape);
    if (immediate || queue.shapes.size() == MAX_INSTANCE_COUNT) submit(queue, list);
}

template <class Shape> void VolumetricProbePreviewer::submit(Queue<Shape>& queue, CommandList* list) {
    if (queue.shapes.empty()) return;
    const int count = int(queue.shapes.size());
    // Each submit has a buffer of its own: the draws of those before it may still wait.
    const auto buffer = stage::makeAsset<stage::GpuBuffer>(count, int(sizeof(Shape)));
    buffer->set(std::span<const Shape>(queue.shapes));
    stage::PropertyBlock block;
    block.set("_InstanceBuffer", buffer);
    block.set("_InstancesPerGeometry", queue.perInstance);
    // The count of shapes goes along because the last instance may be partly empty: at 16 to an
    // instance, 20 shapes need 2 instances, with 12 places left over.
    block.set("_InstancesCount", count);
    const Vector3 first = queue.shapes[0].at[0].xyz();
    Bounds bounds = Bounds::between(first, first);
    for (const Shape& shape : queue.shapes)
        for (const Vector4& corner : shape.at) bounds = bounds.with(corner.xyz());
    draw(list, materialOf(queue.material, queue.shader), queue.topology, MathUtil::RoundBy(count, queue.perInstance),
         bounds, block);
    queue.shapes.clear();
}

void VolumetricProbePreviewer::DrawLine(CommandList* list, const Vector3& v0, const Vector3& v1, const Color& color,
                                        bool immediate) {
    add(m_lines, list, {toLinear(color), {corner(v0), corner(v1)}}, immediate);
}
void VolumetricProbePreviewer::DrawQuad(CommandList* list, const Vector3& v0, const Vector3& v1, const Vector3& v2,
                                        const Vector3& v3, const Color& color, bool immediate) {
    add(m_quads, list, {toLinear(color), {corner(v0), corner(v1), corner(v2), corner(v3)}}, immediate);
}

void VolumetricProbePreviewer::DrawLineSubmit(CommandList* list) { submit(m_lines, list); }
void VolumetricProbePreviewer::DrawQuadSubmit(CommandList* list) { submit(m_quads, list); }
void VolumetricProbePreviewer::DrawSubmit(CommandList* list) {
    DrawLineSubmit(list);
    DrawQuadSubmit(list);
}

void VolumetricProbePreviewer::DrawWireCube(CommandList* list, const Vector3& min, const Vector3& max,
                                            const Color& edges, bool immediate) {
    // Written with a negation so that a box with NaN in it is dropped as well. A flat one is still
    // drawn, as the length is that of the diagonal.
    if (!(length(max - min) > 0.001f)) return;
    for (const auto [from, to] : edgesOfBox)
        DrawLine(list, cornerOf(min, max, from), cornerOf(min, max, to), edges, false);
    if (immediate) DrawLineSubmit(list);
}
void VolumetricProbePreviewer::DrawWireCube(CommandList* list, const Vector3& min, const Vector3& max,
                                            const Color& edges, const Color& faces, bool immediate) {
    if (!(length(max - min) > 0.001f)) return;
    DrawWireCube(list, min, max, edges, immediate);
    for (const auto [a, b, c, d] : facesOfBox)
        DrawQuad(list, cornerOf(min, max, a), cornerOf(min, max, b), cornerOf(min, max, c), cornerOf(min, max, d),
                 faces, false);
    if (immediate) DrawQuadSubmit(list);
}

void VolumetricProbePreviewer::UniformGridCulling(Int3 voxelSize, int voxelPerGridBase, int div, int depth,
                                                  const std::function<Vector3(Vector3)>& GridToWorldTransfer,
                                                  const std::function<Seen(Vector3, Vector3)>& FrustumCuller,
                                                  const std::function<void(Vector3, Vector3)>& Executor) {
    struct Level {
        Int3 cells;
        int voxels; // along a cell
    };
    // From fine to coarse. With 100 voxels along an axis, 4 to a cell, div 4 and depth 2, the
    // levels have 25, 7 and 2 cells of 4, 16 and 64 voxels.
    std::vector<Level> levels{{MathUtil::DivideAndRoundUp(voxelSize, voxelPerGridBase), voxelPerGridBase}};
    for (int i = 0; i < depth; ++i)
        levels.push_back({MathUtil::DivideAndRoundUp(levels.back().cells, div), levels.back().voxels * div});

    const auto walk = [&](const auto& self, int number, Int3 from, Int3 to) -> void {
        const auto [cells, voxels] = levels[std::size_t(number)];
        // A coarse cell may reach past the finer level: in that example cell 1 of the top level
        // asks for cells 4 to 7, of which 7 does not exist.
        const Int3 end = min(to, cells);
        for (int x = from.x; x < end.x; ++x)
            for (int y = from.y; y < end.y; ++y)
                for (int z = from.z; z < end.z; ++z) {
                    const Int3 cell{x, y, z}, next = cell + Int3{1, 1, 1};
                    const Vector3 low = MathUtil::ToVector3(cell * voxels), high = MathUtil::ToVector3(next * voxels);
                    const Seen seen = FrustumCuller(GridToWorldTransfer(low), GridToWorldTransfer(high));
                    if (seen == Seen::none) continue;
                    // A cell seen whole is passed on without a look at its parts, and on the
                    // finest level one that is partly seen counts too. Executor gets corners in
                    // voxels, not in the world, and they may lie past voxelSize: in the example
                    // the last cell of 16 voxels ends at 112, not 100.
                    if (seen == Seen::whole || number == 0)
                        Executor(low, high);
                    else
                        self(self, number - 1, cell * div, next * div);
                }
    };
    walk(walk, depth, {}, levels.back().cells);
}

} // namespace PathTracing
