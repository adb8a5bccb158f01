// Records of the library of bounding-volume hierarchies, `BvhBuilder`.
#pragma once
#include "stage/core/maths.h"

namespace kestrevan::sandbox::binding {

struct BBox {
    stage::Vector3 min, max;
};

// A tree lies in one list, its root first. An inner node has -1 on the left; its first child is the next node, its
// second the one on the right. Leaves of a mesh's tree name their first place in the sorted indices and how many they
// hold; those of a tree over things hold one of them and name it twice.
struct Node {
    stage::Vector3 min;
    std::int32_t left;
    stage::Vector3 max;
    std::int32_t right;

    bool isLeaf() const { return left != -1; }
};

// A tree in the library's memory, until it is destroyed.
struct BVHHandle {
    float min[3], max[3]; // of all boxes
    std::int32_t numNodes, numIndices;
    const std::int32_t* sortedIndices;
    void* innerBvh;
};
static_assert(sizeof(BBox) == 24 && sizeof(Node) == 32 && sizeof(BVHHandle) == 48);

} // namespace kestrevan::sandbox::binding
