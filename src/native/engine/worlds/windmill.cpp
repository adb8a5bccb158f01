// A windmill on its hill, on a summer evening.
#include "native/engine/builders/bubble.h"
#include "native/engine/builders/hand.h"
#include "native/engine/builders/plants.h"
#include "native/engine/builders/sky.h"
#include "native/engine/worlds/worlds.h"
#include <utility>

namespace standin {
namespace {

using enum ePrimitiveShape;

constexpr Color grass = rgb(0x9cb058), lime = rgb(0xf7efdc), red = rgb(0xc0523c), wood = rgb(0x6b4a34),
                cream = rgb(0xfaf0dc);
// The second number is the world's z, not a height.
constexpr Vector2 top{2.6f, 7}; // the mill stands there
constexpr float side = 56;      // of the land round the hill

// The hill is 4.2 high and eases out at both its top and its foot. Along x it is level for the
// first 1.36 from the top, half as high (2.1) at 9.86 and flat from 18.36 on; along z it reaches
// further, as z counts only 0.85.
Vector3 onHill(float x, float z) {
    const float away = std::hypot(x - top.x, (z - top.y) * 0.85f) / 17, near = stage::clamp(1.08f - away, 0, 1);
    return {x, 4.2f * near * near * (3 - 2 * near), z};
}
// From the viewer up to the door.
Vector3 pathAt(float z) {
    // Counts back from z = 5, just before the door, where the path meets the mill's own x. At z =
    // -9 it is 14, which gives x = 2.6 - 2.8 + 1.43, about 1.23.
    const float below = top.y - 2 - z;
    return onHill(top.x - 0.2f * below - 1.6f * std::sin(below * 0.37f), z);
}

// Covers the same square as the hill's relief, x from -28 to 28 and z from -21 to 35, so the path
// drawn here lies where pathAt leads.
Texture meadow() {
    return drawn(256, [](float right, float up) {
        const float x = right * side / 2, z = up * side / 2 + top.y, rough = noise(x * 1.3f, z * 1.3f);
        const bool isBelow = z < top.y;
        // Before the mill this is the distance to the path, beyond it the distance to a circle
        // round the tower, so the trodden ground also runs round the back.
        const float away = isBelow ? std::abs(x - pathAt(z).x) : std::hypot(x - top.x, z - top.y) - 1.4f;
        // The last two factors fall to 0 at the borders, where the picture becomes plain grass
        // like the meadow around it.
        const Color ground = lerp(grass, rgb(0x84a04c), (rough - 0.5f) * (1 - right * right) * (1 - up * up));
        // Where `rough` is 0.5, the path begins to show at 1.2 from its middle and is full from
        // about 0.75 inwards.
        return lerp(ground, rgb(0xd9c293), stage::clamp((1 + 0.4f * rough - away) * 2.2f, 0, 1));
    });
}

// An envelope that narrows towards its basket, one high and wide.
MeshLevel envelope(int columns, int rings) {
    // Runs from the top (0, 0.5) down to the bottom (0, -0.5). `rings` must be above 0, as it
    // divides.
    std::vector<stage::Vector2> outline;
    for (int ring = 0; ring <= rings; ++ring) {
        const float down = stage::pi * float(ring) / float(rings);
        // At the widest ring the sine is 1 and the factor too, so both halves meet without a step;
        // towards the basket it falls to 0.85.
        const float narrow = down > stage::pi / 2 ? 0.85f + 0.15f * std::sin(down) : 1;
        outline.push_back({std::sin(down) * narrow / 2, std::cos(down) / 2});
    }
    return turnedShape(outline, columns);
}

// Answers its wheel.
Thing& mill(World& world) {
    auto& mill = world.group("mill").at(onHill(top.x, top.y));
    const auto turned = [&](const char* name, Color color, const std::vector<Vector2>& outline) {
        // An outline holds pairs of radius and height, measured from the mill's foot.
        world.instance(world.mesh({{turnedShape(outline, 32)}, {}}), name, color).on(mill);
    };
    turned("tower", lime, {{1.15f, 6}, {1.3f, 4.5f}, {1.75f, 0}});
    // The inner ends, 1.3 and 1.5, lie within the tower's wall, which is over 1.5 from the axis
    // here, so no gap shows.
    turned("gallery", wood, {{1.3f, 2.25f}, {2.1f, 2.25f}, {2.1f, 2.1f}, {1.5f, 1.9f}});
    turned("cap", red, {{0, 7.9f}, {0.5f, 7.6f}, {1.15f, 6.7f}, {1.5f, 6}, {1, 5.9f}});
    for (int i = 0; i < 16; ++i) {
        const float turn = float(i) / 16 * 2 * stage::pi;
        // Posts reach from 2.2 to 2.8, a little into the gallery below and the rail above.
        world.shape(kShapeCylinder, "post", wood)
            .on(mill)
            .at({std::cos(turn) * 2, 2.5f, std::sin(turn) * 2})
            .size({0.08f, 0.6f, 0.08f});
    }
    // The first point comes again at the end to close the section of the ring.
    turned("rail", wood, {{1.95f, 2.85f}, {2.05f, 2.85f}, {2.05f, 2.77f}, {1.95f, 2.77f}, {1.95f, 2.85f}});
    world.shape(kShapeBox, "door", wood).on(mill).at({0, 0.8f, -1.68f}).size({0.9f, 1.7f, 0.2f});
    // The tower narrows by 0.1 for each unit of height, and the windows move inwards with it.
    for (const float high : {3.4f, 4.9f})
        world.shape(kShapeBox, "window", rgb(0x7d98a8))
            .on(mill)
            .at({0, high, high * 0.1f - 1.7f})
            .size({0.45f, 0.6f, 0.2f});

    // The arms are 4.2 long and come down to 2 above the foot, below the rail, so the wheel must
    // stay further out than the gallery's 2.1.
    auto& wheel = world.group("wheel").on(mill).at({0, 6.2f, -2.3f}); // its sails pass the gallery
    world.shape(kShapeCylinder, "axle", wood).on(wheel).at({0, 0, 0.5f}).turned({90, 0, 0}).size({0.4f, 1.4f, 0.4f});
    for (int i = 0; i < 4; ++i) { // flat sails: sides thinner than a pixel would flicker
        auto& arm = world.group("arm").on(wheel).turned({0, 0, i * 90.f});
        world.shape(kShapeBox, "beam", wood).on(arm).at({0, 2.1f, 0}).size({0.16f, 4.2f, 0.16f});
        world.shape(kShapeBox, "sail", cream).on(arm).at({0.48f, 2.55f, 0}).size({0.8f, 3.2f, 0});
        // The bars lie 0.04 before the sail; in one plane with it they would flicker.
        for (int bar = 0; bar < 5; ++bar)
            world.shape(kShapeBox, "bar", wood)
                .on(arm)
                .at({0.45f, 1.05f + 0.75f * float(bar), -0.04f})
                .size({0.95f, 0.07f, 0});
    }
    return wheel;
}

// The head is at +z, so that is where a sheep with a turn of 0 looks.
Thing& sheep(World& world, Vector3 place, float turn) {
    auto& sheep = world.group("sheep").at(place).turned({0, turn, 0});
    const auto part = [&](ePrimitiveShape shape, Color color, Vector3 at, Vector3 size) {
        world.shape(shape, "sheep", color).on(sheep).at(at).size(size);
    };
    part(kShapeSphere, cream, {0, 0.55f, 0}, {0.62f, 0.6f, 0.95f});
    part(kShapeSphere, rgb(0x4a4038), {0, 0.68f, 0.52f}, {0.26f, 0.3f, 0.36f});
    for (const float x : {-0.16f, 0.16f})
        for (const float z : {-0.26f, 0.26f}) part(kShapeCylinder, rgb(0x4a4038), {x, 0.15f, z}, {0.09f, 0.34f, 0.09f});
    return sheep;
}

void plantAll(World& world) {
    // A fixed seed, so that the same meadow grows each time.
    std::minstd_rand random(4);
    const auto any = [&](float from, float to) { return std::uniform_real_distribution(from, to)(random); };
    std::vector<Copy> tufts;
    while (tufts.size() < 150) {
        // The power draws the tufts towards the viewer: a draw of 0.5 gives z of about -5.6, not
        // the middle at -2.5.
        const float z = -11.5f + 18 * std::pow(any(0, 1), 1.6f), x = any(-11, 11);
        if (std::abs(x - pathAt(z).x) < 1.3f) continue;
        // Braces evaluate from left to right, which keeps the order of the random draws fixed.
        tufts.push_back({onHill(x, z), any(0, 360), Vector3{any(0.6f, 1.1f), any(0.3f, 0.75f), any(0.6f, 1.1f)},
                         lerp(rgb(0xa5b65c), rgb(0xd8cc74), any(0, 1))});
    }
    world.crowd(world.mesh(highGrass()), 1.2f, "grass", tufts).sways().withoutShadow();

    const auto& bushes = world.mesh(bush());
    for (const auto& [x, z, high] : {Vector3{-9, 4, 4.4f}, {-12, 8, 5.2f}, {10, 9, 4.6f}, {13, 5, 3.8f}, {16, 12, 5}})
        leafyTree(world, bushes, onHill(x, z), high, rgb(0x86a550));
}

} // namespace

void windmill(World& world) {
    // Its top is at -0.05, just under the relief's flat border at 0, so the two don't fight for
    // the same pixels.
    world.shape(kShapeBox, "meadow", grass).at({0, -0.55f, 0}).size({1000, 1, 1000});
    constexpr int cells = 42;
    world
        .instance(world.mesh({{relief({-side / 2, top.y - side / 2}, side / cells, cells, cells,
                                      [](float x, float z) { return onHill(x, z).y; })},
                              {}}),
                  "hill")
        .look("_MainTex", world.texture(meadow()));
    constexpr Vector3 hills[] = {{-75, 110, 130},  {20, 150, 170},    {115, 120, 110}, {190, 100, 150},
                                 {-150, -20, 170}, {-120, -120, 190}, {10, -160, 220}, {140, -100, 190}};
    // The triples are x, z and width. A hill 130 wide is 26 high and, with its middle at -2, rises
    // to 11.
    for (const auto& [x, z, width] : hills)
        world.shape(kShapeSphere, "hill", rgb(0x86a263)).at({x, -2, z}).size({width, width / 5, width / 2});
    auto& wheel = mill(world);
    plantAll(world);
    auto& camera = world.camera().at({-1.6f, 2, -13}).facing({0.8f, 5.4f, 4});
    const Hand hand(world, camera);
    const Bubble bubble(world, hand);
    for (const auto& [x, z, turn] : {Vector3{-5.5f, -1.5f, 70}, {-6.8f, 0.6f, 130}, {-4.4f, 1.4f, -20}, {7, 0, -60}}) {
        Thing& each = sheep(world, onHill(x, z), turn);
        // `each` is taken by reference because a plain copy would capture the sheep itself, not
        // the one in the world.
        hand.touches(each, [=, &each] { bubble.over(each, "Baa!"); });
    }

    constexpr Color red = rgb(0xd1493a), blue = rgb(0x3f6fa8);
    const auto& cloth = world.texture(painted(8, {red, cream, blue, cream, red, cream, blue, cream}));
    // Two levels of detail, the finer first; `levels` below gets one number for each.
    const auto& shape = world.mesh({{envelope(32, 24), envelope(8, 6)}, {}});
    auto& balloon = world.instance(shape, "balloon").levels({0.1f, 0.005f}).look("_MainTex", cloth);
    balloon.at({-4, 13, 30}).size({8, 9, 8});
    // The envelope ends 4.5 below its middle and the basket begins at 5; the ropes, from 4 to 5.2,
    // bridge the gap.
    world.shape(kShapeBox, "basket", wood).on(balloon).at({0, -5.5f, 0}).size({1.2f, 1, 1.2f});
    for (const float x : {-0.5f, 0.5f})
        world.shape(kShapeCylinder, "rope", wood).on(balloon).at({x, -4.6f, 0}).size({0.06f, 1.2f, 0.06f});

    world.air.above = rgb(0x8aa0cc);
    world.air.around = rgb(0xb0a690);
    world.air.fog = rgb(0xe6d6c4);
    world.air.fogStart = 25;
    world.air.fogEnd = 260;
    world.air.wind = {0.5f, 0, 0.2f};
    world.sun(rgb(0xffd49a), 1.35f).turned({19, 68, 0});
    People people(world);
    PersonLook look = somebody(3);
    look.extra = Extra::hat;
    // "tower" and "sheep" are the names given to the shapes above and must change with them. The
    // bounds stay within the relief, and the ground is asked from onHill, as for everything that
    // stands on it.
    hand.leads(people.add(look).stands(pathAt(-9), onHill(top.x, top.y)),
               {.walls = {.things = {"tower", "tree", "sheep"},
                          .inside = stage::Bounds::between({-24, -1, -19}, {26, 40, 31}),
                          .ground = [](float x, float z) { return onHill(x, z).y; }},
                .appears = true});
    hand.touches(balloon, [=, &balloon] { bubble.over(balloon, "What a view! Is that you down there?"); });
    const auto gust = std::make_shared<float>(0); // whoever touches the mill lets the wind blow
    // Needs the mill to be built already. Another touch sets the gust back to 1 and doesn't add to
    // it.
    hand.touches(*world.called("mill").front(), [=] { *gust = 1; });

    // `seconds` is the time since the start, hence the difference to the call before. The
    // references lead to things in the world; a true local of this function must not be used here,
    // as it is gone by then.
    world.eachStep = [&, gust, blown = 0.f, before = 0.f](float seconds) mutable {
        const float passed = seconds - std::exchange(before, seconds);
        // Sums up the extra degrees. A gust dies down in 5 seconds and adds about 650, which stay
        // in the angle, so the wheel doesn't spring back afterwards.
        blown += 260 * *gust * passed;
        *gust = std::max(*gust - passed / 5, 0.f);
        wheel.turned({0, 0, seconds * 24 + blown});
        balloon.at({-4 - seconds / 4, 13 + std::sin(seconds / 3), 30}).turned({0, seconds * 5, 0});
    };
}

} // namespace standin
