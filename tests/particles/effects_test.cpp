// The engine's effects, as the stage's particle systems then stand.
#include "bindings/particles/classes.h"
#include "native/engine/builders/world.h"
#include "particles/curves.h"
#include "particles/particle_update_system.h"
#include "particles/start.h"
#include "render_host/s_mirel_render_api.h"
#include "render_host/start.h"
#include "stage/graphics/camera.h"
#include "support/app.h"
#include "support/log_recorder.h"
#include "support/test_engine.h"
#include <gmock/gmock.h>

namespace {

using namespace particles;
using render_host::sMirelRenderApi;
using stage::MinMaxCurve;

class Effects : public AppTest {
protected:
    Effects() {
        render_host::startRenderHost(app);
        startParticles(app);
    }
    static stage::Ref<stage::ParticleSystem> system(int id) {
        return sMirelRenderApi::tryGetRenderGameObject(id)->componentBelow<stage::ParticleSystem>(true);
    }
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
    const standin::sMirelRenderApiCallbacks& call = engine->callbacks().sMirelRenderApi;
    LogRecorder log;
};

TEST(EffectCurves, FollowTheEnginesRules) {
    const float times[] = {0, 1}, values[] = {4, 6};
    const auto second = [&](int mode) {
        return ExtensionMethods::convert({mode, 2, 0, 0, 2, values, times}).curveMax.keys()[1].value;
    };
    EXPECT_EQ(second(1), 3);
    EXPECT_EQ(second(2), 6);
    const MinMaxCurve ordered = ExtensionMethods::convert({0, 0, 5, 2, 1, nullptr, nullptr});
    EXPECT_EQ(ordered.constantMin, 2);
    EXPECT_EQ(ordered.constantMax, 5);
    EXPECT_EQ(ExtensionMethods::convert({1, 0, 5, 2, 1, nullptr, nullptr}).mode, MinMaxCurve::Mode::twoConstants);
    const auto widths = ExtensionMethods::convertToAnimationCurve({0, 0, 0.5f, 3, 2, nullptr, nullptr});
    EXPECT_FLOAT_EQ(widths.keys()[0].value, 0.5f / 3);
    EXPECT_FLOAT_EQ(widths.keys()[1].value, 1);
    EXPECT_FLOAT_EQ(ParticleManager::ChangeDataToPIValue({90, 180}).constantMax, 3.14f);
}

TEST_F(Effects, ASystemTakesOverItsModules) {
    standin::World world(engine);
    const auto& texture = world.texture(standin::painted(1, {stage::Color::white}));
    auto& thing = world.particles("system", texture, false);
    thing.set("mainModule", "stopAction", native::eParticleStopAction::destroy);
    thing.set("shapeModule", "enabled", true).set("shapeModule", "shapeType", native::eParticleShapeType::donut);
    for (const char* const module : {"sizeOverLifetimeModule", "rotationOverLifetimeModule"})
        thing.set(module, "enabled", true);
    thing.set("sizeOverLifetimeModule", "separateAxes", true);
    thing.set("sizeOverLifetimeModule.getSizeAt.2", "constant", 7);
    thing.set("rotationOverLifetimeModule.getAngularVelocityAt.0", "constant", 3);
    thing.set("velocityOverLifetimeModule", "enabled", true).set("velocityOverLifetimeModule", "velocityLength", 2);
    thing.set("velocityOverLifetimeModule.getVelocityAt.0", "constant", 9);
    thing.set("velocityOverLifetimeModule.radial", "constant", 4);
    world.show();

    const auto shown = system(1);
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

TEST_F(Effects, EachGoesBackToItsOwnPool) {
    for (const int type : {0, 7, 10}) {
        void* const none = entity(type, "");
        for (int turn = 0; turn < 2; ++turn) {
            create(none, 1);
            ASSERT_TRUE(sMirelRenderApi::tryGetRenderGameObject(1)) << type;
            call.releaseObject(nullptr, {}, 1);
            EXPECT_FALSE(sMirelRenderApi::tryGetRenderGameObject(1)) << type;
        }
    }
    void* const real = entity(9, "");
    create(real, 1);
    create(entity(8, "base_particle"), 2);
    const auto placeholder = system(2);
    call.releaseObject(nullptr, {}, 2);
    create(real, 3);
    EXPECT_NE(system(3), placeholder);
    EXPECT_EQ(ParticleUpdateSystem::Instance()->Particles.size(), 2u);
}

TEST_F(Effects, EmitLessFarAway) {
    const auto eye = stage::newObject("eye");
    eye->tag = "MainCamera";
    eye->add<stage::Camera>();
    const auto system = stage::newObject("effect")->add<stage::ParticleSystem>();
    system->shape.scale = {};
    eye->setPosition({20, 0, 0});
    EXPECT_FLOAT_EQ(ParticleManager::calculcateWeight(*system), 0.84f);
    eye->setPosition({32, 0, 0});
    EXPECT_EQ(ParticleManager::calculcateWeight(*system), 0);
}

TEST_F(Effects, MaterialsHaveEightNumbersForEachParticle) {
    const auto updates = ParticleUpdateSystem::Instance();
    EXPECT_EQ(updates->RegisterCustomVertexData("smoke", "size", false), 0);
    EXPECT_EQ(updates->RegisterCustomVertexData("smoke", "tint", true), 4);
    EXPECT_EQ(updates->RegisterCustomVertexData("smoke", "glow", true), -1);
    EXPECT_EQ(updates->RegisterCustomVertexData("smoke", "size", false), 0);
    EXPECT_EQ(updates->RegisterCustomVertexData("smoke", "age", false), 1);
}

} // namespace
