/*
 * Sends the engine's calls about sun, sky, fog, wind, clouds and probes and reads what becomes of
 * them in the scene, in the global shader properties and in the components. The fixture starts
 * graphics, adds the environment manager and keeps its own sun at hand, while the engine's sun and
 * other things come from a small world built in the test. Calls within a test build on each other,
 * as the manager remembers spaces, modes and styles. The global properties outlive a test and are
 * emptied after each.
 */
#include "graphics/presentation/environment_manager.h"
#include "native/engine/builders/world.h"
#include "render_host/objects/utils.h"
#include "render_host/render_host_test.h"
#include "stage/graphics/additional_data.h"
#include "stage/graphics/environment.h"
#include "stage/graphics/pipeline_settings.h"
#include "stage/graphics/reflection_probe.h"
#include "stage/graphics/renderer.h"
#include "stage/graphics/shader_globals.h"
#include "stage/graphics/start.h"
#include "stage/graphics/texture.h"

namespace {

using namespace render_host;
using engine::eSpaceType;
using stage::AmbientMode;
using stage::Color;
using stage::LightShadows;
using stage::Vector4;

class Environment : public RenderHostTest {
protected:
    // The step gives the manager a frame to start in before a test makes its first call.
    Environment() {
        stage::startGraphics(app);
        manager = graphics::addEnvironment();
        sun = manager->m_Sun;
        step();
    }
    // This assigns through the reference and so empties the block that all shaders share;
    // otherwise the next test would find the fog and wind of this one.
    ~Environment() override { globals = {}; }

    // Only the ends of the fog differ between the tests. The fall-off of 4 reaches the shaders as
    // its inverse, 0.25.
    engine::sFogData fog(float start, float end) {
        return {.fogStart = start,
                .fogEnd = end,
                .fogColor = {0.1f, 0.2f, 0.3f},
                .heightFogDensity = 0.5f,
                .heightFallOff = 4,
                .heightFogOffset = 2,
                .heightFogStartRadius = 10,
                .heightFogFade = 0,
                .heightFogEndRadius = 0,
                .heightFogScattering = 0.5f,
                .heightFogScatteringIntensity = 1,
                .heightFogColor = {}};
    }

