// A hut in the polar night, under the northern lights. It lies so far out that its line to the game server breaks.
#include "native/engine/builders/bubble.h"
#include "native/engine/builders/facets.h"
#include "native/engine/builders/hand.h"
#include "native/engine/builders/people.h"
#include "native/engine/builders/sky.h"
#include "native/engine/object.h"
#include "native/engine/play.h"
#include "native/engine/worlds/worlds.h"
#include <random>
#include <utility>

namespace standin {
namespace {

using enum ePrimitiveShape;

// Builds a snowfield with ice blocks, a hut, a sledge, a keeper and a mast under a computed sky,
// and reports a closed network connection after half a minute. onSnow is the one source of the
// ground's height: the relief, the blocks, the footprints and the camera's lower limit all ask it,
// so they agree wherever the drifts rise. Three things answer a touch with a bubble of words. The
// step function swings the dish and sends the network event once.
constexpr Color snow = rgb(0xdfeaf4), night = rgb(0x0d1738), horizon = rgb(0x2c4f78), red = rgb(0xc8463a),
                iron = rgb(0x39404f), wood = rgb(0x7a5a48), lamp = rgb(0xffd48a);

Color sky(Vector3 way) {
    // Directions below the horizon count as level. The 0.3 keeps the division from zero and draws
    // the folds together towards the horizon.
    const float high = stage::clamp(way.y, 0, 1), x = way.x / (high + 0.3f);
    // Height above the curtain's lower edge, which waves between 0.15 and 0.45; negative beneath
    // it.
    const float curtain = high - 0.3f - 0.1f * std::sin(x * 2.2f) - 0.05f * std::sin(x * 5.1f + 1);
    // Fades slowly upwards and breaks off sharply below: 0.1 above the edge leaves 0.55, 0.1
    // beneath it 0.02. Both branches give 1 at the edge itself, so no line shows there.
    const float glow = curtain > 0 ? std::exp(-curtain * 6) : std::exp(curtain * 40);
    const float folds = 0.45f + 0.55f * noise(x * 7, 1.5f);
    const Color light = lerp(rgb(0x4fe3a1), rgb(0x7a5be0), curtain * 3);
    return lerp(lerp(horizon, night, high * 2.2f), light, glow * folds * 0.85f);
}

// Drifts, which the wind has left lower where the hut stands.
Vector3 onSnow(float x, float z) {
    // Zero within 2.8 of the point (0, -1), which keeps the ground before the door flat, and full
    // from 9.8 on. At a distance of 7 the drifts have 0.6 of their height.
    const float open = stage::clamp(std::hypot(x, z + 1) / 7 - 0.4f, 0, 1);
    return {x, open * (noise(x * 0.22f + 5, z * 0.3f) - 0.35f), z};
}

// A broken block of ice, one high and wide, with snow on it.
MeshLevel iceBlock(unsigned number) {
    constexpr int sides = 7;
    // The number settles the whole block. Each call of any takes the next random value, so adding
    // or moving a call changes everything drawn after it.
    std::minstd_rand random(number);
    const auto any = [&](float from, float to) { return std::uniform_real_distribution(from, to)(random); };
    std::array<Vector3, sides> foot, rim;
    for (int i = 0; i < sides; ++i) {
        // A corner strays by at most 0.3 of a step, so two neighbours keep at least 0.4 between
        // them and never change places.
        const float turn = (float(i) + any(-0.3f, 0.3f)) / sides * 2 * stage::pi;
        foot[i] = Vector3{std::cos(turn), 0, std::sin(turn)} * any(0.4f, 0.5f);
        // The rim is drawn in over the foot, and its height follows a sine between 0.4 and 1,
        // which slants the top.
        rim[i] = foot[i] * any(0.45f, 0.85f) + Vector3::up * (0.7f + 0.3f * std::sin(turn + float(number)));
    }
    Facets block;
    for (int i = 0; i < sides; ++i) {
        const int next = (i + 1) % sides;
        const Color ice = lerp(rgb(0x7fb2d2), rgb(0xb4dcea), any(0, 1));
        block.add({foot[i], rim[i], foot[next]}, ice * 0.8f);
        block.add({foot[next], rim[i], rim[next]}, ice);
        // The top is a fan from the first corner: five triangles for seven corners, starting once
        // two others are known.
        if (i > 1) block.add({rim[0], rim[i], rim[i - 1]}, Color::white);
    }
    return std::move(block).level();
}

void ice(World& world) {
    constexpr int cells = 50;
    constexpr float side = 60;
    // Its upper face lies at -0.2, so it shows wherever the snow dips lower, and it goes on far
    // beyond the snow.
    world.shape(kShapeBox, "ice", rgb(0xa9c4da)).at({0, -0.7f, 0}).size({1000, 1, 1000});
    // The two fields meet at z -14, and as both take their heights from onSnow there is no step
    // between them.
    for (const float from : {-14.f, -14 - side}) // the second lies behind the first view
        world.instance(world.mesh({{relief({-side / 2, from}, side / cells, cells, cells,
                                           [](float x, float z) { return onSnow(x, z).y; })},
                                   {}}),
                       "snow", snow);
    const Resource* const blocks[] = {&world.mesh({{iceBlock(3)}, {}}), &world.mesh({{iceBlock(8)}, {}}),
                                      &world.mesh({{iceBlock(14)}, {}})};
    // Counts the blocks and thereby picks both shape and turn: number 4 gets the second shape and
    // 308 degrees. It is raised only in the last call of put, after the shape has been chosen.
    int next = 0;
    const auto put = [&](Vector3 place, Vector3 size, float lean = 0) {
        world.instance(*blocks[next % 3], "block", Color::white)
            .at(onSnow(place.x, place.z) - Vector3::up * (0.12f * size.y))
            .size(size)
            .turned({lean, float(next++) * 77, lean / 2});
    };
    // Vector3 serves as a plain triple here: x, z and height, in that order, not a place.
    for (const auto& [x, z, high] : {Vector3{-15, 17, 6},
                                     {-10.5f, 21, 9},
                                     {-4, 25, 4.5f},
                                     {8.5f, 23, 6.5f},
                                     {14, 18, 5},
                                     {20, 24, 9.5f},
                                     {-22, 23, 8}})
        put({x, 0, z}, {high * 1.3f, high, high});
    // Pressed up where the floes meet.
    for (int i = 0; i < 16; ++i) {
        // along runs from -7.5 to 7.5, so the ridge spans x -14.25 to 14.25; its square bends the
        // ends back by 2.25.
        const float along = float(i) - 7.5f, size = 0.7f + 1.6f * noise(float(i) * 3.7f, 2);
        put({along * 1.9f, 0, 10 + 2.5f * noise(along, 7) + 0.04f * along * along}, Vector3{1.3f, 1, 1} * size, 14);
    }
    for (const auto& [x, z, size] : {Vector3{-7.4f, -1, 1.6f}, {-8.6f, 0.6f, 2.4f}, {6.9f, -3.4f, 1.1f}, {8.2f, -2, 2}})
        put({x, 0, z}, {size * 1.3f, size, size}, 9);
}

// Its door looks at the viewer.
Thing& hut(World& world) {
    // The parts hang on this group, so their places are the hut's own, with the front at negative
    // z.
    auto& hut = world.group("hut").at({0, 0, 1}).turned({0, 14, 0});
    const auto part = [&](ePrimitiveShape shape, Color color, Vector3 at, Vector3 size) -> Thing& {
        return world.shape(shape, "hut", color).on(hut).at(at).size(size);
    };
    for (const float x : {-2.f, 0.f, 2.f})
        for (const float z : {-0.9f, 0.9f}) part(kShapeCylinder, iron, {x, 0.3f, z}, {0.16f, 0.8f, 0.16f});
    part(kShapeBox, iron, {0, 0.66f, 0}, {4.9f, 0.12f, 2.6f});
    part(kShapeBox, red, {0, 1.75f, 0}, {4.7f, 2.1f, 2.4f});
    for (int i = 0; i < 12; ++i)
        part(kShapeBox, red * 0.8f, {-2.2f + 0.4f * float(i), 1.75f, -1.21f}, {0.07f, 2.1f, 0.04f}).withoutShadow();
    // side is the angle and also the choice of half: two wedges, each 1.5 deep, meet back to back
    // at z 0 as the ridge.
    for (const float side : {0.f, 180.f})
        part(kShapeWedge, snow, {0, 3.15f, side ? 0.75f : -0.75f}, {5.2f, 0.8f, 1.5f}).turned({0, side, 0});
    part(kShapeCylinder, iron, {1.6f, 3.7f, 0.4f}, {0.22f, 1.1f, 0.22f});

    part(kShapeBox, snow, {-0.1f, 1.6f, -1.2f}, {1.05f, 1.8f, 0.1f});
    // Set 0.04 before the snowy frame, or the frame would hide it. The windows are layered in the
    // same way.
    part(kShapeBox, wood, {-0.1f, 1.55f, -1.24f}, {0.85f, 1.7f, 0.1f});
    for (int i = 0; i < 3; ++i)
        part(kShapeBox, wood, {-0.1f, 0.6f - 0.2f * float(i), -1.5f - 0.3f * float(i)}, {1.3f, 0.1f, 0.34f});
    for (const float x : {-1.45f, 1.35f}) {
        part(kShapeBox, snow, {x, 1.9f, -1.21f}, {1.1f, 0.9f, 0.08f});
        part(kShapeBox, lamp * 0.2f, {x, 1.9f, -1.24f}, {0.92f, 0.72f, 0.08f}).glows(rgb(0xffc06a), 1);
        part(kShapeBox, snow, {x, 1.9f, -1.28f}, {0.06f, 0.72f, 0.06f});
        world.light(eLightType::kPoint, "shine", rgb(0xffb45c), 4, 7).on(hut).at({x, 1.5f, -2.5f});
    }
    part(kShapeSphere, lamp * 0.5f, {-0.1f, 2.65f, -1.35f}, {0.2f, 0.2f, 0.2f}).glows(lamp, 2);

    // Provisions, on a sledge.
    auto& sledge = world.group("sledge").at({4.9f, 0.03f, -2}).turned({0, 62, 0});
    for (const float x : {-0.35f, 0.35f})
        world.shape(kShapeBox, "runner", wood).on(sledge).at({x, 0.1f, 0}).size({0.07f, 0.2f, 1.9f});
    world.shape(kShapeBox, "deck", wood).on(sledge).at({0, 0.24f, 0}).size({0.9f, 0.07f, 1.7f});
    // The deck ends at 0.275, so adding half a crate's height to 0.28 stands each one on it,
    // however high it is.
    for (const auto& [z, high, color] : {std::tuple{-0.45f, 0.5f, rgb(0x4f7f8f)}, {0.3f, 0.36f, rgb(0xd09a4a)}})
        world.shape(kShapeBox, "crate", color).on(sledge).at({0, 0.28f + high / 2, z}).size({0.7f, high, 0.65f});
    // The sledge is returned, not the hut, because it is what the player can touch.
    return sledge;
}

// Somebody has gone to the door, and somebody is out there still.
void tracks(World& world, Vector3 from, Vector3 to) {
    // Lies level and at a right angle to the way, so it can shift the prints sideways.
    const Vector3 way = to - from, side = normalized(Vector3{way.z, 0, -way.x});
    // A way shorter than 0.42 gives no steps, so the division below is never by zero. The path to
    // the door is about 7.3 long and gets 17.
    const int steps = int(length(way) / 0.42f);
    for (int i = 0; i < steps; ++i) {
        const float along = float(i) / float(steps);
        // Left and right foot are 0.13 off the line in turn; the sine bends the path by up to 0.9
        // in the middle and by nothing at its start.
        const Vector3 at = from + way * along + side * ((i % 2 ? 0.13f : -0.13f) + 0.9f * std::sin(along * stage::pi));
        world.shape(kShapeSphere, "footprint", rgb(0x7d9cc0))
            .at(onSnow(at.x, at.z))
            .size({0.17f, 0.03f, 0.32f})
            .turned({0, std::atan2(way.x, way.z) / stage::degree, 0})
            .withoutShadow();
    }
}

} // namespace

void polarStation(World& world) {
    constexpr float lineBreaks = 30; // seconds
    constexpr int connectTimeout = 102;
    ice(world);
    Thing& sledge = hut(world);
    tracks(world, {-3.4f, 0, -8}, {-0.3f, 0, -1.4f});

    People people(world);
    PersonLook keeper = somebody(11);
    keeper.laughs = true;
    keeper.extra = Extra::scarf;
    keeper.extraColor = rgb(0xf0c24a);
    const Person& host = people.add(keeper).stands({2.35f, 0, -2.9f}, {-3, 0, -9}).waves();

    auto& mast = world.shape(kShapeCylinder, "mast", iron).at({4.3f, 3, 2.4f}).size({0.14f, 6, 0.14f});
    // Measured from the mast's centre at y 3, so the dish hangs at 4.9; the signal, at 3.05, sits
    // on the tip.
    auto& dish = world.group("dish").on(mast).at({0, 1.9f, 0});
    const auto& bowl = world.mesh(
        {{turnedShape({{0, 0}, {0.4f, 0.08f}, {0.75f, 0.3f}, {0.72f, 0.32f}, {0.4f, 0.12f}, {0, 0.05f}}, 24)}, {}});
    world.instance(bowl, "bowl", snow).on(dish).at({0, 0, -0.15f}).turned({-75, 0, 0});
    world.shape(kShapeCylinder, "receiver", iron)
        .on(dish)
        .at({0, 0.1f, -0.5f})
        .turned({-75, 0, 0})
        .size({0.05f, 0.7f, 0.05f});
    world.shape(kShapeSphere, "signal", red * 0.5f)
        .on(mast)
        .at({0, 3.05f, 0})
        .size(Vector3::one * 0.24f)
        .glows(red, 2.5f);

    world.air.sky = sky;
    world.air.above = rgb(0x4d7a9e);
    world.air.around = rgb(0x4a6a94);
    world.air.below = rgb(0x3d5273);
    // The same colour as the sky at eye level, so the ice fades into it before its edge can be
    // seen.
    world.air.fog = horizon;
    world.air.fogStart = 18;
    world.air.fogEnd = 70;
    world.sun(rgb(0x9fc0ff), 0.5f).turned({35, -40, 0});
    const Hand hand(world, world.camera().at({-3, 1.9f, -9.5f}).facing({0.8f, 2.9f, 0}));
    // The camera starts about 10.3 from the middle, within both limits. "block" has to match the
    // name that ice gives its blocks.
    hand.turns({.middle = {0.8f, 2.9f, 0},
                .nearest = 6,
                .farthest = 13,
                .walls = {.things = {"block"}, .ground = [](float x, float z) { return onSnow(x, z).y; }}});
    const Bubble bubble(world, hand);
    // Each handler keeps its own copy of the bubble, the pointer and the words, because these
    // locals are gone when a touch comes.
    for (const auto& [thing, words] : {std::pair{&host.avatar(), "A guest! Stay, as long as the line holds"},
                                       {&dish, "It has hardly any signal"},
                                       {&sledge, "Tea and tins, until spring"}})
        hand.touches(*thing, [=] { bubble.over(*thing, words); });

    world.eachStep = [&, isBroken = false](float seconds) mutable {
        dish.turned({0, std::sin(seconds) * 40, 0});
        // The time is tested first. Were exchange called first, it would set the flag in the very
        // first step and the event would never be sent; in this order it is sent exactly once.
        if (seconds >= lineBreaks && !std::exchange(isBroken, true)) postPlayEvent({networkClosed, connectTimeout});
    };
}

} // namespace standin
