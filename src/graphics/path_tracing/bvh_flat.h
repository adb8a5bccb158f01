// Trees over boxes, as rays walk them. The library `BvhBuilder` builds them; see its records for how nodes lie.
#pragma once
#include "engine_api/records/bvh.h"
#include "stage/core/describe.h"
#include <span>
#include <string>
#include <vector>

namespace PathTracing {

using kestrevan::sandbox::binding::BBox;
using kestrevan::sandbox::binding::Node;

struct BuildParam {
    float cost = 10; // of a step down the tree
    int numBins = 64;
    int splitDepth = 16;
    float miniOverlap = 0.05f;

    DESCRIBE(BuildParam, cost, numBins, splitDepth, miniOverlap)
};

struct BVHFlat {
    stage::Vector3 min, max;
    std::vector<Node> nodes;
    std::vector<std::int32_t> sortedIndices; // of a mesh's triangles

    bool isValid() const { return !nodes.empty(); }
    // A tree without nodes writes nothing. A missing file changes nothing, a damaged one is a format error.
    void Save(const std::string& path) const;
    void Load(const std::string& path);
};

namespace RadeonBVH {

// Over the triangles of a mesh: a leaf holds some of them.
BVHFlat CreateBLAS(std::span<const BBox> boxes, const BuildParam& param);
// Over things: a leaf holds one.
BVHFlat CreateTLAS(std::span<const BBox> boxes, const BuildParam& param);

} // namespace RadeonBVH
} // namespace PathTracing
