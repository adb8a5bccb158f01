// A reef, where the player dives: fish and corals under the waves, and a boat above.
#include "native/engine/builders/hand.h"
#include "native/engine/builders/plants.h"
#include "native/engine/builders/sky.h"
#include "native/engine/worlds/worlds.h"
#include <utility>

namespace standin {
namespace {

using enum ePrimitiveShape;

constexpr Color sand = rgb(0xe6d7a8), coral = rgb(0xff6a50), rose = rgb(0xe58fb0), violet = rgb(0x8a6fc0),
                gold = rgb(0xf4b93f), haze = rgb(0x2f93b4);

// How high the ground is. The waves are at 0.
float floorAt(float x, float z) {
    // A shallow bowl: -9.5 in the middle and 0.09 higher for each unit outwards, before noise and
    // ripples. The mesh, onFloor() and the camera's walls share this function, so what grows here
    // and the camera keep to the ground that is drawn.
    return -9.5f + 0.09f * std::hypot(x, z) + 1.6f * noise(x * 0.13f, z * 0.13f) + 0.06f * std::sin(z * 3 + x);
}
Vector3 onFloor(float x, float z) { return {x, floorAt(x, z), z}; }

// A bush of fingers.
void branches(World& world, Vector3 foot, float size, Color color) {
    // Steps of 2.4 radians, about 137 degrees, keep the nine fingers from standing in rows. The
    // first is upright, the others lean by 22, 25 or 28 degrees, and the last is 0.6 of the size.
    for (int i = 0; i < 9; ++i) {
        const float turn = 2.4f * float(i), lean = i ? 22.f + 3 * float(i % 3) : 0,
                    high = size * (1 - 0.05f * float(i));
        const Vector3 out{std::sin(turn) * std::sin(lean * stage::degree), std::cos(lean * stage::degree),
                          std::cos(turn) * std::sin(lean * stage::degree)};
        // Its middle goes half its height along `out`, so the lower end stays at the foot. The
        // angles suit a turn about z before the one about x: the first gives out.x, the second
        // shares the rest between y and z.
        world.shape(kShapeCapsule, "coral", color * (0.85f + 0.03f * float(i)))
            .at(foot + out * (high / 2))
            .size({size * 1.3f, high, size * 1.3f}) // capsules are thin
            .turned({std::atan2(out.z, out.y) / stage::degree, 0, -std::asin(out.x) / stage::degree});
    }
}

struct Fish {
    Thing *body, *tail;
    Vector3 middle;
    float round, speed, from;
    float haste = 0; // while it flees

