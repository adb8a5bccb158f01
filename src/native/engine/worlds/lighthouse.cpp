// An island with a lighthouse at dusk, whose light turns over the sea until the player puts it out.
#include "native/engine/builders/bubble.h"
#include "native/engine/builders/hand.h"
#include "native/engine/builders/sea.h"
#include "native/engine/builders/sky.h"
#include "native/engine/worlds/worlds.h"
#include <utility>

namespace standin {
namespace {

constexpr Color night = rgb(0x26305c), violet = rgb(0x7d6c9c), rose = rgb(0xd99a98), apricot = rgb(0xffc27a);
// Nearly of length 1, as the powers in sky() expect. It fits the sunlight set below, whose turn of
// 148 degrees shines towards {0.53, -0.85}, the opposite way over the ground; change both
// together.
constexpr Vector3 toSun{-0.52f, 0.04f, 0.85f};

// From the horizon up, rose turns to violet and then to night: at a height of 0.25 the violet has
// its full share and the night 0.4. The max in near matters, since an even power of a negative
// number is positive and would set a second glow opposite the sun.
Color sky(Vector3 way) {
    const float high = stage::clamp(way.y, 0, 1), near = std::max(dot(way, toSun), 0.f);
    Color color = lerp(lerp(rose, violet, high * 4), night, high * 1.6f);
    color = lerp(color, apricot, std::pow(near, 8.f) * (1 - high) * 0.9f);
    const Color cloud = lerp(rgb(0x6a5b88), rgb(0xffa488), std::pow(near, 3.f));
    return lerp(color, cloud, clouds(way, 0.45f, 2.5f) * 0.8f);
}

// Bright at the lamp, and soon lost in the air.
MeshLevel beam() {
    std::vector<Vector2> outline;
    // Steps of 0.125 are exact in binary, so the loop does reach 1 and gives nine points. The ray
    // is one unit long and points down; whoever uses it turns and stretches it.
    for (float way = 0; way <= 1; way += 0.125f) outline.push_back({stage::lerp(0.012f, 0.07f, way), -way});
    MeshLevel level = turnedShape(outline, 24);
    // Positions lie as x, y, z in one row, so this visits the y of each vertex and adds four bytes
    // of color for it. The opacity falls with the cube of what is left of the way: 255 at the
    // lamp, 31 halfway, 0 at the end.
    for (std::size_t i = 1; i < level.positions.size(); i += 3) {
        const float left = 1 + level.positions[i];
        level.colors.insert(level.colors.end(), {255, 255, 255, std::uint8_t(255 * left * left * left)});
    }
    return level;
}

} // namespace

void lighthouse(World& world) {
    using enum ePrimitiveShape;
    constexpr Color rock = rgb(0x6d6478), grass = rgb(0x6f8a5c), lime = rgb(0xf4ead9), red = rgb(0xc24a3e),
                    iron = rgb(0x33363f), wood = rgb(0x7a5640), lamp = rgb(0xffd98a);
    constexpr float glow = 1.6f, reach = 45, brightness = 10; // of the lighthouse's lamp, its rays and its shine

    auto& water = world.group("water");
    for (const float from : {0.f, -seaDepth}) // the second lies behind the first view
        world.instance(world.mesh({{sea(from)}, {}}), "sea", rgb(0x35577a))
            .on(water)
            .look("_Smoothness", 0.72f)
            .look("_Metallic", 0.25f);

    for (const auto& [at, size] : {std::pair<Vector3, Vector3>{{5, -0.6f, 3}, {17, 4.2f, 11}},
                                   {{10, -0.4f, 1}, {8, 3, 6}},
                                   {{-2.5f, -0.5f, 1.5f}, {7, 2.2f, 5}},
                                   {{-6.5f, -0.3f, 3}, {2.4f, 1.6f, 2}},
                                   {{14.5f, -0.2f, 3}, {2, 1.5f, 2}}})
        world.shape(kShapeSphere, "rock", rock).at(at).size(size);
    // Its top is at 0.1 + 1.8 = 1.9. The tower at 1.7 and the house at 1.55 have their middles a
    // little below the grass around them.
    world.shape(kShapeSphere, "grass", grass).at({5, 0.1f, 3.2f}).size({14, 3.6f, 8.6f});

    // Five rings, each a little narrower than the one below it.
    auto& tower = world.group("tower").at({6, 1.7f, 3.5f});
    for (int ring = 0; ring < 5; ++ring) {
        // The upper radius of a ring is the lower one of the next, so the wall has no steps: from
        // 1.25 to 1.15 in the first, from 1.15 to 1.05 in the second, and 0.75 at the top, at a
        // height of 8.
        const float low = ring * 1.6f, wide = 1.25f - ring * 0.1f;
        const auto& shape = world.mesh({{turnedShape({{wide - 0.1f, low + 1.6f}, {wide, low}}, 40)}, {}});
        world.instance(shape, "ring", ring % 2 ? red : lime).on(tower);
    }
    const auto& gallery = world.mesh({{turnedShape({{0, 8.2f}, {1.15f, 8.2f}, {1.15f, 8}, {0.7f, 7.7f}}, 40)}, {}});
    world.instance(gallery, "gallery", iron).on(tower);
    auto& light = world.shape(kShapeCylinder, "light", lamp)
                      .on(tower)
                      .at({0, 8.75f, 0})
                      .size({0.9f, 1.1f, 0.9f})
                      .glows(lamp, glow);
    const auto& roof =
        world.mesh({{turnedShape({{0, 10.3f}, {0.08f, 10.1f}, {0.3f, 9.9f}, {0.85f, 9.3f}, {0, 9.3f}}, 40)}, {}});
    world.instance(roof, "roof", red).on(tower);
    world.shape(kShapeBox, "door", wood).on(tower).at({0, 0.75f, -1.2f}).size({0.6f, 1.1f, 0.15f});
    for (const float high : {3.f, 5.6f})
        world.shape(kShapeBox, "window", lamp)
            .on(tower)
            .at({0, high, -1.1f + high * 0.06f})
            .size({0.28f, 0.5f, 0.1f})
            .glows(lamp, 1);

    // Its height repeats that of the lamp, 1.7 + 8.75 = 10.45, and x and z repeat the tower's. If
    // the tower moves, this has to move with it.
    auto& lantern = world.group("lantern").at({6, 10.45f, 3.5f}); // not on the tower: nobody touches that by its rays
    const auto& ray = world.mesh({{beam()}, {}});
    // A quarter turn either way lays the ray down, so the two point in opposite directions.
    // Stretched by reach, each is 45 long and has a radius of 3.15 at its end. Their own color is
    // black, so that only the glow counts.
    for (const float side : {90.f, -90.f})
        world.instance(ray, "ray", Color::black)
            .on(lantern)
            .turned({0, 0, side})
            .size(Vector3::one * reach)
            .glows(lamp, 0.9f)
            .seeThrough(0.55f);
    auto& shine = world.light(eLightType::kPoint, "shine", lamp, brightness, 14).on(tower).at({0, 8.8f, -1.6f});

    // The keeper's house.
    auto& house = world.group("house").at({1.8f, 1.55f, 2.6f}).turned({0, -12, 0});
    world.shape(kShapeBox, "walls", lime).on(house).at({0, 0.7f, 0}).size({2.6f, 1.5f, 1.8f});
    world.shape(kShapeWedge, "roof", red).on(house).at({0, 1.85f, -0.5f}).size({2.9f, 0.9f, 1.05f});
    world.shape(kShapeWedge, "roof", red).on(house).at({0, 1.85f, 0.5f}).size({2.9f, 0.9f, 1.05f}).turned({0, 180, 0});
    for (const float x : {-0.7f, 0.7f})
        world.shape(kShapeBox, "window", lamp)
            .on(house)
            .at({x, 0.8f, -0.9f})
            .size({0.5f, 0.5f, 0.06f})
            .glows(lamp, 1.1f);
    world.shape(kShapeBox, "door", wood).on(house).at({0, 0.55f, -0.9f}).size({0.45f, 1, 0.06f});

    auto& boat = world.group("boat").at({-9, 0, 8});
    const auto& hull =
        world.mesh({{turnedShape({{0, 0.25f}, {0.5f, 0.25f}, {0.42f, 0}, {0.2f, -0.2f}, {0, -0.25f}}, 24)}, {}});
    world.instance(hull, "hull", wood).on(boat).at({0, 0.2f, 0}).size({3.4f, 1.6f, 1.3f});
    world.shape(kShapeCylinder, "mast", iron).on(boat).at({0, 2, 0}).size({0.08f, 3.6f, 0.08f});
    // Without any thickness the wedge is a flat triangle.
    world.shape(kShapeWedge, "sail", lime).on(boat).at({0.75f, 2.1f, 0}).size({0, 2.9f, 1.3f}).turned({0, -90, 0});

    world.air.sky = sky;
    world.air.above = rgb(0x6a6fa0);
    world.air.around = rgb(0x8f7f98);
    world.air.below = rgb(0x4a4560);
    world.air.fog = rgb(0xd0969a);
    world.air.fogStart = 30;
    world.air.fogEnd = 160;
    world.air.mist = 0.012f;
    world.air.mistHeight = 1.2f;
    world.sun(rgb(0xffa870), 1.3f).turned({9, 148, 0});
    const Hand hand(world, world.camera().at({-1, 3.4f, -17}).facing({1.6f, 5, 3}));
    // The hand turns the view about the very point that the camera faces, and the camera's
    // distance to it, about 20, lies within these limits. A start outside them would not fit.
    hand.turns({.middle = {1.6f, 5, 3}, .nearest = 12, .farthest = 34});

    world.bank("Fair");
    world.sound("bell", {once("ring", "event:/Fair/Bell")});
    const Bubble bubble(world, hand);
    // Shared, because the function below is not mutable and could not change a plain copy, and a
    // local variable would not outlive lighthouse().
    const auto isLit = std::make_shared<bool>(true);
    hand.touches(tower, [=, &world, &house, &light, &shine] {
        // Turns the light over and makes a factor of it, 1 or 0. Rays, glow and shine are
        // multiplied by it from their first values, so nothing drifts however often the tower is
        // touched. The rays are found by the name they got above, and at size 0 they cannot be
        // seen.
        const float on = float(*isLit = !*isLit);
        for (Thing* const ray : world.called("ray")) ray->size(Vector3::one * (reach * on));
        world.changed(light.glows(lamp, glow * on));
        world.changed(shine.set("_brightness", brightness * on));
        bubble.over(house, *isLit ? "Thank you! Now they find home" : "Hey! Who has put out the light?");
    });
    hand.touches(house, [=, &house] { bubble.over(house, "The soup is nearly ready"); });
    // A touch sets it to 1, and each step multiplies it by e to the minus passed seconds. So it
    // falls to 0.37 within a second, whether the steps are long or short.
    const auto sway = std::make_shared<float>(0); // of the boat, once it is touched
    hand.touches(boat, [=, &world, &boat] {
        *sway = 1;
        world.fire("ring");
        bubble.over(boat, "Ahoy!");
    });

    // The references lead to things that belong to the world. A local variable such as sway has to
    // be copied instead, as this runs after lighthouse() has returned. The places are worked out
    // from the whole time and not added up, so they gather no error.
    world.eachStep = [&, sway, before = 0.f](float seconds) mutable {
        constexpr float straight = 20, wide = 10; // then the boat sails in a circle
        *sway *= std::exp(std::exchange(before, seconds) - seconds);
        // The angle of the circle in radians: an eighth of a unit per second, divided by the
        // radius. It is 0 for the first 20 seconds, and a full circle takes about 500.
        const float round = std::max(seconds - straight, 0.f) / 8 / wide;
        // Drifts by 0.8 a second and goes back by one seaPeriod at a time, so the water never
        // leaves the view.
        water.at({std::fmod(seconds * 0.8f, seaPeriod), 0, -22});
        // One turn takes 12 seconds. With two opposite rays, one sweeps past every 6.
        lantern.turned({0, seconds * 30 + 20, 0});
        // At an angle of 0 both parts of the circle are 0 and its speed along x is the one before,
        // so the boat goes from the line of 2.5 units into the curve without a jerk. The turn by
        // -round keeps the bow on the way.
        boat.at({-9 + std::min(seconds, straight) / 8 + wide * std::sin(round), 0.08f * std::sin(seconds * 1.3f) - 0.3f,
                 8 + wide * (1 - std::cos(round))})
            .turned({0, 10 - round / stage::degree, 3 * std::sin(seconds) + 20 * *sway * std::sin(seconds * 5)});
    };
}

} // namespace standin
