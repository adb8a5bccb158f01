// A forest in the morning: a thousand trees and thousands of plants, drawn in a few groups, and a path between them.
#include "native/engine/builders/facets.h"
#include "native/engine/builders/hand.h"
#include "native/engine/builders/sky.h"
#include "native/engine/worlds/worlds.h"
#include <random>

namespace standin {
namespace {

// Builds a forest scene from one curve and one seeded stream of chance. The curve is the path; the
// color of the ground, the room for plants, the walkers' way and the camera are all measured from
// it, so that they stay in line when it changes. Small functions make the meshes, some also in
// coarser forms for far copies. The scene then scatters copies, notes the solid ones as posts, and
// hands these to the controls after the last tree stands.
constexpr Color mist = rgb(0xe9e3cc);
constexpr int tufts = 8; // of grass in a patch
constexpr float patch = 0.6f;

// Where the path runs, from the viewer into the forest.
Vector3 pathAt(float z) { return {2.6f * std::sin(z * 0.11f + 0.4f) - 1 + 0.02f * z, 0, z}; }
// Tries 17 points of the path, up to 4 before and behind, instead of solving for the nearest. The
// path shifts sideways by at most about 0.31 per unit of z, so near it that stretch is long
// enough; a steeper curve would need more.
float fromPath(const Vector3& place) {
    float nearest = 1e9f;
    for (float z = place.z - 4; z <= place.z + 4; z += 0.5f)
        nearest = std::min(nearest, distance(pathAt(z), {place.x, 0, place.z}));
    return nearest;
}

// Whorls of branches that hang down, each a star; bright at their tips.
MeshLevel spruce(int whorls, int branches) {
    Facets tree;
    tree.trunk(0.13f, 1.6f, {1, 0.62f, 0.6f}, branches > 6 ? 6 : 4);
    for (int whorl = 0; whorl < whorls; ++whorl) {
        const float part = float(whorl) / float(whorls), low = 0.7f + 3.6f * part;
        const float radius = 1.25f * std::pow(1 - part, 0.85f), high = low + 1.15f - 0.4f * part;
        const Vector3 top{0, high, 0};
        // Tips stand 2 steps apart on a circle of 4 * branches steps, and each whorl is turned one
        // step further, half a gap, so that it doesn't repeat the one below. Odd tips are the
        // notches between branches. Tip 2 * branches falls on tip 0 again and closes the star.
        const auto tip = [&](int i) {
            const bool branch = i % 2 == 0;
            return Facets::around(2 * i + whorl, 4 * branches) * (branch ? radius : radius * 0.55f) +
                   Vector3::up * (branch ? low - 0.12f : low + 0.1f);
        };
        for (int i = 0; i < 2 * branches; ++i) {
            const Vector3 a = tip(i), b = tip(i + 1), up = Vector3::up * 0.7f;
            const auto shade = [&](int i) { return Color::white * (i % 2 ? 0.55f : 1); };
            tree.add({top, b, a}, {up + a, up + b, up + a}, {Color::white * 0.5f, shade(i + 1), shade(i)});
        }
    }
    return std::move(tree).level();
}

// A slender trunk with clouds of leaves.
MeshLevel birch(int rings, int columns) {
    Facets tree;
    tree.trunk(0.11f, 3.4f, Color::white, columns > 6 ? 6 : 4);
    const std::pair<Vector3, float> clouds[] = {
        {{0, 3.9f, 0}, 0.95f}, {{0.55f, 3.1f, 0.2f}, 0.7f}, {{-0.5f, 2.9f, -0.25f}, 0.75f}, {{0.1f, 2.6f, 0.5f}, 0.5f}};
    for (const auto& [middle, radius] : clouds) {
        const auto way = [&](int ring, int column) {
            const float down = stage::pi * float(ring) / float(rings);
            // The poles keep the plain radius, since all columns meet there in one point. `column
            // % columns` gives the last column the dent of the first; without it the cloud would
            // gape along that seam.
            const float rough =
                ring == 0 || ring == rings ? 1 : 1 + 0.16f * std::sin(float(column % columns * 7 + ring * 5));
            return (Facets::around(column, columns) * std::sin(down) + Vector3::up * std::cos(down)) * rough;
        };
        const auto shade = [](const Vector3& way) { return rgb(0xc3c95c) * (0.75f + 0.25f * way.y); };
        for (int ring = 0; ring < rings; ++ring)
            for (int column = 0; column < columns; ++column) {
                const Vector3 a = way(ring, column), b = way(ring, column + 1), c = way(ring + 1, column),
                              d = way(ring + 1, column + 1);
                const auto at = [&](const Vector3& way) { return middle + way * radius; };
                // At the poles one side of each square shrinks to a point, so the first ring
                // leaves out one triangle and the last ring the other. A cloud has 2 * (rings - 1)
                // * columns of them: 90 for 6 rings and 9 columns.
                if (ring) tree.add({at(a), at(b), at(c)}, {a, b, c}, {shade(a), shade(b), shade(c)});
                if (ring + 1 < rings) tree.add({at(b), at(d), at(c)}, {b, d, c}, {shade(b), shade(d), shade(c)});
            }
    }
    return std::move(tree).level();
}

// Fronds that rise from one root and bend over; from afar they seem straight.
MeshLevel fern(bool bent) {
    Facets plant;
    constexpr int fronds = 7;
    for (int i = 0; i < fronds; ++i) {
        // Of 28 steps round, each frond takes every fourth, and 7 more are a quarter turn, so
        // `side` is square to `out`.
        const Vector3 out = Facets::around(i, fronds), side = Facets::around(4 * i + fronds, 4 * fronds) * 0.13f;
        const float high = i % 2 ? 0.42f : 0.5f;
        const Vector3 bend = out * 0.34f + Vector3::up * high, tip = out * 0.72f + Vector3::up * (high - 0.14f);
        const Vector3 up = Vector3::up + out * 0.3f;
        const Color dark = Color::white * 0.45f, bright = Color::white;
        if (!bent) {
            const Vector3 end = lerp(bend, tip, 0.6f);
            plant.add({Vector3(), end - side, end + side}, {up, up, up}, {dark, bright, bright});
            continue;
        }
        plant.add({Vector3(), bend - side, bend + side}, {up, up, up}, {dark, bright * 0.85f, bright * 0.85f});
        plant.add({bend - side, tip, bend + side}, {up, up, up}, {bright * 0.85f, bright, bright * 0.85f});
    }
    return std::move(plant).level();
}

// Tufts that stand together, so that a few things show many. From afar each has fewer blades, and wider ones.
MeshLevel grass(int blades) {
    Facets plants;
    for (int tuft = 0; tuft < tufts; ++tuft) {
        const float own = noise(float(tuft) * 5, 2), size = 0.75f + 0.5f * own,
                    shade = 1 - 0.25f * noise(float(tuft), 9);
        // Steps of 5 in 13 give each of the 8 tufts its own direction, and the square root gives
        // each an equal share of the area instead of crowding the middle. The radii run from 0.15
        // to about 0.58, within `patch`.
        const Vector3 middle = Facets::around(5 * tuft, 13) * (patch * std::sqrt((float(tuft) + 0.5f) / tufts));
        for (int i = 0; i < blades; ++i) {
            // Whole-number division, so `blades` has to divide 12 for an even round: 6 take every
            // second step, 3 every fourth.
            const int turn = 12 / blades * i + tuft; // of 12
            const Vector3 out = Facets::around(turn, 12), up = Vector3::up;
            // Half a blade's width shrinks with their number, so 3 blades of 0.05 cover as much as
            // 6 of 0.025.
            const Vector3 side = Facets::around(turn + 3, 12) * (0.15f / float(blades) * size);
            const float high = 0.26f + 0.05f * float(i % 3);
            const Vector3 root = middle + out * (0.05f * size), tip = middle + (out * 0.16f + up * high) * size;
            plants.add({root - side, tip, root + side}, {up, up, up},
                       {Color::white * (0.5f * shade), Color::white * shade, Color::white * (0.5f * shade)});
        }
    }
    return std::move(plants).level();
}

MeshLevel mushroom() {
    MeshLevel level = turnedShape({{0, 0.2f}, {0.09f, 0.18f}, {0.13f, 0.11f}, {0.035f, 0.11f}, {0.03f, 0}}, 8);
    for (std::size_t i = 0; i < level.positions.size(); i += 3) {
        // The cap's rim is only 0.11 high, level with the top of the stem, so height alone can't
        // tell them apart; its distance of 0.13 from the axis does, against 0.035 for the stem.
        const bool cap =
            level.positions[i + 1] > 0.12f || std::hypot(level.positions[i], level.positions[i + 2]) > 0.1f;
        level.colors.insert(level.colors.end(), {std::uint8_t(cap ? 40 : 215), std::uint8_t(cap ? 52 : 230), 255, 255});
    }
    return level;
}

// Moss and needles, and the trodden path.
Texture floor(float side) {
    return drawn(512, [=](float x, float y) {
        const Vector3 place{x * side / 2, 0, y * side / 2};
        const float large = noise(place.x * 0.35f, place.z * 0.35f), small = noise(place.x * 3, place.z * 3);
        const Color ground = lerp(rgb(0x5d6b35), rgb(0x86703f), stage::clamp(large * 1.6f - 0.35f, 0, 1));
        // Measures along x only, which is cheap for each pixel and close enough while the path
        // runs mostly along z. With `small` at 0 the ground is fully trodden up to 0.85 from the
        // middle and untouched from 1.25 on.
        const float trodden = stage::clamp((1.25f + 0.5f * small - std::abs(place.x - pathAt(place.z).x)) * 2.5f, 0, 1);
        return lerp(ground, rgb(0xc0a578), trodden * 0.9f) * (0.82f + 0.3f * small);
    });
}

} // namespace

void forest(World& world) {
    constexpr float side = 100, deep = 42; // the forest reaches from a little behind the viewer to the horizon
    world.instance(world.mesh({{flatSquare()}, {}}), "floor")
        .size({side / 2, 1, side / 2})
        .look("_MainTex", world.texture(floor(side)));

    // The fixed seed grows the same forest each time. Every draw moves the stream on, so a new
    // call, or another order of the crowds below, changes what is placed after it.
    std::minstd_rand random(11);
    const auto any = [&](float from, float to) { return std::uniform_real_distribution(from, to)(random); };
    // Where there is room beside the path; `spread` is how far from it they stand.
    const auto scattered = [&](int count, float least, float most, auto make) {
        const bool small = most < 50; // what nobody sees from afar
        std::vector<Copy> copies;
        while (int(copies.size()) < count) {
            const Vector3 place{any(-deep, deep), 0, any(-7, small ? 28 : 2 * deep - 7)};
            const float away = fromPath(place);
            if (away >= least && away <= most) copies.push_back(make(place, away));
        }
        return copies;
    };

    std::vector<Walls::Post> posts; // which nobody walks through
    // Notes a post for each copy and hands the copies on, so it can wrap a crowd's argument. The
    // radius grows with the copy's width, the height doesn't. Each call belongs before `posts` is
    // moved into the controls.
    const auto firm = [&](std::vector<Copy> copies, float radius, float high = stage::infinity) {
        for (const Copy& copy : copies) posts.push_back({copy.place.x, copy.place.z, radius * copy.size.x, high});
        return copies;
    };
    const auto& spruces = world.mesh({{spruce(7, 8), spruce(5, 6), spruce(4, 4), spruce(3, 3)}, {}});
    const auto spruceAt = [&](Vector3 place, float away) {
        // Trees beside the path stay smaller, to leave it open. At 2.3 away the factor is 0.81, so
        // the widest tree has size 1.21 and its lowest branches reach 1.51; the full 1.15 comes
        // from 5.4 away on.
        const float size = any(0.75f, 1.5f) * stage::clamp(0.55f + away / 9, 0.6f, 1.15f);
        return Copy{place, any(0, 360), Vector3{1, any(0.9f, 1.3f), 1} * size,
                    lerp(rgb(0x4c7049), rgb(0x77914c), any(0, 1))};
    };
    world.crowd(spruces, 4.8f, "spruces", firm(scattered(900, 2.3f, 99, spruceAt), 1), {14, 30, 50, 1e9f})
        .sways()
        .look("_Sway", 0.12f);
    world
        .crowd(world.mesh({{birch(6, 9), birch(4, 6)}, {}}), 5, "birches",
               firm(scattered(90, 2, 9,
                              [&](Vector3 place, float) {
                                  return Copy{place, any(0, 360), Vector3::one * any(0.8f, 1.3f),
                                              lerp(rgb(0xdcf0d8), rgb(0xfff0d0), any(0, 1))};
                              }),
                    0.9f),
               {16, 1e9f})
        .sways()
        .look("_Sway", 0.2f);
    world
        .crowd(world.mesh({{fern(true), fern(false)}, {}}), 0.8f, "ferns",
               scattered(900, 1.6f, 12,
                         [&](Vector3 place, float) {
                             return Copy{place, any(0, 360), Vector3::one * any(0.7f, 1.5f),
                                         lerp(rgb(0x6f9a3f), rgb(0xa3b553), any(0, 1))};
                         }),
               {12, 1e9f})
        .sways()
        .look("_Sway", 0.6f);
    // The count is in patches: 3600 / 8 makes 450. The patch's own radius is added to the least
    // distance, because only its middle is measured.
    world
        .crowd(world.mesh({{grass(6), grass(3)}, {}}), 1, "grass",
               scattered(3600 / tufts, 1.2f + patch, 7,
                         [&](Vector3 place, float) {
                             return Copy{place, any(0, 360), Vector3::one * any(0.9f, 1.3f),
                                         lerp(rgb(0x87a045), rgb(0xc9bd63), any(0, 1))};
                         }),
               {12, 1e9f})
        .sways()
        .withoutShadow();
    world.crowd(world.mesh({{mushroom()}, {}}), 0.3f, "mushrooms", scattered(160, 1.4f, 4, [&](Vector3 place, float) {
                    return Copy{place, any(0, 360), Vector3::one * any(0.7f, 1.7f)};
                }));
    world.crowd(
        world.mesh({{turnedShape({{0, 0.5f}, {0.38f, 0.4f}, {0.6f, 0.12f}, {0.55f, -0.1f}}, 7)}, {}}), 0.8f, "rocks",
        firm(scattered(110, 1.7f, 14,
                       [&](Vector3 place, float) {
                           return Copy{place, any(0, 360), Vector3{any(0.5f, 1.4f), any(0.5f, 1.2f), any(0.5f, 1.2f)},
                                       lerp(rgb(0x8b8f86), rgb(0x9da07a), any(0, 1))};
                       }),
             0.5f, 0.6f));

    // What one sees only after turning round.
    std::vector<Copy> behind;
    // These start at z -7, where the scattered ones end. Beyond -18 they may stand even on the
    // path, as the bounds given to the controls stop there.
    while (behind.size() < 320)
        if (const Vector3 place{any(-deep, deep), 0, any(-40, -7)}; fromPath(place) > 2.3f || place.z < -18)
            behind.push_back(spruceAt(place, fromPath(place)));
    world.crowd(spruces, 4.8f, "spruces", firm(std::move(behind), 1), {14, 30, 50, 1e9f})
        .sways()
        .look("_Sway", 0.12f)
        .withoutShadow();

    std::vector<Vector3> path;
    for (float z = -9; z < 34; z += 1) path.push_back(pathAt(z));
    const Hand hand(world,
                    world.camera().at(pathAt(-5) + Vector3{0.2f, 1.9f, 0}).facing(pathAt(6) + Vector3{0.4f, 1.45f, 0}));
    hand.leads(walkers(world, path, hand),
               {.walls = {.things = {"person", "trunk"},
                          .posts = std::move(posts),
                          .inside = stage::Bounds::between({-deep, -1, -18}, {deep, 30, 45})},
                .away = 3.5f,
                .farthest = 5}); // from farther away, more trees hide him than can be cut away

    clearSky(world, rgb(0x8fb6d8), mist);
    world.air.above = rgb(0x93a7a8);
    world.air.around = rgb(0x8f9a7c);
    world.air.below = rgb(0x55523a);
    world.air.fogStart = 10;
    world.air.fogEnd = 62;
    world.air.mist = 0.022f;
    world.air.mistHeight = 1.5f;
    world.air.wind = {0.5f, 0, 0.3f};
    world.air.shadows = 40;
    world.sun(rgb(0xffdf9e), 1.5f).turned({36, -52, 0});
}

} // namespace standin
