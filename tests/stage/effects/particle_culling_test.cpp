/*
 * Checks how particle systems behave while nothing sees them, for each culling mode. The fixture
 * turns the camera towards the scene or away from it, lets time pass in frames of 0.05 seconds and
 * compares which particles are alive before and after. A system that rests may catch up only when
 * it is drawn, so the tests render by hand after looking back and before they judge. Other tests
 * cover systems never seen before, particles emitted by hand, systems that end unseen, and
 * onlookers other than the main camera.
 */
#include "stage/effects/particle_renderer.h"
#include "stage/effects/start.h"
#include "support/small_picture.h"

using namespace stage;

namespace {

class ParticleCullingTest : public SmallPicture {
protected:
    ParticleCullingTest() { startEffects(app); }

    // Ten a second, each for a second.
    static Ref<ParticleSystem> fountain(ParticleCulling mode) {
        const auto particles = newObject("fountain")->add<ParticleSystem>();
        particles->main.cullingMode = mode;
        particles->main.duration = 1;
        particles->main.startLifeTime = 1;
        particles->shape.enabled = false;
        particles->object()->component<ParticleRenderer>()->setSharedMaterial(
            makeAsset<Material>(Shader::find("Vorko/Particle")));
        return particles;
    }
    void look(bool there) { camera->object()->setRotation(Quaternion::euler(0, there ? 0 : 180, 0)); }
    void pass(double seconds) {
        // Adding a half rounds to the nearest frame: 5.3 seconds are 106 frames even if the
        // product comes out slightly below 106.
        for (int i = 0; i < toInt(seconds * 20 + 0.5); ++i) app.step(0.05);
    }
    // Seeds tell one particle from another, so equal lists mean that none was born and none died.
    // It is a copy, because the system's own list changes later.
    static std::vector<std::uint32_t> alive(const Ref<ParticleSystem>& particles) {
        const auto& seeds = particles->particles().seed;
        return {seeds.begin(), seeds.end()};
    }
};

TEST_F(ParticleCullingTest, RestsOutOfSightAsItsModeSays) {
    using enum ParticleCulling;
    for (const ParticleCulling mode : {automatic, pauseAndCatchup, pause, alwaysSimulate}) {
        SCOPED_TRACE(int(mode));
        look(true);
        const auto particles = fountain(mode);
        pass(2.5);
        look(false);
        // Leaves the system two frames to notice that it is out of sight before its state is
        // noted.
        pass(0.1);
        const auto before = alive(particles);
        const float time = particles->time();
        pass(5.3);
        EXPECT_EQ(alive(particles) == before, mode != alwaysSimulate);
        look(true);
        // Catching up happens on being drawn: in automatic and pauseAndCatchup the old particles
        // have been replaced by now, while pause still has the same ones.
        camera->render();
        EXPECT_EQ(alive(particles) == before, mode == pause);
        EXPECT_NEAR(double(particles->particleCount()), 10, 1);
        const float passed = particles->time() - time;
        // The time starts again each second, so only the fraction of the difference counts. 5.3
        // seconds leave 0.3, also when the plain difference is -0.7. The tolerance is one frame
        // and a little for rounding.
        EXPECT_NEAR(passed - std::floor(passed), mode == pause ? 0 : 0.3f, 0.051f);
        destroy(particles->object());
    }
}

TEST_F(ParticleCullingTest, IsThereWhenItIsSeenForTheFirstTime) {
    using enum ParticleCulling;
    for (const auto mode : {automatic, pauseAndCatchup, pause})
        for (const bool leaps : {false, true}) {
            if (leaps && mode == pause) continue; // what it had stays behind
            look(false);
            const auto particles = fountain(mode);
            particles->main.simulationSpace = ParticleSpace::world;
            particles->main.startSpeed = 1;
            // Particles in world space stay where they were born. After a leap from 100 the
            // picture can be filled only by some that were born at the new place while catching
            // up.
            particles->object()->setPosition({leaps ? 100.f : -2.f, 0, 0}); // beside the picture, they fly into it
            particles->object()->setRotation(Quaternion::euler(0, 90, 0));
            pass(10);
            EXPECT_TRUE(particles->rests());
            particles->object()->setPosition({-2, 0, 0});
            look(true);
            camera->render();
            EXPECT_GT(pixels()[8].a, 0) << int(mode) << ' ' << leaps;
            destroy(particles->object());
        }
}

// It had none before, and was out of sight for long.
TEST_F(ParticleCullingTest, ShowsWhatAGameEmitsMeanwhile) {
    for (const bool later : {false, true}) {
        look(false);
        const auto particles = fountain(ParticleCulling::automatic);
        particles->emission.enabled = particles->shape.enabled = false;
        particles->object()->setPosition({-1.2f, 0.25f, 0});
        particles->object()->setRotation(Quaternion::euler(0, 90, 0));
        particles->main.startSpeed = 1.5f;
        pass(10);
        EXPECT_TRUE(particles->rests());
        if (!later) look(true);
        // These five live for a second and are looked at after half of one, so all must remain.
        // Making up for the ten seconds spent out of sight must neither age them away nor add
        // others. At a speed of 1.5 they have moved 0.75 into the picture.
        particles->emit(5);
        pass(0.5);
        look(true);
        camera->render();
        EXPECT_EQ(particles->particleCount(), 5) << later;
        EXPECT_GT(pixels()[8].a + pixels()[9].a, 0) << later;
        destroy(particles->object());
    }
}

TEST_F(ParticleCullingTest, EndsInTimeThoughNobodySeesIt) {
    look(false);
    for (const auto mode : {ParticleCulling::automatic, ParticleCulling::pauseAndCatchup, ParticleCulling::pause}) {
        const auto particles = fountain(mode);
        particles->main.loop = false;
        particles->main.stopAction = ParticleStopAction::disable;
        // One second of emitting and one of living are over after two, so the stop action is due
        // by now. Only a paused system has not come that far.
        pass(3);
        EXPECT_EQ(particles->object()->active(), mode == ParticleCulling::pause) << int(mode);
    }
}

TEST_F(ParticleCullingTest, GoesOnWhoeverLooks) {
    const auto particles = fountain(ParticleCulling::pause);
    particles->object()->setPosition({0, 0, -20}); // behind the camera
    pass(2.1);                                     // until it has shown how far it reaches
    sun->object()->setRotation({});
    sun->shadows = LightShadows::hard;
    const auto mirror = newObject("mirror")->add<Camera>();
    mirror->copyFrom(*camera);
    // A target of its own lets the second camera look without drawing over the main picture.
    mirror->target = makeAsset<RenderTarget>(4, 4, 24);
    mirror->object()->setPlacement({0, 0, -10}, Quaternion::euler(0, 180, 0));
    const auto renderer = particles->object()->component<ParticleRenderer>();
    const struct {
        const char* who;
        bool mirrors, shadows;
    } cases[] = {{"nobody", false, false}, {"another camera", true, false}, {"a light", false, true}};
    for (const auto& [who, mirrors, shadows] : cases) {
        mirror->setEnabled(mirrors);
        renderer->setShadowCasting(shadows ? ShadowCasting::on : ShadowCasting::off);
        // Time to take in the new case before measuring. The second 0.2 seconds are no whole
        // number of loops, so a running system cannot show the same time again.
        pass(0.2);
        const float time = particles->time();
        pass(0.2);
        EXPECT_EQ(particles->time() != time, mirrors || shadows) << who;
    }
}

} // namespace
