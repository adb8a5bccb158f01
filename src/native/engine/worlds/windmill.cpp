// A windmill on a summer meadow.
#include "native/engine/worlds/worlds.h"

namespace standin {
namespace {

// An envelope that narrows towards its basket, one high and wide.
MeshLevel envelope(int columns, int rings) {
    std::vector<stage::Vector2> outline;
    for (int ring = 0; ring <= rings; ++ring) {
        const float down = stage::pi * float(ring) / float(rings);
        const float narrow = down > stage::pi / 2 ? 0.85f + 0.15f * std::sin(down) : 1;
        outline.push_back({std::sin(down) * narrow / 2, std::cos(down) / 2});
    }
    return turnedShape(outline, columns);
}

} // namespace

void windmill(World& world) {
    using enum ePrimitiveShape;
    constexpr Color grass = rgb(0x94a95a), lime = rgb(0xf3ead6), roof = rgb(0xa8503c), wood = rgb(0x6b4a34),
                    leaves = rgb(0x5b8246), hills = rgb(0x7d9e63);

    world.shape(kShapeBox, "meadow", grass).at({0, -0.5f, 0}).size({1000, 1, 1000});
    for (const auto& [x, z, width] : {Vector3{-75, 110, 130}, {20, 150, 170}, {115, 120, 110}, {190, 100, 150}})
        world.shape(kShapeSphere, "hill", hills).at({x, -2, z}).size({width, width / 5, width / 2});

    auto& tower = world.shape(kShapeCylinder, "tower", lime).at({0, 3, 0}).size({3, 6, 3});
    world.shape(kShapeCone, "roof", roof).on(tower).at({0, 4, 0}).size({3.6f, 2, 3.6f});
    world.shape(kShapeBox, "door", wood).on(tower).at({0, -2.1f, -1.45f}).size({0.9f, 1.8f, 0.2f});

    auto& wheel = world.group("wheel").on(tower).at({0, 2.2f, -2});
    for (int i = 0; i < 4; ++i) {
        auto& arm = world.group("arm").on(wheel).turned({0, 0, i * 90.f});
        world.shape(kShapeBox, "beam", wood).on(arm).at({0, 1.9f, 0}).size({0.15f, 3.8f, 0.15f});
        world.shape(kShapeBox, "sail", lime).on(arm).at({0.45f, 2.2f, 0}).size({0.8f, 3, 0.05f});
    }

    for (const auto& [x, z, height] : {Vector3{-7, 4, 3}, {-9, 7, 4}, {6, 8, 3.5f}, {9, 3, 2.5f}, {12, 9, 4.5f}}) {
        world.shape(kShapeCylinder, "trunk", wood).at({x, height / 4, z}).size({0.4f, height / 2, 0.4f});
        world.shape(kShapeSphere, "crown", leaves)
            .at({x, height * 0.75f, z})
            .size({height * 0.7f, height, height * 0.7f});
    }

    constexpr Color red = rgb(0xd1493a), cream = rgb(0xfaf0dc), blue = rgb(0x3f6fa8);
    const auto& cloth = world.texture(painted(8, {red, cream, blue, cream, red, cream, blue, cream}));
    const auto& shape = world.mesh({{envelope(32, 24), envelope(8, 6)}, {}});
    auto& balloon = world.instance(shape, "balloon").levels({0.1f, 0.005f}).look("_MainTex", cloth);
    balloon.at({-4, 13, 30}).size({8, 9, 8});
    world.shape(kShapeBox, "basket", wood).on(balloon).at({0, -5.5f, 0}).size({1.2f, 1, 1.2f});

    world.air.fog = rgb(0xbcd3ea);
    world.air.fogStart = 20;
    world.air.fogEnd = 260;
    world.sun(rgb(0xfff1d6), 1.1f).turned({42, 35, 0});
    world.camera().at({-6, 3.2f, -15}).facing({0.5f, 3.4f, 0});

    world.eachStep = [&](float seconds) {
        wheel.turned({0, 0, seconds * 24});
        balloon.at({-4 - seconds / 4, 13 + std::sin(seconds / 3), 30}).turned({0, seconds * 5, 0});
    };
}

} // namespace standin
