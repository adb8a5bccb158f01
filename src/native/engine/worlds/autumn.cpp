// An autumn afternoon: a cottage whose smoke curls, leaves in the wind, and a kite with a ribbon for a tail.
#include "native/engine/builders/bubble.h"
#include "native/engine/builders/effects.h"
#include "native/engine/builders/facets.h"
#include "native/engine/builders/hand.h"
#include "native/engine/builders/people.h"
#include "native/engine/builders/plants.h"
#include "native/engine/builders/sky.h"
#include "native/engine/worlds/worlds.h"
#include <optional>
#include <utility>

namespace standin {
namespace {

using enum ePrimitiveShape;

// Builds an autumn scene once and leaves a function behind that moves its kite. Textures and small
// meshes are computed from formulas; the cottage is put together from boxes, while smoke and
// drifting leaves are particles. `meadow` paints the path and `strew` keeps the grass off it by
// the same `fromPath`, so a change of its curve reaches both. At each step the kite's place
// follows from the wind, the cord's length and the player's finger, and the tail and the cord are
// then laid anew from it.
constexpr Color grass = rgb(0xa9a858), gold = rgb(0xe0a53c), rust = rgb(0xc9652e), red = rgb(0xc23b2e),
                wood = rgb(0x6b4a34);
constexpr float side = 44; // of the meadow round the cottage

// Pointed at both ends, with a rib.
Texture leaf() {
    constexpr int side = 64;
    return drawn(side, [](float right, float up) {
        // The cosine is 0 at `up` = -1 and 1, which makes the two points; the second factor makes
        // the lower half the broader one.
        const float half = 0.48f * std::cos(up * stage::pi / 2) * (1 - 0.25f * up);
        const float inside = stage::clamp((half - std::abs(right)) * side / 3, 0, 1);
        // Only greys, so that the particles' own colours can tint the leaf. The sine of `up +
        // |right|` draws slanting veins, mirrored at the rib.
        const float shade = std::abs(right) < 0.04f ? 0.7f : 0.92f + 0.08f * std::sin((up + std::abs(right)) * 18);
        return Color{shade, shade, shade, inside};
    });
}

// One that has fallen, bent along its rib.
MeshLevel fallenLeaf() {
    Facets leaf;
    const Vector3 root{0, 0.01f, -0.5f}, tip{0, 0.06f, 0.5f};
    for (const float side : {-1.f, 1.f}) {
        const Vector3 rim{side * 0.3f, 0.14f, -0.05f};
        // The two halves list their corners in opposite order so that both faces turn upwards;
        // with the same order one of them would face the ground.
        if (side < 0)
            leaf.add({root, rim, tip}, Color::white);
        else
            leaf.add({root, tip, rim}, Color::white * 0.8f);
    }
    return std::move(leaf).level();
}

// How far a place is from the path, which leads from the door to the viewer.
float fromPath(float x, float z) { return z < 1.4f ? std::abs(x - 2.1f - 0.5f * z - 0.8f * std::sin(z * 0.5f)) : 99; }

Texture meadow(float middle) {
    return drawn(256, [=](float right, float up) {
        // Noise and path are taken at the place in the world, not in the picture, so the two
        // squares, with middles 0 and -44, continue each other at z = -22.
        const float x = right * side / 2, z = up * side / 2 + middle, rough = noise(x * 0.8f, z * 0.8f),
                    fine = noise(x * 3, z * 3);
        // Falls to 0 at the border, where the ground is then plain `grass` like the box around it,
        // and no edge shows.
        const float rim = (1 - right * right) * (1 - up * up);
        const Color ground = lerp(grass, rgb(0x8f9448), (rough - 0.4f) * rim);
        // Where `fine` is 0.5, the path has its full colour up to 0.6 from its middle and none
        // from 1.0 on. From z = 1.4 on `fromPath` gives 99, so the path ends at the cottage.
        return lerp(ground, rgb(0xcdb183), stage::clamp((0.75f + 0.5f * fine - fromPath(x, z)) * 2.5f, 0, 1));
    });
}

// A zigzag that hangs from a place and swings.
class Tail {
public:
    // The line is given the address of the points, not a copy. A `Tail` must therefore stay where
    // it is and live as long as its line is drawn.
    explicit Tail(Thing& line) {
        line.set("positions", static_cast<const void*>(m_points.data()));
        line.set("positionsCount", int(m_points.size() / 3));
    }
    void hang(Vector3 from, float seconds) {
        const std::size_t bends = m_points.size() / 3;
        for (std::size_t i = 0; i < bends; ++i) {
            // The swing grows with the way down, so the top stays fixed, and each bend lags half a
            // radian behind the one above: the wave runs downwards.
            const float down = float(i), swing = std::sin(seconds * 2 - down * 0.5f) * 0.07f * down;
            // For bend 3 without swing: 0.42 - 0.6 = -0.18 sideways, 1.35 down and 0.15 towards
            // negative z. Bend 0 lies exactly on `from`.
            const Vector3 point =
                from + Vector3{swing + (i ? i % 2 ? 0.42f : -0.42f : 0) - down * 0.2f, -0.45f * down, -0.05f * down};
            std::tie(m_points[i * 3], m_points[i * 3 + 1], m_points[i * 3 + 2]) = std::tie(point.x, point.y, point.z);
        }
    }

private:
    std::array<float, 10 * 3> m_points{};
};

void plantAll(World& world) {
    const auto& bushes = world.mesh(bush());
    // Each vector holds x, z and the height, not a place.
    for (const auto& [x, z, high] : {Vector3{-10, 8, 6.4f},
                                     {9.2f, 8, 6},
                                     {-4.6f, 15, 6.2f},
                                     {-15, 13, 6},
                                     {14.5f, 12, 6.6f},
                                     {-22, -10, 6.4f}, // from here on behind the viewer
                                     {-6.5f, -26, 6},
                                     {7, -23, 6.6f},
                                     {19, -15, 6.2f}})
        leafyTree(world, bushes, {x, 0, z}, high, x < -12 || x > 12 ? red : x < 0 ? rust : gold);
    for (int i = 0; i < 80; ++i) { // the edge of a wood, ahead and then all round
        const float high = 3.4f + 2.4f * noise(float(i), 3), away = 5 * noise(float(i) * 3, 1);
        // Counts only from tree 26 on: the angle runs from 68 to about 291 degrees round (0, 10),
        // measured from the z axis towards x. The gap ahead is filled by the row of the first 26,
        // from x = -44 to 43.5.
        const float way = (68 + 4.2f * float(i - 26)) * stage::degree;
        const Vector3 place = i < 26 ? Vector3{-44 + 3.5f * float(i), 0, 34 + away}
                                     : Vector3{std::sin(way) * (46 + away), 0, 10 + std::cos(way) * (46 + away)};
        world.shape(kShapeSphere, "wood", lerp(rgb(0xa8773c), rgb(0xb8552f), noise(float(i) * 7, 2)))
            .at(place + Vector3{0, high * 0.4f, 0})
            .size({7, high * 1.2f, 5});
    }
}

// Leaves and high grass.
void strew(World& world, unsigned seed, Vector3 middle) {
    // A fixed seed gives the same garden at every start. Adding or reordering calls of `any` moves
    // everything strewn after them.
    std::minstd_rand random(seed);
    const auto any = [&](float from, float to) { return std::uniform_real_distribution(from, to)(random); };
    std::vector<Copy> fallen, tufts;
    for (int i = 0; i < 420; ++i) {
        // Every third leaf starts from red, the others from rust, each mixed with gold by chance.
        const Color color = lerp(i % 3 ? rust : red, gold, any(0, 1));
        fallen.push_back(
            {middle + Vector3{any(-13, 11), 0, any(-10, 9)}, any(0, 360), Vector3::one * any(0.16f, 0.3f), color});
    }
    world.crowd(world.mesh({{fallenLeaf()}, {}}), 0.6f, "fallen leaves", fallen).withoutShadow();
    for (int i = 0; i < 130; ++i) {
        const Vector3 place = middle + Vector3{any(-14, 9), 0, any(-8, 6)};
        // Tufts on the path are left out as well, so there are fewer than 130 wherever one falls
        // there. Fallen leaves may lie anywhere.
        if (fromPath(place.x, place.z) < 1.5f || (place.x > 0.4f && place.z > -1)) continue; // the cottage is there
        tufts.push_back({place, any(0, 360), Vector3{any(0.5f, 1), any(0.25f, 0.6f), any(0.5f, 1)},
                         lerp(rgb(0xb0a85a), rgb(0xdcc07a), any(0, 1))});
    }
    world.crowd(world.mesh(highGrass()), 1.2f, "grass", tufts).sways().withoutShadow();
}

void pumpkins(World& world) {
    // Here a vector holds x, z and the size.
    for (const auto& [x, z, size] : {Vector3{0.6f, 0.6f, 0.7f}, {0.05f, 0, 0.5f}, {1.1f, -0.1f, 0.42f}}) {
        world.shape(kShapeSphere, "pumpkin", rgb(0xe07b2a)).at({x, size * 0.36f, z}).size({size, size * 0.76f, size});
        world.shape(kShapeCylinder, "stalk", rgb(0x6f7a3c))
            .at({x, size * 0.76f, z})
            .size({size * 0.14f, size * 0.26f, size * 0.14f});
    }
}

} // namespace

void autumn(World& world) {
    constexpr float everyUnitOfTheWorld = 2;
    constexpr Color hills = rgb(0xa09a62), cream = rgb(0xf1e6d0), tiles = rgb(0x9c4a36);
    const auto& bricksOf = world.texture(bricks(rgb(0xa65a42), rgb(0xcfc2ae), 16, 8, 8));
    const auto& puff = world.texture(soft(true));
    const auto& band = world.texture(painted(1, {Color::white}));

    // Its top is at -0.02, just below the two squares at 0, so that the surfaces do not flicker
    // through each other.
    world.shape(kShapeBox, "meadow", grass).at({0, -0.52f, 0}).size({600, 1, 600});
    const auto& square = world.mesh({{flatSquare()}, {}});
    for (const float z : {0.f, -side})
        world.instance(square, "garden")
            .at({0, 0, z})
            .size({side / 2, 1, side / 2})
            .look("_MainTex", world.texture(meadow(z)));
    for (const auto& [x, z, width] : {Vector3{-70, 110, 130}, {30, 140, 170}, {120, 110, 110}})
        world.shape(kShapeSphere, "hill", hills).at({x, -2, z}).size({width, width / 6, width / 2});

    // The gables are a square beam that lies on its edge.
    auto& cottage = world.group("cottage").at({3.4f, 0, 3}).turned({0, -24, 0});
    world.shape(kShapeBox, "walls", cream).on(cottage).at({0, 1.2f, 0}).size({5, 2.4f, 3.6f});
    // Turned by 45 degrees, the beam reaches 2.5 * 0.707 = 1.77 from its middle: up to 4.17 for
    // the ridge, and in depth just short of the walls' 1.8. Its lower half is hidden in the walls,
    // which are a little wider.
    world.shape(kShapeBox, "gables", cream).on(cottage).at({0, 2.4f, 0}).turned({45, 0, 0}).size({4.9f, 2.5f, 2.5f});
    // Half a slab spans 1.55 * 0.707 = 1.1 in depth and in height. Each side thus runs from the
    // ridge, near z = 0, to 2.15, which overhangs the wall by 0.35.
    for (const float side : {-1.f, 1.f})
        world.shape(kShapeBox, "roof", tiles)
            .on(cottage)
            .at({0, 3.3f, side * 1.05f})
            .turned({side * 45, 0, 0})
            .size({5.6f, 0.16f, 3.1f});
    world.shape(kShapeBox, "door", wood).on(cottage).at({0.2f, 0.85f, -1.82f}).size({0.9f, 1.7f, 0.1f});
    for (const float x : {-1.5f, 1.7f}) {
        world.shape(kShapeBox, "frame", Color::white).on(cottage).at({x, 1.35f, -1.81f}).size({1, 1, 0.08f});
        // Stands 0.03 in front of the frame and is 0.2 smaller, which leaves a white border of 0.1
        // all round.
        world.shape(kShapeBox, "window", rgb(0xf6cf7a)).on(cottage).at({x, 1.35f, -1.84f}).size({0.8f, 0.8f, 0.08f});
    }
    world.shape(kShapeBox, "chimney", Color::white)
        .on(cottage)
        .at({1.5f, 4, 0.5f})
        .size({0.7f, 2.2f, 0.7f})
        .look("_MainTex", bricksOf)
        .look("_UVSpaceType", everyUnitOfTheWorld);

    auto& smoke = world.particles("smoke", puff, false).on(cottage).at({1.5f, 5, 0.5f}).turned({-90, 0, 0});
    smoke.set("mainModule", "simulationSpace", eParticleSimulationSpace::world).set("mainModule", "prewarm", true);
    smoke.set("mainModule", "duration", 8);
    between(smoke, "mainModule.startLifeTime", 6, 8);
    between(smoke, "mainModule.startSpeed", 0.9f, 1.1f);
    between(smoke, "mainModule.getStartSizeAt.0", 0.5f, 0.7f);
    // 26 puffs a second that live 6 to 8 seconds make about 180 at a time.
    between(smoke, "emissionModule.rateOverTime", 26, 26);
    fromCone(smoke, 0.15f, 2);
    smoke.set("sizeOverLifetimeModule", "enabled", true);
    smoke.set("sizeOverLifetimeModule.getSizeAt.0", "mode", eParticleCurveMode::curve);
    smoke.set("sizeOverLifetimeModule.getSizeAt.0", "curveMultiplier", 1);
    // Three keys at 0, 0.5 and 1 with the values 0.7, 1.6 and 2.5. The slope between them is 0.9 /
    // 0.5 = 1.8, the tangents set below, so a puff grows evenly.
    for (const int key : {0, 1, 2}) {
        const std::string path = "sizeOverLifetimeModule.getSizeAt.0.curve.at." + std::to_string(key);
        smoke.set(path, "time", float(key) / 2).set(path, "value", 0.7f + float(key) * 0.9f);
        smoke.set(path, "inTangent", 1.8f).set(path, "outTangent", 1.8f);
    }
    smoke.set("colorOverLifetimeModule", "enabled", true);
    // The last colour has alpha 0, so a puff has faded out before it is removed.
    fade(smoke, "colorOverLifetimeModule.color",
         {Color{0.93f, 0.93f, 0.95f, 0.5f}, {0.93f, 0.93f, 0.96f, 0.3f}, {0.95f, 0.95f, 1, 0}});
    smoke.set("noiseModule", "enabled", true).set("noiseModule", "frequency", 0.7f);
    smoke.set("noiseModule", "octaveCount", 2).set("noiseModule", "octaveMultiplier", 0.5f);
    smoke.set("noiseModule", "octaveScale", 2).set("noiseModule.getStrengthAt.0", "constant", 0.9f);
    smoke.set("noiseModule.positionAmount", "constant", 1).set("noiseModule.scrollSpeed", "constant", 0.4f);

    plantAll(world);
    strew(world, 6, {});
    // Another seed, so that the ground behind is not a copy of the one ahead.
    strew(world, 7, {-2, 0, -16}); // behind the viewer
    pumpkins(world);
    auto& leaves = world.particles("leaves", world.texture(leaf()), false).at({-2, 4, 2});
    leaves.set("mainModule", "simulationSpace", eParticleSimulationSpace::world).set("mainModule", "prewarm", true);
    leaves.set("mainModule", "duration", 8).set("mainModule", "startRotation3D", true);
    between(leaves, "mainModule.startLifeTime", 7, 8);
    between(leaves, "mainModule.getStartSizeAt.0", 0.2f, 0.34f);
    for (const char* const axis : {"0", "1", "2"})
        between(leaves, std::string("mainModule.getStartRotationAt.") + axis, 0, 6);
    leaves.set("mainModule.startColor", "mode", eParticleGradientMode::twoColors);
    // Each leaf gets its colour from between these two, laid over the grey picture of `leaf`.
    leaves.set("mainModule.startColor", "colorMin", record(red)).set("mainModule.startColor", "colorMax", record(gold));
    between(leaves, "emissionModule.rateOverTime", 16, 16);
    leaves.set("shapeModule", "enabled", true).set("shapeModule", "shapeType", eParticleShapeType::box);
    leaves.set("shapeModule", "scale", sVector3{13, 3, 8});
    leaves.set("velocityOverLifetimeModule", "enabled", true);
    leaves.set("velocityOverLifetimeModule", "space", eParticleSimulationSpace::world);
    leaves.set("velocityOverLifetimeModule.speedModifier", "constant", 1);
    // Together with the next line: in 7 seconds this velocity alone carries a leaf 4.9 to the side
    // and 3.15 down, which from the middle of the box, at height 4, is close to the ground.
    leaves.set("velocityOverLifetimeModule.getVelocityAt.0", "constant", 0.7f);
    leaves.set("velocityOverLifetimeModule.getVelocityAt.1", "constant", -0.45f);
    leaves.set("noiseModule", "enabled", true).set("noiseModule", "frequency", 0.35f);
    leaves.set("noiseModule", "separateAxes", true).set("noiseModule.positionAmount", "constant", 1.6f);
    leaves.set("noiseModule.rotationAmount", "constant", 260).set("noiseModule.scrollSpeed", "constant", 0.5f);
    for (const char* const axis : {"0", "1", "2"})
        leaves.set(std::string("noiseModule.getStrengthAt.") + axis, "constant", 1);

    People people(world);
    PersonLook flier = somebody(9), friendOfHis = somebody(11);
    flier.isChild = flier.laughs = friendOfHis.isChild = friendOfHis.laughs = true;
    flier.extra = Extra::scarf;
    flier.extraColor = gold;
    const Person& child = people.add(flier).stands({-1.9f, 0, -3.4f}, {-4.7f, 0, -5}).holds();
    const Person& other = people.add(friendOfHis).stands({-3.3f, 0, -2.2f}, {-2, 0, -7}).waves();

    auto& kite = world.group("kite");
    // Standing on its corner, the square reaches 0.78 from its middle. The sticks, 1.55 long, just
    // span it, and the tail is hung at 0.72, inside the lower corner.
    world.shape(kShapeBox, "cloth", red).on(kite).turned({0, 0, 45}).size({1.1f, 1.1f, 0});
    for (const float turn : {0.f, 90.f})
        world.shape(kShapeBox, "stick", cream).on(kite).at({0, 0, -0.03f}).turned({0, 0, turn}).size({1.55f, 0.05f, 0});

    // The engine keeps where all these lie.
    static constexpr float warm[] = {0.98f, 0.8f, 0.25f}, pale[] = {0.95f, 0.95f, 0.9f};
    // One colour and one width along the whole line. The gradient points at red, green and blue
    // inside the array, which must therefore outlive this function, as the static ones do.
    const auto line = [&](const char* name, const float* color, float width) -> Thing& {
        return world.line(name, band, false)
            .set("_color", sColorGradient{0, 1, color, color + 1, color + 2, color, color})
            .set("_alpha", sAlphaGradient{0, 0, 1, nullptr, nullptr})
            .set("_width", sMinMaxCurve{0, 0, width, width, 1, nullptr, nullptr});
    };
    auto& ribbon = line("tail", warm, 0.13f).set("_cornerVertices", 8).set("_endCapVertices", 8);
    auto& cord = line("cord", pale, 0.025f);
    const auto tail = std::make_shared<Tail>(ribbon);
    const auto held = std::make_shared<std::array<float, 6>>(); // from the child's hand to the kite
    // Two points of three floats each: the hand first, then the kite. The step function below
    // writes them in place.
    cord.set("positions", static_cast<const void*>(held->data())).set("positionsCount", 2);

    world.air = {.above = rgb(0xa8b4c8), .around = rgb(0xb0a48c), .below = rgb(0x6a5c40)};
    world.air.sky = [](Vector3 way) {
        // 1 at the horizon and below, 0 from `way.y` = 0.625 upwards. Squared, it keeps the pale
        // colour near the horizon: at 0.3 only 0.27 of it is left.
        const float low = 1 - stage::clamp(way.y * 1.6f, 0, 1);
        const Color clear = lerp(rgb(0x6fa0cf), rgb(0xf0dcbc), low * low);
        return lerp(clear, rgb(0xfff4e4), clouds(way, 0.34f, 2) * 0.9f);
    };
    // The same colour as the sky at the horizon, so that the far ground melts into it.
    world.air.fog = rgb(0xf0dcbc);
    world.air.wind = {0.6f, 0, 0.2f};
    world.air.fogStart = 20;
    world.air.fogEnd = 110;
    world.sun(rgb(0xffe0b0), 1.1f).turned({32, 40, 0});
    const Hand players(world, world.camera().at({-1.5f, 2.6f, -12}).facing({-0.4f, 3.7f, 0}));
    players.turns({.middle = {-1, 3.1f, -5},
                   .nearest = 2,
                   .farthest = 12,
                   .lowest = -15, // over the children's heads
                   .highest = 45,
                   .walls = {.inside = stage::Bounds::between({-11, 0, -16}, {8, 12, -0.4f})}}); // before the cottage
    const auto pulled = std::make_shared<std::optional<Vector3>>(); // where the player's finger wants the kite
    // The place is set while the kite is held and emptied on release; the step function reads it
    // through the same shared pointer.
    players.holds(kite, [pulled](Vector3 place) { *pulled = place; }, [pulled] { pulled->reset(); });
    const Bubble bubble(world, players);
    for (const auto& [person, words] :
         {std::pair{&child, "Will you hold the kite for me?"}, {&other, "Higher! Higher!"}})
        players.touches(person->avatar(), [=] { bubble.over(person->avatar(), words); });

    // Runs long after `autumn` has returned. The shared pointers are captured by value, which
    // keeps alive the arrays whose addresses the two lines were given; `off` and `before` carry
    // over from step to step.
    world.eachStep = [&, tail, held, pulled, off = Vector3(), before = 0.f](float seconds) mutable {
        constexpr float cordLength = 9, lowest = 1.3f;
        const float passed = seconds - std::exchange(before, seconds);
        const Vector3 hand = child.hand();
        const Vector3 wind{-3.1f + std::sin(seconds * 0.7f) * 0.4f, 6.9f + std::sin(seconds * 1.1f) * 0.25f, 0};
        Vector3 wanted = pulled->value_or(wind);
        // A place out of the cord's reach is drawn back along the straight line to the hand: at a
        // distance of 12 the kite goes 9 / 12 = 0.75 of the way.
        if (const float far = distance(wanted, hand); far > cordLength) wanted = lerp(hand, wanted, cordLength / far);
        // Leaves the cloth's lower corner, 0.78 below the middle, clear of the ground.
        wanted.y = std::max(wanted.y, lowest);
        // The exponential makes the pace independent of the step's length. In 1/60 s the kite
        // covers about 21% of what is left while it is held, and 2.5% once released.
        off = lerp(off, wanted - wind, 1 - std::exp((*pulled ? -14.f : -1.5f) * passed)); // the wind takes it back
        const Vector3 place = wind + off;
        kite.at(place).turned({-20, 0, std::sin(seconds * 1.3f) * 10 - off.x * 6});
        // Comes after the kite has been turned, because the tail's upper end is found with the new
        // pose.
        tail->hang(place + kite.pose().turn * Vector3{0, -0.72f, 0}, seconds);
        *held = {hand.x, hand.y, hand.z, place.x, place.y, place.z};
        // Both arrays have to be filled before this: the lines have only their addresses, so a new
        // content must be announced.
        world.changed(ribbon);
        world.changed(cord);
    };
}

} // namespace standin
