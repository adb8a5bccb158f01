#include "stage/graphics/kept_instances.h"
#include "stage/graphics/command_list.h"
#include "stage/graphics/internal/draw_group.h"
#include "stage/graphics/internal/drawing.h"
#include <map>

namespace stage {

KeptInstances::KeptInstances(std::vector<Matrix4> placements, int layer)
    : m_placements(std::move(placements))
    , m_layer(layer) {}
KeptInstances::~KeptInstances() = default;

void KeptInstances::refresh(const Asset<Material>& material) {
    const Asset<Shader>& shader = material->shader();
    const std::uint64_t version = MaterialValues::of(*material).version;
    if (m_material == material && m_shader == shader && m_valuesVersion == version && m_blockVersion == block.version())
        return;
    if (m_shader != shader) {
        m_records = std::make_unique<InstanceRecords>(*material, int(m_placements.size()));
        for (auto& numbers : m_numbers) numbers.clear();
        for (int i = 0; i < m_records->count(); ++i) m_numbers[m_placements[i].mirrors()].push_back(m_records->at(i));
    }
    m_records->write(*material, block, m_placements, {m_layer, 0, true});
    m_held = heldBy(block, *shader);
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
        if (!kept->m_numbers[true].empty() || kept->m_held != instances[0]->m_held) return {};
        records.insert(records.end(), kept->m_numbers[false].begin(), kept->m_numbers[false].end());
    }
    return records;
}

void CommandList::drawChosen(const Asset<Mesh>& mesh, int subMesh, const Asset<Material>& material, int pass,
                             const PropertyBlock& block, const Asset<GpuBuffer>& records,
                             const Asset<GpuBuffer>& arguments, int index) {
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
            std::vector<std::uint32_t> records{};
        };
        std::map<std::pair<std::string_view, bool>, Draw> draws; // one for each side of triangles that is the front
        for (const auto& kept : instances) {
            kept->refresh(material);
            for (const bool mirrored : {false, true}) {
                const auto& numbers = kept->m_numbers[mirrored];
                if (numbers.empty()) continue;
                auto& records = draws.try_emplace({kept->m_held, mirrored}, Draw{&kept->block}).first->second.records;
                records.insert(records.end(), numbers.begin(), numbers.end());
            }
        }
        for (const auto& [kind, draw] : draws) {
            const auto order = StreamBuffer::instance().take(draw.records.size() * sizeof(std::uint32_t));
            std::memcpy(order.memory, draw.records.data(), draw.records.size() * sizeof(std::uint32_t));
            Drawing::instance().draw({.material = *material,
                                      .pass = pass,
                                      .block = draw.block,
                                      .mesh = mesh.get(),
                                      .subMesh = subMesh,
                                      .order = order,
                                      .records = int(draw.records.size()),
                                      .mirrored = kind.second});
        }
    });
}

} // namespace stage
