// An island with beaches, hills and a lake. After a while, treasure hunters dig a cave into its cliff. The player digs
// where he touches the ground, and hears how near the treasure is.
#include "native/engine/builders/bubble.h"
#include "native/engine/builders/hand.h"
#include "native/engine/builders/sky.h"
#include "native/engine/worlds/worlds.h"

namespace standin {
namespace {

using enum ePrimitiveShape;

constexpr int size = 256, half = size / 2;
// Of the mountain and the treasure just x and z count. The y of the lake is the level of its
// water.
constexpr Vector3 lake{-16, 5, -8}, mountain{28, 0, 0}, treasure{-6, 0, -46};
// Here y is the height to which heightAt() levels the ground, so a tent moved elsewhere needs a
// fitting one.
constexpr Vector3 redTent{-35, 12.4f, -38}, creamTent{-27, 11.5f, -41};
enum Layer { grass, earth, rock, sand, gravel, snow, moss, clay };

float hills(float x, float z) {
    // Four layers of noise, each half as strong and twice as fine; the weights sum to 0.9375. The
    // shifts keep the layers from lining up at the origin.
    float sum = 0, part = 0.5f;
    for (int octave = 0; octave < 4; ++octave, part /= 2, x = x * 2 + 5.3f, z = z * 2 + 1.7f) sum += part * noise(x, z);
    return sum;
}

// An ellipse, 30 to each side in x (24 / 0.8) and 24 in z. It reaches well beyond the shore and
// tells which water level counts.
bool inLake(Vector3 at) { return std::hypot((at.x - lake.x) * 0.8f, at.z - lake.z) < 24; }

// How high the ground is.
float heightAt(float x, float z) {
    // With noise at 0.5 the coast lies 74 from the middle. Land is 1 from 40 inwards, 0 at the
    // coast and -1 from 108 outwards, where the sea floor is level at -5.
    const float coast = 74 + 26 * (noise(x * 0.03f + 3, z * 0.03f) - 0.5f), away = std::hypot(x, z * 1.15f);
    const float land = stage::clamp((coast - away) / 34, -1, 1);
    float high = land * 5 + std::max(land, 0.f) * 24 * std::pow(hills(x * 0.026f + 9, z * 0.026f), 1.6f);
    const float peak = std::hypot(x - mountain.x, (z - mountain.z) * 0.9f);
    high += 22 * std::exp(-peak * peak / 420);
    // The lake lies in a bowl.
    const float shore = std::hypot((x - lake.x) * 0.8f, z - lake.z), bowl = stage::clamp((25 - shore) / 9, 0, 1);
    // Within 16 the bowl alone counts, beyond 25 the land, with a smooth change between. The rim
    // is 1.2 above the water; from 17 to 7 the floor falls by 6.5 to -0.3.
    high =
        stage::lerp(high, lake.y + 1.2f - 6.5f * stage::clamp((17 - shore) / 10, 0, 1), bowl * bowl * (3 - 2 * bowl));
    for (const Vector3& tent : {redTent, creamTent}) { // stands on level ground
        // Level within 4, untouched from 8 on. This comes last, so that neither lake nor mountain
        // tilts the tents.
        const float slope = stage::clamp((std::hypot(x - tent.x, z - tent.z) - 4) / 4, 0, 1);
        high = stage::lerp(tent.y, high, slope * slope * (3 - 2 * slope));
    }
    return high;
}

struct Heights {
    // Row after row along x, 257 by 257 values, worked out once because soil, trees and rays ask
    // for them. Digging does not change them.
    std::vector<float> all;

