// Scenery that has been merged, as the engine keeps it: it comes back with the next visit to the game.
#pragma once
#include "engine_api/records.h"
#include "stage/core/bytes.h"
#include "stage/core/maths.h"
#include <array>
#include <set>
#include <string>
#include <vector>

namespace graphics {

using BatchGuid = native::sGuid; // of the engine's mesh entities
// For looking them up.
using BatchGuidKey = std::array<std::uint32_t, 4>;
inline BatchGuidKey keyOf(const BatchGuid& guid) { return {guid.m_data0, guid.m_data1, guid.m_data2, guid.m_data3}; }
std::set<BatchGuidKey> keysOf(const std::vector<BatchGuid>& guids);

// A value of the shader, by name: one for each mesh that was merged.
template <class T> struct BatchMaterialParamArray {
    std::string name;
    std::vector<T> paramValues;
    bool operator==(const BatchMaterialParamArray&) const = default;
};

// What is drawn at once.
struct BatchMeshClusterRenderData {
    std::string shaderName;
    // Of the world.
    std::vector<stage::Vector3> positions, normals;
    std::vector<stage::Vector4> tangents; // w as in the source
    std::vector<stage::Vector3> uvs;      // and the number of the mesh
    std::vector<stage::Color> colors;
    std::vector<std::uint32_t> triangles;
    std::vector<BatchGuid> origMeshIds;
    std::vector<std::string> keywords;
    std::vector<BatchMaterialParamArray<float>> floatArrays;
    std::vector<BatchMaterialParamArray<stage::Vector4>> float4Arrays;
    std::vector<BatchMaterialParamArray<std::int32_t>> textureIndicesInBakes; // in a list beside this; -1 for none
    std::int32_t renderQueue = 2000;

    bool operator==(const BatchMeshClusterRenderData&) const = default;
};

struct StaticBatchData {
    std::vector<BatchMeshClusterRenderData> batchMeshRenderDatas;
    std::vector<std::int32_t> textureArrayKeySlices; // for each texture array of the configuration

    stage::Bytes ConvertToBytes() const;
    // Bytes that do not hold what they say are a format error, far too many an overflow.
    static StaticBatchData ConvertFromBytes(stage::BytesView bytes);
    std::vector<BatchGuid> GetOrigMeshIds() const;

    bool operator==(const StaticBatchData&) const = default;
};

} // namespace graphics
