// The engine's effects, as the stage's particle systems then stand.
#include "bindings/particles/classes.h"
#include "graphics/start.h"
#include "native/engine/builders/effects.h"
#include "particles/curves.h"
#include "particles/particle_update_system.h"
#include "particles/start.h"
#include "particles/vorko_particle_manager.h"
#include "render_host/materials/material_block_component.h"
#include "render_host/materials/particle_materials.h"
#include "render_host/s_mirel_render_api.h"
#include "render_host/start.h"
#include "stage/effects/start.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/frame_stats.h"
#include "stage/graphics/start.h"
#include "stage/scene/scenes.h"
#include "support/app.h"
#include "support/log_recorder.h"
#include "support/test_engine.h"
#include <gmock/gmock.h>

namespace {

using namespace particles;
using stage::MinMaxCurve;

// Starts the parts that turn the engine's objects into particle systems, but not
// stage::startGraphics, which the tests that depend on rendering call themselves. Objects are made
// on the engine's side with entity() or a World, shown with create() or world.show(), and found
// again by their id with system().
class Effects : public AppTest {
protected:
    Effects() {
        render_host::startRenderHost(app);
        graphics::startPresentation(app);
        startParticles(app);
        stage::startEffects(app);
    }
    // The id must be of an object that is shown, since the lookup is used unchecked.
    static stage::Ref<stage::ParticleSystem> system(int id) {
        return render_host::tryGetRenderGameObject(id)->componentBelow<stage::ParticleSystem>(true);
    }
    // Makes only the engine's side: an entity with an active particle component of this type and
    // prefab. Nothing stands in the scene until create() hands it over with an id.
    void* entity(int particleType, const char* prefab) {
        void* const made = standin::createEntity(engine, native::kType_cBaseParticleObject, "effect");
        void* const part = standin::addComponent(engine, made, native::kType_sBaseParticleComponent);
        engine->set(part, "particleType", particleType);
        engine->set(part, "prefabName", prefab);
        engine->set(part, "isActive", true);
        return made;
    }
    void create(void* entity, int id) { call.createObject(nullptr, entity, id, {}, {0, 0, 0, 1}, {1, 1, 1}); }

