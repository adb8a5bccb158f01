// A greenhouse in the evening: tiled ground, panes of glass, lamps that glow, and a copper kettle.
#include "native/engine/builders/sky.h"
#include "native/engine/worlds/worlds.h"

namespace standin {
void greenhouse(World& world) {
    using enum ePrimitiveShape;
    constexpr float everyUnitOfTheWorld = 2;
    const auto& tiles = world.texture(bricks(rgb(0xb9a88c), rgb(0x7f735f), 16, 16, 0));
    const auto& wall = world.texture(bricks(rgb(0xa65a42), rgb(0xcfc2ae), 16, 8, 8));

    world.shape(kShapeBox, "ground", Color::white)
        .at({0, -0.5f, 0})
        .size({160, 1, 160})
        .look("_MainTex", tiles)
        .look("_UVSpaceType", everyUnitOfTheWorld);
    for (const float z : {-2.f, 2.f})
        world.shape(kShapeBox, "wall", Color::white)
            .at({0, 0.5f, z})
            .size({6, 1, 0.25f})
            .look("_MainTex", wall)
            .look("_UVSpaceType", everyUnitOfTheWorld);
    // Upright panes on the walls, sloping ones up to the ridge, and bars between them.
    constexpr Color glass = rgb(0xa9d8dc), bars = rgb(0xe8e2d4);
    for (const float side : {-1.f, 1.f}) {
        auto& slope = world.group("slope").at({0, 3.55f, side}).turned({side * 30, 0, 0});
        for (const float x : {-2.f, 0.f, 2.f}) {
            world.shape(kShapeBox, "pane", glass).at({x, 2, side * 2}).size({1.9f, 1.9f, 0.05f}).seeThrough(0.2f);
            world.shape(kShapeBox, "pane", glass).on(slope).at({x, 0, 0}).size({1.9f, 0.05f, 2.2f}).seeThrough(0.2f);
        }
        for (const float x : {-3.f, -1.f, 1.f, 3.f}) {
            world.shape(kShapeBox, "bar", bars).at({x, 2, side * 2}).size({0.1f, 2, 0.1f});
            world.shape(kShapeBox, "bar", bars).on(slope).at({x, 0, 0}).size({0.1f, 0.1f, 2.3f});
        }
        world.shape(kShapeBox, "eaves", bars).at({0, 3, side * 2}).size({6.1f, 0.12f, 0.12f});
    }
    world.shape(kShapeBox, "ridge", bars).at({0, 4.12f, 0}).size({6.1f, 0.14f, 0.14f});

    for (const float x : {-1.8f, 0.2f}) {
        world.shape(kShapeCylinder, "pot", rgb(0xb5653f)).at({x, 0.3f, 0}).size({0.7f, 0.6f, 0.7f});
        world.shape(kShapeSphere, "bush", rgb(0x4f8a45)).at({x, 1.3f, 0}).size({1.2f, 1.6f, 1.2f});
    }
    world.shape(kShapeBox, "table", rgb(0x6b4a34)).at({2.5f, 0.5f, 0}).size({0.9f, 1, 0.9f});
    world.shape(kShapeSphere, "kettle", rgb(0xd98a5b))
        .at({2.5f, 1.4f, 0})
        .size({0.8f, 0.8f, 0.8f})
        .look("_Metallic", 1)
        .look("_Smoothness", 0.6f);

    constexpr Color warm = rgb(0xffc46b);
    for (const float x : {-4.f, 4.f}) {
        world.shape(kShapeCylinder, "post", rgb(0x3c4043)).at({x, 1.2f, -3}).size({0.12f, 2.4f, 0.12f});
        world.shape(kShapeSphere, "lamp", rgb(0x403020)).at({x, 2.6f, -3}).size({0.5f, 0.5f, 0.5f}).glows(warm, 1.5f);
        world.light(eLightType::kPoint, "shine", warm, 6, 9).at({x, 2.6f, -3.4f});
    }

    world.air.above = rgb(0x56648c);
    world.air.around = rgb(0x6a6478);
    clearSky(world, rgb(0x4f6fa8), rgb(0xe6bfa4));
    world.sun(rgb(0xff9e6b), 0.6f).turned({18, -40, 0});
    world.camera().at({-3.5f, 3.2f, -9}).facing({0, 1.2f, 0});
}

} // namespace standin
