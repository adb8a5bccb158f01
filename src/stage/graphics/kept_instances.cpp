/*
 * Draws groups of things that stay in place from records that are written once and then named by
 * number. `refresh` compares the material, its shader and the versions of the values with those
 * last written, and writes only after a change. `recordsOf` hands the numbers to kernels, whose
 * choice `drawChosen` draws; `drawKept` chooses on the processor instead, by frustum and depth.
 * Each use of the records goes through `refresh` first.
 */
#include "stage/graphics/kept_instances.h"
#include "stage/graphics/command_list.h"
#include "stage/graphics/internal/draw_group.h"
#include "stage/graphics/internal/drawing.h"
#include <algorithm>
#include <map>
#include <ranges>

namespace stage {

KeptInstances::KeptInstances(std::vector<Matrix4> placements, int layer)
    : m_placements(std::move(placements))
    , m_layer(layer) {}
// Defined here because the header only declares `InstanceRecords`, and a `unique_ptr` needs the
// whole type to delete it.
KeptInstances::~KeptInstances() = default;

// The material and its shader must exist; both callers check that first. Only the latest material
// is remembered, so drawing one group with two materials in turn writes its records each time.
void KeptInstances::refresh(const Asset<Material>& material) {
    const Asset<Shader>& shader = material->shader();
    const std::uint64_t version = MaterialValues::of(*material).version;
    if (m_material == material && m_shader == shader && m_valuesVersion == version && m_blockVersion == block.version())
        return;
    // Another material with the same shader writes into the same records, so their numbers stay
    // valid. A new shader gets new records, and the old numbers have to go.
    if (m_shader != shader) {
        m_records = std::make_unique<InstanceRecords>(*material, int(m_placements.size()));
        for (auto& numbers : m_numbers) numbers.clear();
        // The bool picks the list: of three things with the second mirrored, records 0 and 2 go to
        // the first list and 1 to the second.
        for (int i = 0; i < m_records->count(); ++i) m_numbers[m_placements[i].mirrors()].push_back(m_records->at(i));
    }
    m_records->write(*material, block, m_placements, {m_layer, 0, true});
    m_held = heldBy(block, *shader);
    // Remembered last: if writing throws, the next call tries again.
    m_material = material;
    m_shader = shader;
    m_valuesVersion = version;
    m_blockVersion = block.version();
}

std::vector<std::uint32_t> KeptInstances::recordsOf(std::span<const std::shared_ptr<KeptInstances>> instances,
                                                    const Asset<Material>& material) {
    std::vector<std::uint32_t> records;
    if (!material || !material->shader()) return records;
    for (const auto& kept : instances) {
        kept->refresh(material);
        // The first group has been refreshed by the time it is compared, as the loop starts with
        // it. What was gathered so far is dropped.
        if (!kept->m_numbers[true].empty() || kept->m_held != instances[0]->m_held) return {};
        records.insert(records.end(), kept->m_numbers[false].begin(), kept->m_numbers[false].end());
    }
    return records;
}

void CommandList::drawChosen(const Asset<Mesh>& mesh, int subMesh, const Asset<Material>& material, int pass,
                             const PropertyBlock& block, const Asset<GpuBuffer>& records,
                             const Asset<GpuBuffer>& arguments, int index) {
    // Capturing by value copies the block too, though it came as a reference, so `&block` points
    // to the command's own copy.
    add([=] {
        if (mesh && material && records && arguments)
            Drawing::instance().draw({.material = *material,
                                      .pass = pass,
                                      .block = &block,
                                      .mesh = mesh.get(),
                                      .subMesh = subMesh,
                                      .chosen = records.get(),
                                      .arguments = arguments.get(),
                                      .argument = index});
    });
}

void CommandList::drawKept(const Asset<Mesh>& mesh, int subMesh, const Asset<Material>& material, int pass,
                           std::vector<std::shared_ptr<KeptInstances>> instances) {
    add([=, instances = std::move(instances)] {
        if (!mesh || !material || !material->shader()) return;
        struct Draw {
            const PropertyBlock* block;
            std::vector<std::pair<float, std::uint32_t>> things{}; // by their depth: what is near hides the others
        };
        const ViewConstants& view = Drawing::instance().view();
        const Matrix4 toClip = view.projection * view.view;
        const Frustum frustum = Frustum::of(toClip);
        // The row that gives w in clip space. In a perspective view that is the distance along the
        // camera's axis.
        const Vector4 depth = toClip.row(3);
        // Widens each box by half a unit on every side, for vertices that move out of their place.
        const Vector3 swaying = Vector3::one * 0.5f;
        // The keys look into `m_held` of the groups, which the captured pointers keep alive. A map
        // doesn't move its entries, so the pointers in `found` stay good while others are added.
        std::map<std::pair<std::string_view, bool>, Draw> draws; // one for each side of triangles that is the front
        for (const auto& kept : instances) {
            kept->refresh(material);
            Draw* found[2] = {};
            for (int i = 0; i < kept->m_records->count(); ++i) {
                const Matrix4& placement = kept->m_placements[i];
                const Bounds box = placement * mesh->bounds();
                if (!frustum.sees({box.center, box.extents + swaying})) continue;
                const bool mirrored = placement.mirrors();
                Draw*& draw = found[mirrored];
                // Looked up once for each group and side, not for each thing. Groups that hold the
                // same share a draw, which takes the block of the first.
                if (!draw) draw = &draws.try_emplace({kept->m_held, mirrored}, Draw{&kept->block}).first->second;
                const float away = dot(depth.xyz(), box.center) + depth.w;
                // A NaN would break the ordering that the sort relies on, so it counts as 0.
                draw->things.emplace_back(away == away ? away : 0, kept->m_records->at(i)); // some are no numbers
            }
        }
        for (auto& [kind, draw] : draws) {
            // By depth, then by record number where depths are equal.
            std::ranges::sort(draw.things);
            // Four bytes for each thing seen. No draw is empty, since one is made only when a
            // thing is about to be added.
            const auto order = StreamBuffer::instance().take(draw.things.size() * sizeof(std::uint32_t));
            std::ranges::copy(draw.things | std::views::values, reinterpret_cast<std::uint32_t*>(order.memory));
            Drawing::instance().draw({.material = *material,
                                      .pass = pass,
                                      .block = draw.block,
                                      .mesh = mesh.get(),
                                      .subMesh = subMesh,
                                      .order = order,
                                      .records = int(draw.things.size()),
                                      .mirrored = kind.second});
        }
    });
}

} // namespace stage
