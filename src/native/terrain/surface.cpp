#include "native/terrain/surface.h"
#include <bit>

namespace terrafel {
namespace {

constexpr std::uint16_t none = 0xFFFF;

Vector3 direction(int axis) { return {float(axes[axis].x), float(axes[axis].y), float(axes[axis].z)}; }
int along(Int3 v, int axis) { return axis == 0 ? v.x : axis == 1 ? v.y : v.z; }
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

// Where the surface runs between two neighbouring voxels.
struct Crossing {
    float part; // of the way from the lower to the upper one
    Vector3 normal;
    Weights weights{};
};

Crossing read(const Volume& volume, Int3 lower, int axis) {
    const auto inside = [&](Int3 voxel) { return float(volume.sumAt(voxel)) - 127.5f; }; // above 0 below the surface
    const float from = inside(lower), to = inside(lower + axes[axis]), part = from / (from - to);
    Vector3 rise;
    float total = 0, parts[8]{};
    for (const int end : {0, 1}) {
        const Int3 voxel = lower + axes[axis] * end;
        const float near = end ? part : 1 - part;
        const auto add = [&](Int3 place, Vector3 way) {
            const Weights weights = volume.at(place);
            const int all = sum(weights);
            rise += way * (float(all) * near);
            total += float(all) * near;
            for (int m = 0; m < volume.voxelBytes; ++m) parts[m] += float(weights[m]) * near;
        };
        add(voxel, {});
        for (int beside = 0; beside < 3; ++beside) {
            if (beside == axis) continue;
            add(voxel + axes[beside], direction(beside) / 2);
            add(voxel - axes[beside], direction(beside) / -2);
        }
    }
    Crossing found{part, -rise - direction(axis) * (to - from)};
    for (int m = 0; m < volume.voxelBytes; ++m) found.weights[m] = std::uint8_t(parts[m] * 255 / total + 0.5f);
    return found;
}

// Lines on the sides of cells, between the places where the surface crosses their edges: from each place to the next.
// Together they run round in closed outlines.
template <std::size_t Edges> class Lines {
public:
    Lines() { m_next.fill(none); }

    // Solid corners of a square are cut off by a line each, from the edge behind them to the one before.
    void addSquare(const std::array<bool, 4>& solid, const std::array<int, 4>& edges) {
        for (int i = 0; i < 4; ++i) {
            if (!solid[i] || solid[(i + 1) % 4]) continue;
            int first = i;
            while (solid[(first + 3) % 4]) first = (first + 3) % 4;
            const int end = edges[(first + 3) % 4];
            m_next[edges[i]] = std::uint8_t(end);
            m_reached[end] = true;
        }
    }
    // Goes on from the line that ends on one of these edges to the one that begins on another.
    void join(const std::array<int, 3>& edges) {
        for (const int end : edges)
            for (const int start : edges)
                if (m_reached[end] && m_next[end] == none && m_next[start] != none && !m_reached[start]) {
                    m_next[end] = std::uint8_t(start);
                    return;
                }
    }
    // Fills each outline with triangles.
    void fill(auto addTriangle) {
        for (std::uint8_t first = 0; first < Edges; ++first) {
            std::uint8_t before = std::exchange(m_next[first], none);
            while (before != none && before != first) {
                const std::uint8_t at = std::exchange(m_next[before], none);
                if (at != first) addTriangle(first, before, at);
                before = at;
            }
        }
    }

private:
    static constexpr std::uint8_t none = 0xFF;
    std::array<std::uint8_t, Edges> m_next;
    std::array<bool, Edges> m_reached{};
};

// The triangles of a cell, by which of its corners are solid. An edge has the number of its lower corner and 8 for each
// axis before its own.
using Triangles = std::vector<std::array<std::uint8_t, 3>>;
const std::array<Triangles, 256>& trianglesOfCells() {
    static const auto all = [] {
        std::array<Triangles, 256> made;
        for (int solid = 0; solid < 256; ++solid) {
            Lines<24> lines;
            for (int face = 0; face < 6; ++face) {
                const int axis = face / 2, upper = face % 2, start = upper << axis;
                const int u = 1 << (axis + 1 + upper) % 3, v = 1 << (axis + 2 - upper) % 3;
                const std::array<int, 4> round{start, start | u, start | u | v, start | v};
                std::array<bool, 4> corners;
                std::array<int, 4> edges;
                for (int i = 0; i < 4; ++i) {
                    const int next = round[(i + 1) % 4];
                    corners[i] = solid >> round[i] & 1;
                    edges[i] = std::countr_zero(unsigned(round[i] ^ next)) * 8 + (round[i] & next);
                }
                lines.addSquare(corners, edges);
            }
            lines.fill([&](auto... edges) { made[solid].push_back({edges...}); });
        }
        return made;
    }();
    return all;
}

class Maker {
public:
    Maker(const Volume& volume, const Node& node, Surface& surface)
        : m_volume(volume)
        , m_surface(surface)
        , m_lower{node.record.posX, node.record.posY, node.record.posZ}
        , m_level(node.record.height)
        , m_cells(cellsIn(volume.region)) {}

