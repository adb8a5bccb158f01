#include "native/terrain/surface.h"
#include <bit>

namespace terrafel {
namespace {

constexpr Int3 axes[3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
constexpr Int3 corner(int i) { return {i & 1, i >> 1 & 1, i >> 2}; }

// Packed into eight faces of two numbers; the lower four are folded over the upper ones.
std::uint16_t packed(Vector3 n) {
    const float size = std::abs(n.x) + std::abs(n.y) + std::abs(n.z);
    if (!(size > 0)) return packed(Vector3::up);
    n = n / size;
    float a = n.x, b = n.y;
    if (n.z < 0) {
        a = (1 - std::abs(n.y)) * (n.x < 0 ? -1 : 1);
        b = (1 - std::abs(n.x)) * (n.y < 0 ? -1 : 1);
    }
    const auto byte = [](float part) { return unsigned(stage::clamp((part + 1) * 127.5f + 0.5f, 0, 255)); };
    return std::uint16_t(byte(a) << 8 | byte(b));
}

struct Cell {
    Vector3 place; // from its lower corner, 0 to 1
    Vector3 normal;
    Weights weights{};
};

Cell read(const Volume& volume, Int3 lower) {
    float inside[8]; // above 0 below the surface
    float total = 0, parts[8]{};
    for (int i = 0; i < 8; ++i) {
        const Weights weights = volume.at(lower + corner(i));
        const int all = sum(weights);
        inside[i] = float(all) - 127.5f;
        total += float(all);
        for (int m = 0; m < volume.voxelBytes; ++m) parts[m] += weights[m];
    }
    Cell cell;
    for (int m = 0; m < volume.voxelBytes; ++m) cell.weights[m] = std::uint8_t(parts[m] * 255 / total + 0.5f);

    int crossings = 0;
    for (int axis = 0; axis < 3; ++axis)
        for (int i = 0; i < 8; ++i) {
            const int next = i | 1 << axis;
            if (next == i) continue;
            const float rise = inside[next] - inside[i];
            const Vector3 way{float(axes[axis].x), float(axes[axis].y), float(axes[axis].z)};
            cell.normal += way * -rise;
            if (inside[i] > 0 == inside[next] > 0) continue;
            const Int3 from = corner(i);
            cell.place += Vector3{float(from.x), float(from.y), float(from.z)} + way * (-inside[i] / rise);
            ++crossings;
        }
    cell.place = cell.place / float(crossings);
    return cell;
}

class Maker {
public:
    Maker(const Volume& volume, const Node& leaf, Surface& surface)
        : m_volume(volume)
        , m_cube(volume.cubeOf(leaf))
        , m_surface(surface)
        , m_known(std::size_t(side) * side * side, none) {}

    // Four cells meet at each edge between voxels that the surface crosses.
    void make() {
        const std::uint64_t own = (std::uint64_t(1) << m_cube.size().x) - 1;
        for (int y = m_cube.lower.y; y <= m_cube.upper.y; ++y)
            for (int z = m_cube.lower.z; z <= m_cube.upper.z; ++z) {
                const Int3 start{m_cube.lower.x, y, z};
                const std::uint64_t solid = m_volume.solidFrom(start);
                const std::uint64_t next[3] = {solid >> 1, m_volume.solidFrom(start + axes[1]),
                                               m_volume.solidFrom(start + axes[2])};
                for (int axis = 0; axis < 3; ++axis)
                    for (std::uint64_t crossed = (solid ^ next[axis]) & own; crossed; crossed &= crossed - 1) {
                        const int x = std::countr_zero(crossed);
                        addSquare(start + Int3{x, 0, 0}, axis, solid >> x & 1);
                    }
            }
    }

private:
    static constexpr int side = Volume::cube + 2;
    static constexpr std::uint16_t none = 0xFFFF;

    void addSquare(Int3 voxel, int axis, bool solid) {
        const Int3 u = axes[(axis + 1) % 3], v = axes[(axis + 2) % 3];
        std::uint16_t corners[4] = {vertex(voxel - u - v), vertex(voxel - v), vertex(voxel), vertex(voxel - u)};
        if (!solid) std::swap(corners[1], corners[3]);
        for (const int i : {0, 1, 2, 0, 2, 3}) m_surface.indices.push_back(corners[i]);
    }

    std::uint16_t vertex(Int3 cell) {
        const Int3 at = cell - m_cube.lower + Int3{1, 1, 1};
        std::uint16_t& known = m_known[(std::size_t(at.y) * side + at.z) * side + at.x];
        if (known != none) return known;
        const Cell found = read(m_volume, cell);
        // Rounded within the cell, so that neighbours get the same.
        const auto place = [](int from, float part) {
            return std::uint16_t((from + 31) * 256 + int(part * 256 + 0.5f));
        };
        const std::uint16_t x = place(at.x, found.place.x), y = place(at.y, found.place.y),
                            z = place(at.z, found.place.z), normal = packed(found.normal);
        if (m_volume.voxelBytes == 1) {
            known = std::uint16_t(m_surface.water.size());
            m_surface.water.push_back({x, y, z, x, y, z, normal, 0, 0, found.weights[0], 0});
        } else {
            known = std::uint16_t(m_surface.ground.size());
            auto& added = m_surface.ground.emplace_back(native::TerrainVertex{x, y, z, x, y, z, normal, 0, 0, {}});
            std::copy(found.weights.begin(), found.weights.end(), added.m);
        }
        return known;
    }

    const Volume& m_volume;
    const Box m_cube;
    Surface& m_surface;
    std::vector<std::uint16_t> m_known; // vertices by cell
};

} // namespace

void makeSurface(const Volume& volume, const Node& leaf, Surface& surface) {
    surface.ground.clear();
    surface.water.clear();
    surface.indices.clear();
    Maker(volume, leaf, surface).make();
}

} // namespace terrafel
