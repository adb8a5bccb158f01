// A greenhouse in the evening: all that grows behind its panes, lamps that glow, a copper kettle, and fireflies in the
// garden around it. What the player touches is watered, and grows.
#include "native/engine/builders/effects.h"
#include "native/engine/builders/hand.h"
#include "native/engine/builders/people.h"
#include "native/engine/builders/plants.h"
#include "native/engine/builders/sky.h"
#include "native/engine/worlds/worlds.h"
#include <utility>

namespace standin {
namespace {

using enum ePrimitiveShape;

// Sets up an evening scene around a glass house and lets the player water what grows there. House
// and plants are built once, and each potted plant leaves a record of its group and of the things
// that can grow. These records move into the can, which the touch callbacks and the step callback
// share: a touch only asks for a pot, and the steps after it carry the can there, pour, enlarge
// the plant and take the can away.
constexpr Color warm = rgb(0xffc46b), bars = rgb(0xe8e2d4), glass = rgb(0xa9d8dc), clay = rgb(0xb5653f),
                wood = rgb(0x7a563c), rose = rgb(0xe8788a), gold = rgb(0xf2c14e), lilac = rgb(0xa98bd0);
constexpr float everyUnitOfTheWorld = 2;

void house(World& world) {
    const auto& wall = world.texture(bricks(rgb(0xa65a42), rgb(0xcfc2ae), 16, 8, 8));
    for (const float z : {-2.f, 2.f})
        world.shape(kShapeBox, "wall", Color::white)
            .at({0, 0.4f, z})
            .size({6, 0.8f, 0.25f})
            .look("_MainTex", wall)
            .look("_UVSpaceType", everyUnitOfTheWorld);
    // Upright panes on the walls, sloping ones up to the ridge, and bars between them.
    const auto pane = [&](Vector3 size) -> Thing& {
        return world.shape(kShapeBox, "pane", glass).size(size).seeThrough(0.2f);
    };
    for (const float side : {-1.f, 1.f}) {
        // Roof, eaves and ridge meet by numbers. A pane 2.2 long, leaning 30 degrees about a
        // middle at height 3.55 and z 1, spans 0.95 either way in z and 0.55 in height: from the
        // eaves at 3 to just below the ridge at 4.12. Another angle means moving all three.
        auto& slope = world.group("slope").at({0, 3.55f, side}).turned({side * 30, 0, 0});
        for (const float x : {-2.f, 0.f, 2.f}) {
            pane({1.9f, 2.1f, 0.05f}).at({x, 1.9f, side * 2});
            pane({1.9f, 0.05f, 2.2f}).on(slope).at({x, 0, 0});
        }
        for (const float x : {-3.f, -1.f, 1.f, 3.f}) {
            world.shape(kShapeBox, "bar", bars).at({x, 1.9f, side * 2}).size({0.1f, 2.2f, 0.1f});
            world.shape(kShapeBox, "bar", bars).on(slope).at({x, 0, 0}).size({0.1f, 0.1f, 2.3f});
        }
        world.shape(kShapeBox, "eaves", bars).at({0, 3, side * 2}).size({6.1f, 0.12f, 0.12f});
    }
    world.shape(kShapeBox, "ridge", bars).at({0, 4.12f, 0}).size({6.1f, 0.14f, 0.14f});
}

// The light stands in the middle of the ball, so the ball casts no shadow that could shut it in.
void lamp(World& world, Vector3 place, float size, float brightness) {
    world.shape(kShapeSphere, "lamp", rgb(0x403020))
        .at(place)
        .size(Vector3::one * size)
        .glows(warm, 1.7f)
        .withoutShadow();
    world.light(eLightType::kPoint, "shine", warm, brightness, 9).at(place);
}

// A pot only points at things of the world, so copies of it stand for the same plant but count
// `watered` on their own.
struct Pot {
    Thing* whole = nullptr;
    std::vector<Thing*> grows{};
    int watered = 0; // so often
};

// Places plants and remembers the potted ones. The meshes are made once per garden and kept by the
// world, so crowds that use them can outlast it. `m_world` has to stay declared before them, since
// members are initialized in that order.
class Garden {
public:
    explicit Garden(World& world) : m_world(world) {}

