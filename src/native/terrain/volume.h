// Smooth ground or water: a box of voxels with weights of how much is there. The surface runs where the weights of a
// voxel sum to 127.5. It is cut into cubes of 32 voxels, the leaves of an octree. Each node above them has 32 cells a
// side as well, twice as wide in each level, and a mesh of its own: what is far from the eye is drawn by few large
// nodes.
#pragma once
#include "native/terrain/entries.h"
#include "stage/core/maths.h"
#include <array>
#include <functional>
#include <set>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

namespace terrafel {

using native::TfOctreeNode;
using stage::Int3;
using stage::Vector3;

enum class Status { success, unknownHandle, badArgument, readOnly, failed };
struct Failure {
    Status status;
    std::string message;
};

struct Box {
    Int3 lower, upper; // inclusive

    Int3 size() const { return upper - lower + Int3{1, 1, 1}; }
    bool none() const { return lower.x > upper.x || lower.y > upper.y || lower.z > upper.z; }
    Box common(const Box& other) const { return {stage::max(lower, other.lower), stage::min(upper, other.upper)}; }
    bool contains(Int3 voxel) const { return nearest(voxel) == voxel; }
    Int3 nearest(Int3 voxel) const { return stage::max(lower, stage::min(upper, voxel)); }
    template <class Visit> void each(Visit visit) const {
        for (int y = lower.y; y <= upper.y; ++y)
            for (int z = lower.z; z <= upper.z; ++z)
                for (int x = lower.x; x <= upper.x; ++x) visit(Int3{x, y, z});
    }
};

using Weights = std::array<std::uint8_t, 8>; // one for each material; water has but the first
constexpr int sum(const Weights& weights) {
    int all = 0;
    for (const int weight : weights) all += weight;
    return all;
}
constexpr bool isSolid(int sum) { return sum > 127; }

constexpr Int3 axes[3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
// The way out of a node through each of its six faces.
constexpr Int3 outOf(int face) { return axes[face / 2] * (face % 2 ? 1 : -1); }

class Volume;

struct Node {
    Volume* volume;
    unsigned handle, parent; // 0: none
    TfOctreeNode record;
};
// Of all volumes.
inline std::unordered_map<unsigned, Node> nodes;
// Counts changes: whoever has seen all up to a time looks for later ones.
inline unsigned now = 1;

class Volume {
public:
    static constexpr int cube = 32;

    // Without memory it has its own.
    Volume(Box region, int voxelBytes, std::uint8_t* memory, bool writable);
    Volume(const Volume&) = delete;
    ~Volume();

    const Box region;
    const int voxelBytes; // 8 of ground, 1 of water

    // The border repeats outward.
    Weights at(Int3 voxel) const;
    int sumAt(Int3 voxel) const { return sum(at(voxel)); }
    // What becomes of each voxel in the box.
    void change(Box box, const std::function<Weights(Int3)>& changed);
    // Everything anew; nothing of it can be discarded.
    void fill(const std::function<Weights(int height)>& layer);
    void accept() { m_before.clear(); }
    void discard();

    // Which levels have meshes; the leaves are of level 0.
    void setLevels(int finest, int coarsest);
    // Sorts out which nodes are drawn for an eye there, and some whose meshes have changed; false while there are more.
    // A node is as large as its distance at most, divided by `detail`.
    bool update(Vector3 eye, float detail);
    unsigned root() const { return m_root; } // 0 before the first update
    // Behind the other faces lie nodes of the same parent, which are as fine.
    bool canMeetCoarser(const Node& node, int face) const {
        return node.record.height < m_coarsest && (node.record.cornerID >> (2 - face / 2) & 1) == face % 2;
    }

    // 64 voxels of a row from x on, a bit for each that is solid. None is beyond the region.
    std::uint64_t solidFrom(Int3 voxel) const;
    bool isSolid(Int3 voxel) const { return solidFrom(voxel) & 1; }

private:
    std::uint8_t* addressOf(Int3 voxel) const;
    void keep(Int3 leaf);
    void touched(Box box) { m_touched.push_back(box); }
    std::size_t rowAt(int y, int z) const;
    void readSolid(Box box);
    Int3 leafAt(Int3 voxel) const;
    // The last one along an axis takes the region's last voxel, too.
    Box cubeAt(Int3 leaf) const;
    bool hasSurface(Int3 leaf) const;

    Node& add(Node* parent, Int3 corner, int height);
    // Null when there is none and none is to be made.
    Node* find(Int3 leaf, bool make);
    void stamp(Node& node, std::uint32_t TfOctreeNode::* part);
    // With all above it that then have nothing below them.
    void remove(const Node& node);
    void drop(unsigned node);

    bool hasMeshes(int height) const { return height >= m_finest && height <= m_coarsest; }
    void findChanged();
    void look(Vector3 eye, float detail);
    // Whether smaller nodes are drawn in place of one that has its corner there.
    bool isDivided(Int3 corner, int height) const;
    void chooseLevel(Node& node);

    std::vector<std::uint8_t> m_own;
    std::uint8_t* const m_memory;
    const bool m_writable;
    const Int3 m_leaves; // along each axis
    int m_height = 0;    // of the octree
    unsigned m_root = 0;
    std::size_t m_rowWords; // one more than there are, as two are read at once
    std::vector<std::uint64_t> m_solid;
    std::vector<Box> m_touched;
    std::set<unsigned> m_changed; // nodes whose meshes the client does not yet know to be others

    int m_finest = 0, m_coarsest = 0;
    Vector3 m_eye;
    float m_detail = 1;
    std::unordered_map<std::size_t, std::vector<Weights>> m_before; // by leaf, as they were last accepted
};

} // namespace terrafel
