// A room with a red and a green wall, into which the sun falls through one window. Once its light is baked, the colours
// of the walls lie on all that is white.
#include "native/engine/builders/baked_light.h"
#include "native/engine/builders/hand.h"
#include "native/engine/builders/sky.h"
#include "native/engine/worlds/worlds.h"
#include <utility>

namespace standin {
void sunroom(World& world) {
    using enum ePrimitiveShape;
    constexpr Color white = rgb(0xece7dc), red = rgb(0xd9402f), green = rgb(0x5fb84e);
    constexpr float thick = 0.6f, wide = 6, high = 3, deep = 7; // inside; the floor's middle is the world's
    const auto wall = [&](std::string name, Color color, Vector3 from, Vector3 to) {
        world.shape(kShapeBox, std::move(name), color).at((from + to) / 2).size(to - from);
    };
    constexpr float x = wide / 2, z = deep / 2;
    wall("floor", white, {-x - thick, -thick, -z - thick}, {x + thick, 0, z + thick});
    wall("ceiling", white, {-x - thick, high, -z - thick}, {x + thick, high + thick, z + thick});
    wall("red wall", red, {-x - thick, 0, -z}, {-x, high, z});
    wall("green wall", green, {x, 0, -z}, {x + thick, high, z});
    wall("wall behind", white, {-x - thick, 0, -z - thick}, {x + thick, high, -z});
    // Round the window.
    constexpr float left = -1.6f, right = 2.4f, sill = 0.7f, lintel = 2.8f;
    wall("wall", white, {-x - thick, 0, z}, {left, high, z + thick});
    wall("wall", white, {right, 0, z}, {x + thick, high, z + thick});
    wall("wall", white, {left, 0, z}, {right, sill, z + thick});
    wall("wall", white, {left, lintel, z}, {right, high, z + thick});

    world.shape(kShapeBox, "chest", white).at({1.9f, 0.55f, 1.2f}).size({1.1f, 1.1f, 1.1f}).turned({0, -24, 0});
    world.shape(kShapeSphere, "ball", white).at({-0.9f, 0.55f, -0.5f}).size({1.1f, 1.1f, 1.1f});
    world.shape(kShapeBox, "meadow", rgb(0x6f9a4a)).at({0, -thick - 0.5f, 0}).size({160, 1, 160});

    auto& player = world.camera().at({0.3f, 1.55f, -3.3f}).turned({2, -2, 0});
    player.set("_fieldOfView", 62);
    Hand(world, player)
        .turns({.middle = {0, 1.4f, 0},
                .nearest = 1.2f,
                .lowest = 0, // over the ball and the chest
                .highest = 35,
                .walls = {.inside = stage::Bounds::between({-x, 0, -z}, {x, high, z})}});
    clearSky(world, rgb(0x6f9fd0), rgb(0xdfe8ea));
    world.air.above = rgb(0xbcd2ec);
    world.air.around = rgb(0xd6dde0);
    world.air.below = rgb(0x7d8a68);
    world.sun(rgb(0xfff0d8), 4.2f).turned({32, 219, 0}).set("_bakeType", eLightBakeType::kMixed);

    // Probes stand a quarter unit before the walls' faces and behind them, so that each knows one side alone.
    const Vector3 middle = Vector3{0, high / 2, 0} + Vector3::one / 4;
    const auto light = std::make_shared<BakedLight>(world, middle, Vector3{wide, high, deep} + Vector3::one);
    // At first it is lit as from all sides. While its light is baked, one sees the probes that learn of it.
    world.eachStep = [light, begun = false](float) mutable {
        if (!std::exchange(begun, true)) light->bake();
        light->show(!light->baked());
    };
}

} // namespace standin
