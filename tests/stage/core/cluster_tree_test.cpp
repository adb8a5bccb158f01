/*
 * Builds trees over pseudo-random places and checks their structure rather than exact positions.
 * The order must hold each thing once, the clusters must cover it in adjoining ranges, and each
 * inner node must span exactly what its children span. The fixed seed makes a failure repeatable.
 */
#include "stage/core/cluster_tree.h"
#include <gtest/gtest.h>
#include <random>
#include <set>

using namespace stage;

TEST(ClusterTree, HasEachThingInOneClusterOfNearOnes) {
    struct Case {
        int things, branching, clusters;
    };
    // Clusters are things divided by branching, rounded up: 65 by 32 gives 3. A branching of 1
    // acts like 2, so 5 things give 3 clusters both times.
    for (const auto& [things, branching, clusters] : {Case{0, 8, 0}, Case{1, 8, 1}, Case{5, 2, 3}, Case{5, 1, 3},
                                                      Case{64, 64, 1}, Case{65, 32, 3}, Case{1000, 32, 32}}) {
        SCOPED_TRACE(testing::Message() << things << " by " << branching);
        std::minstd_rand random(3);
        std::vector<ClusterItem> items;
        for (int i = 0; i < things; ++i) {
            // Every seventh place, starting with the first, has no valid z. The bounds use 0
            // instead, so they stay comparable.
            const Vector3 place{float(random() % 1000), float(random() % 10), i % 7 ? float(random() % 1000) : NAN};
            items.push_back({place, {{place.x, place.y, 0}, Vector3::one}});
        }
        const ClusterTree tree = clusterTree(items, branching);
        EXPECT_EQ(std::set(tree.order.begin(), tree.order.end()).size(), std::size_t(things));
        EXPECT_EQ(tree.clusters().size(), std::size_t(clusters));
        int next = 0;
        for (const ClusterNode& cluster : tree.clusters()) {
            // Ranges include their last thing, so the next cluster starts one after it, without
            // gap or overlap.
            EXPECT_EQ(cluster.firstThing, next);
            next = cluster.lastThing + 1;
            for (int i = cluster.firstThing; i < next; ++i)
                EXPECT_TRUE(cluster.bounds().contains(items[tree.order[i]].bounds.center));
        }
        EXPECT_EQ(next, things);
        if (!things) continue;
        EXPECT_EQ(tree.nodes[0].lastThing, things - 1);
        for (const ClusterNode& node : tree.nodes)
            if (node.firstChild >= 0) {
                EXPECT_LE(node.lastChild - node.firstChild + 1, std::max(branching, 2));
                EXPECT_EQ(tree.nodes[node.firstChild].firstThing, node.firstThing);
                EXPECT_EQ(tree.nodes[node.lastChild].lastThing, node.lastThing);
            }
    }
}
