// Trees over boxes, built from the top. Boxes are never cut, so each stands in one leaf: the numbers that say how often
// to cut them are taken and not needed.
#include "engine_api/records/bvh.h"
#include <algorithm>
#include <array>
#include <limits>
#include <memory>
#include <span>
#include <vector>

namespace kestrevan::sandbox::binding {
// The definitions at the end of the file do not say extern "C" themselves. They take it from these
// declarations, so their signatures must match the list.
#define ENGINE_FLAT(R, name, params, args) extern "C" R name params;
#include "engine_api/bvh.def"
} // namespace kestrevan::sandbox::binding

using namespace kestrevan::sandbox::binding;
using stage::Vector3;

namespace {

constexpr int deepest = 30;   // levels: whoever walks a tree keeps a short list of what is left to visit
constexpr float boxCost = 10; // of meeting one in a leaf, where a step down costs `traversalCost`
constexpr int mostBins = 64, largestLeaf = 16;

float along(const Vector3& v, int axis) { return (&v.x)[axis]; }

struct Box : BBox {
    // Starts inside out, so the first box added sets both corners. While empty, its area comes out
    // as infinity.
    Box() : BBox{Vector3::one * stage::infinity, Vector3::one * -stage::infinity} {}
    void add(const BBox& box) { // a side that is no number changes nothing
        min = stage::min(min, box.min);
        max = stage::max(max, box.max);
    }
    // Half the surface. The costs use only ratios of areas, so the missing factor of two cancels
    // out.
    float area() const {
        const Vector3 size = max - min;
        return size.x * size.y + size.y * size.z + size.z * size.x;
    }
};

struct Entry {
    BBox box;
    Vector3 middle; // finite
    std::int32_t index;
};

struct Tree {
    // A leaf keeps the place of its first box in left and their number in right. An inner node has
    // -1 in left and the place of its second child in right; its first child follows directly
    // behind it.
    std::vector<Node> nodes; // leaves as in a mesh's tree
    std::vector<std::int32_t> indices;
};

// Builds the nodes depth first and reorders m_entries in place, so that each node covers one
// unbroken run of them. sortIndices must come after build, as it writes down the order that build
// arrived at.
class Builder {
public:
    Builder(Tree& tree, std::vector<Entry> entries, bool sah, bool severalInLeaf, float stepCost, int bins)
        : m_tree(tree)
        , m_entries(std::move(entries))
        , m_sah(sah)
        , m_severalInLeaf(severalInLeaf)
        , m_stepCost(stepCost)
        , m_bins(std::clamp(bins, 2, mostBins)) {}

    // Covers the entries from first up to, not including, last; there must be at least one. Three
    // boxes halved down to single leaves give root 0, leaf 1, inner node 2 and leaves 3 and 4,
    // with 2 in the root's right.
    void build(int first, int last, int level) {
        Box all, middles;
        for (int i = first; i < last; ++i) {
            all.add(m_entries[i].box);
            middles.add({m_entries[i].middle, m_entries[i].middle});
        }
        const int count = last - first, node = int(m_tree.nodes.size());
        m_tree.nodes.push_back({all.min, first, all.max, count});
        if (count == 1) return;

        const Cut cut = m_sah ? cheapest(first, last, all, middles) : Cut();
        const bool fitsLeaf = m_severalInLeaf && count <= largestLeaf;
        // A leaf of four boxes costs 40, so it is divided only if some cut costs less. Without sah
        // the cut's cost stays infinite, and a run that fits a leaf becomes one.
        if (fitsLeaf && cut.cost >= boxCost * float(count)) return;
        // Each side must find room for all of its boxes in the levels that are left.
        const std::int64_t room = std::int64_t(1) << (deepest - 1 - level);
        const auto begin = m_entries.begin();
        int split = first;
        if (cut.axis >= 0)
            split =
                int(std::partition(begin + first, begin + last, [&](const Entry& e) { return cut.below(e); }) - begin);
        // Taken when there is no cut, when one side came out empty, or when a side is too large
        // for the levels left. At level 28 each side may hold 2 boxes, at level 29 only 1, so
        // level 30 has nothing left to divide.
        if (split == first || split == last || std::max(split - first, last - split) > room) {
            // Halving by number works even where all middles coincide, and the sides differ by at
            // most one box. The axis is the one along which the middles spread widest.
            split = first + count / 2;
            const Vector3 size = middles.max - middles.min;
            const int axis = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
            std::nth_element(begin + first, begin + split, begin + last, [axis](const Entry& a, const Entry& b) {
                return along(a.middle, axis) < along(b.middle, axis);
            });
        }
        // The node was stored as a leaf and becomes an inner one here. Where its second child
        // stands is known only after the whole first side has been built.
        m_tree.nodes[node].left = -1;
        build(first, split, level + 1);
        m_tree.nodes[node].right = int(m_tree.nodes.size());
        build(split, last, level + 1);
    }

    void sortIndices() {
        m_tree.indices.reserve(m_entries.size());
        for (const Entry& entry : m_entries) m_tree.indices.push_back(entry.index);
    }

private:
    struct Cut {
        float cost = stage::infinity;
        int axis = -1, bin = 0;
        float start = 0, scale = 0; // bins a unit

        int binOf(const Entry& entry) const { return int((along(entry.middle, axis) - start) * scale); }
        bool below(const Entry& entry) const { return binOf(entry) < bin; }
    };