    void potted(const Resource& plant, Vector3 place, float pot, float size, Color color) {
        // The reference holds only until the next pot is added, as the vector may move its pots
        // then. The earth lies at 0.85 of the pot's height, so that is where the plant stands.
        Pot& made = addPot(place, pot);
        made.grows.push_back(&grown(plant, {0, pot * 0.85f, 0}, size, color).on(*made.whole));
    }
    Thing& grown(const Resource& plant, Vector3 place, float size, Color color) {
        return m_world.instance(plant, "plant", color)
            .sways()
            .at(place)
            .turned({0, any(0, 360), 0})
            .size(Vector3{1, any(0.85f, 1.15f), 1} * size);
    }
    // A bush with flowers all over.
    void flowering(Vector3 place, float size, Color flower) {
        const float low = 0.33f * size; // the crown hides the earth in the pot
        Pot& made = addPot(place, 0.55f * size);
        grown(bushes, {0, low, 0}, size, rgb(0x7fa856)).on(*made.whole);
        for (int i = 0; i < 14; ++i) {
            // An even choice of height, with the radius that belongs to it, spreads the flowers
            // evenly over a dome: `up` 0.6 makes `out` 0.4 and, before `size`, a height of 0.87.
            // Only the flowers go into `grows`, not the bush.
            const float up = any(0, 1), turn = any(0, 2 * stage::pi), out = std::sqrt(1 - up * up) * 0.5f;
            made.grows.push_back(&m_world.shape(kShapeSphere, "flower", flower)
                                      .on(*made.whole)
                                      .at(Vector3{0, low, 0} +
                                          Vector3{std::cos(turn) * out, 0.6f + up * 0.45f, std::sin(turn) * out} * size)
                                      .size(Vector3::one * 0.13f)
                                      .withoutShadow());
        }
    }
    float any(float from, float to) { return std::uniform_real_distribution(from, to)(m_random); }
    const std::vector<Pot>& pots() const { return m_pots; }

private:
    Pot& addPot(Vector3 place, float size) {
        auto& whole = m_world.group("potted").at(place);
        m_world.instance(m_pot, "pot", clay).on(whole).size(Vector3::one * size);
        return m_pots.emplace_back(Pot{&whole});
    }