    // Flight is added to `from` bit by bit, since a changed speed times all the seconds so far
    // would make the fish jump. A touch sets haste to 9, which means ten times the speed at first;
    // a second later about 2 is left of it.
    void swim(float seconds, float passed) {
        from += speed * haste * passed;
        haste *= std::exp(-1.5f * passed);
        const float way = from + seconds * speed, beat = std::sin(seconds * 9 + from * 7);
        // At way 0 the fish is at the right end of its ellipse and moves towards +z, where its
        // eyes look when it is not turned. A negative speed needs half a turn more, or it would
        // swim tail first.
        body->at(middle + Vector3{std::cos(way) * round, 0.3f * std::sin(way * 2), std::sin(way) * round * 0.6f})
            .turned({0, -way / stage::degree - (speed < 0 ? 180.f : 0.f), 0});
        tail->turned({0, 24 * beat, 0});
    }
};

Fish fish(World& world, Color color, Color stripe, float size, Vector3 middle, float round, float speed, float from) {
    auto& body = world.group("fish");
    world.shape(kShapeSphere, "body", color).on(body).size(Vector3{0.32f, 0.6f, 1} * size);
    world.shape(kShapeSphere, "stripe", stripe)
        .on(body)
        .at({0, 0, 0.12f * size})
        .size(Vector3{0.35f, 0.61f, 0.2f} * size);
    for (const float side : {-1.f, 1.f})
        world.shape(kShapeSphere, "eye", rgb(0x20242c))
            .on(body)
            .at(Vector3{side * 0.11f, 0.06f, 0.34f} * size)
            .size(Vector3::one * (0.09f * size));
    // A group of its own where the tail joins the body, so that swim() turns the fin about its
    // root and not about its middle.
    auto& tail = world.group("tail").on(body).at({0, 0, -0.42f * size});
    world.shape(kShapeCone, "fin", stripe)
        .on(tail)
        .at({0, 0, -0.16f * size})
        .size(Vector3{0.06f, 0.4f, 0.55f} * size)
        .turned({90, 0, 0});
    return {&body, &tail, middle, round, speed, from};
}

} // namespace

void reef(World& world) {
    constexpr float half = 48, cell = 1;
    const auto& ripples = world.texture(drawn(128, [](float right, float up) {
        const float light = noise(right * 18, up * 18), fine = noise(right * 60, up * 60);
        return sand * (0.8f + 0.18f * light + 0.08f * fine);
    }));
    world.instance(world.mesh({{relief({-half, -half}, cell, int(2 * half), int(2 * half), floorAt)}, {}}), "floor")
        .look("_MainTex", ripples);
    // It is 20 high with its middle at -10, so the surface lies at 0.
    world.lake("sea", {400, 20, 400}, {.shallow = rgb(0x7fd6cf), .deep = rgb(0x1f7fa3), .divedInto = true})
        .at({0, -10, 0});

    branches(world, onFloor(-3.4f, 1.5f), 1.7f, coral);
    branches(world, onFloor(4.6f, 3), 2.3f, violet);
    branches(world, onFloor(-7, 6), 2.6f, gold);
    branches(world, onFloor(1.4f, 7.5f), 1.9f, rose);
    branches(world, onFloor(10, 9), 3, coral);
    // The seed is fixed, so the reef does not change from visit to visit. Stones and weeds draw
    // from one sequence: one more stone would shift the weeds too.
    std::minstd_rand random(4);
    const auto any = [&](float from, float to) { return std::uniform_real_distribution(from, to)(random); };
    for (int i = 0; i < 40; ++i) { // round ones, between stones
        const Vector3 place = onFloor(any(-16, 16), any(-3, 22));
        const float size = any(0.4f, 1.6f);
        const Color color = i % 3 ? lerp(rgb(0x8d9a96), rgb(0xb0a58c), any(0, 1)) : lerp(rose, gold, any(0, 1));
        world.shape(kShapeSphere, "stone", color).at(place).size({size, size * 0.8f, size * 0.9f});
    }
    std::vector<Copy> weeds;
    for (int i = 0; i < 160; ++i) {
        const float x = any(-20, 20), z = any(-4, 24);
        // The noise changes slowly from place to place, so the weeds stand in patches and 160 is
        // just the upper limit.
        if (noise(x * 0.2f + 7, z * 0.2f) < 0.55f) continue;
        weeds.push_back({onFloor(x, z), any(0, 360), Vector3{any(0.6f, 1), any(1, 2.6f), any(0.6f, 1)},
                         lerp(rgb(0x2f8f6a), rgb(0x8fb84f), any(0, 1))});
    }
    world.crowd(world.mesh(highGrass()), 3, "weeds", weeds).sways().withoutShadow();

    // Seen from below, where it lies in the water.
    const auto& hull = world.mesh(
        {{turnedShape({{0, 0.2f}, {0.46f, 0.2f}, {0.5f, 0.26f}, {0.42f, 0}, {0.22f, -0.2f}, {0, -0.25f}}, 28)}, {}});
    auto& boat = world.instance(hull, "boat", rgb(0xb4593c)).size({5.4f, 3, 2});
    world.shape(kShapeCylinder, "rope", rgb(0xe9dcc0)).at({5, -4, 9}).size({0.05f, 8.4f, 0.05f});

    // Shared, because the touches and eachStep outlive this function. Each touch also refers to
    // one element, so no fish may be added after they are set up: a growing vector would move its
    // elements and leave those references dangling.
    const auto shoal = std::make_shared<std::vector<Fish>>();
    std::vector<Fish>& all = *shoal;
    // One speed and one round keep the eleven together, while remainders of i scatter their
    // middles and 0.2 radians between neighbours string them out.
    for (int i = 0; i < 11; ++i) // a swarm
        all.push_back(fish(world, gold, Color::white, 0.5f + 0.05f * float(i % 3),
                           {-0.6f + 0.5f * float(i % 4), -4.9f + 0.42f * float(i * 3 % 5), 1.5f + 0.4f * float(i % 3)},
                           2.8f, 0.22f, 0.2f * float(i)));
    all.push_back(fish(world, rgb(0x3f6fd0), gold, 1.2f, {2, -6, 4}, 4.2f, -0.2f, 1.2f));
    all.push_back(fish(world, coral, Color::white, 0.8f, {-3, -6.6f, 1}, 2, 0.3f, 4));
    std::vector<Thing*> bubbles;
    for (int i = 0; i < 16; ++i)
        bubbles.push_back(&world.shape(kShapeSphere, "bubble", rgb(0xe8fbff))
                               .look("_Smoothness", 0.9f)
                               .seeThrough(0.35f)
                               .withoutShadow()
                               .size(Vector3::one * (0.07f + 0.03f * float(i % 4))));

    // Plain haze at the horizon and below, the light colour from way.y 0.5 upwards. The fog has
    // the same haze, so distant ground melts into the sky.
    world.air.sky = [](Vector3 way) { return lerp(haze, rgb(0xe4f4f8), stage::clamp(way.y * 2, 0, 1)); };
    world.air.above = rgb(0xa8dfe8);
    world.air.around = rgb(0x5fa9bd);
    world.air.below = rgb(0x6f8f86);
    world.air.fog = haze;
    world.air.fogStart = 7;
    world.air.fogEnd = 48;
    world.air.wind = {0.5f, 0, 0.3f}; // the current
    world.sun(rgb(0xfff6e0), 1.2f).turned({62, 25, 0});
    const Hand hand(world, world.camera().at({0, -6.4f, -7.5f}).facing({0.4f, -3.7f, 4}));
    hand.turns({.middle = {0.4f, -3.7f, 4},
                .nearest = 5,
                .farthest = 16,
                .lowest = -25,
                .highest = 45,
                .walls = {.inside = stage::Bounds::between({-30, -12, -30}, {30, -0.6f, 30}), .ground = floorAt}});
    for (const Fish& touched : all) // it darts off, and with it those who are near
        hand.touches(*touched.body, [shoal, &touched] {
            // The touched fish is at distance 0 from itself, so this makes it flee as well.
            for (Fish& each : *shoal)
                if (distance(each.body->pose().place, touched.body->pose().place) < 1.2f) each.haste = 9;
        });

    world.eachStep = [=, &boat, before = 0.f](float seconds) mutable {
        // The first time this is all the time so far, which shifts no fish while haste is 0.
        const float passed = seconds - std::exchange(before, seconds);
        for (Fish& each : *shoal) each.swim(seconds, passed);
        boat.at({5, 0.12f + 0.1f * std::sin(seconds), 9}).turned({0, 30, 3 * std::sin(seconds * 0.8f)});
        for (std::size_t i = 0; i < bubbles.size(); ++i) {
            // Each bubble starts again after 8.5, or about 7.7 seconds. Sixteen of them 0.53 apart
            // take up 8.48, so they fill the column evenly from -8.6 to -0.1, just under the
            // waves.
            const float high = std::fmod(seconds * 1.1f + float(i) * 0.53f, 8.5f), sway = 0.15f * std::sin(high * 3);
            bubbles[i]->at({-1.9f + sway, -8.6f + high, 3 + 0.1f * float(i % 3)});
        }
    };
}

} // namespace standin