    // Sorts the boxes into bins along each axis and weighs the cuts between those.
    Cut cheapest(int first, int last, const Box& all, const Box& middles) {
        // One bin for every four boxes, but at least 4, and never more than m_bins: 100 boxes get
        // 25 if m_bins allows it.
        const int bins = std::min(m_bins, std::max(4, (last - first) / 4));
        Cut best;
        for (int axis = 0; axis < 3; ++axis) {
            Cut cut;
            cut.axis = axis;
            cut.start = along(middles.min, axis);
            // The factor just below one keeps the last middle inside the last bin. With 4 bins
            // over middles from 0 to 8, the middle 8 lands at 3.9996, in bin 3 and not 4.
            cut.scale = float(bins) * 0.9999f / (along(middles.max, axis) - cut.start);
            // Middles that coincide on this axis give an infinite scale or none at all. The test
            // is written so that a scale that is no number fails it too.
            if (!(cut.scale > 0 && cut.scale < stage::infinity)) continue;

            std::fill_n(m_content.begin(), bins, Bin());
            for (int i = first; i < last; ++i) {
                Bin& bin = m_content[std::clamp(cut.binOf(m_entries[i]), 0, bins - 1)];
                bin.box.add(m_entries[i].box);
                ++bin.count;
            }
            Box right;
            int rightCount = 0;
            // Adds up from the right first, so that the pass from the left can weigh each cut
            // without going over the boxes again.
            for (int i = bins - 1; i > 0; --i) {
                right.add(m_content[i].box);
                rightCount += m_content[i].count;
                // An empty side has infinite area, and infinity times zero is no number. Infinity
                // as the cost keeps such a cut from being chosen.
                m_content[i].fromHere = rightCount ? right.area() * float(rightCount) : stage::infinity;
            }
            Box left;
            int leftCount = 0;
            for (int i = 1; i < bins; ++i) {
                left.add(m_content[i - 1].box);
                leftCount += m_content[i - 1].count;
                if (!leftCount) continue;
                // With a step cost of 1, a whole area of 5 and two boxes of joint area 2 on each
                // side, this gives 1 + 10 * (4 + 4) / 5 = 17, against 40 for a leaf of four.
                cut.cost = m_stepCost + boxCost * (left.area() * float(leftCount) + m_content[i].fromHere) / all.area();
                cut.bin = i;
                if (cut.cost < best.cost) best = cut;
            }
        }
        return best;
    }

    struct Bin {
        Box box;
        int count = 0;
        float fromHere = 0; // what this one and all after it cost
    };
    // Shared by all levels of the recursion: cheapest refills the bins it uses and is done with
    // them before build goes deeper.
    std::array<Bin, mostBins> m_content;
    Tree& m_tree;
    std::vector<Entry> m_entries;
    const bool m_sah, m_severalInLeaf;
    const float m_stepCost;
    const int m_bins;
};

} // namespace

// Nothing is thrown at a caller, who may be written in any language.
namespace kestrevan::sandbox::binding {

// Gives an empty handle for missing bounds or a size below one. Otherwise the handle owns the
// tree, and its indices point into that, so they end with DestroyBVH.
BVHHandle CreateBVH(const BBox* bounds, std::int32_t size, std::int32_t useSah, std::int32_t useSplit,
                    float traversalCost, std::int32_t numBins, std::int32_t, float) {
    if (!bounds || size < 1) return {};
    try {
        constexpr float far = std::numeric_limits<float>::max() / 8;
        std::vector<Entry> entries(size);
        Box all;
        for (std::int32_t i = 0; i < size; ++i) {
            // Halving before adding keeps the sum of two large sides from overflowing, and the
            // limit keeps the distance between two middles finite.
            const auto middle = [](float low, float high) { return stage::clamp(low / 2 + high / 2, -far, far); };
            const auto& [min, max] = bounds[i];
            entries[i] = {bounds[i], {middle(min.x, max.x), middle(min.y, max.y), middle(min.z, max.z)}, i};
            all.add(bounds[i]);
        }
        auto tree = std::make_unique<Tree>();
        // A tree with one box in each leaf has the most nodes, twice the boxes less one: 5 for 3
        // boxes.
        tree->nodes.reserve(std::size_t(size) * 2 - 1);
        Builder builder(*tree, std::move(entries), useSah, useSplit, traversalCost, numBins);
        builder.build(0, size, 1);
        builder.sortIndices();
        // Braces are evaluated from left to right, so release must stay last: the entries before
        // it still read through tree.
        return {{all.min.x, all.min.y, all.min.z},
                {all.max.x, all.max.y, all.max.z},
                std::int32_t(tree->nodes.size()),
                size,
                tree->indices.data(),
                tree.release()};
    } catch (const std::exception&) { // no memory left
        return {};
    }
}

// The caller provides room for as many nodes as the handle counts. For a TLAS, both numbers of a
// leaf are replaced by the index of its first box, which fits trees with one box in each leaf.
void TransferToFlat(Node* nodes, BVHHandle tree, std::int32_t isTLAS) {
    if (!nodes || !tree.innerBvh) return;
    const Tree& from = *static_cast<const Tree*>(tree.innerBvh);
    std::copy(from.nodes.begin(), from.nodes.end(), nodes);
    if (!isTLAS) return;
    for (Node& node : std::span(nodes, from.nodes.size()))
        if (node.isLeaf()) node.left = node.right = from.indices[node.left];
}

// An empty handle holds null, and deleting that does nothing.
void DestroyBVH(BVHHandle tree) { delete static_cast<Tree*>(tree.innerBvh); }

} // namespace kestrevan::sandbox::binding