    World& m_world;
    std::vector<Pot> m_pots;
    std::minstd_rand m_random{5};
    const Resource& m_pot = m_world.mesh(
        {{turnedShape({{0, 0.85f}, {0.44f, 0.85f}, {0.5f, 1}, {0.55f, 1}, {0.55f, 0.8f}, {0.46f, 0.8f}, {0.34f, 0}},
                      20)},
         {}});

public:
    const Resource &bushes = m_world.mesh(bush()), &grass = m_world.mesh(highGrass()),
                   &palms = m_world.mesh(fronds(11, 1.5f)), &spikes = m_world.mesh(fronds(16, 2.4f));
};

// A can that comes from the player's hand to the pot that he touches.
class Can {
public:
    Can(World& world, std::vector<Pot> waters) : pots(std::move(waters)), m_whole(world.group("can").at(m_hidden)) {
        constexpr Color tin = rgb(0x4f8fa8);
        const auto part = [&](ePrimitiveShape shape, Vector3 at, Vector3 size, float lean) {
            world.shape(shape, "part", tin).on(m_whole).at(at).size(size).turned({0, 0, lean}).withoutShadow();
        };
        part(kShapeCylinder, {}, {0.3f, 0.3f, 0.3f}, 0);
        part(kShapeCylinder, {0.27f, 0.05f, 0}, {0.05f, 0.38f, 0.05f}, -50);
        part(kShapeCylinder, {0.43f, 0.19f, 0}, {0.13f, 0.04f, 0.13f}, -50);
        part(kShapeBox, {-0.2f, 0.08f, 0}, {0.16f, 0.04f, 0.05f}, 0);
        part(kShapeBox, {-0.27f, -0.02f, 0}, {0.04f, 0.22f, 0.05f}, 0);
        for (int i = 0; i < 14; ++i)
            m_drops.push_back(&world.shape(kShapeSphere, "drop", rgb(0xbfe6f2))
                                   .at(m_hidden)
                                   .size({0.05f, 0.09f, 0.05f})
                                   .withoutShadow());
    }
    // The touch callbacks, `m_pot` and `m_next` point at elements in here, so no pot may be added
    // or removed once the can is in use.
    std::vector<Pot> pots;
    void water(Pot& pot) {
        // One pot can wait, and the latest touch wins. A second touch on the pot being watered
        // counts only from 2.1 on, when the can already leaves it.
        if (&pot != m_pot || m_since >= lasts - comes) m_next = &pot; // else it is at it
    }
    void step(const World& world, const Thing& camera, float seconds) {
        // `m_since` is the clock of one watering: the can comes until 0.5, pours until 2.1 and is
        // gone at 2.6, where the clock rests. Since it starts there, `m_pot` is set before it is
        // first used.
        if (m_since >= lasts) {
            if (!m_next) return;
            m_pot = std::exchange(m_next, nullptr);
            m_since = 0;
            m_sizes.clear();
            // The first three waterings note the sizes; later ones leave the list empty, so the
            // can pours but nothing grows. Poured to the end, each adds about a fifth, and three
            // make some 1.73 times the first size.
            if (m_pot->watered++ < 3) // it has enough then
                for (const Thing* const thing : m_pot->grows) m_sizes.push_back(thing->size());
        }
        m_since += seconds;
        // Turns back when another pot waits. From 0.2 the clock jumps to 2.4, where the can is
        // just as near, so it doesn't leap; while pouring it jumps to 2.1 and stops. If the can
        // already leaves, the later time stands.
        if (m_next) m_since = std::max(m_since, lasts - std::min(m_since, comes)); // from where it is
        const stage::Bounds room = world.room(*m_pot->whole);
        const Vector3 top{room.center.x, room.max().y, room.center.z};
        const auto [eye, turn] = camera.pose();
        const Vector3 hand = eye + turn * Vector3{0.6f, -0.9f, 0.6f},
                      over = top + turn * Vector3{-0.5f, 0, 0} + Vector3{0, 0.35f, 0};
        // Climbs to 1 in the first half second and falls in the last; the cubic softens both ends,
        // so 0.25 becomes about 0.16. It can drop below 0 once the time is over, but the can is
        // hidden then.
        const float near = std::min({m_since / comes, (lasts - m_since) / comes, 1.f}),
                    share = near * near * (3 - 2 * near);
        // Takes only the camera's turn about the upright axis, so that the can stays level when
        // the view tilts. Looking along +x, right is -z, and this gives 90.
        const float about = std::atan2(-(turn * Vector3::right).z, (turn * Vector3::right).x) / stage::degree;
        const bool pours = m_since > comes && m_since < lasts - comes;
        m_whole.at(m_since < lasts ? lerp(hand, over, share) : m_hidden).turned({0, about, pours ? -38.f : 0});
        const auto [can, leans] = m_whole.pose();
        const Vector3 rose = can + leans * Vector3{0.46f, 0.21f, 0};
        for (std::size_t i = 0; i < m_drops.size(); ++i) {
            // Each drop starts anew twice a second, a fourteenth of a round apart from the next,
            // so a few make a steady stream. 4.9 is half of gravity's 9.8: by 0.35 a drop has
            // fallen 0.6.
            const float time = std::fmod(m_since * 2 + float(i) / float(m_drops.size()), 1.f) * 0.35f,
                        way = float(i) * 2.4f;
            const Vector3 out =
                turn * Vector3::right * (0.25f + 0.1f * std::cos(way)) + Vector3{0, 0, 0.1f * std::sin(way)};
            m_drops[i]->at(pours ? rose + out * time - Vector3{0, 4.9f * time * time, 0} : m_hidden);
        }
        // Reckons from the noted sizes, not the current ones, or the growth would multiply with
        // every step.
        if (pours)
            for (std::size_t i = 0; i < m_sizes.size(); ++i)
                m_pot->grows[i]->size(m_sizes[i] * (1 + 0.2f * (m_since - comes) / (lasts - 2 * comes)));
    }

private:
    static constexpr Vector3 m_hidden{0, -5, 0}; // below the ground
    static constexpr float comes = 0.5f, lasts = 2.6f;

