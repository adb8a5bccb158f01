/*
 * Holds a box of voxel weights and keeps the octree of nodes drawn from it up to date. Edits write
 * to the memory at once but only note the box they touched; the next update turns these boxes into
 * one bit per voxel, adds or removes leaves where the surface came or went, and marks the meshes
 * above them. By the distance of the eye it also decides which nodes are drawn and where they join
 * coarser ones. The client learns of changes through stamps in the records. Nodes and counter are
 * shared by all volumes.
 */
#include "native/terrain/volume.h"
#include <algorithm>
#include <bit>
#include <cstring>
#include <ranges>
#include <set>

namespace terrafel {
namespace {

// Counts cells, of which there is one less than voxels: 33 voxels make one leaf, 34 make two. A
// single voxel has no cell but still gets a leaf.
Int3 leavesOf(const Box& region) {
    const auto along = [](int voxels) { return std::max(1, (voxels - 1 + Volume::cube - 1) / Volume::cube); };
    const Int3 size = region.size();
    return {along(size.x), along(size.y), along(size.z)};
}

bool solidAt(const std::uint8_t* voxel, int bytes) {
    if (bytes == 1) return isSolid(*voxel);
    std::uint64_t weights;
    std::memcpy(&weights, voxel, 8);
    // Adds eight bytes at once: first in pairs to four sums of 16 bits, which the multiplication
    // then gathers in the top 16. The most is 8 * 255 = 2040, so no sum spills into the next.
    constexpr std::uint64_t even = 0x00FF00FF00FF00FF;
    const std::uint64_t pairs = (weights & even) + (weights >> 8 & even);
    return isSolid(int(pairs * 0x0001000100010001 >> 48));
}

} // namespace

// m_own has to be declared before m_memory, which may point into it. The height is the least whose
// cube holds the longest axis: 5 leaves need height 3, as 1 << 3 is 8.
Volume::Volume(Box region, int voxelBytes, std::uint8_t* memory, bool writable)
    : region(region)
    , voxelBytes(voxelBytes)
    , m_own(memory ? 0 : native::terrainBytes(region.size().x, region.size().y, region.size().z, voxelBytes))
    , m_memory(memory ? memory : m_own.data())
    , m_writable(writable)
    , m_leaves(leavesOf(region))
    , m_rowWords(std::size_t(region.size().x) / 64 + 2) {
    while (1 << m_height < std::max({m_leaves.x, m_leaves.y, m_leaves.z})) ++m_height;
    m_solid.resize(m_rowWords * region.size().y * region.size().z);
    // With all of it touched, the first update fills m_solid and builds the tree.
    touched(region);
}

Volume::~Volume() { drop(m_root); }

// Rows along x follow each other in z, then in y, so a layer of one height is contiguous, as fill
// needs. With 10 voxels along x and 20 along z, the one at 1, 2, 3 from the lower corner is number
// (2 * 20 + 3) * 10 + 1 = 431. The voxel must lie in the region.
std::uint8_t* Volume::addressOf(Int3 voxel) const {
    const Int3 at = voxel - region.lower, size = region.size();
    return m_memory + ((std::size_t(at.y) * size.z + at.z) * size.x + at.x) * voxelBytes;
}

Weights Volume::at(Int3 voxel) const {
    const std::uint8_t* const there = addressOf(region.nearest(voxel));
    // The other seven weights are zero, so sums work for water as for ground.
    if (voxelBytes == 1) return {*there};
    Weights weights;
    std::memcpy(weights.data(), there, sizeof weights);
    return weights;
}

void Volume::change(Box box, const std::function<Weights(Int3)>& changed) {
    if (!m_writable) throw Failure{Status::readOnly, "The volume is read-only."};
    box = box.common(region);
    if (box.none()) return;
    // Has to come before the first write, or discard would bring back voxels already changed.
    Box{leafAt(box.lower), leafAt(box.upper)}.each([this](Int3 leaf) { keep(leaf); });
    // Each voxel is written before the next is asked for: a function that reads the volume sees
    // those before it, in the order of y, z, x, already changed.
    box.each([&](Int3 voxel) { std::memcpy(addressOf(voxel), changed(voxel).data(), voxelBytes); });
    touched(box);
}

void Volume::fill(const std::function<Weights(int height)>& layer) {
    if (!m_writable) throw Failure{Status::readOnly, "The volume is read-only."};
    const std::size_t voxels = std::size_t(region.size().x) * region.size().z;
    for (int y = region.lower.y; y <= region.upper.y; ++y) {
        const Weights weights = layer(y);
        std::uint8_t* to = addressOf({region.lower.x, y, region.lower.z});
        for (std::size_t i = 0; i < voxels; ++i, to += voxelBytes) std::memcpy(to, weights.data(), voxelBytes);
    }
    // Otherwise a later discard would put cubes of the old content into the new.
    accept();
    touched(region);
}

// Copies a leaf only if it has no entry yet, so further changes leave the accepted weights as they
// are.
void Volume::keep(Int3 leaf) {
    const auto [kept, missing] =
        m_before.try_emplace((std::size_t(leaf.y) * m_leaves.z + leaf.z) * m_leaves.x + leaf.x);
    if (missing) cubeAt(leaf).each([&](Int3 voxel) { kept->second.push_back(at(voxel)); });
}

void Volume::discard() {
    for (const auto& [number, before] : m_before) {
        // Undoes the numbering in keep. With 3 leaves along x and 4 along z, leaf 2, 1, 3 has
        // number (1 * 4 + 3) * 3 + 2 = 23; back from that, 23 % 3 = 2, 23 / 3 / 4 = 1 and 23 / 3 %
        // 4 = 3.
        const Box cube = cubeAt(
            {int(number % m_leaves.x), int(number / m_leaves.x / m_leaves.z), int(number / m_leaves.x % m_leaves.z)});
        auto next = before.begin();
        // The weights come back in the order keep stored them, as both walk the same cube with
        // each.
        cube.each([&](Int3 voxel) { std::memcpy(addressOf(voxel), (next++)->data(), voxelBytes); });
        touched(cube);
    }
    m_before.clear();
}

Int3 Volume::leafAt(Int3 voxel) const {
    const Int3 at = region.nearest(voxel) - region.lower;
    // Of 33 voxels the last would fall into a leaf 1 that does not exist; the limit puts it into
    // leaf 0.
    return stage::min(Int3{at.x / cube, at.y / cube, at.z / cube}, m_leaves - Int3{1, 1, 1});
}

Box Volume::cubeAt(Int3 leaf) const {
    const Int3 lower = region.lower + leaf * cube, last = m_leaves - Int3{1, 1, 1};
    return {lower,
            {leaf.x == last.x ? region.upper.x : lower.x + cube - 1,
             leaf.y == last.y ? region.upper.y : lower.y + cube - 1,
             leaf.z == last.z ? region.upper.z : lower.z + cube - 1}};
}

std::size_t Volume::rowAt(int y, int z) const {
    const Int3 at = region.nearest({region.lower.x, y, z}) - region.lower;
    return (std::size_t(at.y) * region.size().z + at.z) * m_rowWords;
}

// Reads whole rows whatever the box spans in x, as bits are written by full words. The spare words
// at a row's end stay zero.
void Volume::readSolid(Box box) {
    const int width = region.size().x;
    for (int y = box.lower.y; y <= box.upper.y; ++y)
        for (int z = box.lower.z; z <= box.upper.z; ++z) {
            std::uint64_t* row = &m_solid[rowAt(y, z)];
            const std::uint8_t* voxel = addressOf({region.lower.x, y, z});
            for (int x = 0; x < width; x += 64) {
                std::uint64_t bits = 0;
                for (int i = 0; i < std::min(64, width - x); ++i, voxel += voxelBytes)
                    bits |= std::uint64_t(solidAt(voxel, voxelBytes)) << i;
                *row++ = bits;
            }
        }
}

std::uint64_t Volume::solidFrom(Int3 voxel) const {
    const auto from = std::size_t(voxel.x - region.lower.x), shift = from % 64;
    const std::uint64_t* words = &m_solid[rowAt(voxel.y, voxel.z) + from / 64];
    // A row position of 70 takes 58 bits from word 1 and 6 from word 2. Without a shift the second
    // word must be left out, since shifting by 64 is undefined.
    return shift ? words[0] >> shift | words[1] << (64 - shift) : words[0];
}

// Its cells reach the voxels where the next ones begin.
bool Volume::hasSurface(Int3 leaf) const {
    const Int3 lower = region.lower + leaf * cube;
    const Box corners = Box{lower, lower + Int3{cube, cube, cube}}.common(region);
    // At most 33 voxels in a row, so one call of solidFrom covers it. Each row is compared with
    // what it would be if all were like the first voxel.
    const std::uint64_t all = (std::uint64_t(1) << corners.size().x) - 1;
    const std::uint64_t first = solidFrom(lower) & 1 ? all : 0;
    for (int y = corners.lower.y; y <= corners.upper.y; ++y)
        for (int z = corners.lower.z; z <= corners.upper.z; ++z)
            if ((solidFrom({lower.x, y, z}) & all) != first) return true;
    return false;
}

void Volume::setLevels(int finest, int coarsest) {
    // A place is a 256th of a cell, and a whole number of voxels at the region's border.
    coarsest = std::clamp(coarsest, 0, std::min(m_height, 8));
    finest = std::clamp(finest, 0, coarsest);
    if (std::tie(finest, coarsest) == std::tie(m_finest, m_coarsest)) return;
    std::tie(m_finest, m_coarsest) = std::tie(finest, coarsest);
    for (auto& [handle, node] : nodes)
        if (node.volume == this) {
            // A node that loses its mesh is stamped as well as one that gains it.
            const bool had = std::exchange(node.record.hasMesh, hasMeshes(node.record.height));
            if (had || node.record.hasMesh) stamp(node, &TfOctreeNode::meshLastChanged);
            chooseLevel(node);
        }
}

bool Volume::update(Vector3 eye, float detail) {
    // Comes first, so that nodes added by findChanged are already judged for this eye, and the
    // choice below knows what is drawn.
    look(eye, detail);
    findChanged();
    // The client makes 16 meshes in a frame, and puts off the rest of the tree with those that are left: where levels
    // changed then, some would be missing. What is drawn comes first, and of that what has waited longest.
    std::vector<unsigned> next;
    std::ranges::copy(m_changed | std::views::take(1000), std::back_inserter(next)); // huge worlds have many
    const auto some = next.begin() + std::min<std::ptrdiff_t>(std::ssize(next), 15);
    std::ranges::partial_sort(next, some, {}, [](unsigned handle) {
        const TfOctreeNode& record = nodes.at(handle).record;
        return std::pair(!record.renderThisNode, record.meshLastChanged);
    });
    for (const unsigned handle : std::ranges::subrange(next.begin(), some)) {
        // The new stamp also sends the node to the back of the queue should it change again.
        stamp(nodes.at(handle), &TfOctreeNode::meshLastChanged);
        m_changed.erase(handle);
    }
    return m_changed.empty();
}

void Volume::look(Vector3 eye, float detail) {
    detail = detail > 1 ? detail : 1; // else neighbours could be more than a level apart
    // Who stands where levels meet and sways sees none change.
    const Vector3 way = eye - m_eye;
    // Measured from the last eye that was taken over, not from the last call, so slow steps add up
    // until they pass 4 voxels.
    if (detail == m_detail && std::max({std::abs(way.x), std::abs(way.y), std::abs(way.z)}) <= cube / 8) return;
    if (!std::isfinite(length(eye))) return;
    m_eye = eye;
    m_detail = detail;
    for (auto& [handle, node] : nodes)
        if (node.volume == this) chooseLevel(node);
}

void Volume::findChanged() {
    if (m_touched.empty()) return;
    if (!m_root) m_root = add(nullptr, region.lower, m_height).handle;
    const auto less = [](Int3 a, Int3 b) { return std::tie(a.y, a.z, a.x) < std::tie(b.y, b.z, b.x); };
    std::set<Int3, decltype(less)> leaves(less);
    for (const Box& box : std::exchange(m_touched, {})) {
        // All boxes are read before the loop below asks for surfaces, as a leaf's cells can reach
        // into a box that comes later.
        readSolid(box);
        // Those before it reach to where it begins, and normals look a voxel further.
        const Int3 one{1, 1, 1};
        // A change at voxel 33 alone reaches back to 31 and so takes in leaf 0 too. The set keeps
        // a leaf from being handled twice.
        Box{leafAt(box.lower - one - one), leafAt(box.upper + one)}.each([&](Int3 leaf) { leaves.insert(leaf); });
    }
    for (const Int3 leaf : leaves) {
        const bool surface = hasSurface(leaf);
        const Node* const node = find(leaf, surface);
        if (!node) continue;
        // Marks before removing: afterwards the leaf is gone, and the way up with it.
        for (const Node* above = node; above; above = above->parent ? &nodes.at(above->parent) : nullptr)
            if (above->record.hasMesh) m_changed.insert(above->handle);
        if (!surface) remove(*node);
    }
}

// Handles count from 1 across all volumes, which leaves 0 to mean none.
Node& Volume::add(Node* parent, Int3 corner, int height) {
    static unsigned last = 0;
    ++last;
    Node& node = nodes[last] = {this, last, parent ? parent->handle : 0, {}};
    node.record.posX = corner.x;
    node.record.posY = corner.y;
    node.record.posZ = corner.z;
    std::ranges::fill(node.record.children, native::noOctreeNode);
    node.record.height = std::uint8_t(height);
    node.record.hasMesh = hasMeshes(height);
    node.record.cppIndex = std::int16_t(last);
    stamp(node, &TfOctreeNode::propertiesLastChanged);
    chooseLevel(node);
    return node;
}

Node* Volume::find(Int3 leaf, bool make) {
    Node* node = &nodes.at(m_root);
    for (int height = m_height; height-- > 0;) {
        // Each bit of the leaf's place, from the highest down, picks a half along its axis. In a
        // tree of height 3, leaf 5, 2, 3 goes through the corners 4, 3 and 5.
        const int corner = (leaf.x >> height & 1) * 4 + (leaf.y >> height & 1) * 2 + (leaf.z >> height & 1);
        std::uint32_t& child = node->record.children[corner];
        if (child == native::noOctreeNode) {
            if (!make) return nullptr;
            const Int3 at{leaf.x >> height << height, leaf.y >> height << height, leaf.z >> height << height};
            // The map may grow here, but an unordered_map keeps references to its elements valid,
            // so node and child still hold.
            Node& added = add(node, region.lower + at * cube, height);
            added.record.cornerID = std::uint8_t(corner);
            child = added.handle;
            stamp(*node, &TfOctreeNode::structureLastChanged);
        }
        node = &nodes.at(child);
    }
    return node;
}

// Passes the time up to the root, so that a reader going down can skip branches with nothing new.
void Volume::stamp(Node& node, std::uint32_t TfOctreeNode::* part) {
    node.record.*part = ++now;
    for (unsigned above = node.handle; above; above = nodes.at(above).parent)
        nodes.at(above).record.nodeOrChildrenLastChanged = now;
}

// The root stays even when empty. After drop the argument no longer exists, so only the parent is
// used from there on.
void Volume::remove(const Node& node) {
    if (!node.parent) return;
    Node& parent = nodes.at(node.parent);
    std::ranges::replace(parent.record.children, node.handle, native::noOctreeNode);
    drop(node.handle);
    stamp(parent, &TfOctreeNode::structureLastChanged);
    if (std::ranges::all_of(parent.record.children, [](unsigned child) { return child == native::noOctreeNode; }))
        remove(parent);
}

// Handles that are not in the map end the descent; so does a root of 0, when there was no update
// yet.
void Volume::drop(unsigned handle) {
    const auto node = nodes.extract(handle);
    if (!node) return;
    m_changed.erase(handle);
    for (const unsigned child : node.mapped().record.children) drop(child);
}

// Says the same of a place whoever asks, so a node knows of its neighbours without looking for them. As distances count
// along the longest axis, these are at most one level apart.
bool Volume::isDivided(Int3 corner, int height) const {
    if (height > m_coarsest) return true;
    if (height <= m_finest) return false;
    // Distance is zero or less inside the node. With detail 1, a node of height 1 is 64 wide: an
    // eye 36 voxels beyond its face divides it, one at 64 or more does not.
    const auto side = float(cube << height);
    const auto beside = [&](float eye, int lower) { return std::max(float(lower) - eye, eye - float(lower) - side); };
    return std::max({beside(m_eye.x, corner.x), beside(m_eye.y, corner.y), beside(m_eye.z, corner.z)}) <
           m_detail * side;
}

void Volume::chooseLevel(Node& node) {
    TfOctreeNode& record = node.record;
    const Int3 corner{record.posX, record.posY, record.posZ};
    const int height = record.height, side = cube << height;
    const auto isSmallEnough = [&](Int3 place) { // for what has its corner there
        // Rounds down to where the parent begins: with a side of 32, a place 96 from the region's
        // start belongs to a parent at 64.
        const auto start = [&](int lower, int at) { return lower + ((at - lower) / side / 2) * side * 2; };
        return isDivided(region.lower.merged(place, start), height + 1);
    };
    // Asking the parent is enough: if it is divided, so are those above it, which are larger and
    // no farther away. So on each way down just one level is drawn.
    const bool isDrawn = isSmallEnough(corner) && !isDivided(corner, height);
    std::uint8_t joins = 0;
    for (int face = 0; face < 6 && isDrawn; ++face) {
        const Int3 next = corner + outOf(face) * side;
        // A neighbour needs at least one cell inside the region. This check must come first, as
        // the rounding above goes wrong for places before the region's start.
        const bool hasCells = region.contains(next + Int3{1, 1, 1});
        if (hasCells && !isSmallEnough(next)) joins |= std::uint8_t(1 << face);
    }
    // Without a difference there is no stamp, so a moving eye costs the client nothing where
    // levels stay.
    if (isDrawn == bool(record.renderThisNode) && joins == record.transitionCode) return;
    record.renderThisNode = isDrawn;
    record.transitionCode = joins;
    stamp(node, &TfOctreeNode::propertiesLastChanged);
}

} // namespace terrafel
