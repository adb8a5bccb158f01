// Meshes of plain triangles, for demo worlds.
#pragma once
#include "native/engine/builders/world.h"

namespace standin {

// Triangles, each with a colour that the thing's own is multiplied with.
class Facets {
public:
    // Corners are never shared here, so neighbouring triangles can differ in normal and colour;
    // level() passes the result through welded. The facing vectors may have any length but zero.
    void add(const std::array<Vector3, 3>& corners, const std::array<Vector3, 3>& facing,
             const std::array<Color, 3>& colors) {
        for (int i = 0; i < 3; ++i) {
            const auto& [r, g, b, a] = colors[i];
            // Cuts off instead of rounding: 0.5 becomes 127.
            const auto byte = [](float part) { return std::uint8_t(stage::clamp(part, 0, 1) * 255); };
            const Vector3 normal = normalized(facing[i]);
            // Has to come before the corner's position is added: with one triangle in the list, 9
            // numbers make the next index 3.
            m_level.indices.push_back(int(m_level.positions.size() / 3));
            m_level.positions.insert(m_level.positions.end(), {corners[i].x, corners[i].y, corners[i].z});
            m_level.normals.insert(m_level.normals.end(), {normal.x, normal.y, normal.z});
            m_level.uvs[0].insert(m_level.uvs[0].end(), {0, 0});
            // The order is blue, green, red; the colour's own alpha is dropped.
            m_level.colors.insert(m_level.colors.end(), {byte(b), byte(g), byte(r), 255});
        }
    }
    // One that is flat and of one colour.
    void add(const std::array<Vector3, 3>& corners, Color color) {
        // The order of the corners decides to which side the face looks; swapping two turns it
        // round.
        const Vector3 facing = cross(corners[1] - corners[0], corners[2] - corners[0]);
        add(corners, {facing, facing, facing}, {color, color, color});
    }
    // Open at both ends, with a top 0.6 times as wide as the foot. Both triangles of a side take
    // the smooth normals a and b, so the edges between sides do not show in the light.
    void trunk(float radius, float height, Color color, int sides) {
        for (int i = 0; i < sides; ++i) {
            const Vector3 a = around(i, sides), b = around(i + 1, sides), top = Vector3::up * height;
            const Vector3 low = a * radius, next = b * radius, above = a * (radius * 0.6f) + top,
                          aboveNext = b * (radius * 0.6f) + top;
            const Color dark = color * 0.6f;
            add({low, above, next}, {a, a, b}, {dark, color, dark});
            add({next, above, aboveNext}, {b, a, b}, {dark, color, color});
        }
    }
    static Vector3 around(int i, int of) {
        const float turn = 2 * stage::pi * float(i) / float(of);
        return {std::cos(turn), 0, std::sin(turn)};
    }
    MeshLevel level() && { return welded(m_level); }

private:
    MeshLevel m_level;
};

} // namespace standin
