/*
 * Builds trees over boxes with CreateBVH, flattens them with TransferToFlat and walks the flat
 * nodes to check that each box is met once, lies within its leaf, and each node within its parent.
 * The tree must live until the walk is over, as a mesh's leaves point into its sortedIndices;
 * DestroyBVH comes last.
 */
#include "engine_api/records/bvh.h"
#include <gmock/gmock.h>

namespace kestrevan::sandbox::binding {
#define ENGINE_FLAT(R, name, params, args) extern "C" R name params;
#include "engine_api/bvh.def"
} // namespace kestrevan::sandbox::binding

using namespace kestrevan::sandbox::binding;
using stage::infinity;
using stage::Vector3;

namespace {

std::vector<BBox> scattered(int count, float size) {
    std::vector<BBox> boxes(count);
    unsigned seed = 7;
    // The unsigned seed wraps around, and its upper 24 bits divided by 2^24 give a float from 0 up
    // to but not including 1, the same on each run.
    const auto number = [&] { return float((seed = seed * 1664525 + 1013904223) >> 8) / float(1 << 24); };
    for (BBox& box : boxes) {
        box.min = Vector3{number(), number(), number()} * 100;
        box.max = box.min + Vector3{number(), number(), number()} * size;
    }
    return boxes;
}
// Half of what is left lies beyond each box: a tree that only looks at areas grows as deep as there are boxes.
std::vector<BBox> halving(int count) {
    std::vector<BBox> boxes;
    // The boxes start at 1, 0.5, 0.25 and so on; even the 120th, at 2^-119, is still a normal
    // float.
    for (float at = 1; count--; at /= 2) boxes.push_back({{at, 0, 0}, {at * 1.1f, at, at}});
    return boxes;
}

struct Walk {
    const std::vector<BBox>& boxes;
    const std::vector<Node>& nodes;
    const BVHHandle& tree;
    bool mesh;
    std::vector<int> met = std::vector<int>(boxes.size());
    int depth = 0;

    static bool inside(const Vector3& min, const Vector3& max, const Vector3& outerMin, const Vector3& outerMax) {
        // Asked the other way round so that a NaN, for which each of these comparisons is false,
        // counts as inside.
        return !(min.x < outerMin.x || min.y < outerMin.y || min.z < outerMin.z || max.x > outerMax.x ||
                 max.y > outerMax.y || max.z > outerMax.z);
    }
    void down(int index, int level) {
        ASSERT_LT(std::size_t(index), nodes.size());
        depth = std::max(depth, level);
        const Node& node = nodes[index];
        if (!node.isLeaf()) {
            for (const int child : {index + 1, node.right}) {
                // Children lie behind their parent in the array, which also guarantees that this
                // recursion ends.
                ASSERT_GT(child, index);
                down(child, level + 1);
                EXPECT_TRUE(inside(nodes[child].min, nodes[child].max, node.min, node.max)) << child;
            }
            return;
        }
        // A leaf of things holds its one box number in both left and right; a leaf of a mesh has
        // its start in sortedIndices in left and its count in right.
        if (!mesh) ASSERT_EQ(node.left, node.right);
        for (int i = 0; i < (mesh ? node.right : 1); ++i) {
            const int box = mesh ? tree.sortedIndices[node.left + i] : node.left;
            ++met.at(box);
            EXPECT_TRUE(inside(boxes[box].min, boxes[box].max, node.min, node.max)) << box;
        }
    }
};

} // namespace

TEST(Bvh, HoldsEachBoxOnceWithinItsParents) {
    std::vector<BBox> strange = scattered(300, 1);
    strange[3] = {Vector3::one * -infinity, Vector3::one * infinity};
    strange[4].min.x = strange[4].max.x = NAN;
    strange[5].max.y = infinity;
    const std::pair<const char*, std::vector<BBox>> cases[] = {
        {"one", scattered(1, 1)},
        {"three", scattered(3, 1)},
        {"many", scattered(5000, 3)},
        {"points", scattered(1000, 0)},
        {"equal", std::vector<BBox>(1000, BBox{{1, 2, 3}, {4, 5, 6}})},
        {"halving", halving(120)},
        {"not finite", strange},
    };
    for (const auto& [name, boxes] : cases)
        for (const bool mesh : {false, true}) {
            SCOPED_TRACE(std::string(name) + (mesh ? ", of a mesh" : ", of things"));
            const BVHHandle tree = CreateBVH(boxes.data(), int(boxes.size()), true, mesh, 10, 64, 16, 0.05f);
            std::vector<Node> nodes(tree.numNodes);
            TransferToFlat(nodes.data(), tree, !mesh);
            Walk walk{boxes, nodes, tree, mesh};
            walk.down(0, 1);
            EXPECT_THAT(walk.met, testing::Each(1));
            // One box per level would make the 120 halving boxes far deeper than this.
            EXPECT_LE(walk.depth, 30);
            DestroyBVH(tree);
        }
}

TEST(Bvh, MakesNothingOfNothing) {
    const BVHHandle tree = CreateBVH(nullptr, 0, true, true, 10, 64, 16, 0.05f);
    EXPECT_EQ(tree.numNodes, 0);
    TransferToFlat(nullptr, tree, true);
    DestroyBVH(tree);
}