    Thing& m_whole;
    std::vector<Thing*> m_drops;
    float m_since = lasts;
    Pot *m_pot = nullptr, *m_next = nullptr;
    std::vector<Vector3> m_sizes; // before it was watered
};

std::vector<Pot> plantAll(World& world) {
    Garden garden(world);
    constexpr Color fresh = rgb(0x86b45a), deep = rgb(0x5f9a62), pale = rgb(0xb4c870);
    // Behind the panes: the tall ones at the back, a shelf of small ones, and some that hang.
    garden.potted(garden.palms, {-2.2f, 0, 1}, 0.75f, 1.35f, fresh);
    garden.potted(garden.bushes, {-0.9f, 0, 1.2f}, 0.6f, 1.3f, deep);
    garden.potted(garden.spikes, {0.5f, 0, 1.1f}, 0.7f, 0.9f, deep);
    garden.potted(garden.palms, {2.1f, 0, 1.2f}, 0.8f, 1.2f, deep);
    world.shape(kShapeBox, "shelf", wood).at({-0.9f, 0.9f, -1.35f}).size({3.9f, 0.08f, 0.7f});
    for (int i = 0; i < 7; ++i) {
        const Vector3 place{-2.6f + 0.56f * float(i), 0.94f, -1.35f};
        garden.potted(i % 3 ? i % 3 == 1 ? garden.bushes : garden.spikes : garden.palms, place, 0.3f,
                      i % 3 == 2 ? 0.36f : 0.5f, std::array{fresh, pale, deep}[i % 3]);
    }
    for (const auto& [x, z, color] : {std::tuple{-1.9f, -0.5f, deep}, {0.1f, 0.2f, fresh}, {1.9f, -0.4f, pale}}) {
        world.shape(kShapeCylinder, "cord", bars).at({x, 3.4f, z}).size({0.02f, 1.1f, 0.02f});
        garden.potted(garden.palms, {x, 2.6f, z}, 0.34f, 0.62f, color);
    }

    // Around the house.
    for (int i = 0; i < 9; ++i) {
        const float x = -3.6f + 0.9f * float(i);
        // The gap at 4, where x is 0, leaves the middle of the front open.
        if (i != 4) garden.flowering({x, 0, -2.75f}, garden.any(0.55f, 0.8f), std::array{rose, gold, lilac}[i % 3]);
    }
    for (int i = 0; i < 16; ++i)
        garden.grown(garden.bushes, {-17 + 2.2f * float(i), 0, 8 + garden.any(0, 3)}, garden.any(2.4f, 4),
                     rgb(0x5c7f56));
    for (const auto& [x, z, size] :
         {Vector3{-6.3f, 1.5f, 2}, {-7.4f, 3.6f, 2.7f}, {5.2f, 2.5f, 2.2f}, {6.8f, 0.6f, 1.7f}})
        garden.grown(garden.bushes, {x, 0, z}, size, deep);
    std::vector<Copy> tufts;
    for (int i = 0; i < 110; ++i) {
        const Vector3 place{garden.any(-13, 13), 0, garden.any(-5, 8)};
        // Keeps grass off the terrace, which ends at 4.7 to either side and at z 2.7. A place that
        // fails is not drawn again, so 110 is the most there can be.
        if (std::abs(place.x) > 4.8f || place.z > 2.9f)
            tufts.push_back({place, garden.any(0, 360), Vector3{1, garden.any(0.35f, 0.8f), 1},
                             lerp(rgb(0x7f9a58), rgb(0xb0b068), garden.any(0, 1))});
    }
    world.crowd(garden.grass, 1.2f, "grass", tufts).sways().withoutShadow();
    std::vector<Copy> hedge; // round to where the player stands
    // Degrees from +z, so 180 lies on the side where the camera starts. The 21 bushes leave the
    // far side to the row at z 8 to 11.
    for (float way = 102; way < 290; way += 9)
        hedge.push_back({Vector3{std::sin(way * stage::degree), 0, std::cos(way * stage::degree)} * garden.any(16, 18),
                         garden.any(0, 360), Vector3::one * garden.any(2.6f, 4), rgb(0x5c7f56)});
    world.crowd(garden.bushes, 1, "hedge", hedge).sways().withoutShadow();
    return garden.pots();
}

void fireflies(World& world) {
    auto& flies = world.particles("fireflies", world.texture(soft(true)), true).at({0, 1.1f, -1});
    between(flies, "mainModule.startLifeTime", 3, 6);
    between(flies, "mainModule.startSpeed", 0.05f, 0.3f);
    between(flies, "mainModule.getStartSizeAt.0", 0.06f, 0.14f);
    // 14 a second, each living 4.5 seconds on average, keep about 63 in the air; `prewarm` has
    // them there from the start instead of gathering slowly.
    between(flies, "emissionModule.rateOverTime", 14, 14);
    flies.set("mainModule", "prewarm", true).set("shapeModule", "enabled", true);
    flies.set("shapeModule", "shapeType", eParticleShapeType::box).set("shapeModule", "scale", sVector3{16, 1.8f, 9});
    flies.set("colorOverLifetimeModule", "enabled", true);
    fade(flies, "colorOverLifetimeModule.color", {Color{1, 0.9f, 0.4f, 0}, {1, 0.9f, 0.4f, 1}, {0.8f, 1, 0.3f, 0}});
}

} // namespace

void greenhouse(World& world) {
    // Its top lies at -0.03 and the terrace's at 0; at one height the two would flicker through
    // each other.
    world.shape(kShapeBox, "meadow", rgb(0x7d8a56)).at({0, -0.53f, 0}).size({200, 1, 200});
    world.shape(kShapeBox, "terrace", Color::white)
        .at({0, -0.5f, -2})
        .size({9.4f, 1, 9.4f})
        .look("_MainTex", world.texture(bricks(rgb(0xb9a88c), rgb(0x7f735f), 16, 16, 0)))
        .look("_UVSpaceType", everyUnitOfTheWorld);
    house(world);
    std::vector<Pot> pots = plantAll(world);
    fireflies(world);

    world.shape(kShapeBox, "table", wood).at({2.2f, 0.5f, -1.2f}).size({1, 1, 0.8f});
    world.shape(kShapeSphere, "kettle", rgb(0xd98a5b))
        .at({2.2f, 1.32f, -1.2f})
        .size({0.66f, 0.64f, 0.66f})
        .look("_Metallic", 1)
        .look("_Smoothness", 0.6f);

    People people(world);
    PersonLook gardener = somebody(3);
    gardener.extra = Extra::hat;
    gardener.extraColor = rgb(0xe0bd78);
    people.add(gardener).stands({1.5f, 0, -0.75f}, {-1, 0, -2.2f}).talks(); // to the plants
    PersonLook child = somebody(9);
    child.isChild = child.laughs = true;
    people.add(child).stands({2.3f, 0, -4.1f}, {-4, 0, -7}).waves();

    lamp(world, {-1, 2.75f, 0.3f}, 0.3f, 6);
    lamp(world, {1.2f, 2.75f, 0.3f}, 0.3f, 6);
    for (const float x : {-4.6f, 4.6f}) {
        world.shape(kShapeCylinder, "post", rgb(0x3c4043)).at({x, 1, -2.4f}).size({0.1f, 2, 0.1f}).withoutShadow();
        lamp(world, {x, 2.15f, -2.4f}, 0.36f, 5);
    }

    world.air.sky = [](Vector3 way) {
        const float high = stage::clamp(way.y * 1.8f, 0, 1);
        const Color clear = lerp(rgb(0xf0b090), rgb(0x46548c), std::sqrt(high));
        return lerp(clear, rgb(0xd9849a), clouds(way, 0.36f, 3) * 0.6f);
    };
    world.air.above = rgb(0x56648c);
    world.air.around = rgb(0x6a6478);
    world.air.fog = rgb(0xd9a094);
    world.air.fogStart = 14;
    world.air.fogEnd = 70;
    world.air.wind = {0.3f, 0, 0.1f};
    world.sun(rgb(0xff9e6b), 0.6f).turned({18, -40, 0});

    auto& camera = world.camera().at({-2.8f, 2.3f, -8}).facing({0, 1.75f, 0});
    const Hand hand(world, camera);
    hand.turns({.middle = {0, 1.6f, -0.5f},
                .nearest = 3,
                .farthest = 12,
                .lowest = 0,
                .walls = {.inside = stage::Bounds::between({-5.2f, 0, -11}, {4.6f, 9, 7})}}); // not into the bushes
    // Shared, since the callbacks outlive this function. `pots` has been moved from here on; the
    // callbacks refer to the pots inside the can, which each of them keeps alive.
    const auto can = std::make_shared<Can>(world, std::move(pots));
    for (Pot& pot : can->pots) hand.touches(*pot.whole, [=, &pot] { can->water(pot); });
    // `seconds` is read as a running clock, so the length of a step is the difference from the
    // last call, kept in `before`: 3.02 after 3.00 gives 0.02. Without `mutable` the lambda
    // couldn't keep it.
    world.eachStep = [=, &world, &camera, before = 0.f](float seconds) mutable {
        can->step(world, camera, seconds - std::exchange(before, seconds));
    };
}

} // namespace standin