    stage::Ref<graphics::EnvironmentManager> manager;
    stage::Ref<stage::Light> sun;
    stage::Environment& scene = stage::environment();
    stage::PropertyBlock& globals = stage::globalProperties();
};

TEST_F(Environment, OneOfTheTwoSunsShines) {
    EXPECT_FALSE(sun->enabled());
    const struct {
        eSpaceType space;
        bool sun, archetypes, fog;
    } rows[] = {
        {eSpaceType::kDefaultSpace, true, false, true},
        {eSpaceType::kGizmoSpace, true, false, true},
        {eSpaceType::kArchetypeSpace, false, true, false},
        {eSpaceType::kGizmoSpace, false, true, false},
    };
    // The order of the rows is part of the test. Gizmo space comes twice with opposite results,
    // because it keeps the light and fog of the space before it.
    for (const auto& row : rows) {
        call.changeDirectionalLight(api, row.space);
        call.changeSpace_Fog(api, row.space);
        EXPECT_EQ(sun->enabled(), row.sun);
        EXPECT_EQ(manager->ArcheTypeLight->enabled(), row.archetypes);
        EXPECT_EQ(globals.number("_FogEnable"), row.fog);
    }
}

TEST_F(Environment, TheEnginesSunTakesOver) {
    call.changeDirectionalLight(api, eSpaceType::kDefaultSpace);
    // The sun is the first thing made in this world and so has number 1, by which its light is
    // looked up.
    standin::World world(engine);
    world.sun(Color::white, 2).turned({30, 0, 0});
    world.show();
    const auto shown = Utils::getComponent<stage::Light>(1);
    EXPECT_EQ(scene.activeSun(), shown);
    EXPECT_EQ(shown->shadows, LightShadows::soft);
    EXPECT_EQ(shown->intensity, 2);
    EXPECT_FALSE(sun->enabled());
    const Vector4 direction = scene.sky->vector("_SunDir");
    // Turned by 30 degrees about x, forward becomes (0, -sin 30, cos 30), that is (0, -0.5, 0.87).
    EXPECT_NEAR(direction.y, -0.5f, 1e-5f);
    EXPECT_NEAR(direction.z, std::cos(stage::pi / 6), 1e-5f);

    world.release();
    // The manager's own sun comes back when the light is chosen again after the engine's sun has
    // gone.
    call.changeDirectionalLight(api, eSpaceType::kDefaultSpace);
    EXPECT_TRUE(sun->enabled());
}

TEST_F(Environment, ALowSunCastsNoShadowsUnderAFlatLight) {
    // The mode is sent first, since the shadows are read after the update that follows it. The
    // height is the sun's turn about x.
    const auto shadows = [&](engine::eAmbientMode mode, float height) {
        call.skyAmbientModeChanged(api, mode);
        call.updateEnvironment(api, {height, 0, 0}, 1, 1, 1);
        return sun->shadows;
    };
    // At height 0 the flat light drops the shadows and a height of 1 brings them back. The
    // gradient keeps them even at 0.
    EXPECT_EQ(shadows(engine::eAmbientMode::Color, 0), LightShadows::none);
    EXPECT_EQ(shadows(engine::eAmbientMode::Color, 1), LightShadows::soft);
    EXPECT_EQ(shadows(engine::eAmbientMode::Gradient, 0), LightShadows::soft);
    call.skyAmbientModeChanged(api, engine::eAmbientMode::Custom);
    // A custom light has no mode of its own in the scene and is shown as a gradient.
    EXPECT_EQ(scene.ambientMode, AmbientMode::gradient);
}

TEST_F(Environment, AFlatLightHasTheColourOfTheSky) {
    call.updateSourceType(api, engine::eSkySourceType::Color);
    call.skyAmbientModeSkyUpdate(api, 0.2f); // for the light of a picture of the sky
    call.updateEnvironmentLight(api, {0.5f, 0, 0, 1}, {0, 1, 0, 1}, {0, 0, 1, 1});
    // Only the first of the three colours counts for a flat light, turned from display values into
    // linear ones. The 0.2 sent before must not dim it.
    EXPECT_EQ(scene.ambient().towards(stage::Vector3::up), stage::toLinear(Color{0.5f, 0, 0}));
}

TEST_F(Environment, FogBeginsAndEndsWhereTheEngineSays) {
    call.updateFog(api, fog(50, 50));
    EXPECT_TRUE(scene.fog);
    EXPECT_EQ(scene.fogColor, Color(0.1f, 0.2f, 0.3f));
    // Equal ends are drawn apart by 0.01, as linear fog divides by the distance between them.
    EXPECT_EQ(scene.fogEnd, 50.01f);
    // Density, inverse of the fall-off, offset and start radius, in this order: 0.5, 1 / 4, 2 and
    // 10.
    EXPECT_EQ(globals.vector("heightFogParameter"), Vector4(0.5f, 0.25f, 2, 10));
    // In archetype space the density sent to the shaders is 0, though the call still brings 0.5.
    // The plain fog takes its new end regardless.
    call.changeDirectionalLight(api, eSpaceType::kArchetypeSpace);
    call.updateFog(api, fog(50, 80));
    EXPECT_EQ(scene.fogEnd, 80);
    EXPECT_EQ(globals.vector("heightFogParameter").x, 0);
}

TEST_F(Environment, TheOwnSkyStaysUntilTheEngineSendsOne) {
    const auto own = scene.sky;
    call.updateSun(api, true, 0);
    EXPECT_EQ(own->number("_SunAngularSize"), 20000);
    // Numbers of 0 leave the manager's own picture in place. 7 stands for a texture that the test
    // has not made, and the side is then left without one.
    call.updateSkydomeTexture(api, 1, 0, 0, 0, 0, 0, 0);
    EXPECT_EQ(own->texture("_UpTex"), manager->SkyboxUp);
    call.updateSkydomeTexture(api, 2, 7, 7, 7, 7, 7, 7);
    EXPECT_FALSE(own->texture("_UpTex"));

    // A material of the engine replaces the whole sky. Its exposure is also the strength of
    // reflections, and no reflection texture is left set.
    standin::Material cube{.shader = "Skybox/Cubemap"};
    cube.parameters.push_back({"_Exposure", engine::eMaterialParamType::kFloat, 0.5f});
    void* const entity = standin::createEntity(engine, engine::kType_cMeshObject, "sky");
    call.updateSkyMaterial(api, standin::createMaterial(engine, cube, entity));
    EXPECT_EQ(scene.sky->shader()->name, "Skybox/Cubemap");
    EXPECT_EQ(scene.reflectionIntensity, 0.5f);
    EXPECT_FALSE(scene.reflection);
}

TEST_F(Environment, StylesHaveTheirRamps) {
    call.updateSceneStyle(api, 4);
    const auto winter = globals.texture("_Ramp");
    EXPECT_EQ(winter->name, "kWinter");
    // There is no ramp for style 9, so the one of winter stays.
    call.updateSceneStyle(api, 9);
    EXPECT_EQ(globals.texture("_Ramp"), winter);
}

// Shaders are built anew for that.
TEST_F(Environment, OnlyGamesWithAirOfTheirOwnHaveItInTheirShaders) {
    const auto isInShaders = [] { return stage::globalKeyword("_WORLD_AIR"); };
    auto mist = fog(50, 80), clear = mist;
    // Height fog of density 0 is no air; the two differ in nothing else.
    clear.heightFogDensity = 0;
    call.updateFog(api, clear);
    EXPECT_FALSE(isInShaders());
    call.updateFog(api, mist);
    EXPECT_TRUE(isInShaders());
    // Mist or this style is enough to keep the keyword on. With style 4 clear fog does not switch
    // it off; going back to style 0 does, as the last fog sent was clear.
    call.updateSceneStyle(api, 4);
    call.updateFog(api, clear);
    EXPECT_TRUE(isInShaders());
    call.updateSceneStyle(api, 0);
    EXPECT_FALSE(isInShaders());

    void* const clouds = engine->create(engine::kType_sGlobalCloudShadowInitData);
    engine->set(clouds, "updateData", engine->create(engine::kType_sGlobalCloudShadowUpdateData));
    // Clouds alone switch it on as well, and a strength of 0 switches it off again.
    for (const float strength : {0.5f, 0.f}) {
        engine->set(clouds, "cloudShadowStrength", strength);
        call.initGlobalCloudShadow(api, clouds);
        EXPECT_EQ(isInShaders(), strength > 0);
    }
}

TEST_F(Environment, WindAndCloudsReachAllShaders) {
    const auto make = [&](native::eSandboxType type) { return engine->create(type); };
    void* const wind = make(engine::kType_sGlobalWindInitData);
    engine->set(wind, "windDirection", engine::sVector3{1, 2, 3});
    engine->set(wind, "windStrength", 4);
    void* const newWind = make(engine::kType_sGlobalWindUpdateData);
    engine->set(newWind, "windTexOffsetSpeed", 5);
    // The first values of what can change later travel inside the initial data, so the speed of 5
    // must arrive with the first call.
    engine->set(wind, "updateData", newWind);
    call.initGlobalWind(api, wind);
    EXPECT_EQ(globals.vector("_WindDirection"), Vector4(1, 2, 3, 0));
    EXPECT_EQ(globals.number("_WindStretch"), 4);
    EXPECT_EQ(globals.number("_WindTexOffsetSpeed"), 5);

    // Gusts go on from where they are when their speed changes.
    const auto gusts = [&] {
        // Shaders add speed times time to a start offset. Only the fraction counts, since whole
        // turns look the same.
        const Vector4 drift = globals.vector("_WindDrift");
        const float x = drift.x + drift.z * float(platform.clock.time);
        return x - std::floor(x);
    };
    step();
    const float before = gusts();
    engine->set(newWind, "windTexOffsetSpeed", 7);
    call.updateGlobalWind(api, newWind);
    // The offset has to make up for the new speed. At time 2 a drift of 0 + 5 * 2 = 10 goes on
    // with speed 7 only from -4, as -4 + 7 * 2 = 10.
    EXPECT_NEAR(gusts(), before, 1e-4f);
    EXPECT_EQ(globals.vector("_WindDrift").z, 7);
    // 3e38 times a time of more than about 1.2 seconds no longer fits a float. The small speed
    // after it has to start from what that left, and the offset must still be a number.
    for (const float speed : {3e38f, 1e-3f}) {
        step();
        engine->set(newWind, "windTexOffsetSpeed", speed);
        call.updateGlobalWind(api, newWind);
    }
    EXPECT_TRUE(std::isfinite(gusts())) << "after a storm that no number holds";
}

TEST_F(Environment, LightingLayersEndAt31) {
    standin::World world(engine);
    world.sun(Color::white, 1);
    world.shape(engine::ePrimitiveShape::kShapeBox, "box", Color::white);
    world.show();
    // Things are numbered as they were made: the sun is 1 and the box 2. Layers are held between 0
    // and 31, so 40 becomes 31 and -3 becomes 0.
    call.updateLightingGroup(api, 1, 40);
    call.updateLightingGroup(api, 2, 3);
    EXPECT_EQ(Utils::getComponent<stage::Light>(1)->lightingLayer(), 31);
    EXPECT_EQ(Utils::getComponent<stage::Renderer>(2)->lightingLayer(), 3);
    call.updateLightingGroup(api, 2, -3);
    EXPECT_EQ(Utils::getComponent<stage::Renderer>(2)->lightingLayer(), 0);
    world.release();
}

TEST_F(Environment, ProbesTakeOverLightWithAllItsNumbersOnly) {
    standin::World world(engine);
    // This gives the world an object with number 1, to which the update below adds the probe.
    world.group("probe");
    world.show();
    void* const entity = standin::createEntity(engine, engine::kType_cReflectionProbeObject, "probe");
    void* const part = standin::addComponent(engine, entity, engine::kType_sReflectionProbeComponent);
    int count = 27;
    // Both answers use count by reference, so changing it later changes what the probe says about
    // itself.
    engine->set(part, "sphericalHarmonicsSize", [&](const standin::Arguments&) { return count; });
    engine->set(part, "getSphericalHarmonics", [&](const standin::Arguments& arguments) {
        // Each value names its place and its round: place 9 is 36 in the round of 27 and would be
        // 35 in that of 26.
        for (int i = 0; i < count; ++i) static_cast<float*>(arguments[0].as<void*>())[i] = float(i + count);
        return standin::Value();
    });
    engine->set(part, "_resolution", 300);
    // The full set comes first. The one of 26 is short by a number and must be refused as a whole,
    // which leaves the 36 of the first round at the start of the second row.
    for (const int sent : {27, 26}) {
        count = sent;
        call.updateReflectionProbe(api, entity, 1);
        // 300 is no power of two and goes down to 256.
        EXPECT_EQ(Utils::getComponent<stage::ReflectionProbe>(1)->resolution, 256);
        EXPECT_EQ(Utils::getComponent<stage::ReflectionProbeAdditionalData>(1)->sphericalHarmonics.at[1][0], 27 + 9);
    }
    world.release();
}

} // namespace
