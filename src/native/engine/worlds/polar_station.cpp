// A hut in the polar night, under the northern lights. It lies so far out that its line to the game server breaks.
#include "native/engine/builders/sky.h"
#include "native/engine/object.h"
#include "native/engine/play.h"
#include "native/engine/worlds/worlds.h"
#include <utility>

namespace standin {
namespace {

constexpr Color ice = rgb(0x8fb3cf), snow = rgb(0xdfeaf4), night = rgb(0x0d1738), horizon = rgb(0x2c4f78);

Color sky(Vector3 way) {
    const float high = stage::clamp(way.y, 0, 1), x = way.x / (high + 0.3f);
    const float curtain = high - 0.3f - 0.1f * std::sin(x * 2.2f) - 0.05f * std::sin(x * 5.1f + 1);
    const float glow = curtain > 0 ? std::exp(-curtain * 6) : std::exp(curtain * 40);
    const float folds = 0.45f + 0.55f * noise(x * 7, 1.5f);
    const Color light = lerp(rgb(0x4fe3a1), rgb(0x7a5be0), curtain * 3);
    return lerp(lerp(horizon, night, high * 2.2f), light, glow * folds * 0.85f);
}

} // namespace

void polarStation(World& world) {
    using enum ePrimitiveShape;
    constexpr Color red = rgb(0xc8463a), iron = rgb(0x39404f), lamp = rgb(0xffd48a);
    constexpr float lineBreaks = 0.25f; // seconds
    constexpr int connectTimeout = 102;

    world.shape(kShapeBox, "ice", ice).at({0, -0.5f, 0}).size({1000, 1, 1000});
    for (const auto& [x, z, height] :
         {Vector3{-13, 16, 7}, {-8.5f, 20, 11}, {-3, 24, 6}, {9, 22, 9}, {14, 17, 5}, {19, 24, 12}, {-20, 22, 9}})
        world.shape(kShapeCone, "berg", snow)
            .at({x, height / 2 - 0.3f, z})
            .size({height * 0.95f, height, height * 0.8f});
    for (const auto& [x, z, width] : {Vector3{-5, 1, 5}, {4.6f, -1.5f, 3.4f}, {0.5f, 4, 9}})
        world.shape(kShapeSphere, "drift", snow).at({x, 0, z}).size({width, width / 5, width / 1.6f});

    auto& hut = world.group("hut").at({0, 0, 1}).turned({0, 14, 0});
    for (const float x : {-1.7f, 1.7f})
        for (const float z : {-0.9f, 0.9f})
            world.shape(kShapeCylinder, "post", iron).on(hut).at({x, 0.4f, z}).size({0.16f, 0.8f, 0.16f});
    world.shape(kShapeBox, "walls", red).on(hut).at({0, 1.7f, 0}).size({4.2f, 1.9f, 2.4f});
    world.shape(kShapeBox, "roof", snow).on(hut).at({0, 2.75f, 0}).size({4.5f, 0.25f, 2.7f});
    for (const float x : {-1.2f, 0.f, 1.2f})
        world.shape(kShapeBox, "window", lamp).on(hut).at({x, 1.8f, -1.2f}).size({0.7f, 0.6f, 0.06f}).glows(lamp, 1.3f);
    world.light(eLightType::kPoint, "shine", lamp, 5, 8).on(hut).at({0, 1.6f, -2.6f});

    auto& mast = world.shape(kShapeCylinder, "mast", iron).at({3.8f, 2.6f, 2}).size({0.12f, 5.2f, 0.12f});
    auto& dish = world.shape(kShapeSphere, "dish", snow).on(mast).at({0, 2.6f, -0.2f}).size({1.3f, 1.3f, 0.35f});
    auto& signal = world.shape(kShapeSphere, "signal", red).on(mast).at({0, 3.5f, 0}).size({0.22f, 0.22f, 0.22f});
    signal.glows(red, 2);

    world.air.sky = sky;
    world.air.above = rgb(0x4d7a9e);
    world.air.around = rgb(0x4a6a94);
    world.air.below = rgb(0x3d5273);
    world.air.fog = horizon;
    world.air.fogStart = 18;
    world.air.fogEnd = 70;
    world.sun(rgb(0x9fc0ff), 0.5f).turned({35, -40, 0});
    world.camera().at({-3, 1.9f, -9.5f}).facing({0.8f, 2.9f, 0});

    world.eachStep = [&, isLost = false](float seconds) mutable {
        dish.turned({-20, std::sin(seconds) * 40, 0});
        if (seconds >= lineBreaks && !std::exchange(isLost, true)) postPlayEvent({networkClosed, connectTimeout});
    };
}

} // namespace standin
