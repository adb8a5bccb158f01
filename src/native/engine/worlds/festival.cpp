// A winter festival at night: a band on its stage with a film behind it, lanterns, snow, fireworks over the roofs, a
// fire to get warm at, and a child that runs about with a ribbon.
#include "native/engine/builders/bubble.h"
#include "native/engine/builders/effects.h"
#include "native/engine/builders/festoons.h"
#include "native/engine/builders/film.h"
#include "native/engine/builders/hand.h"
#include "native/engine/builders/people.h"
#include "native/engine/builders/sky.h"
#include "native/engine/builders/widgets.h"
#include "native/engine/worlds/worlds.h"
#include "stage/core/files.h"
#include <utility>

namespace standin {
namespace {

using enum ePrimitiveShape;

constexpr Color snowy = rgb(0xdfe8f6), wood = rgb(0x6b4a36), red = rgb(0xc8443a), warm = rgb(0xffb45c),
                rose = rgb(0xff6f91), gold = rgb(0xffd166), teal = rgb(0x5fe0d0), violet = rgb(0xa98bff);
// The places that the builders below and the guests share: people sit round the hearth and stand
// on the podium by offsets from these.
constexpr Vector3 hearth{-4.4f, 0, 0.6f}, fountain{1, 0, 5}, podium{0.6f, 0, 12.5f};

Value range(float from, float to) { return sVector2{from, to}; }
// A random value between two constants, with no curve behind it.
sMinMaxCurve always(float from, float to) { return {0, 0, from, to, 1, nullptr, nullptr}; }
// One colour throughout. The gradient holds pointers into the three floats and copies none of
// them, so the array must live as long as the gradient is read.
sColorGradient plain(const float* color) { return {0, 1, color, color + 1, color + 2, color, color}; }

// From the first colour to the last, and away.
sColorGradientVector2 fading(const float* color) {
    // Static for the same reason: the range that is returned points at these arrays.
    static constexpr float times[] = {0, 0.6f, 1}, alphas[] = {0.9f, 0.7f, 0};
    sColorGradientVector2 range{};
    range.colorGradientMin = {0, 1, color, color + 1, color + 2, color, times};
    range.alphaGradientMin = {1, 3, 1, alphas, times};
    return range;
}

// ---- What glows, falls and flies

// Answers its light.
Thing& fire(World& world, const Resource& dot) {
    auto& logs = world.group("logs").at(hearth);
    for (const float turn : {0.f, 60.f, 120.f}) // they lean on each other, too high to step over
        world.shape(kShapeCylinder, "log", wood)
            .on(logs)
            .at({0, 0.3f, 0})
            .turned({75, turn, 0})
            .size({0.25f, 1.6f, 0.25f})
            .withoutShadow();
    // What flames and embers have in common. The system is turned by -90 degrees so that its
    // forward direction is up, and each pair is the range from which a particle draws its value.
    const auto rising = [&](const char* name, float high, Vector2 seconds, Vector2 speed, Vector2 size) -> Thing& {
        auto& thing = world.particles(name, dot, true).at(hearth + Vector3{0, high, 0}).turned({-90, 0, 0});
        between(thing, "mainModule.startLifeTime", seconds.x, seconds.y);
        between(thing, "mainModule.startSpeed", speed.x, speed.y);
        between(thing, "mainModule.getStartSizeAt.0", size.x, size.y);
        return thing;
    };
    // At 60 a second and a life of at most 1.1 seconds, no more than about 66 flames are there at
    // once.
    auto& flames = rising("flames", 0.2f, {0.6f, 1.1f}, {1.1f, 2.1f}, {0.6f, 1.1f});
    flames.set("emissionModule.rateOverTime", "constant", 60).set("colorOverLifetimeModule", "enabled", true);
    fromCone(flames, 0.35f, 6);
    // From yellow through orange to a dark red with no alpha, so a flame is gone by the end of its
    // life and does not pop out.
    fade(flames, "colorOverLifetimeModule.color",
         {Color{1, 0.75f, 0.3f, 0.6f}, {1, 0.35f, 0.08f, 0.4f}, {0.5f, 0.05f, 0, 0}});

    // They carry their glow to the material: it may be brighter than white.
    auto& embers = rising("embers", 0.6f, {1.2f, 2.4f}, {0.8f, 1.7f}, {0.05f, 0.1f});
    embers.set("emissionModule.rateOverTime", "constant", 14).set("noiseModule", "enabled", true);
    fromCone(embers, 0.4f, 14);
    embers.set("noiseModule", "frequency", 0.8f).set("noiseModule.positionAmount", "constant", 1);
    embers.set("noiseModule.getStrengthAt.0", "constant", 0.9f).set("customDataModule", "enabled", true);
    // Custom data carries the colour, whose red starts at 2. It reaches the material as an extra
    // vertex stream, which is why the stream has to be switched on, counted and named below.
    embers.set("customDataModule.customData1", "mode", eParticleCustomDataMode::color);
    fade(embers, "customDataModule.customData1.color",
         {Color{2, 1.5f, 0.8f, 1}, {1.6f, 0.7f, 0.2f, 1}, {0.8f, 0.1f, 0, 0}});
    embers.set("useCustomVertexStreams", true).set("activeVertexStreamsCount", 1);
    embers.set("getCustomVertexStreamAt", eParticleVertexStream::custom1XYZW);
    // The brightness of 9 is the middle value round which festival() lets the light flicker;
    // change both together.
    return world.light(eLightType::kPoint, "firelight", rgb(0xff9448), 9, 13)
        .at(hearth + Vector3{0, 1.1f, 0})
        .set("_shadows", eShadowType::SoftShadow)
        .set("_sourceRadius", 0.3f);
}

// Brightest at its head, on the left, and fading behind it.
Texture comet() {
    constexpr int side = 64;
    constexpr float head = 0.1f;
    std::vector<Color> colors;
    for (int i = 0; i < side * side; ++i) {
        // `behind` is the distance to the right of the head, negative in front of it. `up` runs
        // from about -1 to 1 across the picture. Both are taken at the middle of the pixel.
        const float behind = (float(i % side) + 0.5f) / side - head, up = (float(i / side) + 0.5f) * 2 / side - 1;
        // In front of the head the falloff is round; behind it the first part is held at 0, so the
        // height alone counts and the tail keeps its width.
        const float near = std::max(0.f, 1 - std::hypot(std::min(behind / head, 0.f), up));
        const float left = 1 - std::max(0.f, behind) / (1 - head);
        // The smoothed falloff across times the square of what is left of the tail. Halfway along
        // the picture, on the middle line, `left` is about 0.46, so the alpha is about 0.21.
        colors.push_back({1, 1, 1, near * near * (3 - 2 * near) * left * left});
    }
    return picture(side, colors);
}

// A rocket climbs to its place, and bursts. Of all its sparks only the trails are seen.
void firework(World& world, const Resource& spark, Vector3 place, float every, Color first, Color last) {
    constexpr float climb = 0.9f, high = 9;
    // Rocket and burst are two systems made alike, with the same duration and delay, so they keep
    // time with each other. `when` is the moment in the round at which `count` sparks leave at
    // once.
    const auto sparks = [&](float when, float count) -> Thing& {
        auto& sparks = world.particles("firework", spark, true).at(place).set("renderMode", eParticleRenderMode::none);
        // The delay sets the fireworks apart: 0 for a round of 3 seconds, 0.35 for one of 3.7. A
        // round shorter than 3 would make it negative.
        sparks.set("mainModule", "duration", every).set("mainModule.startDelay", "constant", every / 2 - 1.5f);
        sparks.set("emissionModule", "burstCount", 1);
        between(sparks, "emissionModule.getBurstAt.0.count", count, count);
        sparks.set("emissionModule.getBurstAt.0", "time", when).set("emissionModule.getBurstAt.0", "cycleCount", 1);
        sparks.set("emissionModule.getBurstAt.0", "probability", 1).set("colorOverLifetimeModule", "enabled", true);
        leavesTrails(sparks, 0.35f, 0.55f);
        return sparks;
    };
    // It starts 9 below the place and flies 9 / 0.9 = 10 units a second for 0.9 seconds, so it
    // dies right where the burst opens.
    auto& rocket = sparks(0, 1).at(place - Vector3{0, high, 0}).turned({-90, 0, 0});
    rocket.set("mainModule.startLifeTime", "constant", climb).set("mainModule.startSpeed", "constant", high / climb);
    rocket.set("mainModule.getStartSizeAt.0", "constant", 0.3f);
    fade(rocket, "colorOverLifetimeModule.color", {Color{1, 0.8f, 0.5f, 0.2f}, {1, 0.8f, 0.5f, 1}, {1, 0.9f, 0.7f, 1}});

    // Its moment is the rocket's time of climbing. Without that the sparks would open before the
    // rocket has arrived.
    auto& burst = sparks(climb, 170);
    between(burst, "mainModule.startLifeTime", 1.4f, 2.2f);
    between(burst, "mainModule.startSpeed", 9, 11);
    between(burst, "mainModule.getStartSizeAt.0", 0.16f, 0.26f);
    burst.set("mainModule.gravityModifier", "constant", 0.15f);
    // The sparks start at 9 to 11 and are braked towards 1.2, so the ball opens quickly and then
    // hangs, sinking a little under the weak gravity.
    burst.set("limitVelocityOverLifetimeModule", "enabled", true);
    burst.set("limitVelocityOverLifetimeModule", "dampen", 0.08f);
    burst.set("limitVelocityOverLifetimeModule.getLimitAt.0", "constant", 1.2f);
    burst.set("shapeModule", "enabled", true).set("shapeModule", "radius", 0.1f).set("shapeModule", "arc", 360);
    burst.set("shapeModule", "scale", sVector3{1, 1, 1});
    fade(burst, "colorOverLifetimeModule.color", {Color{1, 0.97f, 0.88f, 1}, first, {last.r, last.g, last.b, 0}});
}

void water(World& world, const Resource& dot) {
    static constexpr float drops[] = {0.65f, 0.85f, 1}; // the engine keeps where colours lie
    const auto& basin = world.mesh({{turnedShape({{1.3f, 0.4f}, {1.35f, 0.55f}, {1.6f, 0.55f}, {1.5f, 0}}, 40)}, {}});
    world.instance(basin, "basin", rgb(0x9aa3b4)).at(fountain);
    world.shape(kShapeCylinder, "water", rgb(0x4f8fb0)).at(fountain + Vector3{0, 0.2f, 0}).size({2.7f, 0.4f, 2.7f});
    // With separated axes each has its own range. Only y is set, to the same lower and upper
    // value; the others stay 0 from the braces.
    sMinMaxCurveVector3 falls{};
    falls.isSeparated = 1;
    falls.minY = falls.maxY = -9.8f;
    auto& water = world.baseEffect("fountain", dot, false).at(fountain + Vector3{0, 0.4f, 0}).turned({-90, 0, 0});
    // Speed and life fit the fall: a drop thrown up at 5 is back after 2 * 5 / 9.8, about 1.02
    // seconds. It starts at the water's surface, 0.4 up, and so ends near it. Change one and
    // change the other.
    water.set("_emissionRate", 250).set("_lifeTime", range(0.9f, 1.1f)).set("_speed", range(4.6f, 5.4f));
    water.set("_emitterShapeType", eEmitterShapeType::Cone).set("_radius", 0.05f).set("_angle", 9);
    water.set("_startSize", always(0.1f, 0.18f))
        .set("_accelerateCurve", falls)
        .set("_colorOverLifeTime", fading(drops));
}

void snow(World& world, const Resource& dot) {
    // Static, because the effect goes on reading the colour through a pointer.
    static constexpr float flakes[] = {1, 1, 1};
    sMinMaxCurveVector3 sinks{};
    sinks.isSeparated = 1;
    // The flakes drift up to 0.4 to either side while they sink at 0.9 to 1.4, so none of them
    // rises.
    sinks.minX = -0.4f;
    sinks.maxX = 0.4f;
    sinks.minY = -1.4f;
    sinks.maxY = -0.9f;
    const sVelocityOverLifeTime slowly{sinks, eParticleVelocitySpace::kWorld, {}, {}, 0, 1};
    auto& snow = world.baseEffect("snow", dot, false).at({0, 7, 3});
    // Prewarmed, so the air is full from the first picture; otherwise the first flakes would need
    // seconds to come down from 7. About 110 * 6.5 = 715 are in the air at a time.
    snow.set("_emissionRate", 110).set("_lifeTime", range(6, 7)).set("_prewarm", true);
    snow.set("_emitterShapeType", eEmitterShapeType::Box).set("_emitShapeSize", sVector3{20, 0.1f, 16});
    snow.set("_startSize", always(0.05f, 0.1f));
    snow.set("_velocityOverLifeTime", slowly).set("_colorOverLifeTime", fading(flakes));
}

// ---- What stands there

// Answers what sweeps the beams of its lamps over the sky.
std::function<void(float seconds)> bandStage(World& world, const Resource& band) {
    // Builds the stage by offsets from the podium. The floor's top is 0.9 high, and guests()
    // counts on that when it sets the band upon it.
    constexpr float wide = 9, high = 4.6f;
    const auto part = [&](Color color, Vector3 at, Vector3 size) -> Thing& {
        return world.shape(kShapeBox, "stage", color).at(podium + at).size(size);
    };
    part(wood, {0, 0.45f, 0}, {wide, 0.9f, 4});
    part(rgb(0x8a2f3c), {0, 2.9f, 1.8f}, {wide, 4, 0.2f});
    for (int i = 0; i < 12; ++i) // folds of the curtain
        world.shape(kShapeCylinder, "fold", rgb(0xa83a48))
            .at(podium + Vector3{(float(i) - 5.5f) * 0.75f, 2.9f, 1.65f})
            .size({0.5f, 4, 0.3f});
    for (const float side : {-1.f, 1.f}) {
        part(rgb(0x3a3f52), {side * wide / 2, high / 2, -1.8f}, {0.25f, high, 0.25f});
        part(rgb(0x8a2f3c), {side * wide / 2, 2.9f, 0.4f}, {0.15f, 4, 2.8f});
        part(rgb(0x20242f), {side * 3.7f, 1.6f, -1.3f}, {1, 1.4f, 0.7f}); // loudspeakers
    }
    part(rgb(0x3a3f52), {0, high + 0.1f, -1.8f}, {wide + 0.5f, 0.3f, 0.3f});
    part(snowy, {0, high + 0.45f, 0}, {wide + 0.8f, 0.25f, 4.4f});
    lanterns(world, podium + Vector3{-4.4f, 0.85f, -2.05f}, podium + Vector3{4.4f, 0.85f, -2.05f}, 0, 19, 0.16f,
             {gold});
    world.light(eLightType::kPoint, "stage light", rgb(0xff9fc0), 34, 12).at(podium + Vector3{0, 3.9f, -1});

    // The line reads its ends and colour straight from this memory, so a Beam must stay where it
    // is once its line is made.
    struct Beam {
        std::array<float, 6> ends;
        std::array<float, 3> color;
        Thing* line;
    };
    static constexpr float times[] = {0, 1}, thins[] = {0.55f, 0};
    // Shared, so that the numbers live on after this function in the lambdas that are returned.
    const auto beams = std::make_shared<std::vector<Beam>>();
    // All beams are added before the first pointer into them is taken in the next loop. A
    // push_back after that could move them and leave the lines with stale addresses.
    for (const Color color : {teal, rose, violet, gold}) beams->push_back({{}, {color.r, color.g, color.b}, nullptr});
    for (Beam& beam : *beams)
        beam.line = &world.line("beam", band)
                         .set("positions", static_cast<const void*>(beam.ends.data()))
                         .set("positionsCount", 2)
                         .set("_width", always(0.7f, 0.7f))
                         .set("_color", plain(beam.color.data()))
                         .set("_alpha", sAlphaGradient{1, 2, 1, thins, times});
    const auto sweep = [beams](float seconds) {
        for (int i = 0; i < int(beams->size()); ++i) {
            // The lamps stand 2.7 apart round the stage's middle. Each upper end fans out by up to
            // 3 and sways 4 to either side, out of step with its neighbours by 1.9.
            const float x = podium.x + (float(i) - 1.5f) * 2.7f, aside = std::sin(seconds * 0.7f + float(i) * 1.9f) * 4;
            (*beams)[i].ends = {x, 5, podium.z - 1.8f, x + aside + (float(i) - 1.5f) * 2, 15, podium.z + 2};
        }
    };
    // Gives the lines real ends before the first step; until here they are all zero.
    sweep(0);
    // The new ends are written behind the engine's back, so each line has to be reported as
    // changed after the sweep.
    return [&world, beams, sweep](float seconds) {
        sweep(seconds);
        for (const Beam& beam : *beams) world.changed(*beam.line);
    };
}

// Each tone of a tune falls into dark water as a drop of light, and draws a ring there.
Bytes drops() {
    // Four bars of four tones, half a second each, make a film of 8 seconds that can begin anew
    // without a seam.
    constexpr int bar = 4, bars = 4;
    static constexpr int tune[bars * bar] = {0, 7, 12, 16, -3, 4, 9, 12, 5, 9, 12, 17, 7, 11, 14, 19}; // in half tones
    static constexpr Color colors[bars] = {gold, rose, violet, teal};
    constexpr float every = 0.5f;
    // What the last tones add, also those before the film began anew.
    const auto sum = [](auto start, float now, auto part) {
        // Counts back over the last four tones. At 0.2 seconds these are tones 0, -1, -2 and -3,
        // aged 0.2, 0.7, 1.2 and 1.7; adding 16 before the remainder turns -1 into 15, the last
        // tone of the round.
        const int newest = int(now / every);
        for (int i = newest; i > newest - bar; --i) {
            const float age = now - float(i) * every;
            // The weight falls to 0 at an age of 2 seconds, just when a tone leaves the loop, so
            // neither light nor sound breaks off.
            start = start + part((i + bars * bar) % (bars * bar), age) * (1 - age / (every * bar));
        }
        return start;
    };
    const auto look = [&](Vector2 at, float now) {
        return sum(rgb(0x141a44), now, [&](int i, float age) {
            // The pitch sets the drop's place from left to right: -3 lies at -1.375 and 19 at
            // 1.375. The height steps through five rows in a mixed order, so that neighbouring
            // tones do not line up.
            const Vector2 drop{float(tune[i]) / 8 - 1, float(i * 3 % 5) / 4 - 0.5f};
            // The distance from a ring that widens by 0.6 a second. The glow is strongest on the
            // ring and thin: 0.1 away about 0.08 of it is left. At age 0 the ring is a point.
            const float off = distance(at, drop) - age * 0.6f;
            return colors[i / bar] * std::exp(-off * off * 250);
        });
    };
    const auto sound = [&](float now) {
        return sum(0.f, now, [](int i, float age) {
            // Twelve half tones double the pitch, so 12 gives 523.2 Hz from 261.6.
            const float turn = 261.6f * std::exp2(float(tune[i]) / 12) * 2 * stage::pi * age;
            // A little of the third harmonic colours the tone. One tone stays within 0.15 * 1.2 =
            // 0.18, so four together stay within 0.72, below full scale.
            return 0.15f * (std::sin(turn) + 0.2f * std::sin(turn * 3)) * std::exp(-age * 2);
        });
    };
    return film({160, 90}, int(every * bar * bars), look, sound);
}

// Answers the film on it.
Thing& screen(World& world) {
    constexpr const char* name = "festival.avi";
    const std::string folder = world.engine().get(nullptr, "resourceFolder").as<std::string>();
    // The film has to be written before the video below asks for it by name. Without a resource
    // folder nothing is written. The folder goes in front of the name as it stands, so it must end
    // with its separator.
    if (!folder.empty()) stage::writeFile(folder + name, drops()); // as if it had come with the game
    constexpr float wide = 1200, high = 675, rim = 20;
    auto& board = sign(world, {wide, high}).at(podium + Vector3{0, 3.4f, 1.3f});
    // The dark board lies behind the film, which is 20 smaller on each side, and shows as a frame
    // of that width.
    picture(world, board, {0, 0, wide, high}, rgb(0x20242f));
    return video(world, board, {rim, rim, wide - 2 * rim, high - 2 * rim}, name)
        .set("_resolution", eVideoResolution::Level4)
        .set("_time", 3); // the band plays already
}

// Somebody sells hot drinks there.
Thing& hut(World& world, Vector3 place, float turn, Color cloth) {
    // All parts lie in the hut's own space, with the counter towards -z, so turning the group
    // turns the whole hut. The group is answered so that it can be touched.
    auto& hut = world.group("hut").at(place).turned({0, turn, 0});
    const auto part = [&](ePrimitiveShape shape, Color color, Vector3 at, Vector3 size) -> Thing& {
        return world.shape(shape, "hut", color).on(hut).at(at).size(size);
    };
    part(kShapeBox, wood, {0, 0.5f, -0.9f}, {3, 1, 0.2f});
    part(kShapeBox, rgb(0x9a6c48), {0, 1.03f, -0.95f}, {3.2f, 0.1f, 0.5f});
    part(kShapeBox, rgb(0xa87850), {0, 1.3f, 0.9f}, {3, 2.6f, 0.15f});
    for (const float side : {-1.45f, 1.45f}) part(kShapeBox, wood, {side, 1.3f, 0}, {0.12f, 2.6f, 2});
    // Two wedges back to back make the roof: the second is the first one turned round and moved to
    // the other side.
    for (const float side : {0.f, 180.f}) {
        part(kShapeWedge, snowy, {0, 3, side ? 0.65f : -0.65f}, {3.6f, 0.9f, 1.3f}).turned({0, side, 0});
    }
    for (int i = 0; i < 8; ++i)
        part(kShapeBox, i % 2 ? snowy : cloth, {-1.4f + 0.4f * float(i), 2.42f, -1.28f}, {0.4f, 0.34f, 0.05f});
    for (int i = 0; i < 5; ++i)
        part(kShapeCylinder, i % 2 ? red : snowy, {-1 + 0.4f * float(i), 1.18f, -0.95f}, {0.15f, 0.2f, 0.15f});
    // The bulb merely looks bright; the light next to it is what falls on the counter and the
    // cups.
    part(kShapeSphere, rgb(0x504028), {0, 2.1f, -0.3f}, {0.3f, 0.3f, 0.3f}).glows(warm, 2);
    world.light(eLightType::kPoint, "lamp", warm, 9, 7).on(hut).at({0, 2, -0.7f});
    return hut;
}

// With candles wound round it.
void tree(World& world, Vector3 place) {
    constexpr int rings = 5;
    auto& tree = world.group("tree").at(place);
    world.shape(kShapeCylinder, "trunk", wood).on(tree).at({0, 0.5f, 0}).size({0.4f, 1, 0.4f});
    // The rings narrow from 3.2 to 0.88. Each is 1.5 high but only 0.95 above the last, so they
    // overlap and hide the trunk. The top one ends at 6.0, and the star sits just above.
    for (int i = 0; i < rings; ++i) {
        const float wide = 3.2f - 0.58f * float(i), low = 0.7f + 0.95f * float(i);
        world.shape(kShapeCone, "branches", lerp(rgb(0x2f5f4c), rgb(0x5f8f7c), float(i) / rings))
            .on(tree)
            .at({0, low + 0.75f, 0})
            .size({wide, 1.5f, wide});
    }
    constexpr int candles = 44;
    for (int i = 0; i < candles; ++i) {
        // The candles wind five times round while they climb from 0.85 to about 5.4. The radius
        // starts at 1.6, half the width of the lowest ring, and shrinks with the tree.
        const float up = float(i) / candles, turn = up * 5 * 2 * stage::pi, out = 1.55f * (1 - up) + 0.05f;
        const Color color = std::array{gold, rose, teal}[i % 3];
        world.shape(kShapeSphere, "candle", color * 0.4f)
            .on(tree)
            .at({out * std::cos(turn), 0.85f + 4.7f * up, out * std::sin(turn)})
            .size({0.13f, 0.13f, 0.13f})
            .glows(color, 1.8f)
            .withoutShadow();
    }
    world.shape(kShapeSphere, "star", rgb(0x504028))
        .on(tree)
        .at({0, 6.1f, 0})
        .size({0.4f, 0.4f, 0.4f})
        .glows(gold, 2.4f);
}

// The town round the square, where some are still up: `front` is 1 behind the stage, and -1 behind who looks at it.
void houses(World& world, float front) {
    for (int i = 0; i < 9; ++i) {
        // The remainder varies the heights from 4.5 to 7.5 in a fixed order, so the town looks
        // uneven but is the same each time.
        const float x = -27 + 6.4f * float(i), high = 4.5f + float(i * 5 % 4);
        const float z = front > 0 ? 24 + float(i % 2) : -22 - float(i % 2);
        world.shape(kShapeBox, "house", lerp(rgb(0x59618a), rgb(0x7a6488), float(i % 3) / 2))
            .at({x, high / 2, z})
            .size({6, high, 5});
        // The roof is two wedges with their backs together over the middle of the house.
        for (const float side : {0.f, 180.f})
            world.shape(kShapeWedge, "roof", snowy * 0.9f)
                .at({x, high + 1.1f, z + (side ? 1.4f : -1.4f)})
                .size({6.4f, 2.2f, 2.8f})
                .turned({0, side, 0});
        for (int window = 0; window < 6; ++window)
            if ((i * 7 + window * 5) % 4)
                world.shape(kShapeBox, "window", rgb(0x403020))
                    .at({x - 1.8f + 1.8f * float(window % 3), high - 1.2f - 1.9f * float(window / 3), z - 2.5f * front})
                    .size({0.8f, 1.1f, 0.1f})
                    .glows(warm, 1.1f);
    }
}

// Drifts that nobody has trodden down yet.
Texture drifts() {
    constexpr unsigned side = 256;
    std::vector<Color> colors;
    for (unsigned i = 0; i < side * side; ++i) {
        const float x = float(i % side) / side - 0.5f, y = float(i / side) / side - 0.5f;
        // Noise in two sizes plus the distance from the middle, so the square is bare at its
        // centre and deep in snow outside. With both noises at 0.5 the snow begins 0.11 from the
        // middle, and at 0.2 its alpha is 0.52.
        const float deep = noise(x * 22, y * 22) * 0.6f + noise(x * 60, y * 60) * 0.3f + std::hypot(x, y) * 1.5f;
        colors.push_back({0.85f, 0.9f, 1, stage::clamp((deep - 0.62f) * 4, 0, 0.95f)});
    }
    return picture(side, colors);
}

// Answers the child with the ribbon, who is the player.
const Thing& guests(World& world, const Hand& hand, const Bubble& bubble) {
    People people(world);
    // The person is captured by reference and the words as a pointer, so the person must outlive
    // the handler and the words should be literals.
    const auto says = [&](Person& person, const char* words) {
        hand.touches(person.avatar(), [=, &person] { bubble.over(person.avatar(), words); });
    };
    const auto warmly = [](int number, Extra extra, Color color) {
        PersonLook look = somebody(number);
        look.extra = extra;
        look.extraColor = color;
        return look;
    };
    // The band.
    const Vector3 boards = podium + Vector3{0, 0.9f, -0.6f};
    says(people.add(warmly(1, Extra::hat, gold)).stands(boards, {0, 0, 0}).talks(), "This one is for you!");
    says(people.add(somebody(4)).stands(boards + Vector3{-2, 0, 0.8f}, {-1, 0, 0}).talks(), "One, two, three, four!");
    // Each vector is a mere triple here: the place across the stage, the width and the height of a
    // drum.
    for (const auto& [x, wide, high] : {Vector3{-2.4f, 0.7f, 0.65f}, {-1.65f, 0.5f, 0.75f}}) { // he drums
        world.shape(kShapeCylinder, "drum", gold).at(boards + Vector3{x, high / 2, 0.2f}).size({wide, high, wide});
        world.shape(kShapeCylinder, "skin", snowy).at(boards + Vector3{x, high, 0.2f}).size({wide, 0.04f, wide});
    }
    world.shape(kShapeCylinder, "stand", rgb(0x20242f)).at(boards + Vector3{0, 0.5f, -0.4f}).size({0.04f, 1, 0.04f});
    world.shape(kShapeSphere, "microphone", rgb(0x9aa3b4))
        .at(boards + Vector3{0, 1, -0.4f})
        .size({0.12f, 0.12f, 0.12f});
    says(people.add(somebody(7)).stands(boards + Vector3{2, 0, 0.4f}, {1, 0, 0}).waves(), "Sing along!");
    // Who listens, and who rather sits by the fire.
    people.add(warmly(2, Extra::scarf, gold)).stands({-0.9f, 0, 8.2f}, boards).waves();
    people.add(warmly(3, Extra::cap, red)).stands({2.9f, 0, 8.6f}, boards);
    people.add(warmly(5, Extra::scarf, red)).stands({4, 0, 8}, boards).waves();
    // The seats lie on a circle of 1.9 round the hearth at the given angles. A stump is 0.34 high,
    // which is also the height at which its guest sits, and each guest faces the fire.
    for (const auto& [number, turn] : {std::pair{6, 200.f}, {0, 100.f}, {9, 20.f}}) {
        const Vector3 way{std::sin(turn * stage::degree), 0, std::cos(turn * stage::degree)},
            seat = hearth + way * 1.9f;
        world.shape(kShapeCylinder, "stump", wood).at(seat + Vector3{0, 0.17f, 0}).size({0.5f, 0.34f, 0.5f});
        people.add(warmly(number, Extra::scarf, teal)).sits(seat + Vector3{0, 0.34f, 0}, hearth).talks();
    }
    people.add(warmly(8, Extra::hat, violet)).walks({{6.5f, 0, -1}, {7, 0, 6}, {4.8f, 0, 9}}, 0.9f, 4);

    PersonLook child = warmly(10, Extra::scarf, gold);
    child.isChild = child.laughs = true;
    std::vector<Vector3> round;
    // 25 points for 24 steps: the last one falls on the first and closes the oval, 2.4 by 1.6 from
    // its middle.
    for (int i = 0; i <= 24; ++i) {
        const float turn = float(i) / 24 * 2 * stage::pi;
        round.push_back(Vector3{1.6f, 0, 0.6f} + Vector3{std::cos(turn) * 2.4f, 0, std::sin(turn) * 1.6f});
    }
    Person& player = people.add(child).walks(round, 2.4f);
    // The walls go by the names given to the things in the builders above. The limit of 10.4 in z
    // ends just before the stage, whose front edge is at 12.5 - 2 = 10.5.
    hand.leads(player,
               {.speed = 3,
                .walls = {.things = {"hut", "basin", "logs", "stump", "trunk", "branches", "stage", "house", "person"},
                          .inside = stage::Bounds::between({-17, -1, -19}, {17, 30, 10.4f})},
                .eyes = 1.2f});
    return player.avatar();
}

} // namespace

// Sets up the square, then the hand and the bubble, which the huts and guests need for their
// answers, then the effects, and last the step function that moves the beams and the firelight.
void festival(World& world) {
    constexpr float everyUnitOfTheWorld = 2;
    const auto &dot = world.texture(soft(true)), &band = world.texture(soft(false)), &spark = world.texture(comet());

    world.shape(kShapeBox, "square", Color::white)
        .at({0, -0.5f, 0})
        .size({160, 1, 160})
        .look("_MainTex", world.texture(bricks(rgb(0x8089a0), rgb(0x646c84), 8, 8, 4)))
        .look("_UVSpaceType", everyUnitOfTheWorld)
        .look("_UVParams", stage::Vector4{0.5f, 0.5f, 0, 1});
    world.decal("drifts", world.texture(drifts())).at({0, 0, 6}).size({60, 60, 0.06f}).turned({90, 0, 0});
    for (const float front : {1.f, -1.f}) houses(world, front);
    const auto sweep = bandStage(world, band);
    const Thing& shown = screen(world);
    const Hand hand(world, world.camera().at({0, 2.7f, -7.6f}).facing({0.3f, 3.1f, 6}));
    const Bubble bubble(world, hand);
    // The handler copies the pointer and the words, so it does not depend on this list, which is
    // gone after the loop.
    for (const auto& [stall, words] : {std::pair{&hut(world, {-9, 0, 7}, -38, red), "Hot cider! Mind your tongue"},
                                       {&hut(world, {9.6f, 0, 6}, 42, rgb(0x2f7f86)), "Roasted almonds, still warm!"}})
        hand.touches(*stall, [=] { bubble.over(*stall, words); });
    tree(world, {-6.6f, 0, 12.5f});
    tree(world, {8.4f, 0, 12.5f});
    const std::vector<Color> colors{warm, rose, gold, teal};
    // Two strings that meet at (1, 6.2, 8); the shared end has to be changed in both calls.
    lanterns(world, {-11, 5.6f, 3}, {1, 6.2f, 8}, 1.2f, 13, 0.34f, colors);
    lanterns(world, {1, 6.2f, 8}, {12, 5.6f, 3}, 1.2f, 13, 0.34f, colors);

    auto& firelight = fire(world, dot);
    water(world, dot);
    snow(world, dot);
    // Rounds of 3, 3.7 and 3.3 seconds keep the three from falling into one rhythm. They stand at
    // z = 30 and beyond, behind the houses at 24 and 25, which hide where the rockets start.
    firework(world, spark, {-11, 15, 30}, 3, rose, violet);
    firework(world, spark, {1, 18, 34}, 3.7f, gold, red);
    firework(world, spark, {13, 14, 30}, 3.3f, teal, rgb(0x4f6fff));

    // Static, since the trail's colour points at it long after this function has returned.
    static constexpr float ribbon[] = {1, 0.3f, 0.2f};
    world.trail("ribbon", band)
        .on(guests(world, hand, bubble))
        .at({0, 0.75f, 0})
        .set("_time", 1.2f)
        .set("_minVertexDistance", 0.1f)
        .set("_width", always(0.5f, 0.1f))
        .set("_color", plain(ribbon))
        .set("_alpha", sAlphaGradient{0, 0, 1, nullptr, nullptr});

    clearSky(world, rgb(0x0f1636), rgb(0x3d4678));
    world.air.above = rgb(0x46548a);
    world.air.around = rgb(0x4c5074);
    world.air.below = rgb(0x30304a);
    world.air.fogStart = 25;
    world.air.fogEnd = 90;
    world.sun(rgb(0x9fb4dc), 0.35f).turned({42, 35, 0});

    // Captured by reference are world, shown and firelight, which themselves refer to things that
    // live on. A local value such as hand or bubble must not be used in here this way: it ends
    // with this function. The sweep is copied for that reason.
    world.eachStep = [&, sweep, plays = false](float seconds) mutable {
        // exchange() answers the old value, so the film is started in the first step and not
        // again.
        if (!std::exchange(plays, true))
            world.engine().callbacks().sMirelRenderApi.playVideo(renderApi(world.engine()), shown.id());
        sweep(seconds);
        // Two sines whose speeds do not match make the fire flicker without a visible rhythm,
        // between 6.4 and 11.6. The light has to be reported as changed to take effect.
        firelight.set("_brightness", 9 + 1.6f * std::sin(seconds * 11) + std::sin(seconds * 17.3f));
        world.changed(firelight);
    };
}

} // namespace standin
