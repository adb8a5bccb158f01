// Puts things that lie near each other together, and those clusters into larger ones.
#pragma once
#include "stage/core/maths.h"
#include <cstdint>
#include <span>
#include <vector>

namespace stage {

// Ends belong to it; -1 is none. Its layout is that of the engine's records.
struct ClusterNode {
    std::int32_t firstThing = -1, lastThing = -1; // in the order of the tree
    std::int32_t firstChild = -1, lastChild = -1;
    Vector3 min = Vector3::one * infinity, max = Vector3::one * -infinity;

    Bounds bounds() const { return Bounds::between(min, max); }
};
static_assert(sizeof(ClusterNode) == 40);

struct ClusterTree {
    std::vector<ClusterNode> nodes; // level by level; the first one holds all
    std::vector<std::int32_t> order;
    // Where the leaves begin, and the nodes above them: the clusters.
    std::int32_t bottomLevelStart = 0, leafLevelStart = 0;

    // Those of the bottom level, or the only node.
    std::span<const ClusterNode> clusters() const;
};

struct ClusterItem {
    Vector3 position;
    Bounds bounds;
};
// Each thing is a leaf. No other node has more children than `branching`, or than 2.
ClusterTree clusterTree(std::span<const ClusterItem> things, int branching);

} // namespace stage
