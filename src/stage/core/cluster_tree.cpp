/*
 * Builds a tree of bounding boxes from the bottom up. Halves orders the things by position, so
 * that neighbours in space become neighbours in the list, and each thing becomes a leaf. Each
 * further level cuts the one below into runs of adjacent nodes, one parent for each run, until a
 * single root is left. The levels are then written into one array with the root first, which is
 * why child numbers are moved at the end.
 */
#include "stage/core/cluster_tree.h"
#include <algorithm>
#include <numeric>
#include <utility>

namespace stage {
namespace {

struct Run {
    int start, count;
};

// Halves the points across their longest side, until no part has more than `most`.
class Halves {
public:
    std::vector<int> order;
    std::vector<Run> runs;

    Halves(std::vector<Vector3> points, int most) : order(points.size()), m_points(std::move(points)), m_most(most) {
        std::iota(order.begin(), order.end(), 0);
        // A NaN would break the ordering that the sort relies on, and an infinity the box sizes,
        // so such points are put at the origin.
        for (Vector3& point : m_points) // games choose places, and some are no numbers
            if (!(length(point) < infinity)) point = {};
        split(0, int(order.size()));
    }

private:
    void split(int start, int count) {
        // `most` must be at least 1, or a single point would be split forever.
        if (count <= m_most) return runs.push_back({start, count});
        const auto first = order.begin() + start, last = first + count;
        Bounds box{m_points[*first], {}};
        for (auto at = first; at != last; ++at) box = box.with(m_points[*at]);
        const Vector3 size = box.size();
        float Vector3::* axis = &Vector3::x;
        for (const auto other : {&Vector3::y, &Vector3::z})
            if (size.*other > size.*axis) axis = other;
        const auto along = [&](int i) { return m_points[i].*axis; };
        // Only this part of `order` is sorted, so the parts split off before keep their places.
        // Points level with each other stay in their earlier order.
        std::stable_sort(first, last, [&](int a, int b) { return along(a) < along(b); });

        int half = count / 2; // the one in the middle goes with its nearer neighbour
        // For points at 0, 1 and 5, `half` is 1. The middle point is 1 away from the left and 4
        // from the right, so `half` becomes 2 and the parts are {0, 1} and {5}.
        if (count % 2 && along(first[half]) - along(first[half - 1]) < along(first[half + 1]) - along(first[half]))
            ++half;
        split(start, half);
        split(start + half, count - half);
    }

    std::vector<Vector3> m_points;
    int m_most;
};

} // namespace

std::span<const ClusterNode> ClusterTree::clusters() const {
    // The starts are public fields, so they are clamped to the nodes there are. In a tree of one
    // node both are 0, and that node is the answer; an empty tree gives an empty span.
    const auto count = std::int32_t(nodes.size());
    const int start = std::clamp(bottomLevelStart, 0, count), end = std::clamp(leafLevelStart, start, count);
    return start < end ? std::span(nodes).subspan(start, end - start) : std::span(nodes).first(std::min(count, 1));
}

ClusterTree clusterTree(std::span<const ClusterItem> things, int branching) {
    ClusterTree tree;
    if (things.empty()) return tree;
    std::vector<Vector3> points;
    for (const ClusterItem& thing : things) points.push_back(thing.position);
    tree.order = Halves(std::move(points), 1).order;

    std::vector<std::vector<ClusterNode>> levels(1); // the leaves first
    for (int i = 0; i < int(tree.order.size()); ++i) {
        const Bounds& box = things[tree.order[i]].bounds;
        levels[0].push_back({i, i, -1, -1, box.min(), box.max()});
    }
    while (levels.back().size() > 1) {
        const std::vector<ClusterNode>& below = levels.back();
        // The points were moved from; clearing brings them back to a known state.
        points.clear();
        for (const ClusterNode& node : below) points.push_back(node.bounds().center);
        std::vector<ClusterNode> level;
        // A limit of 1 would give as many parents as children, and the loop would not end. From 2
        // on, each level is smaller than the one below.
        for (const auto& [start, count] : Halves(std::move(points), std::max(branching, 2)).runs) {
            ClusterNode node{below[start].firstThing, below[start + count - 1].lastThing, start, start + count - 1};
            for (int child = start; child < start + count; ++child) {
                node.min = min(node.min, below[child].min);
                node.max = max(node.max, below[child].max);
            }
            level.push_back(node);
        }
        // This may move the levels in memory, so `below` must not be used after it.
        levels.push_back(std::move(level));
    }

    for (std::size_t i = levels.size(); i-- > 0;) {
        // Each level passes its predecessor's start on, so after the last one these are the starts
        // of the two lowest levels. Five things with a branching of 2 give levels of 1, 2, 3 and 5
        // nodes: the clusters begin at 3 and the leaves at 6.
        tree.bottomLevelStart = std::exchange(tree.leafLevelStart, std::int32_t(tree.nodes.size()));
        const auto children = std::int32_t(tree.nodes.size() + levels[i].size()); // where they begin
        for (ClusterNode node : levels[i]) {
            // Until here children were counted within their own level. Leaves have none and keep
            // their -1.
            if (i > 0) node.firstChild += children, node.lastChild += children;
            tree.nodes.push_back(node);
        }
    }
    return tree;
}

} // namespace stage
