/*
 * Builds the surface of a set of cells as one mesh. `solid` turns the cells into points with a
 * mask of the eight cells round each, and asks a piece function such as `roofPiece` for the
 * triangles there. A bit's number is the sum of 1 for the upper side in x, 2 in y and 4 in z, and
 * both functions must keep to that. `layers` lists cells to feed in.
 */
#include "client/map_editor/solid_shapes.h"
#include "native/engine/builders/spot_shapes.h"

namespace client {

using namespace stage;
using standin::MeshLevel;

namespace {
constexpr Vector3 along(int axis, float way) { return {axis == 0 ? way : 0, axis == 1 ? way : 0, axis == 2 ? way : 0}; }
} // namespace

// Of the twelve quarter squares between the eight cells, those with a cell on just one side show;
// bending their points makes the slopes.
MeshLevel roofPiece(unsigned mask) {
    const auto isFull = [mask](const Vector3& at) {
        return mask >> ((at.x > 0) + 2 * (at.y > 0) + 4 * (at.z > 0)) & 1;
    };
    const auto bent = [&](Vector3 at, bool isSide) {
        if (at.y) return at;
        unsigned all = 0, below = 0, above = 0; // of the cells next to it
        // The centre touches four columns of cells, the middle of an edge two, an outer corner
        // one. With one the remainders below are 0, so such a corner stays.
        for (const float x : {-1.f, 1.f})
            for (const float z : {-1.f, 1.f})
                if (at.x * x >= 0 && at.z * z >= 0) ++all, below += isFull({x, -1, z}), above += isFull({x, 1, z});
        // Four cells below and two above lift the centre by half a cell; two below and none above
        // lower it as far.
        if (below == all && above % all) at.y = 0.5f;
        if (below % all && !above) at.y = -0.5f;
        if (!below && isSide) at.y = -0.04f; // the eaves hide the joint
        return at;
    };
    MeshLevel level;
    for (int axis = 0; axis < 3; ++axis)
        for (const float right : {-0.5f, 0.5f})
            for (const float up : {-0.5f, 0.5f}) { // quarters of a square between two cells
                const Vector3 u = along((axis + 1) % 3, right), v = along((axis + 2) % 3, up), across = along(axis, 1);
                const bool before = isFull(u + v - across);
                if (before == bool(isFull(u + v + across))) continue;
                const bool isSide = axis != 1;
                for (const Vector3& edge : {u, v}) {
                    std::vector<Vector3> corners{bent({}, isSide), bent(edge, isSide), bent(u + v, isSide)};
                    const Vector3 normal = cross(corners[1] - corners[0], corners[2] - corners[0]);
                    // At the top edge of a wall the centre drops to -0.5, onto the edge point
                    // there, and the triangle has no area left.
                    if (length(normal) < 0.01f) continue; // bent away
                    // The corners are ordered so that the triangle faces away from the cell that
                    // is there.
                    if ((dot(normal, across) < 0) == before) std::swap(corners[1], corners[2]);
                    standin::addSide(level, corners);
                    // A slope is shaded as a steeper one: the tiles on it then lie as on a wall, also round its edges.
                    float* const shade = &*(level.normals.end() - 9);
                    // Tops, walls and undersides keep their normals. At 45 degrees y goes from
                    // 0.71 to 0.32, which is 0.41 once normalized.
                    if (shade[1] < 0.1f || shade[1] > 0.9f) continue;
                    const Vector3 steep = normalized(Vector3{shade[0], shade[1] * 0.45f, shade[2]});
                    for (int i = 0; i < 9; ++i) shade[i] = (&steep.x)[i % 3];
                }
            }
    return level;
}

MeshLevel solid(const std::vector<Int3>& cells, SolidPiece piece, float side, const Vector3& middle) {
    MeshLevel level;
    std::map<std::array<int, 3>, unsigned> points; // by their lower neighbour, with their masks
    // Cell (0, 0, 0) sets bit 0 at point (0, 0, 0) and bit 7 at (-1, -1, -1). A cell listed twice
    // changes nothing.
    for (const Int3& cell : cells)
        for (int i = 0; i < 8; ++i) points[{cell.x - (i & 1), cell.y - (i >> 1 & 1), cell.z - (i >> 2)}] |= 1u << i;
    for (const auto& [at, mask] : points) {
        const MeshLevel part = piece(mask);
        // Each part counts its vertices from 0, so its indices move on by those already there.
        const int first = int(level.positions.size() / 3);
        for (std::size_t i = 0; i < part.positions.size(); i += 3)
            for (int axis = 0; axis < 3; ++axis)
                level.positions.push_back(
                    (part.positions[i + std::size_t(axis)] + float(at[std::size_t(axis)]) + 0.5f) * side +
                    (&middle.x)[axis]);
        level.normals.insert(level.normals.end(), part.normals.begin(), part.normals.end());
        for (const int index : part.indices) level.indices.push_back(first + index);
    }
    return level;
}
// {1, 0} gives nine cells at height 0 and one on top of their middle.
std::vector<Int3> layers(std::initializer_list<int> reach) {
    std::vector<Int3> cells;
    int y = 0;
    for (const int far : reach) {
        for (int x = -far; x <= far; ++x)
            for (int z = -far; z <= far; ++z) cells.push_back({x, y, z});
        ++y;
    }
    return cells;
}

} // namespace client
