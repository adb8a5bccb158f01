// A winter evening on a square: a fire, a fountain, snow, fireworks, a runner with a ribbon and a beam between two
// posts.
#include "native/engine/builders/effects.h"
#include "native/engine/builders/sky.h"
#include "native/engine/worlds/worlds.h"

namespace standin {
namespace {

Value range(float from, float to) { return sVector2{from, to}; }

// From the first colour to the last, and away.
sColorGradientVector2 fading(const float* color) {
    static constexpr float times[] = {0, 0.6f, 1}, alphas[] = {0.9f, 0.7f, 0};
    sColorGradientVector2 range{};
    range.colorGradientMin = {0, 1, color, color + 1, color + 2, color, times};
    range.alphaGradientMin = {1, 3, 1, alphas, times};
    return range;
}

} // namespace

void festival(World& world) {
    using enum ePrimitiveShape;
    constexpr Color stone = rgb(0x59606c), wood = rgb(0x5a4030), red = rgb(0xc8443a);
    const auto& dot = world.texture(soft(true));
    const auto& band = world.texture(soft(false));
    // The engine keeps where they lie.
    static constexpr float ribbon[] = {1, 0.3f, 0.2f}, light[] = {0.4f, 0.9f, 1}, drops[] = {0.65f, 0.85f, 1},
                           flakes[] = {1, 1, 1};
    const auto plain = [](const float* color) {
        return sColorGradient{0, 1, color, color + 1, color + 2, color, color};
    };

    world.shape(kShapeBox, "square", stone).at({0, -0.5f, 0}).size({80, 1, 80});

    for (const float turn : {0.f, 60.f, 120.f})
        world.shape(kShapeCylinder, "log", wood).at({-5, 0.15f, 0}).turned({90, turn, 0}).size({0.25f, 1.6f, 0.25f});
    auto& fire = world.particles("fire", dot, true).at({-5, 0.2f, 0}).turned({-90, 0, 0});
    between(fire, "mainModule.startLifeTime", 0.7f, 1.3f);
    between(fire, "mainModule.startSpeed", 1.2f, 2.4f);
    between(fire, "mainModule.getStartSizeAt.0", 0.7f, 1.2f);
    between(fire, "emissionModule.rateOverTime", 60, 60);
    fromCone(fire, 0.35f, 6);
    fire.set("colorOverLifetimeModule", "enabled", true);
    fade(fire, "colorOverLifetimeModule.color",
         {Color{1, 0.75f, 0.3f, 0.6f}, {1, 0.35f, 0.08f, 0.4f}, {0.5f, 0.05f, 0, 0}});

    auto& burst = world.particles("fireworks", dot, true).at({4, 6.5f, 8});
    between(burst, "mainModule.startLifeTime", 1.2f, 1.8f);
    between(burst, "mainModule.startSpeed", 2.5f, 3.5f);
    between(burst, "mainModule.getStartSizeAt.0", 0.25f, 0.4f);
    between(burst, "mainModule.gravityModifier", 0.1f, 0.1f);
    between(burst, "emissionModule.getBurstAt.0.count", 250, 250);
    burst.set("mainModule", "duration", 2).set("emissionModule", "burstCount", 1);
    burst.set("emissionModule.getBurstAt.0", "cycleCount", 1).set("emissionModule.getBurstAt.0", "probability", 1);
    burst.set("shapeModule", "enabled", true).set("shapeModule", "radius", 0.1f).set("shapeModule", "arc", 360);
    burst.set("shapeModule", "scale", sVector3{1, 1, 1}).set("colorOverLifetimeModule", "enabled", true);
    fade(burst, "colorOverLifetimeModule.color", {Color{1, 0.9f, 0.6f, 1}, {1, 0.3f, 0.6f, 1}, {0.4f, 0.1f, 1, 0}});

    world.shape(kShapeCylinder, "basin", rgb(0x8b929c)).at({0, 0.25f, 2}).size({3, 0.5f, 3});
    sMinMaxCurveVector3 falls{};
    falls.isSeparated = 1;
    falls.minY = falls.maxY = -9.8f;
    auto& water = world.baseEffect("fountain", dot, false).at({0, 0.5f, 2}).turned({-90, 0, 0});
    water.set("_emissionRate", 250).set("_lifeTime", range(1.2f, 1.5f)).set("_speed", range(6, 7.5f));
    water.set("_emitterShapeType", eEmitterShapeType::Cone).set("_radius", 0.1f).set("_accelerateCurve", falls);
    water.set("_colorOverLifeTime", fading(drops));

    sMinMaxCurveVector3 sinks{};
    sinks.isSeparated = 1;
    sinks.minX = -0.4f;
    sinks.maxX = 0.4f;
    sinks.minY = -1.4f;
    sinks.maxY = -0.9f;
    sVelocityOverLifeTime slowly{sinks, eParticleVelocitySpace::kWorld, {}, {}, 0, 1};
    auto& snow = world.baseEffect("snow", dot, false).at({0, 7, 3});
    snow.set("_emissionRate", 150).set("_lifeTime", range(6, 7)).set("_prewarm", true);
    snow.set("_emitterShapeType", eEmitterShapeType::Box).set("_emitShapeSize", sVector3{18, 0.1f, 14});
    snow.set("_startSize", sMinMaxCurve{0, 0, 0.06f, 0.14f, 1, nullptr, nullptr});
    snow.set("_velocityOverLifeTime", slowly).set("_colorOverLifeTime", fading(flakes));

    auto& runner = world.group("runner");
    world.shape(kShapeCylinder, "coat", red).on(runner).at({0, 0.6f, 0}).size({0.5f, 1.2f, 0.5f});
    world.shape(kShapeSphere, "head", rgb(0xe8b890)).on(runner).at({0, 1.45f, 0}).size({0.5f, 0.5f, 0.5f});
    world.trail("ribbon", band)
        .on(runner)
        .at({0, 0.9f, 0})
        .set("_time", 1.2f)
        .set("_minVertexDistance", 0.1f)
        .set("_width", sMinMaxCurve{0, 0, 0.7f, 0.1f, 1, nullptr, nullptr})
        .set("_color", plain(ribbon))
        .set("_alpha", sAlphaGradient{0, 0, 1, nullptr, nullptr});

    for (const float x : {3.5f, 7.f})
        world.shape(kShapeCylinder, "post", rgb(0x30343c)).at({x, 1, 0}).size({0.2f, 2, 0.2f});
    static constexpr float ends[] = {3.5f, 1.8f, 0, 7, 1.8f, 0};
    world.line("beam", band)
        .set("positions", static_cast<const void*>(ends))
        .set("positionsCount", 2)
        .set("_width", sMinMaxCurve{0, 0, 0.35f, 0.35f, 1, nullptr, nullptr})
        .set("_color", plain(light))
        .set("_alpha", sAlphaGradient{0, 0, 1, nullptr, nullptr});

    world.air = {.above = rgb(0x4a5878), .around = rgb(0x505868), .below = rgb(0x303038)};
    clearSky(world, rgb(0x141c3c), rgb(0x46507a));
    world.sun(rgb(0x9fb4dc), 0.4f).turned({42, 35, 0});
    world.camera().at({0, 4, -12}).facing({0, 2.4f, 3});

    world.eachStep = [&runner](float seconds) {
        const float angle = seconds * 1.2f;
        runner.at({std::sin(angle) * 3.2f, 0, -2 + std::cos(angle) * 2}).turned({0, 90 + angle / stage::degree, 0});
    };
}

} // namespace standin
