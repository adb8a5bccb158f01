// Things of one kind that stay where they are. Their placements and values lie on the device from one picture to the
// next: for groups that are drawn by `CommandList::drawKept`, see `PipelineHooks::drawGroups`.
#pragma once
#include "stage/graphics/material.h"
#include <memory>

namespace stage {

class InstanceRecords;

class KeptInstances {
public:
    // A list in it has an entry for each.
    PropertyBlock block;

    explicit KeptInstances(std::vector<Matrix4> placements, int layer = 0);
    ~KeptInstances();

    const std::vector<Matrix4>& placements() const { return m_placements; }

    // Where the records of all of them lie, for kernels that choose among them. Empty when one draw cannot show them
    // all: some are mirrored, or their blocks hold different things.
    static std::vector<std::uint32_t> recordsOf(std::span<const std::shared_ptr<KeptInstances>> instances,
                                                const Asset<Material>& material);

private:
    friend class CommandList;

    // Brings what follows up to date.
    void refresh(const Asset<Material>& material);

    const std::vector<Matrix4> m_placements;
    const int m_layer;
    std::unique_ptr<InstanceRecords> m_records;
    std::vector<std::uint32_t> m_numbers[2]; // of the records, and of those that are mirrored
    std::string m_held;                      // by the block, for all
    // What the records were written for.
    Asset<Material> m_material;
    Asset<Shader> m_shader;
    std::uint64_t m_valuesVersion = 0, m_blockVersion = 0;
};

} // namespace stage
