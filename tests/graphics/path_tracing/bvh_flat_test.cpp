/*
 * Builds bounding trees over a row of boxes and checks what their leaves hold and what survives a
 * trip through files. The first test reads the leaves of a tree over things. The second saves a
 * tree with indices, one without and an empty one, then loads them in turn into a single tree, so
 * each check there rests on what the load before it left behind.
 */
#include "graphics/path_tracing/bvh_flat.h"
#include "stage/core/files.h"
#include "support/temporary_folder.h"
#include <gmock/gmock.h>

using namespace PathTracing;
using stage::Vector3;

namespace {

// Unit boxes that start at x = 0, 2, 4 and so on, so neighbours are a unit apart and none overlap.
std::vector<BBox> row(int count) {
    std::vector<BBox> boxes;
    for (int i = 0; i < count; ++i)
        boxes.push_back({Vector3::right * float(2 * i), Vector3::right * float(2 * i) + Vector3::one});
    return boxes;
}

} // namespace

TEST(BVHFlat, NamesEachThingInALeaf) {
    const BVHFlat tree = RadeonBVH::CreateTLAS(row(3), {});
    std::vector<int> things;
    for (const Node& node : tree.nodes)
        if (node.isLeaf()) {
            EXPECT_EQ(node.left, node.right);
            things.push_back(node.left);
        }
    EXPECT_THAT(things, testing::UnorderedElementsAre(0, 1, 2));
    EXPECT_THAT(tree.sortedIndices, testing::IsEmpty());
    EXPECT_FALSE(RadeonBVH::CreateTLAS({}, {}).isValid());
}

TEST(BVHFlat, IsKeptInFiles) {
    const TemporaryFolder folder;
    const std::string mesh = folder / "mesh.bvh", things = folder / "things.bvh";
    const BVHFlat saved = RadeonBVH::CreateBLAS(row(40), {});
    saved.Save(mesh);
    RadeonBVH::CreateTLAS(row(2), {}).Save(things);
    BVHFlat().Save(folder / "none.bvh");
    EXPECT_FALSE(stage::hasFile(folder / "none.bvh"));

    BVHFlat tree;
    tree.Load(folder / "none.bvh");
    EXPECT_FALSE(tree.isValid());
    tree.Load(mesh);
    EXPECT_EQ(tree.max, saved.max);
    EXPECT_EQ(tree.sortedIndices, saved.sortedIndices);
    ASSERT_EQ(tree.nodes.size(), saved.nodes.size());
    EXPECT_EQ(std::memcmp(tree.nodes.data(), saved.nodes.data(), saved.nodes.size() * sizeof(Node)), 0);
    tree.Load(things); // which has no indices: the former stay
    EXPECT_EQ(tree.nodes.size(), 3u);
    EXPECT_EQ(tree.sortedIndices, saved.sortedIndices);

    stage::Bytes bytes = stage::readFile(mesh);
    bytes[27] = 0xFF; // far more nodes than there are
    stage::writeFile(mesh, bytes);
    EXPECT_THROW(tree.Load(mesh), stage::FormatError);
    // The refused load left the tree of two things as it was: two leaves and their parent make 3
    // nodes.
    EXPECT_EQ(tree.nodes.size(), 3u);
}