    void makeInside() {
        std::array<std::uint64_t, side * side> rows; // a bit for each corner of cells
        for (int z = 0; z <= m_cells.z; ++z)
            for (int y = 0; y <= m_cells.y; ++y) rows[z * side + y] = rowAt(y, z);
        const auto& triangles = trianglesOfCells();
        static std::array<std::uint16_t, std::size_t(3) * side * side * side> known; // vertices by edge
        known.fill(none);
        for (int z = 0; z < m_cells.z; ++z)
            for (int y = 0; y < m_cells.y; ++y) {
                const std::uint64_t* const row = &rows[z * side + y];
                const std::array four{row[0], row[1], row[side], row[side + 1]};
                const std::uint64_t any = four[0] | four[1] | four[2] | four[3],
                                    all = four[0] & four[1] & four[2] & four[3];
                std::uint64_t crossed = (any | any >> 1) & ~(all & all >> 1) & ((std::uint64_t(1) << m_cells.x) - 1);
                for (; crossed; crossed &= crossed - 1) {
                    const int x = std::countr_zero(crossed);
                    int solid = 0;
                    for (int i = 0; i < 4; ++i) solid |= int(four[i] >> x & 3) << 2 * i;
                    for (const auto& triangle : triangles[solid]) {
                        std::array<std::uint16_t, 3> corners;
                        for (int i = 0; i < 3; ++i) {
                            const int axis = triangle[i] / 8;
                            const Int3 at = Int3{x, y, z} + corner(triangle[i] % 8);
                            auto& vertex = known[((std::size_t(at.z) * side + at.y) * side + at.x) * 3 + axis];
                            if (vertex == none) vertex = addVertex(at, axis, m_level);
                            corners[i] = vertex;
                        }
                        addTriangle(corners);
                    }
                }
            }
    }

    void makeJoin(int face) {
        const int axis = face / 2, upper = face % 2, u = (axis + 2 - upper) % 3, v = (axis + 1 + upper) % 3;
        const Int3 start = axes[axis] * (upper * most);
        std::array<std::uint64_t, side> rows{}; // a bit for each corner on the face
        for (int j = 0; j < side; ++j)
            for (int i = 0; i < side; ++i) rows[j] |= std::uint64_t(isSolidAt(start + axes[u] * i + axes[v] * j)) << i;
        for (int j = 0; j < along(m_cells, v); j += 2)
            for (int i = 0; i < along(m_cells, u); i += 2)
                joinSquare(start + axes[u] * i + axes[v] * j, u, v, {rows[j] >> i, rows[j + 1] >> i, rows[j + 2] >> i});
    }

private:
    static constexpr int most = Volume::cube, side = most + 1; // cells along an axis, and their corners

    Int3 cellsIn(const Box& region) const {
        const Int3 one{1, 1, 1};
        const int width = 1 << m_level;
        return stage::min((region.upper - m_lower + one * (width - 1)) / width, one * most);
    }

    // A corner of cells. Those that would lie beyond the region lie on its border.
    Int3 voxelAt(Int3 corner) const { return stage::min(m_lower + corner * (1 << m_level), m_volume.region.upper); }
    bool isSolidAt(Int3 corner) const { return m_volume.isSolid(voxelAt(corner)); }

    std::uint64_t rowAt(int y, int z) const {
        if (m_level == 0) return m_volume.solidFrom(voxelAt({0, y, z}));
        std::uint64_t row = 0;
        for (int x = 0; x <= m_cells.x; ++x) row |= std::uint64_t(isSolidAt({x, y, z})) << x;
        return row;
    }

