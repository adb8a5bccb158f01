// The values of voxel maps. Those that cross to the library are described in engine_api.
#pragma once
#include "engine_api/records/voxel_core.h"
#include "stage/graphics/material.h"
#include "stage/graphics/mesh.h"

namespace voxel {

using native::CenterType;
using native::ChunkTransform;
using native::FfiMemory;
using native::FFiVector3_byte;
using native::FFiVector3_int;
using native::FFiVector3_short;
using native::LevelFilter;
using native::LogMessage;
using native::MeshInfo;
using native::MirrorOrRotation90;
using native::RaycastResult;
using native::SimpleSpot;
using native::SpotDefinitionType;
using native::SpotDirection;
using native::VoxelAxis;
using native::VoxelTransform;

enum class SpotTypeCategory : std::int32_t { Terrain, Ornament, Building };

// One edit that waits for the end of the frame.
struct SpotChanges {
    std::int32_t spotType = 0;
    SpotDirection forwardDirection = SpotDirection::NORTH;
    std::uint8_t subtypeId = 0;
};

namespace HashCodeUtil {
constexpr std::int32_t CustomHash(std::int32_t seed, std::int32_t factor, std::initializer_list<std::int32_t> numbers) {
    std::uint32_t hash = std::uint32_t(seed);
    for (const std::int32_t number : numbers) hash = hash * std::uint32_t(factor) + std::uint32_t(number);
    return std::int32_t(hash);
}
template <class... T> std::int32_t Hash(const T&... values) {
    return CustomHash(1009, 9176, {std::int32_t(std::hash<T>()(values))...});
}
} // namespace HashCodeUtil

// What is drawn together, and where its pieces stand.
struct MeshInstanceKey {
    stage::Asset<stage::Material> material;
    stage::Asset<stage::Mesh> mesh;
    std::int32_t subMeshIndex = 0;
    bool operator==(const MeshInstanceKey&) const = default;
};
struct MeshInstanceData {
    std::vector<stage::Matrix4> positions;
    stage::Bounds bounds; // of all of them
};

} // namespace voxel

template <> struct std::hash<voxel::MeshInstanceKey> {
    std::size_t operator()(const voxel::MeshInstanceKey& key) const {
        return std::size_t(voxel::HashCodeUtil::Hash(key.material, key.mesh, key.subMeshIndex));
    }
};