    Heights() {
        for (int z = -half; z <= half; ++z)
            for (int x = -half; x <= half; ++x) all.push_back(heightAt(float(x), float(z)));
    }
    float at(float x, float z) const {
        // Rounds down to a whole place and holds it inside the field: 2.7 gives index 130, and
        // beyond the border the value at the border is used.
        const auto index = [](float at) { return std::size_t(stage::clamp(at + half, 0, size)); };
        return all[index(z) * (size + 1) + index(x)];
    }
    float slope(float x, float z) const {
        return std::hypot(at(x + 1, z) - at(x - 1, z), at(x, z + 1) - at(x, z - 1)) / 2;
    }
    Vector3 on(float x, float z) const { return {x, at(x, z), z}; }
};

// Gives the share of each layer at a place and a depth below the surface. The shares sum to 1, and
// a change to one has to keep that.
Soil soil(const Heights& heights, Vector3 at, float below) {
    const float rough = noise(at.x * 0.2f, at.z * 0.2f), slope = heights.slope(at.x, at.z);
    Soil parts{};
    const float steep = stage::clamp((slope - 0.8f) * 2 + rough - 0.5f, 0, 1);
    const float high = heights.at(at.x, at.z), byTheSea = 3.4f + rough * 1.8f - high;
    // At a rough of 0.5 the coast is all sand up to a height of 1.7 and has none from 4.3; by the
    // lake these are 3.9 and 6.5.
    const float beach = stage::clamp((inLake(at) ? lake.y + 1 + rough - high : byTheSea) / 2.6f, 0, 1);
    // The layers of the surface give way between 2.5 and 4.5 below it; from 5 to 8 the earth turns
    // into rock.
    const float deep = stage::clamp((below - 2.5f) / 2, 0, 1);
    const float shade = stage::clamp(noise(at.x * 0.05f + 20, at.z * 0.05f) * 3 - 1.2f, 0, 1);
    const float outside = (1 - deep) * (1 - steep);
    parts[sand] = outside * beach;
    parts[grass] = outside * (1 - beach) * (1 - shade);
    parts[moss] = outside * (1 - beach) * shade;
    parts[rock] = (1 - deep) * steep + deep * stage::clamp((below - 5) / 3, 0, 1);
    parts[earth] = deep * (1 - stage::clamp((below - 5) / 3, 0, 1));
    return parts;
}

void tree(World& world, Vector3 at, float high) {
    constexpr Color trunk = rgb(0x6b4a34);
    const Color leaves = lerp(rgb(0x3f6b46), rgb(0x6a8f45), noise(at.x, at.z));
    world.shape(kShapeCylinder, "trunk", trunk).at(at + Vector3{0, high / 6, 0}).size({high / 12, high / 2, high / 12});
    for (int i = 0; i < 3; ++i) {
        const float wide = high * (0.5f - 0.12f * float(i));
        world.shape(kShapeCone, "leaves", leaves)
            .at(at + Vector3{0, high * (0.42f + 0.22f * float(i)), 0})
            .size({wide, high * 0.4f, wide});
    }
}

// Of those who look for the treasure.
void camp(World& world, const Heights& heights) {
    constexpr Color red = rgb(0xd1493a), cream = rgb(0xe6d9bd), wood = rgb(0x8a5f3c), gold = rgb(0xf2b84b);
    const auto tent = [&](Vector3 at, Color cloth) {
        world.shape(kShapeCone, "tent", cloth).at(at + Vector3{0, 1.9f, 0}).size({6, 4.4f, 6});
        world.shape(kShapeCone, "door", rgb(0x4a3a35)).at(at + Vector3{-0.9f, 1.1f, -1.3f}).size({2.2f, 2.8f, 2.2f});
        world.shape(kShapeSphere, "knob", gold).at(at + Vector3{0, 4.1f, 0}).size({0.5f, 0.5f, 0.5f});
    };
    tent(redTent, red);
    tent(creamTent, cream);
    // Each triple is x, z and the size, not a place.
    for (const auto& [x, z, size] : {Vector3{-30.5f, -43, 1.2f}, {-29, -44.5f, 0.9f}, {-23, -39.5f, 1.1f}})
        world.shape(kShapeBox, "crate", wood)
            .at(heights.on(x, z) + Vector3{0, size / 2 - 0.1f, 0})
            .size({size, size, size})
            .turned({0, x * 40, 0});
    const Vector3 pole = heights.on(-31, -35);
    world.shape(kShapeCylinder, "pole", wood).at(pole + Vector3{0, 4, 0}).size({0.25f, 8, 0.25f});
    world.shape(kShapeBox, "flag", rgb(0x33363f)).at(pole + Vector3{1.4f, 7.1f, 0}).size({2.6f, 1.6f, 0.08f});
    world.shape(kShapeSphere, "skull", cream).at(pole + Vector3{1.4f, 7.1f, 0}).size({0.8f, 0.8f, 0.3f});
}

struct Hole {
    Vector3 middle;
    float radius;
};

// Where a way into the ground meets it, or a place too far away.
Vector3 meets(const Heights& heights, const std::vector<Hole>& holes, const stage::Ray& way) {
    const float length = stage::length(way.direction);
    float far = 0;
    // Goes in small steps, so the place found may lie up to 0.3 inside the ground. A way that
    // meets nothing ends at 400, beyond the border, where the heights are those of the sea floor.
    for (; far < 400; far += 0.3f) {
        const Vector3 at = way.at(far / length);
        // The heights know nothing of what was dug, so the air in a hole has to be told from earth
        // here.
        const bool isDug =
            std::ranges::any_of(holes, [&](const Hole& hole) { return distance(at, hole.middle) < hole.radius; });
        if (at.y < heights.at(at.x, at.z) && !isDug) break;
    }
    return way.at(far / length);
}

// Deep enough that nobody sees it.
Thing& buried(World& world, const Heights& heights) {
    // A spade of 3.2 at the surface right above reaches this depth; on level ground it finds the
    // chest up to about 1.9 to the side.
    const Vector3 place = heights.on(treasure.x, treasure.z) - Vector3{0, 2.6f, 0};
    auto& chest = world.group("chest").at(place).turned({0, 215, 0});
    world.shape(kShapeBox, "wood", rgb(0x8a5f3c)).on(chest).size({2.4f, 1.1f, 1.5f});
    world.shape(kShapeSphere, "gold", rgb(0xffd24a))
        .on(chest)
        .at({0, 0.5f, 0})
        .size({2.1f, 1, 1.2f})
        .glows(rgb(0xffb830), 0.5f);
    for (const float x : {-0.9f, 0.9f})
        world.shape(kShapeBox, "iron", rgb(0x33363f)).on(chest).at({x, 0, 0}).size({0.22f, 1.16f, 1.56f});
    return chest;
}

} // namespace

void island(World& world) {
    const auto heights = std::make_shared<const Heights>();
    // Ground and water are positive below their surface and negative above it.
    auto& ground =
        world.terrain("island", {.size = size,
                                 .height = 44,
                                 .depth = 10,
                                 .ground = [=](Vector3 at) { return heights->at(at.x, at.z) - at.y; },
                                 .water = [](Vector3 at) { return (inLake(at) ? lake.y : 0) - at.y; },
                                 .soil = [=](Vector3 at, float below) { return soil(*heights, at, below); }});

    for (int i = 0; i < 400; ++i) {
        const float x = (noise(float(i), 0.5f) - 0.5f) * 150, z = (noise(0.5f, float(i) + 9) - 0.5f) * 130;
        // The same noise as the shade in soil(), so the woods stand on moss: that begins at 0.4,
        // the trees at 0.5.
        const float high = heights->at(x, z), wood = noise(x * 0.05f + 20, z * 0.05f);
        if (high > 4 && high < 24 && distance(Vector3{x, 0, z}, {-30, 0, -40}) > 9 && heights->slope(x, z) < 0.6f &&
            wood > 0.5f && distance(Vector3{x, 0, z}, {lake.x, 0, lake.z}) > 26)
            tree(world, heights->on(x, z), 5 + 4 * noise(x, z));
    }

    camp(world, *heights);

    clearSky(world, rgb(0x4f97dc), rgb(0xdcebf2));
    world.air.fogStart = 90;
    world.air.fogEnd = 185; // the sea ends there
    world.air.above = rgb(0x9cc0e6);
    world.air.around = rgb(0xa9b8bf);
    world.sun(rgb(0xfff0d2), 1.25f).turned({42, 14, 0});
    world.air.shadows = 100;

    const Hand hand(world, world.camera().at({-56, 36, -54}).facing({7, 0, -10}));
    hand.turns({.middle = {-8, 6, -16},
                .nearest = 18,
                .farthest = 95,
                .lowest = 8,
                .walls = {.inside = {{}, {110, 90, 110}},
                          .ground = [heights](float x, float z) { return std::max(heights->at(x, z), 0.f); }}});
    const auto holes = std::make_shared<std::vector<Hole>>();
    // Both the player and the hunters dig through this. A hole missing from the list would still
    // stop rays at the old surface.
    const auto digAt = [=, &world, &ground](Vector3 place, float radius) {
        dig(world.engine(), ground.part, place, radius);
        holes->push_back({place, radius});
    };
    Thing &chest = buried(world, *heights), &spot = world.group("spot");
    const Bubble bubble(world, hand);
    hand.points([=, &chest, &spot, found = std::make_shared<bool>(false)](const stage::Ray& way) {
        const Vector3 place = meets(*heights, *holes, way);
        // Ways that met nothing end here too.
        if (heights->at(place.x, place.z) < 0.3f) return; // the sea
        constexpr float spade = 3.2f;
        digAt(place, spade);
        if (*found) return;
        const float left = distance(place, chest.pose().place);
        *found = left < spade;
        bubble.over(spot.at(place), *found      ? "The treasure! You have found it"
                                    : left < 10 ? "Hot! It must be very near"
                                    : left < 25 ? "Warm: dig near by"
                                                : "Cold: nothing but earth");
    });

    // The hunters' lamp goes with them, into the mountain and round a bend.
    auto& lamp = world.light(eLightType::kPoint, "lamp", rgb(0xffc070), 9, 22).at({1, 9, -3});
    world.eachStep = [=, &lamp, bites = 0](float seconds) mutable {
        constexpr int last = 22;
        // A loop rather than an if, so a long step catches up on the bites it missed. The first is
        // due after 0.4 seconds, the last of the 22 after 2.5.
        while (bites < last && seconds > 0.4f + float(bites) * 0.1f) {
            const float way = float(bites++);
            // The bites are about 1 apart and almost 4 or more in radius, so they run into one
            // tunnel. It climbs from 10.2 to 12.3 and bends in z from -3 to about -11.8.
            const Vector3 place{4 + way, 10.2f + 0.1f * way, -3 - 0.02f * way * way};
            digAt(place, 4.4f + std::sin(way * 1.9f) * 0.5f);
            lamp.at(place - Vector3{5, -1, 0});
        }
    };
}

} // namespace standin
