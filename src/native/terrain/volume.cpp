#include "native/terrain/volume.h"
#include <algorithm>
#include <bit>
#include <cstring>
#include <set>

namespace terrafel {
namespace {

Int3 leavesOf(const Box& region) {
    const auto along = [](int voxels) { return std::max(1, (voxels - 1 + Volume::cube - 1) / Volume::cube); };
    const Int3 size = region.size();
    return {along(size.x), along(size.y), along(size.z)};
}

bool solidAt(const std::uint8_t* voxel, int bytes) {
    if (bytes == 1) return isSolid(*voxel);
    std::uint64_t weights;
    std::memcpy(&weights, voxel, 8);
    constexpr std::uint64_t even = 0x00FF00FF00FF00FF;
    const std::uint64_t pairs = (weights & even) + (weights >> 8 & even);
    return isSolid(int(pairs * 0x0001000100010001 >> 48));
}

} // namespace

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
    touched(region);
}

Volume::~Volume() { drop(m_root); }

std::uint8_t* Volume::addressOf(Int3 voxel) const {
    const Int3 at = voxel - region.lower, size = region.size();
    return m_memory + ((std::size_t(at.y) * size.z + at.z) * size.x + at.x) * voxelBytes;
}

Weights Volume::at(Int3 voxel) const {
    Weights weights{};
    std::memcpy(weights.data(), addressOf(region.nearest(voxel)), voxelBytes);
    return weights;
}

void Volume::change(Box box, const std::function<Weights(Int3)>& changed) {
    if (!m_writable) throw Failure{Status::readOnly, "The volume is read-only."};
    box = box.common(region);
    if (box.none()) return;
    Box{leafAt(box.lower), leafAt(box.upper)}.each([this](Int3 leaf) { keep(leaf); });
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
    accept();
    touched(region);
}

void Volume::keep(Int3 leaf) {
    const auto [kept, missing] =
        m_before.try_emplace((std::size_t(leaf.y) * m_leaves.z + leaf.z) * m_leaves.x + leaf.x);
    if (missing) cubeAt(leaf).each([&](Int3 voxel) { kept->second.push_back(at(voxel)); });
}

void Volume::discard() {
    for (const auto& [number, before] : m_before) {
        const Box cube = cubeAt(
            {int(number % m_leaves.x), int(number / m_leaves.x / m_leaves.z), int(number / m_leaves.x % m_leaves.z)});
        auto next = before.begin();
        cube.each([&](Int3 voxel) { std::memcpy(addressOf(voxel), (next++)->data(), voxelBytes); });
        touched(cube);
    }
    m_before.clear();
}

Int3 Volume::leafAt(Int3 voxel) const {
    const Int3 at = region.nearest(voxel) - region.lower;
    return stage::min(Int3{at.x / cube, at.y / cube, at.z / cube}, m_leaves - Int3{1, 1, 1});
}

Box Volume::cubeAt(Int3 leaf) const {
    const Int3 lower = region.lower + leaf * cube, last = m_leaves - Int3{1, 1, 1};
    return {lower,
            {leaf.x == last.x ? region.upper.x : lower.x + cube - 1,
             leaf.y == last.y ? region.upper.y : lower.y + cube - 1,
             leaf.z == last.z ? region.upper.z : lower.z + cube - 1}};
}

Box Volume::cubeOf(const Node& leaf) const {
    return cubeAt(leafAt({leaf.record.posX, leaf.record.posY, leaf.record.posZ}));
}

std::size_t Volume::rowAt(int y, int z) const {
    const Int3 at = region.nearest({region.lower.x, y, z}) - region.lower;
    return (std::size_t(at.y) * region.size().z + at.z) * m_rowWords;
}

void Volume::readSolid(Box box) {
    const int width = region.size().x;
    for (int y = box.lower.y; y <= box.upper.y; ++y)
        for (int z = box.lower.z; z <= box.upper.z; ++z) {
            std::uint64_t* const start = &m_solid[rowAt(y, z)];
            std::uint64_t* row = start;
            const std::uint8_t* voxel = addressOf({region.lower.x, y, z});
            std::uint64_t bits = solidAt(voxel, voxelBytes); // the border's repetition
            for (int i = 1; i <= width; ++i, voxel += voxelBytes) {
                if (i % 64 == 0) *row++ = std::exchange(bits, 0);
                bits |= std::uint64_t(solidAt(voxel, voxelBytes)) << i % 64;
            }
            const std::uint64_t beyond = solidAt(voxel - voxelBytes, voxelBytes) ? ~std::uint64_t(0) : 0;
            if ((width + 1) % 64 == 0) *row++ = std::exchange(bits, 0);
            *row++ = bits | beyond << (width + 1) % 64;
            std::fill(row, start + m_rowWords, beyond);
        }
}

