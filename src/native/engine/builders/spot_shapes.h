// The pieces from which maps of cells are made, for tests and demo worlds.
#pragma once
#include "native/engine/builders/mesh.h"
#include "native/voxel_core/pieces.h"
#include <algorithm>
#include <map>

namespace standin {

// What shows of solid cells round a point where eight of them meet. All edges are a little rounded.
//
// Bit x + 2y + 4z of the mask tells whether the cell on that side of the point is there. Between full and empty cells
// stand up to twelve quarters of a square. Each keeps away from the edges; strips join two of them round each of the
// six half axes, and what is left open in the middle is closed. Neighbours end in the same points, so there are no
// gaps.
inline MeshLevel cornerPiece(unsigned mask, float rounding = 0.06f) {
    using stage::Vector3;
    struct Quarter {    // lies across an axis
        int axis, u, v; // on which side of the two others: 1 or -1
        auto operator<=>(const Quarter&) const = default;
    };
    struct Vertex {
        Vector3 place, normal;
    };
    const auto along = [](int axis, float length) {
        return Vector3{axis == 0 ? length : 0, axis == 1 ? length : 0, axis == 2 ? length : 0};
    };
    const auto full = [&](const Vector3& side) {
        return mask >> ((side.x > 0) + 2 * (side.y > 0) + 4 * (side.z > 0)) & 1;
    };
    const auto vertex = [&](const Quarter& at, float u, float v) {
        const Vector3 side = along((at.axis + 1) % 3, float(at.u)) + along((at.axis + 2) % 3, float(at.v));
        const float outwards = full(side - along(at.axis, 1)) ? 1 : -1;
        return Vertex{along((at.axis + 1) % 3, float(at.u) * u) + along((at.axis + 2) % 3, float(at.v) * v),
                      along(at.axis, outwards)};
    };

    MeshLevel level;
    const auto add = [&](const std::vector<Vertex>& outline) {
        const Vector3 look = outline[0].normal;
        const int first = int(level.positions.size() / 3);
        for (const auto& [place, normal] : outline) {
            level.positions.insert(level.positions.end(), {place.x, place.y, place.z});
            level.normals.insert(level.normals.end(), {normal.x, normal.y, normal.z});
            // A picture covers a cell.
            level.uvs[0].insert(level.uvs[0].end(), {look.x ? place.z : place.x, look.y ? place.z : place.y});
        }
        for (int i = 2; i < int(outline.size()); ++i)
            level.indices.insert(level.indices.end(), {first, first + i - 1, first + i});
    };

    std::map<Quarter, Quarter> next; // round the middle
    for (int axis = 0; axis < 3; ++axis)
        for (const int way : {1, -1}) {
            // The cells round the half axis, in the order in which it is turned about.
            const Vector3 out = along(axis, float(way));
            constexpr int us[] = {1, -1, -1, 1}, vs[] = {1, 1, -1, -1};
            const auto isFull = [&](int i) {
                return full(out + along((axis + 1) % 3, float(us[i & 3])) + along((axis + 2) % 3, float(vs[i & 3])));
            };
            // Between that cell and the next one.
            const auto between = [&](int i) {
                return i & 1 ? Quarter{(axis + 2) % 3, way, us[i & 3]} : Quarter{(axis + 1) % 3, vs[i & 3], way};
            };
            const auto edge = [&](const Quarter& quarter, float far) {
                return quarter.axis == (axis + 2) % 3 ? vertex(quarter, far, rounding) : vertex(quarter, rounding, far);
            };
            for (int begin = 0; begin < 4; ++begin) {
                if (!isFull(begin) || isFull(begin + 3)) continue;
                int end = begin;
                while (isFull(end + 1)) ++end;
                if (isFull(begin + 2) && !isFull(begin + 1)) end += 2; // two cells that meet in an edge grow together
                const Quarter from = between(begin + 3), to = between(end);
                std::vector<Vertex> strip{edge(from, rounding), edge(from, 0.5f), edge(to, 0.5f), edge(to, rounding)};
                if (way < 0) std::ranges::reverse(strip);
                add(strip);
                (way > 0 ? next[from] : next[to]) = way > 0 ? to : from;
            }
        }

    for (const auto& [quarter, follower] : next) {
        std::vector<Vertex> square{vertex(quarter, rounding, rounding), vertex(quarter, 0.5f, rounding),
                                   vertex(quarter, 0.5f, 0.5f), vertex(quarter, rounding, 0.5f)};
        if (dot(cross(square[1].place - square[0].place, square[2].place - square[0].place), square[0].normal) < 0)
            std::ranges::reverse(square);
        add(square);
    }
    while (!next.empty()) {
        std::vector<Vertex> middle;
        for (auto at = next.begin(); at != next.end();) {
            middle.push_back(vertex(at->first, rounding, rounding));
            const Quarter follower = at->second;
            next.erase(at);
            at = next.find(follower);
        }
        add(middle);
    }
    return level;
}

// Flat sides with these corners each, clockwise as seen from outside. A picture covers a cell.
inline void addSide(MeshLevel& level, const std::vector<stage::Vector3>& corners) {
    using stage::Vector3;
    const Vector3 normal = normalized(cross(corners[1] - corners[0], corners[2] - corners[0]));
    const Vector3 look{std::abs(normal.x), std::abs(normal.y), std::abs(normal.z)};
    const int first = int(level.positions.size() / 3);
    for (const Vector3& at : corners) {
        level.positions.insert(level.positions.end(), {at.x, at.y, at.z});
        level.normals.insert(level.normals.end(), {normal.x, normal.y, normal.z});
        const bool isX = look.x > look.y && look.x > look.z, isY = !isX && look.y >= look.z;
        level.uvs[0].insert(level.uvs[0].end(), {(isX ? at.z : at.x) + 0.5f, (isY ? at.z : at.y) + 0.5f});
    }
    for (int i = 2; i < int(corners.size()); ++i)
        level.indices.insert(level.indices.end(), {first, first + i - 1, first + i});
}

// What an outline in y and z, clockwise as seen from the left, gives when it is as wide as from one x to the other.
inline void addBar(MeshLevel& level, float left, float right, const std::vector<stage::Vector2>& outline) {
    std::vector<stage::Vector3> near, far;
    for (const stage::Vector2& at : outline) {
        near.push_back({left, at.x, at.y});
        far.insert(far.begin(), {right, at.x, at.y});
    }
    addSide(level, near);
    addSide(level, far);
    for (std::size_t i = 0, count = outline.size(); i < count; ++i) {
        const std::size_t next = (i + 1) % count;
        addSide(level, {near[next], near[i], far[count - 1 - i], far[count - 1 - next]});
    }
}
inline void addBox(MeshLevel& level, const stage::Vector3& low, const stage::Vector3& high) {
    addBar(level, low.x, high.x, {{low.y, low.z}, {low.y, high.z}, {high.y, high.z}, {high.y, low.z}});
}
inline MeshLevel boxes(const std::vector<std::pair<stage::Vector3, stage::Vector3>>& all) {
    MeshLevel level;
    for (const auto& [low, high] : all) addBox(level, low, high);
    return level;
}

// ---- What joins its neighbours, by the sides on which a piece goes on. It looks north, and round a corner north and
// east.

inline constexpr int outwards = voxel_core::south | voxel_core::west, inwards = voxel_core::north | voxel_core::east;

inline MeshLevel stairsShape(int sides) {
    MeshLevel level;
    for (int i = 0; i < 4; ++i) {
        const float low = -0.5f + float(i) / 4, high = low + 0.25f, edge = -low;
        addBox(level, {-0.5f, low, -0.5f}, {sides == outwards ? edge : 0.5f, high, edge});
        if (sides == inwards && i) addBox(level, {-0.5f, low, edge}, {edge, high, 0.5f});
    }
    return level;
}

// On one side of its cell, with another post where it ends.
inline MeshLevel railingShape(int sides) {
    using stage::Vector2;
    constexpr float side = 0.36f, end = 0.47f;
    constexpr Vector2 corner{side, side};
    std::vector<Vector2> line{{-end, side}, {end, side}}, posts{{0, side}};
    if (sides == outwards) {
        line = {{-end, side}, corner, {side, -end}};
        posts = {corner, {-0.32f, side}, {side, -0.32f}}; // it may end there
    } else if (sides == inwards) {
        line = {{side, end}, corner, {end, side}};
        posts = {corner};
    } else {
        if (!(sides & voxel_core::west)) posts.push_back({-0.44f, side});
        if (!(sides & voxel_core::east)) posts.push_back({0.44f, side});
    }
    MeshLevel level;
    for (const Vector2& at : posts)
        addBox(level, {at.x - 0.06f, -0.5f, at.y - 0.06f}, {at.x + 0.06f, 0.46f, at.y + 0.06f});
    for (std::size_t i = 1; i < line.size(); ++i)
        for (const float y : {-0.1f, 0.26f}) {
            const Vector2 low = min(line[i - 1], line[i]), high = max(line[i - 1], line[i]);
            addBox(level, {low.x - 0.03f, y, low.y - 0.03f}, {high.x + 0.03f, y + 0.09f, high.y + 0.03f});
        }
    return level;
}

// From the middle of its cell to its neighbours.
inline MeshLevel fenceShape(int sides) {
    using stage::Vector3;
    MeshLevel level = boxes({{{-0.07f, -0.5f, -0.07f}, {0.07f, 0.3f, 0.07f}}});
    for (const auto& [side, way] : {std::pair(voxel_core::north, Vector3::forward),
                                    {voxel_core::east, Vector3::right},
                                    {voxel_core::south, -Vector3::forward},
                                    {voxel_core::west, -Vector3::right}}) {
        if (!(sides & side)) continue;
        const auto add = [&](float from, float to, float low, float high, float thick) {
            const Vector3 across = Vector3{std::abs(way.z), 0, std::abs(way.x)} * thick, up{0, 1, 0};
            const Vector3 a = way * from, b = way * to;
            addBox(level, min(a, b) - across + up * low, max(a, b) + across + up * high);
        };
        for (const float low : {-0.3f, 0.f}) add(0.07f, 0.5f, low, low + 0.07f, 0.02f);
        for (const float at : {0.2f, 0.4f}) add(at - 0.045f, at + 0.045f, -0.45f, 0.2f, 0.04f);
    }
    return level;
}

// Cloth that falls from a wall in the south: its stripes of one colour, and those of another.
inline std::array<MeshLevel, 2> awningShape(int sides) {
    using stage::Vector3;
    constexpr float high = 0.4f, low = -0.05f, hem = 0.14f;
    constexpr float seams[] = {-0.5f, -0.375f, -0.125f, 0.125f, 0.375f, 0.5f}; // the same from both ends
    std::array<MeshLevel, 2> cloths;
    const auto add = [](MeshLevel& cloth, std::vector<Vector3> corners) {
        corners.erase(std::ranges::unique(corners).begin(), corners.end()); // a stripe can end in a point
        for (int i = 0; i < 2; ++i, std::ranges::reverse(corners)) addSide(cloth, corners); // seen from both sides
    };
    const auto at = [&](float x, float z) { return Vector3{x, high + (low - high) * (z + 0.5f), z}; };
    for (int i = 0; i < 5; ++i) {
        const float left = seams[i], right = seams[i + 1];
        const auto upper = [&](float x) { return sides == outwards ? x : -0.5f; };
        const auto lower = [&](float x) { return sides == inwards ? x : 0.5f; };
        std::vector<std::vector<Vector3>> stripes{
            {at(left, upper(left)), at(left, lower(left)), at(right, lower(right)), at(right, upper(right))}};
        if (sides != inwards)
            stripes.push_back({at(left, 0.5f), at(left, 0.5f) - Vector3{0, hem, 0},
                               at(right, 0.5f) - Vector3{0, hem, 0}, at(right, 0.5f)});
        for (std::vector<Vector3>& stripe : stripes) {
            add(cloths[i % 2], stripe);
            if (sides != outwards && sides != inwards) continue;
            for (Vector3& corner : stripe) std::swap(corner.x, corner.z);
            add(cloths[i % 2], stripe);
        }
    }
    if (sides != outwards && sides != inwards)
        for (const auto& [side, x] : {std::pair(voxel_core::west, -0.5f), {voxel_core::east, 0.5f}})
            if (!(sides & side)) add(cloths[0], {at(x, -0.5f), at(x, 0.5f), {x, low, -0.5f}});
    return cloths;
}

// ---- What stands alone, with the parts that have a colour of their own

// A post and its light.
inline std::array<MeshLevel, 2> lampShape() {
    return {boxes({{{-0.12f, -0.5f, -0.12f}, {0.12f, -0.3f, 0.12f}},
                   {{-0.05f, -0.3f, -0.05f}, {0.05f, 1.5f, 0.05f}},
                   {{-0.2f, 1.9f, -0.2f}, {0.2f, 1.98f, 0.2f}}}),
            boxes({{{-0.15f, 1.5f, -0.15f}, {0.15f, 1.9f, 0.15f}}})};
}

// Stems and blossoms.
inline std::array<MeshLevel, 2> flowersShape() {
    using stage::Vector3;
    std::array<MeshLevel, 2> parts;
    for (const auto& [x, z, tall] : {Vector3{-0.25f, -0.1f, 0.3f}, {0.1f, 0.2f, 0.42f}, {0.25f, -0.25f, 0.26f}}) {
        addBox(parts[0], {x - 0.02f, -0.5f, z - 0.02f}, {x + 0.02f, tall - 0.5f, z + 0.02f});
        addBox(parts[1], {x - 0.07f, tall - 0.5f, z - 0.07f}, {x + 0.07f, tall - 0.4f, z + 0.07f});
    }
    return parts;
}

} // namespace standin