    TestEngine engine;
    // Refers into the engine's callbacks, so it has to stay behind engine, from which it is
    // initialised.
    const standin::sMirelRenderApiCallbacks& call = engine->callbacks().sMirelRenderApi;
    LogRecorder log;
};

TEST(EffectCurves, FollowTheEnginesRules) {
    const float times[] = {0, 1}, values[] = {4, 6};
    // The value of the second key, 6 in the engine's curve, after conversion in this mode.
    const auto second = [&](int mode) {
        return ExtensionMethods::convert(native::sMinMaxCurve{mode, 2, 0, 0, 2, values, times})
            .curveMax.keys()[1]
            .value;
    };
    // Mode 1 divides the values by the curve's fifth number, 6 / 2 = 3, while mode 2 leaves them
    // as they are.
    EXPECT_EQ(second(1), 3);
    EXPECT_EQ(second(2), 6);
    EXPECT_EQ(ExtensionMethods::convert(native::sMinMaxCurve{1, 2, 0, 0, 0, values, times}).at(1), 0) << "not 0 / 0";
    // The constants come as 5 and 2 and are put in order, the smaller as the minimum.
    const MinMaxCurve ordered = ExtensionMethods::convert(native::sMinMaxCurve{0, 0, 5, 2, 1, nullptr, nullptr});
    EXPECT_EQ(ordered.constantMin, 2);
    EXPECT_EQ(ordered.constantMax, 5);
    // Mode 1 asks for a curve, but with no keys it falls back to the two constants.
    EXPECT_EQ(ExtensionMethods::convert(native::sMinMaxCurve{1, 0, 5, 2, 1, nullptr, nullptr}).mode,
              MinMaxCurve::Mode::twoConstants);
    // Without keys the curve is built from the two constants, each divided by the larger: 0.5 / 3
    // and 3 / 3.
    const auto widths = ExtensionMethods::convertToAnimationCurve({0, 0, 0.5f, 3, 2, nullptr, nullptr});
    EXPECT_FLOAT_EQ(widths.keys()[0].value, 0.5f / 3);
    EXPECT_FLOAT_EQ(widths.keys()[1].value, 1);
    // 180 degrees become 3.14 and not pi, which this comparison would tell apart.
    EXPECT_FLOAT_EQ(ParticleManager::ChangeDataToPIValue({90, 180}).constantMax, 3.14f);

    // Unlike convert() above, this one keeps an empty curve as a curve and does not fall back to
    // constants.
    const MinMaxCurve empty = ParticleManager::FromsMinMaxCurve(1, 1, 5, 2, 0, nullptr, nullptr);
    EXPECT_EQ(empty.mode, MinMaxCurve::Mode::curve);
    EXPECT_TRUE(empty.curveMax.keys().empty());
    native::sMinMaxCurveVector3 axes{};
    axes.maxX = 1;
    axes.maxY = 2;
    // Not separated, the y axis takes maxX, 1; separated, it takes its own maxY, 2.
    EXPECT_EQ(ParticleManager::FromsMinMaxCurveVector3(axes)[1].constantMax, 1);
    axes.isSeparated = 1;
    EXPECT_EQ(ParticleManager::FromsMinMaxCurveVector3(axes)[1].constantMax, 2);
}

TEST(EffectCurves, ColoursAndAlphasComeAloneOrTogether) {
    using namespace ExtensionMethods;
    const float times[] = {0, 1}, rising[] = {0, 1}, falling[] = {1, 0}, none[] = {0, 0};
    // Both have an alpha of 0 at the end, so a row that ends in alpha 1 shows that convert()
    // leaves a gradient's own alpha out.
    const native::sColorGradient redden{1, 2, rising, none, none, falling, times},
        black{0, 1, none, none, none, none, times};
    const native::sAlphaGradient fade{1, 2, 0.5f, falling, times}, half{0, 0, 0.5f, nullptr, nullptr};
    // The end is the colour at time 1, which is the last key of the gradients that have two.
    const struct {
        const char* what;
        stage::MinMaxGradient made;
        stage::Color end;
    } rows[] = {{"colours", convert(redden), {1, 0, 0, 1}},
                {"one colour", convert(black), {0, 0, 0, 1}},
                {"alphas", convert(fade), {1, 1, 1, 0}},
                {"one alpha", convert(half), {0, 0, 0, 0.5f}},
                {"both", ConvertFromsColorAlphaGradient(redden, half), {1, 0, 0, 0.5f}},
                {"fading black", ConvertFromsColorAlphaGradient(black, fade), {0, 0, 0, 0}},
                {"neither", ConvertFromsColorAlphaGradient(black, half), {0, 0, 0, 0.5f}}};
    for (const auto& row : rows) EXPECT_EQ(row.made.at(1), row.end) << row.what;
    // This one does take the gradient's own alpha, which has fallen to 0 by then.
    EXPECT_EQ(FromsColorAlphaGradient(redden).at(1), (stage::Color{1, 0, 0, 0}));
}

TEST_F(Effects, ASystemTakesOverItsModules) {
    standin::World world(engine);
    const auto& texture = world.texture(standin::painted(1, {stage::Color::white}));
    auto& thing = world.particles("system", texture, false);
    thing.set("mainModule", "stopAction", native::eParticleStopAction::destroy);
    thing.set("shapeModule", "enabled", true).set("shapeModule", "shapeType", native::eParticleShapeType::donut);
    for (const char* const module : {"sizeOverLifetimeModule", "rotationOverLifetimeModule"})
        thing.set(module, "enabled", true);
    // Size has separate axes and so keeps its z value of 7; rotation is not told to have them, and
    // the engine's first value ends up on the z axis.
    thing.set("sizeOverLifetimeModule", "separateAxes", true);
    thing.set("sizeOverLifetimeModule.getSizeAt.2", "constant", 7);
    thing.set("rotationOverLifetimeModule.getAngularVelocityAt.0", "constant", 3);
    // With a velocityLength of 2 the axes are not taken over: the 9 below must arrive as 0, though
    // radial of the same module arrives.
    thing.set("velocityOverLifetimeModule", "enabled", true).set("velocityOverLifetimeModule", "velocityLength", 2);
    thing.set("velocityOverLifetimeModule.getVelocityAt.0", "constant", 9);
    thing.set("velocityOverLifetimeModule.radial", "constant", 4);
    world.show();

    const auto shown = system(1);
    // Destroy becomes disable, so the object is still there after the effect has ended, as other
    // tests here rely on.
    EXPECT_EQ(shown->main.stopAction, stage::ParticleStopAction::disable);
    EXPECT_EQ(shown->shape.shapeType, stage::ParticleShapeType::donut);
    EXPECT_EQ(shown->sizeOverLifetime.size[2].constantMax, 7);
    EXPECT_EQ(shown->rotationOverLifetime.angularVelocity[2].constantMax, 3);
    EXPECT_EQ(shown->velocityOverLifetime.velocity[0].constantMax, 0);
    EXPECT_EQ(shown->velocityOverLifetime.radial.constantMax, 4);
    EXPECT_FALSE(shown->noise.enabled);
    EXPECT_TRUE(shown->isPlaying());
    world.release();
}

// Each curve of the engine is another number: does it arrive where it belongs?
TEST_F(Effects, AllModulesArriveWithAllTheirCurves) {
    standin::World world(engine);
    auto& thing = world.particles("system", world.texture(standin::painted(1, {stage::Color::white})), false);
    world.show();
    // The pointers and references below lead into this one system, so the changes further down
    // must not replace it.
    auto& to = *system(1);
    const std::pair<std::string, const bool*> modules[] = {
        {"collision", &to.collision.enabled},
        {"colorBySpeed", &to.colorBySpeed.enabled},
        {"colorOverLifetime", &to.colorOverLifetime.enabled},
        {"customData", &to.customData.enabled},
        {"emission", &to.emission.enabled},
        {"externalForces", &to.externalForces.enabled},
        {"forceOverLifetime", &to.forceOverLifetime.enabled},
        {"inheritVelocity", &to.inheritVelocity.enabled},
        {"lights", &to.lights.enabled},
        {"limitVelocityOverLifetime", &to.limitVelocityOverLifetime.enabled},
        {"noise", &to.noise.enabled},
        {"rotationBySpeed", &to.rotationBySpeed.enabled},
        {"rotationOverLifetime", &to.rotationOverLifetime.enabled},
        {"shape", &to.shape.enabled},
        {"sizeBySpeed", &to.sizeBySpeed.enabled},
        {"sizeOverLifetime", &to.sizeOverLifetime.enabled},
        {"subEmitters", &to.subEmitters.enabled},
        {"textureSheetAnimation", &to.textureSheetAnimation.enabled},
        {"trail", &to.trails.enabled},
        {"trigger", &to.trigger.enabled},
        {"velocityOverLifetime", &to.velocityOverLifetime.enabled},
    };
    const std::pair<std::string, const MinMaxCurve*> curves[] = {
        {"mainModule.startDelay", &to.main.startDelay},
        {"mainModule.startLifeTime", &to.main.startLifeTime},
        {"mainModule.startSpeed", &to.main.startSpeed},
        {"mainModule.gravityModifier", &to.main.gravityModifier},
        {"emissionModule.rateOverTime", &to.emission.rateOverTime},
        {"emissionModule.rateOverDistance", &to.emission.rateOverDistance},
        {"shapeModule.radiusSpeed", &to.shape.radiusSpeed},
        {"shapeModule.meshSpawnSpeed", &to.shape.meshSpawnSpeed},
        {"shapeModule.arcSpeed", &to.shape.arcSpeed},
        {"velocityOverLifetimeModule.radial", &to.velocityOverLifetime.radial},
        {"velocityOverLifetimeModule.speedModifier", &to.velocityOverLifetime.speedModifier},
        {"limitVelocityOverLifetimeModule.drag", &to.limitVelocityOverLifetime.drag},
        {"inheritVelocityModule.curve", &to.inheritVelocity.curve},
        {"externalForcesModule.multiplierCurve", &to.externalForces.multiplierCurve},
        {"noiseModule.scrollSpeed", &to.noise.scrollSpeed},
        {"noiseModule.positionAmount", &to.noise.positionAmount},
        {"noiseModule.rotationAmount", &to.noise.rotationAmount},
        {"noiseModule.sizeAmount", &to.noise.sizeAmount},
        {"collisionModule.dampen", &to.collision.dampen},
        {"collisionModule.bounce", &to.collision.bounce},
        {"collisionModule.lifetimeLoss", &to.collision.lifetimeLoss},
        {"textureSheetAnimationModule.frameOverTime", &to.textureSheetAnimation.frameOverTime},
        {"textureSheetAnimationModule.startFrame", &to.textureSheetAnimation.startFrame},
        {"lightsModule.range", &to.lights.range},
        {"lightsModule.intensity", &to.lights.intensity},
        {"trailModule.lifetime", &to.trails.lifetime},
        {"trailModule.widthOverTrail", &to.trails.widthOverTrail},
        {"customDataModule.customData1.getCurveAt.2", &to.customData.customData1.curves[2]},
    };
    // Which axis holds the value when a module has no separate axes: x for sizes, limits and
    // noise, z for rotations; always means that all three count either way.
    constexpr int always = -1, x = 0, z = 2;
    const struct {
        std::string path;
        const stage::MinMaxAxes& axes;
        int single; // which counts where the axes are not separate
    } families[] = {
        {"mainModule.getStartSizeAt.", to.main.startSize, x},
        {"mainModule.getStartRotationAt.", to.main.startRotation, z},
        {"forceOverLifetimeModule.getForceAt.", to.forceOverLifetime.force, always},
        {"velocityOverLifetimeModule.getVelocityAt.", to.velocityOverLifetime.velocity, always},
        {"velocityOverLifetimeModule.getOrbitalAt.", to.velocityOverLifetime.orbital, always},
        {"velocityOverLifetimeModule.getOrbitalOffsetAt.", to.velocityOverLifetime.orbitalOffset, always},
        {"limitVelocityOverLifetimeModule.getLimitAt.", to.limitVelocityOverLifetime.limit, x},
        {"noiseModule.getStrengthAt.", to.noise.strength, x},
        {"noiseModule.getRemapthAt.", to.noise.remap, x},
        {"rotationBySpeedModule.getAngularVelocityAt.", to.rotationBySpeed.angularVelocity, z},
        {"rotationOverLifetimeModule.getAngularVelocityAt.", to.rotationOverLifetime.angularVelocity, z},
        {"sizeBySpeedModule.getSizeAt.", to.sizeBySpeed.size, x},
        {"sizeOverLifetimeModule.getSizeAt.", to.sizeOverLifetime.size, x},
    };

    for (const auto& [module, on] : modules) thing.set(module + "Module", "enabled", true);
    thing.set("customDataModule.customData1", "mode", native::eParticleCustomDataMode(1));
    // Each value in both rounds is a new number, so a swapped or a stale curve shows itself. A
    // round uses 67 of them, 28 for the single curves and 39 for the 13 families; startDelay gets
    // 1 and then 68.
    float number = 0;
    for (const bool separate : {true, false}) {
        for (const char* const module : {"limitVelocityOverLifetime", "noise", "rotationBySpeed",
                                         "rotationOverLifetime", "sizeBySpeed", "sizeOverLifetime"})
            thing.set(module + std::string("Module"), "separateAxes", separate);
        thing.set("mainModule", "startSize3D", separate).set("mainModule", "startRotation3D", separate);
        const float first = number;
        for (const auto& [path, held] : curves) thing.set(path, "constant", ++number);
        for (const auto& family : families)
            for (const char* const axis : {"0", "1", "2"}) thing.set(family.path + axis, "constant", ++number);
        world.changed(thing);

        // Counts again from the round's start in the same order as above; the setting and the
        // checking loops must stay alike.
        number = first;
        for (const auto& [path, held] : curves) EXPECT_EQ(held->constantMax, ++number) << path;
        // In the second round startRotation is given 99, 100 and 101 on its axes; as they are not
        // separate, z must hold 99, the first of them.
        for (const auto& [path, axes, single] : families) {
            if (separate || single == always)
                for (int i = 0; i < 3; ++i) EXPECT_EQ(axes[i].constantMax, number + float(i) + 1) << path << i;
            else
                EXPECT_EQ(axes[single].constantMax, number + 1) << path;
            number += 3;
        }
    }
    // Switched on once before the first round and not touched since, so the changes of both rounds
    // must have left them on.
    for (const auto& [module, on] : modules) EXPECT_TRUE(*on) << module;
    // One that is switched off works on until the object is used again.
    thing.set("noiseModule", "enabled", false);
    world.changed(thing);
    EXPECT_TRUE(to.noise.enabled);
    world.release();
}

TEST_F(Effects, UnknownKindsOfValuesHaveAStandIn) {
    standin::World world(engine);
    auto& thing = world.particles("system", world.texture(standin::painted(1, {stage::Color::white})), false);
    // A mode that does not exist gives the constant 1.
    thing.set("mainModule.startSpeed", "mode", native::eParticleCurveMode(7));
    thing.set("mainModule.startLifeTime", "mode", native::eParticleCurveMode::twoConstants);
    thing.set("mainModule.startLifeTime", "constantMin", 5).set("mainModule.startLifeTime", "constantMax", 2);
    thing.set("mainModule.startDelay", "mode", native::eParticleCurveMode::curve);
    // Key 1 holds 4 and the multiplier is 3, so the curve gives 12 at time 1.
    thing.set("mainModule.startDelay", "curveMultiplier", 3).set("mainModule.startDelay.curve.at.1", "time", 1);
    thing.set("mainModule.startDelay.curve.at.1", "value", 4).set("mainModule.startDelay.curve", "length", 2);
    // An unknown gradient mode gives white, and an unknown shape gives a cone.
    thing.set("mainModule.startColor", "mode", native::eParticleGradientMode(9));
    thing.set("shapeModule", "enabled", true).set("shapeModule", "shapeType", native::eParticleShapeType(16));
    // Custom streams that are switched on but empty are replaced by the four that are expected
    // below.
    thing.set("useCustomVertexStreams", true).set("activeVertexStreamsCount", 0);
    world.show();
    const auto& to = *system(1);
    EXPECT_EQ(to.main.startSpeed.at(0), 1);
    EXPECT_EQ(to.main.startLifeTime.constantMin, 5); // as they are given
    EXPECT_EQ(to.main.startLifeTime.constantMax, 2);
    EXPECT_EQ(to.main.startDelay.at(1), 12);
    EXPECT_EQ(to.main.startColor.at(0), stage::Color::white);
    EXPECT_EQ(to.shape.shapeType, stage::ParticleShapeType::cone);
    EXPECT_THAT(to.object()->component<stage::ParticleRenderer>()->activeVertexStreams,
                testing::ElementsAre(0, 1, 3, 4));
    world.release();
}

TEST_F(Effects, WaitingActionsRunOnceThoughOneThrows) {
    std::vector<int> ran;
    for (const int i : {1, 2, 3})
        VorkoParticleManager::postMainThreadAction([&, i] {
            ran.push_back(i);
            if (i == 2) throw stage::Error("a bad one");
        });
    EXPECT_TRUE(ran.empty()) << "the engine does not listen";
    // Two updates: whatever the throwing second action holds up in the first must come in the
    // next, and none may run twice.
    for (int i = 0; i < 2; ++i) VorkoParticleManager::Instance()->SandboxUpdate();
    EXPECT_THAT(ran, testing::ElementsAre(1, 2, 3));
}

TEST_F(Effects, OneThatHasEndedHoldsNobodyUp) {
    standin::World world(engine);
    auto& flash = world.particles("flash", world.texture(standin::painted(1, {stage::Color::white})), false);
    auto& box = world.shape(native::ePrimitiveShape::kShapeBox, "box", stage::Color::white);
    // Ends by itself after 0.1 seconds and is then disabled, not destroyed.
    flash.set("mainModule", "stopAction", native::eParticleStopAction::destroy).set("mainModule", "loop", false);
    flash.set("mainModule", "duration", 0.1f);
    world.show();
    step(10);
    const Object ended = render_host::tryGetRenderGameObject(flash.id());
    ASSERT_TRUE(ended);
    EXPECT_FALSE(ended->activeSelf());
    // The flash is moved before the box in the same frame: should the update of the ended effect
    // fail, the box behind it might not arrive.
    const auto moves = [&](float to) {
        flash.at({to, 0, 0});
        box.at({to, 0, 0});
        world.step();
        return render_host::tryGetRenderGameObject(box.id())->position().x == to;
    };
    EXPECT_TRUE(moves(1));
    // Now the object is gone altogether while the engine still sends changes for it.
    stage::destroy(ended);
    EXPECT_TRUE(moves(2));
    world.release();
}

TEST_F(Effects, OneThatHasEndedPlaysAgainWhenItIsChanged) {
    standin::World world(engine);
    auto& flash = world.particles("flash", world.texture(standin::painted(1, {stage::Color::white})), false);
    flash.set("mainModule", "stopAction", native::eParticleStopAction::disable).set("mainModule", "loop", false);
    flash.set("mainModule", "duration", 0.1f);
    world.show();
    const Object shown = render_host::tryGetRenderGameObject(flash.id());
    // Each round starts with an effect that plays and lets it end. Visibility alone does not wake
    // it; a change of its values does, and then the visibility set last decides whether it is
    // active.
    for (const bool visible : {true, false}) {
        step(10);
        EXPECT_FALSE(shown->active());
        call.setObjectVisible(nullptr, flash.id(), visible);
        step(10);
        EXPECT_FALSE(shown->active());
        world.changed(flash);
        EXPECT_EQ(shown->active(), visible);
        // It plays even while hidden, which is why it can be shown further down without another
        // change.
        EXPECT_TRUE(system(flash.id())->isPlaying());
    }
    call.setObjectVisible(nullptr, flash.id(), true);
    EXPECT_TRUE(shown->active());
    world.release();
}

TEST_F(Effects, LinesAndTrailsKeepTheirTilingOnAnyMaterial) {
    standin::World world(engine);
    const auto& texture = world.texture(standin::painted(1, {stage::Color::white}));
    const standin::Thing* const things[] = {&world.line("line", texture, false).set("_tiling", native::sVector2{3, 2}),
                                            &world.trail("trail", texture).set("_tiling", native::sVector2{3, 2})};
    world.show();
    standin::Material other{.shader = "Vorko/Particle", .name = "Additive"};
    // The second time the material has a tiling of its own, 1 by 1, and still the object's 3 by 2
    // has to win.
    for (const bool hasTiling : {false, true}) {
        if (hasTiling)
            other.parameters = {{"_MainTex_Tiling", native::eMaterialParamType::kVector2, native::sVector2{1, 1}}};
        for (const standin::Thing* const thing : things) {
            const auto strip = render_host::tryGetRenderGameObject(thing->id())->component<stage::Renderer>();
            // A value in the renderer's block overrides the material's, so the material is asked
            // only if the block has none.
            const auto tiling = [&] {
                const auto own = strip->block().own("_MainTex_ST").slots;
                return own.empty() ? strip->sharedMaterial()->vector("_MainTex_ST") : own[0];
            };
            EXPECT_EQ(tiling(), stage::Vector4(3, 2, 0, 0));
            call.updateMaterialParamSetForOthers(nullptr, thing->id(), standin::createMaterial(engine, other));
            EXPECT_EQ(tiling(), stage::Vector4(3, 2, 0, 0)) << hasTiling;
        }
    }
    world.release();
}

TEST_F(Effects, MaterialsStopChangingWithAgeWhenTheyAreToldTo) {
    using enum native::eMaterialParamType;
    stage::startGraphics(app); // only what is seen changes
    const auto eye = stage::newObject("eye");
    eye->tag = "MainCamera";
    eye->add<stage::Camera>();
    eye->setPosition({0, 0, -5});
    standin::World world(engine);
    const auto& effect = world.baseEffect("effect", world.texture(standin::painted(1, {stage::Color::white})), false);
    world.show();
    const auto renderer = system(effect.id())->object()->component<stage::ParticleRenderer>();
    // Gives the effect a new material with this one parameter and lets five frames pass, so that
    // whatever follows the particle's age has run.
    const auto tell = [&](const char* name, native::eMaterialParamType type, const standin::Value& value) {
        const standin::Material look{
            .shader = "Vorko/Particle", .name = "Additive", .parameters = {{name, type, value}}};
        call.updateMaterialParamSetForOthers(nullptr, effect.id(), standin::createMaterial(engine, look));
        step(5);
    };
    const auto colorNow = [&](native::eMaterialParamType type, const standin::Value& value) {
        tell("_Color", type, value);
        return renderer->block().color("_Color");
    };
    static const float times[] = {0, 1}, none[] = {0, 0}, full[] = {1, 1};
    // Neither colour changes with time, so the expected value does not depend on how many frames
    // have passed; red has two keys, blue just one.
    const native::sColorGradient red{1, 2, full, none, none, full, times}, blue{0, 1, none, none, full, full, times};
    const native::sAlphaGradient opaque{0, 0, 1, nullptr, nullptr};
    const auto curve = [&](const native::sColorGradient& color) {
        return native::sColorGradientVector2{0, color, color, opaque, opaque};
    };
    EXPECT_EQ(colorNow(kColorCurve, curve(red)), stage::Color(1, 0, 0));
    // A plain colour has to end the curve before it, or red would be written again in the frames
    // that follow; after it a curve must still be able to start anew.
    EXPECT_EQ(colorNow(kColor, native::sColor{0, 1, 0, 1}), stage::Color(0, 1, 0));
    EXPECT_EQ(colorNow(kColorCurve, curve(red)), stage::Color(1, 0, 0));
    EXPECT_EQ(colorNow(kColorCurve, curve(blue)), stage::Color(0, 0, 1));
    // For a parameter with this ending the colour is looked for in the particle system's custom
    // data instead of in the renderer's block.
    for (const auto& [color, now] : {std::pair(red, stage::Color(1, 0, 0)), {blue, stage::Color(0, 0, 1)}}) {
        tell("_Tint_ParticleCustomVertexData", kColorCurve, curve(color));
        EXPECT_EQ(system(effect.id())->customData.customData1.color.at(0), now);
    }
    world.release();
}

TEST_F(Effects, SparksAndTheirTrailsLookAsGamesSay) {
    using enum native::eMaterialParamType;
    stage::startGraphics(app);
    const auto eye = stage::newObject("eye")->add<stage::Camera>();
    eye->object()->setPosition({0, 0, -5});
    eye->clear = stage::CameraClear::color;
    eye->background = stage::Color::clear;
    // The view reaches from -1 to 1 and has 4 by 4 pixels, so the pixel read is centred at -0.25
    // and lies within a particle of size 1 at the origin. The clear background makes alpha 0 mean
    // that nothing is drawn there.
    eye->orthographic = true;
    eye->orthographicSize = 1;
    eye->target = stage::makeAsset<stage::RenderTarget>(4, 4, 24);
    const auto inTheMiddle = [&] { return copyOf(eye->target)->pixel(1, 1); };
    standin::World world(engine);
    const auto& white = world.texture(standin::painted(1, {stage::Color::white}));
    const auto spark = [&](float speed) -> standin::Thing& {
        auto& spark = world.particles("spark", white, false).set("mainModule.startLifeTime", "constant", 1);
        spark.set("mainModule.startSpeed", "constant", speed);
        return spark.set("mainModule.getStartSizeAt.0", "constant", 1);
    };
    static const float times[] = {0, 1}, falls[] = {1, 0}, rises[] = {0, 1}, none[] = {0, 0};
    // Red falls while blue rises over a life of 1 second: 0.75 to 0.25 after a quarter of it, the
    // reverse after three quarters.
    const native::sColorGradient colors{1, 2, falls, none, rises, falls, times};
    const native::sColorGradient plain{0, 1, falls, falls, falls, falls, times};
    const native::sAlphaGradient opaque{0, 0, 1, nullptr, nullptr};

    // Three ways to the same change of colour: a material's curve through custom data, a vertex
    // stream of the system's own custom data, and the colours of a trail.
    auto& older = world.baseEffect("older", white, false).set("_lifeTime", native::sVector2{1, 1});
    older.set("_colorOverLifeTime", native::sColorGradientVector2{0, plain, plain, opaque, opaque});
    older.set("_emitShapeSize", native::sVector3{});
    older.set("_startSize", native::sMinMaxCurve{0, 0, 1, 1, 1, nullptr, nullptr});
    auto& newer = spark(0);
    newer.set("customDataModule", "enabled", true);
    newer.set("customDataModule.customData2", "mode", native::eParticleCustomDataMode::color);
    standin::fade(newer, "customDataModule.customData2.color", {stage::Color{1, 0, 0}, {0.5f, 0, 0.5f}, {0, 0, 1}});
    newer.set("useCustomVertexStreams", true).set("activeVertexStreamsCount", 1);
    newer.set("getCustomVertexStreamAt", native::eParticleVertexStream::custom2XYZW);
    // Turned to fly along x from -1 at speed 4, it reaches the middle after 0.25 seconds. The
    // particle itself is not drawn, so just the trail is seen.
    auto& trail = spark(4).at({-1, 0, 0}).turned({0, 90, 0}).set("renderMode", native::eParticleRenderMode::none);
    standin::leavesTrails(trail, 1, 1);
    trail.set("trailModule.colorOverLifetime", "mode", native::eParticleGradientMode::gradient);
    standin::fade(trail, "trailModule.colorOverLifetime", {stage::Color{1, 0, 0}, {0.5f, 0, 0.5f}, {0, 0, 1}});
    world.show();
    const standin::Material tinted{.shader = "Vorko/Particle",
                                   .name = "Tinted",
                                   .parameters = {{"_Tint_ParticleCustomVertexData", kColorCurve,
                                                   native::sColorGradientVector2{0, colors, colors, opaque, opaque}}},
                                   .srcBlend = 5,
                                   .dstBlend = 10,
                                   .cullMode = 0,
                                   .renderQueue = 3000};
    call.updateMaterialParamSetForOthers(nullptr, older.id(), standin::createMaterial(engine, tinted));
    for (const standin::Thing* const thing : {&older, &newer, &trail}) {
        // One effect at a time: each is seen at 0.25 and 0.75 seconds and is gone at 1.25, before
        // the next is emitted, so the three cannot cover each other.
        system(thing->id())->emit(1);
        app.step(0.25);
        EXPECT_GT(inTheMiddle().r, inTheMiddle().b) << thing->id();
        app.step(0.5);
        EXPECT_LT(inTheMiddle().r, inTheMiddle().b) << thing->id();
        app.step(0.5);
        EXPECT_EQ(inTheMiddle().a, 0) << thing->id();
    }
    world.release();
}

TEST_F(Effects, CanBeDrivenByHand) {
    create(entity(9, ""), 1);
    const Object holder = render_host::tryGetRenderGameObject(1);
    const auto shown = system(1);
    ParticleManager::particlePlay(holder);
    ParticleManager::particlePause(holder);
    EXPECT_TRUE(shown->isPaused());
    // The system was paused just before, and setting the duration has to leave it playing.
    ParticleManager::SetDuration(holder, 3);
    EXPECT_EQ(shown->main.duration, 3);
    EXPECT_TRUE(shown->isPlaying());
    // Properties are set by path and text. An unknown name gives false, while a text that is no
    // number throws.
    EXPECT_TRUE(ParticleManager::updatePropValue(*shown, "main.duration", "2.5"));
    EXPECT_TRUE(ParticleManager::updatePropValue(*shown, "main.loop", "False"));
    EXPECT_EQ(shown->main.duration, 2.5f);
    EXPECT_FALSE(shown->main.loop);
    EXPECT_FALSE(ParticleManager::updatePropValue(*shown, "main.durability", "2"));
    EXPECT_THROW(ParticleManager::updatePropValue(*shown, "main.duration", "long"), stage::Error);
    render_host::ParticleMaterials::EnableCustomData(holder, true);
    EXPECT_TRUE(shown->customData.enabled);
    ParticleManager::particleActiveChange(holder, false);
    EXPECT_FALSE(holder->activeSelf() || shown->object()->activeSelf());
    const auto renderer = shown->object()->component<stage::ParticleRenderer>();
    renderer->setSharedMaterial(stage::makeAsset<stage::Material>());
    // Black channels are raised to 0.01, while the alpha stays as given.
    ParticleManager::setMaterialColor(shown->object(), "_MainColor", {0, 0, 0, 0.5f});
    EXPECT_EQ(renderer->sharedMaterial()->color("_MainColor"), (stage::Color{0.01f, 0.01f, 0.01f, 0.5f}));
}

TEST_F(Effects, AChangedTemplateSwapsWhatStandsInTheHolder) {
    void* const made = entity(8, "spark");
    create(made, 1);
    const Object holder = render_host::tryGetRenderGameObject(1);
    const auto before = system(1);
    void* const part = engine->get(made, "_sBaseParticleComponent").as<void*>();
    engine->set(part, "particleType", 9);
    engine->set(part, "template_", 3);
    engine->set(part, "_simulationSpeed", 2);
    // The new type and template swap the system inside the same holder. This call does not yet
    // bring the speed of 2; that arrives with the next one, which finds nothing left to swap.
    call.updateParticle(nullptr, 1, made, -1);
    EXPECT_EQ(render_host::tryGetRenderGameObject(1), holder);
    EXPECT_EQ(holder->childCount(), 1);
    const auto after = system(1);
    EXPECT_NE(after, before);
    EXPECT_EQ(after->main.simulationSpeed, 1) << "its values count from the next change on";
    call.updateParticle(nullptr, 1, made, -1);
    EXPECT_EQ(system(1), after);
    EXPECT_EQ(after->main.simulationSpeed, 2);
}

TEST_F(Effects, OneThatWasNothingForAWhileComesBack) {
    constexpr int unknown = 0, custom = 7, other = 8, base = 9;
    for (const auto [before, between, prefab] : {std::tuple(base, unknown, ""), std::tuple(other, custom, "spark")}) {
        void* const made = entity(before, prefab);
        create(made, 1);
        const Object holder = render_host::tryGetRenderGameObject(1);
        void* const part = engine->get(made, "_sBaseParticleComponent").as<void*>();
        // Types 0 and 7 show nothing, 8 and 9 one child. The effect returns once with a template
        // that differs from the empty turn's and once with the same, so its return cannot be
        // noticed by the template alone.
        for (const auto [type, templateType, shown] : {std::tuple(between, 1, 0), std::tuple(before, 0, 1),
                                                       std::tuple(between, 1, 0), std::tuple(before, 1, 1)}) {
            engine->set(part, "particleType", type);
            engine->set(part, "template_", templateType);
            call.updateParticle(nullptr, 1, made, -1);
            EXPECT_EQ(holder->childCount(), shown) << before << " as " << type;
        }
        step(10);
        EXPECT_TRUE(system(1)->isPlaying());
        // Frees the id for the second case.
        call.releaseObject(nullptr, {}, 1);
    }
}

TEST_F(Effects, TheNextOneKnowsNothingOfTheLast) {
    void* const made = entity(9, "");
    create(made, 1);
    const auto look = [] {
        const Object holder = render_host::tryGetRenderGameObject(1);
        const auto renderer = system(1)->object()->component<stage::ParticleRenderer>();
        return std::pair(holder->component<render_host::MaterialBlockComponent>(), renderer);
    };
    // Kept to compare with the objects that the second create() brings.
    const auto [block, renderer] = look();
    // Leaves traces of the first use: custom data, then a block on the holder and the renderer,
    // and a shape texture. They must be gone once the same objects are handed out again.
    for (const char* const parameter : {"_Glow", "_Size_ParticleCustomVertexData"})
        render_host::ParticleMaterials::Instance()->UpdateCustomDataFloatCurve(block->object(), "smoke", parameter, 1);
    EXPECT_TRUE(system(1)->customData.enabled);
    block->materialPropertyBlock.set("_Glow", 1.f);
    renderer->setBlock(block->materialPropertyBlock);
    system(1)->shape.texture = stage::Texture::red();
    call.releaseObject(nullptr, {}, 1);
    create(made, 1);
    step();
    // Without this the checks below could pass on fresh objects and prove nothing about clearing.
    EXPECT_EQ(look(), std::pair(block, renderer)) << "both are used again";
    EXPECT_TRUE(block->materialPropertyBlock.empty());
    EXPECT_TRUE(renderer->block().empty());
    EXPECT_FALSE(system(1)->customData.enabled);
    EXPECT_FALSE(system(1)->shape.texture);

    // The other class of engine object is reused in the same way; here a velocity is left behind.
    void* const other = standin::createEntity(engine, native::kType_cVorkoParticleObject, "system");
    create(other, 2);
    const auto wind = system(2);
    wind->velocityOverLifetime.velocity[0] = 9;
    call.releaseObject(nullptr, {}, 2);
    create(other, 2);
    EXPECT_EQ(system(2), wind);
    EXPECT_TRUE(wind->velocityOverLifetime.velocity[0].isZero());
}

TEST_F(Effects, TheNextOneIsSeenWhereverTheLastOneWas) {
    // Space, lighting group and shadows are changed before the release. The same holder comes
    // back, and it and its renderer must have their defaults again.
    for (void* const made : {entity(9, ""), standin::createEntity(engine, native::kType_cVorkoParticleObject, "")}) {
        create(made, 1);
        const Object first = render_host::tryGetRenderGameObject(1);
        call.setObjectSpace(nullptr, 1, int(render_host::eSpace::NullSpace));
        call.updateLightingGroup(nullptr, 1, 5);
        call.setObjectCastShadows(nullptr, 1, native::eShadowMode::ShadowsOnly, true);
        call.releaseObject(nullptr, {}, 1);
        create(made, 1);
        const auto renderer = system(1)->object()->component<stage::ParticleRenderer>();
        EXPECT_EQ(render_host::tryGetRenderGameObject(1), first) << "it is used again";
        EXPECT_EQ(first->layer, 0);
        EXPECT_EQ(renderer->object()->layer, 0);
        EXPECT_EQ(renderer->lightingLayer(), 0);
        EXPECT_EQ(renderer->shadowCasting(), stage::ShadowCasting::off);
        call.releaseObject(nullptr, {}, 1);
    }
}

TEST_F(Effects, ComingAndGoingLeavesNothingBehind) {
    std::vector<void*> entities;
    // Odd ones are of type 9, even ones run through the types 0 to 10, so real effects and kinds
    // without one are mixed.
    for (int i = 0; i < 100; ++i) entities.push_back(entity(i % 2 ? 9 : i % 11, "effect"));
    const auto left = [&](int rounds) {
        while (rounds--) {
            for (int i = 0; i < 100; ++i) create(entities[i], i + 1);
            step();
            for (int i = 0; i < 100; ++i) call.releaseObject(nullptr, {}, i + 1);
        }
        for (int i = 0; i < 60; ++i) app.step(1); // idle ones go after ten seconds, fifty at a time
        return std::pair(stage::findComponents<stage::Component>(true).size(), stage::memoryUses().size());
    };
    // The first count comes after two rounds and not before any, so that what is made once and
    // kept is in it; twenty more rounds must then add nothing.
    const auto few = left(2);
    EXPECT_EQ(left(20), few);
}

TEST_F(Effects, EachGoesBackToItsOwnPool) {
    // Kinds without an effect still get a holder under their id. The second turn checks that the
    // kind can be created again after its release.
    for (const int type : {0, 7, 10}) {
        void* const none = entity(type, "");
        for (int turn = 0; turn < 2; ++turn) {
            create(none, 1);
            ASSERT_TRUE(render_host::tryGetRenderGameObject(1)) << type;
            call.releaseObject(nullptr, {}, 1);
            EXPECT_FALSE(render_host::tryGetRenderGameObject(1)) << type;
        }
    }
    void* const real = entity(9, "");
    create(real, 1);
    // A type 8 effect with this prefab goes back to a pool of its own, so the type 9 created next
    // must not receive its system.
    create(entity(8, "base_particle"), 2);
    const auto placeholder = system(2);
    call.releaseObject(nullptr, {}, 2);
    create(real, 3);
    EXPECT_NE(system(3), placeholder);
    render_host::tryGetRenderGameObject(3)->setActive(false);
    int active = 0, total = 0;
    ParticleUpdateSystem::Instance()->ParticleCount(active, total);
    // Effects 1 and 3 are alive and 3 is inactive; the released one is in neither number.
    EXPECT_EQ(std::pair(active, total), std::pair(1, 2));
}

TEST_F(Effects, EmitLessFarAway) {
    const auto eye = stage::newObject("eye");
    eye->tag = "MainCamera";
    eye->add<stage::Camera>();
    const auto system = stage::newObject("effect")->add<stage::ParticleSystem>();
    system->shape.scale = {};
    eye->setPosition({20, 0, 0});
    // The weight is 0.84 at a distance of 20 and exactly 0 at 32.
    EXPECT_FLOAT_EQ(ParticleManager::calculcateWeight(*system), 0.84f);
    eye->setPosition({32, 0, 0});
    EXPECT_EQ(ParticleManager::calculcateWeight(*system), 0);
}

TEST_F(Effects, KnowHowNearThePlayerIsWhenTheyAreShownAndPlayed) {
    const auto eye = stage::newObject("eye");
    eye->tag = "MainCamera";
    eye->add<stage::Camera>();
    eye->setPosition({100, 0, 0});
    void* const made = entity(9, "");
    engine->set(engine->get(made, "_sBaseParticleComponent").as<void*>(), "_emissionRate", 40);
    create(made, 1);
    // Created 100 away, so it does not emit at all, though the engine asks for 40.
    EXPECT_EQ(system(1)->emission.rateOverTime.at(0), 0);
    call.setObjectVisible(nullptr, 1, false);
    eye->setPosition({});
    step(20);
    call.setObjectVisible(nullptr, 1, true);
    // Checked without a step in between: showing has to weigh the distance at once and not wait
    // for a later frame.
    EXPECT_EQ(system(1)->emission.rateOverTime.at(0), 40);

    constexpr int play = 0;
    const Object holder = render_host::tryGetRenderGameObject(1);
    holder->setPosition({100, 0, 0});
    ParticleUpdateSystem::Instance()->UpdateDistanceClip();
    EXPECT_EQ(system(1)->emission.rateOverTime.at(0), 0);
    holder->setPosition({});
    // UpdateDistanceClip() is not called this time, so playing has to measure anew by itself.
    call.updateParticleState(nullptr, 1, play, 0);
    EXPECT_EQ(system(1)->emission.rateOverTime.at(0), 40);
}

TEST_F(Effects, MaterialsHaveEightNumbersForEachParticle) {
    const auto materials = render_host::ParticleMaterials::Instance();
    EXPECT_EQ(materials->RegisterCustomVertexData("smoke", "size", false), 0);
    // With true a name takes four numbers and starts at 4, not at 1, so that it fills the second
    // of the two groups of four. The numbers 1 to 3 stay free for single values, as age shows.
    EXPECT_EQ(materials->RegisterCustomVertexData("smoke", "tint", true), 4);
    // All of 4 to 7 is taken, so there is no room for another four.
    EXPECT_EQ(materials->RegisterCustomVertexData("smoke", "glow", true), -1);
    // A name that is known keeps its place and uses up nothing more.
    EXPECT_EQ(materials->RegisterCustomVertexData("smoke", "size", false), 0);
    EXPECT_EQ(materials->RegisterCustomVertexData("smoke", "age", false), 1);
}

} // namespace