std::uint64_t Volume::solidFrom(Int3 voxel) const {
    const auto from = std::size_t(voxel.x - region.lower.x + 1), shift = from % 64;
    const std::uint64_t* words = &m_solid[rowAt(voxel.y, voxel.z) + from / 64];
    return shift ? words[0] >> shift | words[1] << (64 - shift) : words[0];
}

bool Volume::hasSurface(Int3 leaf) const {
    const Box cube = cubeAt(leaf);
    const std::uint64_t wanted = (std::uint64_t(1) << (cube.size().x + 1)) - 1;
    const std::uint64_t first = solidFrom(cube.lower) & 1 ? wanted : 0;
    for (int y = cube.lower.y; y <= cube.upper.y + 1; ++y)
        for (int z = cube.lower.z; z <= cube.upper.z + 1; ++z)
            if ((solidFrom({cube.lower.x, y, z}) & wanted) != first) return true;
    return false;
}

void Volume::update() {
    if (m_touched.empty()) return;
    if (!m_root) m_root = add(nullptr, region.lower, m_height).handle;
    const auto less = [](Int3 a, Int3 b) { return std::tie(a.y, a.z, a.x) < std::tie(b.y, b.z, b.x); };
    std::set<Int3, decltype(less)> leaves(less);
    for (const Box& box : std::exchange(m_touched, {})) {
        readSolid(box);
        const Int3 one{1, 1, 1}; // neighbours look one voxel over the border
        Box{leafAt(box.lower - one), leafAt(box.upper + one)}.each([&](Int3 leaf) { leaves.insert(leaf); });
    }
    for (const Int3 leaf : leaves) {
        const bool surface = hasSurface(leaf);
        Node* const node = find(leaf, surface);
        if (!node || (!surface && !node->record.hasMesh)) continue;
        node->record.hasMesh = surface;
        stamp(*node, &TfOctreeNode::meshLastChanged);
        if (!surface) dropEmpty(node->parent);
    }
}

Node& Volume::add(Node* parent, Int3 corner, int height) {
    static unsigned last = 0;
    ++last;
    Node& node = nodes[last] = {this, last, parent ? parent->handle : 0, {}};
    node.record.posX = corner.x;
    node.record.posY = corner.y;
    node.record.posZ = corner.z;
    std::ranges::fill(node.record.children, native::noOctreeNode);
    node.record.height = std::uint8_t(height);
    node.record.renderThisNode = height == 0;
    node.record.cppIndex = std::int16_t(last);
    stamp(node, &TfOctreeNode::propertiesLastChanged);
    return node;
}

Node* Volume::find(Int3 leaf, bool make) {
    Node* node = &nodes.at(m_root);
    for (int height = m_height; height-- > 0;) {
        const int corner = (leaf.x >> height & 1) * 4 + (leaf.y >> height & 1) * 2 + (leaf.z >> height & 1);
        std::uint32_t& child = node->record.children[corner];
        if (child == native::noOctreeNode) {
            if (!make) return nullptr;
            const Int3 at{leaf.x >> height << height, leaf.y >> height << height, leaf.z >> height << height};
            Node& added = add(node, region.lower + at * cube, height);
            added.record.cornerID = std::uint8_t(corner);
            child = added.handle;
            stamp(*node, &TfOctreeNode::structureLastChanged);
        }
        node = &nodes.at(child);
    }
    return node;
}

void Volume::stamp(Node& node, std::uint32_t TfOctreeNode::* part) {
    node.record.*part = ++now;
    for (unsigned above = node.handle; above; above = nodes.at(above).parent)
        nodes.at(above).record.nodeOrChildrenLastChanged = now;
}

// Cubes below which no surface is left.
void Volume::dropEmpty(unsigned parent) {
    while (parent) {
        Node& node = nodes.at(parent);
        for (const unsigned child : node.record.children)
            if (child != native::noOctreeNode)
                if (const auto& below = nodes.at(child).record;
                    below.hasMesh ||
                    std::ranges::any_of(below.children, [](unsigned c) { return c != native::noOctreeNode; }))
                    return;
        for (unsigned& child : node.record.children) drop(std::exchange(child, native::noOctreeNode));
        stamp(node, &TfOctreeNode::structureLastChanged);
        parent = node.parent;
    }
}

void Volume::drop(unsigned handle) {
    const auto node = nodes.extract(handle);
    if (!node) return;
    for (const unsigned child : node.mapped().record.children) drop(child);
}

} // namespace terrafel
