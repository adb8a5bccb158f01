// The pieces from which maps of cells are made, for tests and demo worlds.
#pragma once
#include "native/engine/builders/mesh.h"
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

} // namespace standin
