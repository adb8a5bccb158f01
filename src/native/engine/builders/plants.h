// Plants that the wind moves, for demo worlds: world.instance(world.mesh(bush()), "bush", green).sways()
#pragma once
#include "native/engine/builders/world.h"
#include <random>

namespace standin {

// Triangles of plants, coloured by how much light finds its way there.
class Leaves {
public:
    // Three points make a triangle, and points are not shared between triangles. `light` needs one
    // number for each point, in the same order, or the colours slip against the places.
    void add(std::initializer_list<Vector3> triangles, Vector3 facing, std::initializer_list<float> light) {
        for (const Vector3& point : triangles) {
            m_level.indices.push_back(int(m_level.positions.size() / 3));
            m_level.positions.insert(m_level.positions.end(), {point.x, point.y, point.z});
            m_level.normals.insert(m_level.normals.end(), {facing.x, facing.y, facing.z});
            m_level.uvs[0].insert(m_level.uvs[0].end(), {0, 0});
        }
        for (const float part : light) {
            // Light above 1 is cut off here, which bush() relies on for its brightest leaves. Full
            // light gives 153, 255, 255, as the first colour is held to three fifths.
            const auto byte = std::uint8_t(stage::clamp(part, 0, 1) * 255);
            m_level.colors.insert(m_level.colors.end(), {std::uint8_t(byte * 3 / 5), byte, byte, 255});
        }
    }
    // The generator starts from a fixed seed, so a plant comes out the same on each run. Each call
    // moves it on: adding, removing or reordering draws changes everything drawn afterwards.
    float any(float from, float to) { return std::uniform_real_distribution(from, to)(m_random); }
    Mesh mesh() { return {{welded(m_level)}, {}}; }

private:
    MeshLevel m_level;
    std::minstd_rand m_random{7};
};

// Blades on a square unit of ground, each of two pieces so that it can bend.
inline Mesh highGrass() {
    Leaves leaves;
    for (int i = 0; i < 70; ++i) {
        const Vector3 root{leaves.any(-0.6f, 0.6f), 0, leaves.any(-0.6f, 0.6f)};
        const float turn = leaves.any(0, 2 * stage::pi), high = leaves.any(0.35f, 1), bright = leaves.any(0.7f, 1);
        const Vector3 side = Vector3{std::cos(turn), 0, std::sin(turn)} * 0.022f;
        // At right angles to the blade's width, and in proportion to its height, so that tall
        // blades lean farther.
        const Vector3 lean = Vector3{-std::sin(turn), 0, std::cos(turn)} * high * 0.3f;
        // The middle has 0.55 of the height but only 0.3 of the lean, which gives the bend. A
        // blade 1 high passes 0.09 out at 0.55 and ends 0.3 out at the top.
        const Vector3 half = root + lean * 0.3f + Vector3::up * high * 0.55f, tip = root + lean + Vector3::up * high;
        const Vector3 facing = normalized(Vector3::up + lean);
        // Little light reaches the roots, so a blade brightens from 0.4 through 0.8 to its full
        // value at the tip.
        const float low = bright * 0.4f, middle = bright * 0.8f;
        leaves.add({root - side, half - side, root + side, root + side, half - side, half + side}, facing,
                   {low, middle, low, low, middle, middle});
        leaves.add({half - side, tip, half + side}, facing, {middle, bright, middle});
    }
    return leaves.mesh();
}

// Leaves all over a ball that stands on the ground, one high and wide.
inline Mesh bush() {
    Leaves leaves;
    for (int i = 0; i < 420; ++i) {
        // `up` stops at -0.75, which leaves the underside bare. `around` is what makes `out` one
        // long.
        const float up = leaves.any(-0.75f, 1), turn = leaves.any(0, 2 * stage::pi), around = std::sqrt(1 - up * up);
        const Vector3 out{std::cos(turn) * around, up, std::sin(turn) * around};
        // The sine makes the ball uneven by up to 12 percent. `turn` is multiplied by a whole
        // number, so the bumps close after a full circle.
        const float far = leaves.any(0.32f, 0.5f) * (1 + 0.12f * std::sin(turn * 3 + up * 5));
        const Vector3 at = Vector3::up * 0.5f + out * far;
        // The random slant turns each leaf differently about `out`, while `right` itself stays
        // square to it.
        const Vector3 right = normalized(cross(out, Vector3{leaves.any(-1, 1), 1, leaves.any(-1, 1)}));
        const Vector3 along = (cross(right, out) + out * 0.5f) * 0.085f, side = right * 0.045f;
        // Leaves farther out and higher up are lighter: far = 0.5 at the top gives 1, which the
        // last factor takes to between 0.8 and 1.2.
        const float bright = (0.45f + 0.6f * far + 0.25f * up) * leaves.any(0.8f, 1.2f);
        leaves.add({at - along, at + side, at + along, at - along, at + along, at - side}, out,
                   {bright, bright, bright, bright, bright, bright});
    }
    return leaves.mesh();
}

// Each of these is one of the bushes' crown on a trunk, so high to its top.
inline void leafyTree(World& world, const Resource& bushes, Vector3 foot, float high, Color leaves) {
    using enum ePrimitiveShape;
    const float wide = high * 0.72f, thick = 0.06f * high;
    // Puts the top of the crown at `high`. For a tree 5 high the crown is 3.6 wide and its middle
    // lies at 3.2.
    const Vector3 middle = Vector3::up * (high - wide / 2);
    auto& tree = world.group("tree").at(foot);
    world.shape(kShapeCylinder, "trunk", rgb(0x6b4a34))
        .on(tree)
        .at(Vector3::up * (high * 0.25f))
        .size({thick, high * 0.5f, thick});
    // A darker core within the crown, so that gaps between the leaves show shade and not the sky.
    world.shape(kShapeSphere, "shade", leaves * 0.55f).on(tree).at(middle).size(Vector3::one * wide * 0.72f);
    // bush() stands on its ground and is not centred, so it is lowered by half its width. The turn
    // comes from the tree's place, so trees with different x show different sides.
    world.instance(bushes, "crown", leaves)
        .on(tree)
        .sways()
        .look("_Sway", 0.08f)
        .at(middle - Vector3::up * (wide / 2))
        .turned({0, foot.x * 70, 0})
        .size(Vector3::one * wide);
}

// Long leaves from one point, each up to one unit out. They rise, and bend over the sooner the less they do.
inline Mesh fronds(int count, float rise) {
    Leaves leaves;
    constexpr int pieces = 6;
    for (int i = 0; i < count; ++i) {
        // Leaves are spaced evenly and shifted by at most 0.3 of a gap, so neighbours keep at
        // least 0.4 of it between them.
        const float turn = 2 * stage::pi * (float(i) + leaves.any(-0.3f, 0.3f)) / float(count);
        const float steep = rise * leaves.any(0.7f, 1.3f), bright = leaves.any(0.75f, 1);
        const Vector3 out{std::cos(turn), 0, std::sin(turn)}, across{-out.z, 0, out.x};
        // The height peaks at half of `steep` and then falls. With steep = 1 the leaf is 0.25 high
        // halfway and back at 0 at its tip.
        const auto spine = [&](float part) {
            return out * (part * 0.95f) + Vector3::up * (steep * part - part * part);
        };
        const auto half = [&](float part, float side) {
            // Starts about 0.05 wide, is widest at 0.4 of the length and closes to a point from
            // 0.9 on.
            const float wide = 0.16f * std::sin(stage::pi * std::min(0.1f + part, 1.f));
            // The edges hang lower than the spine, so the leaf is folded like a roof.
            return spine(part) + across * (side * wide) - Vector3::up * (wide * 0.45f);
        };
        for (int piece = 0; piece < pieces; ++piece)
            for (const float side : {-1.f, 1.f}) {
                const float near = float(piece) / pieces, far = float(piece + 1) / pieces;
                // Light grows from half at the root to full at the tip, and the edges get 0.8 of
                // the spine's.
                const float low = bright * (0.5f + 0.5f * near), high = bright * (0.5f + 0.5f * far);
                leaves.add({spine(near), spine(far), half(near, side), half(near, side), spine(far), half(far, side)},
                           normalized(Vector3::up + across * (side * 0.5f) + out * near),
                           {low, high, low * 0.8f, low * 0.8f, high, high * 0.8f});
            }
    }
    return leaves.mesh();
}

} // namespace standin