    // In a square of the coarser level there are four of this one. Their lines, as seen from the neighbour, and that of
    // the large one, as seen from here, make outlines together with what lies between their ends.
    void joinSquare(Int3 start, int u, int v, const std::array<std::uint64_t, 3>& rows) {
        if (((rows[0] | rows[1] | rows[2]) & 7) == 0 || (rows[0] & rows[1] & rows[2] & 7) == 7) return;
        bool solid[3][3];
        for (int j = 0; j < 3; ++j)
            for (int i = 0; i < 3; ++i) solid[j][i] = rows[j] >> i & 1;

        // Three rows of two edges along u, three of two along v, then the large ones: two along u, two along v.
        Lines<16> lines;
        for (int j = 0; j < 2; ++j)
            for (int i = 0; i < 2; ++i)
                lines.addSquare({solid[j][i], solid[j][i + 1], solid[j + 1][i + 1], solid[j + 1][i]},
                                {j * 2 + i, 8 + i * 2 + j, j * 2 + i + 2, 6 + i * 2 + j});
        lines.addSquare({solid[0][0], solid[2][0], solid[2][2], solid[0][2]}, {14, 13, 15, 12});
        for (const auto& side : {std::array{0, 1, 12}, {4, 5, 13}, {6, 7, 14}, {10, 11, 15}}) lines.join(side);

        std::array<std::uint16_t, 16> known;
        known.fill(none);
        const auto vertex = [&](int edge) {
            if (known[edge] != none) return known[edge];
            const bool large = edge >= 12, isAlongV = large ? edge >= 14 : edge >= 6;
            const int row = large ? edge % 2 * 2 : edge % 6 / 2, step = large ? 0 : edge % 2;
            const int way = isAlongV ? v : u, across = isAlongV ? u : v;
            return known[edge] = addVertex(start + axes[way] * step + axes[across] * row, way, m_level + large);
        };
        lines.fill([&](auto... edges) { addTriangle({vertex(edges)...}); });
    }

    // Where the surface crosses an edge of a cell, or one of the twice as large cells of the next level.
    std::uint16_t addVertex(Int3 corner, int axis, int level) {
        if (m_surface.size() == none) return none; // such is only noise
        Int3 from = voxelAt(corner);
        const bool solid = m_volume.isSolid(from);
        for (int half = 1 << level >> 1; half; half /= 2) {
            const Int3 middle = stage::min(from + axes[axis] * half, m_volume.region.upper);
            if (m_volume.isSolid(middle) == solid) from = middle;
        }
        const Crossing found = read(m_volume, from, axis);
        // Rounded as in the level's own mesh.
        const Int3 fine = (from - m_lower) * 256 + axes[axis] * int(found.part * 256 + 0.5f);
        const auto place = [&](int fine) {
            return std::uint16_t(((fine + (1 << level >> 1)) >> level << (level - m_level)) + 32 * 256);
        };
        const std::uint16_t x = place(fine.x), y = place(fine.y), z = place(fine.z), normal = packed(found.normal);
        if (m_volume.voxelBytes == 1) {
            m_surface.water.push_back({x, y, z, x, y, z, normal, 0, 0, found.weights[0], 0});
        } else {
            auto& added = m_surface.ground.emplace_back(native::TerrainVertex{x, y, z, x, y, z, normal, 0, 0, {}});
            std::copy(found.weights.begin(), found.weights.end(), added.m);
        }
        return std::uint16_t(m_surface.size() - 1);
    }

    void addTriangle(const std::array<std::uint16_t, 3>& corners) {
        const auto [a, b, c] = corners;
        if (a == none || b == none || c == none) return;
        for (const std::uint16_t corner : corners) m_surface.indices.push_back(corner);
    }

    const Volume& m_volume;
    Surface& m_surface;
    const Int3 m_lower;
    const int m_level;
    const Int3 m_cells; // that lie in the region
};

} // namespace

void makeSurface(const Volume& volume, const Node& node, Surface& surface) {
    Maker(volume, node, surface).makeInside();
}
void makeJoin(const Volume& volume, const Node& node, int face, Surface& surface) {
    Maker(volume, node, surface).makeJoin(face);
}

} // namespace terrafel
