// What moves particles besides their own speed: emitters, noise, colliders, and what becomes of old ones.
#include "particles.h"
#include "stage/physics/ray_cast.h"
#include "support/print_maths.h"
#include <gmock/gmock.h>

using namespace stage;

namespace {

// Copies the values, so that they can be kept while the system moves on, and compared or matched
// as a whole.
template <class T> std::vector<T> listOf(const ParticleValues<T>& values) { return {values.begin(), values.end()}; }
std::vector<Vector3> placesOf(const ParticleSystem& particles) { return listOf(particles.particles().position); }

// Whoever makes an effect places it afterwards.
TEST_F(ParticleTest, TheWayToWhereTheyStartIsNoMovement) {
    const auto particles = system();
    particles->main.simulationSpace = ParticleSpace::world;
    particles->main.startSpeed = 0;
    particles->shape.enabled = false;
    particles->emission.rateOverDistance = 1;
    particles->inheritVelocity.enabled = true;
    particles->inheritVelocity.curve = 1;
    // If the way there counted, one particle for each unit would make hundreds, strewn along it
    // and moving with inherited speed. Instead a few must stand exactly at the place.
    const auto standsAt = [&](float x) {
        ASSERT_GT(particles->particleCount(), 0);
        EXPECT_LT(particles->particleCount(), 10);
        for (const Vector3& place : placesOf(*particles)) EXPECT_EQ(place, Vector3(x, 0, 0));
    };
    const auto goTo = [&](float x) { particles->object()->setPosition({x, 0, 0}); };
    goTo(500);
    step(10);
    standsAt(500);
    // Moving while stopped and emptied must not count once it plays again.
    particles->stop(true);
    goTo(-500);
    particles->play();
    step(10);
    standsAt(-500);
    // The same for an object that is moved right after it was switched off, emptied and switched
    // on again.
    particles->object()->setActive(false);
    step();
    particles->clear();
    particles->object()->setActive(true);
    goTo(0);
    step(10);
    standsAt(0);
    // Here it never stops: a leap of 300 right after emptying it is no movement either.
    particles->clear();
    goTo(300);
    step(10);
    standsAt(300);

    // From then on it counts, in the time of the particles.
    particles->main.simulationSpeed = 2;
    particles->emission.rateOverTime = 0;
    particles->clear();
    // Ten units in one second, which is two seconds for the particles. Hence the speed they
    // inherit is 5, and the last half second of the way has left about five alive.
    for (int i = 1; i <= 50; ++i) {
        goTo(float(i) * 0.2f);
        step();
    }
    EXPECT_NEAR(particles->particleCount(), 10 / 2, 1) << "each lives for half a second";
    for (const Vector3& speed : particles->particles().velocity) EXPECT_NEAR(speed.x, 10 / 2, 0.01f);

    // Now the second is only 0.01 for them, and the emitter seems to move at 1000 units a second.
    // That must not be mistaken for a leap: all ten units still bear their particles.
    particles->main.simulationSpeed = 0.01f;
    particles->clear();
    for (int i = 1; i <= 50; ++i) {
        goTo(10 + float(i) * 0.2f);
        step();
    }
    EXPECT_NEAR(particles->particleCount(), 10, 1) << "it leaps in their time alone";
}

TEST_F(ParticleTest, SoManyAreBornInAStep) {
    // The births of one step are limited for all systems together. The first system wants as many
    // as may exist in every step and leaves nothing for the second.
    const auto endless = system(), usual = system();
    endless->main.startLifeTime = 0;
    endless->main.maxParticles = ParticleSystem::mostParticles;
    endless->emission.bursts = {{0, float(ParticleSystem::mostParticles), 0, 0, 1}};
    for (int i = 0; i < 3; ++i) app.step(0.1);
    EXPECT_EQ(usual->particleCount(), 0);
    usual->emit(5);
    EXPECT_EQ(usual->particleCount(), 5) << "what is asked for comes all the same";
    // With the limit free again, 0.1 seconds bring one particle. Those missed in the three steps
    // before are not made up for, or there would be more than six.
    endless->stop();
    app.step(0.1);
    EXPECT_EQ(usual->particleCount(), 6);
}

TEST_F(ParticleTest, OldOnesStayUntilTheirPlaceIsNeeded) {
    const auto particles = system();
    particles->main.ringBufferMode = ParticleRingBuffer::pauseUntilReplaced;
    particles->main.maxParticles = 5;
    particles->emission.rateOverTime = 0;
    particles->shape.enabled = false;
    particles->emit(4);
    step(100);
    EXPECT_EQ(particles->particleCount(), 4);
    EXPECT_THAT(listOf(particles->particles().life), testing::Each(1));
    const auto rested = placesOf(*particles);
    // A speed of 5 for a life of one second, give or take one step of 0.1. After that they rest
    // instead of dying.
    EXPECT_NEAR(rested[0].z, 5, 0.11f);
    step(100);
    EXPECT_EQ(placesOf(*particles), rested);
    // Four and three are two too many for five places. The two oldest go, two rested ones stay in
    // front and the new ones follow.
    particles->emit(3);
    EXPECT_EQ(particles->particleCount(), 5);
    EXPECT_THAT(listOf(particles->particles().life), testing::ElementsAre(1, 1, 0, 0, 0));

    particles->main.ringBufferMode = ParticleRingBuffer::loopUntilReplaced;
    particles->main.ringBufferLoopRange = {0.5f, 0.75f};
    particles->clear();
    particles->emit(1);
    for (int i = 0; i < 100; ++i) {
        step();
        // A life that reaches 0.75 goes back to 0.5, so it never comes to its end. The lower bound
        // holds only after 26 steps, by which time 0.5 has been passed once.
        EXPECT_LE(particles->particles().life[0], 0.76f);
        if (i > 25) EXPECT_GE(particles->particles().life[0], 0.5f);
    }
}

TEST_F(ParticleTest, LieEvenlyBehindWhatMovesAtAnyFrameRate) {
    for (const double frame : {0.01, 0.07, 0.1, 0.4}) {
        const auto particles = system();
        particles->main.simulationSpace = ParticleSpace::world;
        particles->main.startLifeTime = 10;
        particles->main.startSpeed = 0;
        particles->shape.enabled = false;
        particles->emission.rateOverTime = 100;
        // One step at the starting place, whose particles are then thrown away, so that only those
        // born on the move are measured.
        app.step(frame);
        particles->clear();
        for (int i = 1; i <= 10; ++i) {
            particles->object()->setPosition({10 * float(frame * i), 0, 0});
            app.step(frame);
        }
        const auto places = placesOf(*particles);
        ASSERT_GT(places.size(), 8u);
        // A hundred births a second at 10 units a second lie 0.1 apart. With frames of 0.4
        // seconds, 40 are born in one step, and they must be spread along the way rather than
        // heaped at its end.
        for (std::size_t i = 1; i < places.size(); ++i)
            EXPECT_NEAR(places[i].x - places[i - 1].x, 0.1f, 0.001f) << frame << " seconds a picture, after " << i;
        destroy(particles->object());
    }
}

// One after the other, without gaps.
TEST_F(ParticleTest, GoTheSameWayAtAnyFrameRate) {
    // Each case adds one kind of motion to the same stream. Adding up speed and place plainly,
    // step by step, would not do: with a force of 9, a particle one second old would be 0.45 off
    // at ten steps a second, more than the tolerance below.
    const std::pair<const char*, std::function<void(ParticleSystem&)>> cases[] = {
        {"falling", [](auto& p) { p.main.gravityModifier = 1; }},
        {"pushed", [](auto& p) { p.forceOverLifetime.enabled = true, p.forceOverLifetime.force[0] = 9; }},
        {"driven", [](auto& p) { p.velocityOverLifetime.velocity[1] = 5; }},
        {"round a point", [](auto& p) { p.velocityOverLifetime.orbital[0] = 9; }},
        {"round a point beside them, twice as fast",
         [](auto& p) {
             p.velocityOverLifetime.orbital[2] = 4;
             p.velocityOverLifetime.orbitalOffset[0] = 3;
             p.velocityOverLifetime.speedModifier = 2;
         }},
        {"dragged", [](auto& p) { p.limitVelocityOverLifetime.enabled = true, p.limitVelocityOverLifetime.drag = 3; }},
    };
    const auto stream = [&](const auto& set, int rate) {
        const auto particles = system();
        particles->main.startLifeTime = 2;
        particles->shape.enabled = false;
        // The half keeps the count clear of rounding: one second gives 100 at every frame rate,
        // whereas a rate of exactly 100 could give 99. With a life of 2 none dies meanwhile, so
        // places can be compared one by one.
        particles->emission.rateOverTime = 100.5f;
        particles->velocityOverLifetime.enabled = true;
        // Far above the speeds here, so that in the last case only the drag slows the particles
        // and not the limit.
        particles->limitVelocityOverLifetime.limit[0] = 100;
        set(*particles);
        for (int i = 0; i < rate; ++i) app.step(1.0 / rate);
        const auto places = placesOf(*particles);
        destroy(particles->object());
        return places;
    };
    for (const auto& [what, set] : cases) {
        // The finest steps serve as the measure for the coarser ones.
        const auto smooth = stream(set, 100);
        ASSERT_EQ(smooth.size(), 100u);
        for (const int rate : {60, 30, 10}) {
            const auto places = stream(set, rate);
            ASSERT_EQ(places.size(), smooth.size());
            float apart = 0;
            for (std::size_t i = 0; i < places.size(); ++i) apart = std::max(apart, distance(places[i], smooth[i]));
            EXPECT_LT(apart, 0.25f) << what << " at " << rate << " pictures a second";
        }
    }
}

TEST(NoiseFields, AreSmoothAndTheSameForOneSeed) {
    const NoiseField field(7), same(7), other(8);
    Vector3 least, most;
    float steepest = 0, apart = 0;
    Vector3 before = field.at({});
    // Walks through the field in a slanting line, so that all three coordinates change, in steps
    // of about 0.009. Neighbouring values must therefore differ little.
    for (int i = 1; i < 20000; ++i) {
        const Vector3 point = Vector3{0.7f, -0.5f, 0.3f} * (float(i) * 0.01f), value = field.at(point);
        EXPECT_EQ(value, same.at(point));
        apart = std::max(apart, distance(value, other.at(point)));
        // The exchange hands back the last value and stores the new one for the next round.
        steepest = std::max(steepest, distance(value, std::exchange(before, value)));
        least = min(least, value);
        most = max(most, value);
    }
    EXPECT_LT(steepest, 0.1f);
    EXPECT_GT(apart, 1);
    // The least values are turned round, so one check serves all six ends. Each part has to stay
    // within 1 and also to use most of that range both ways.
    for (const float end : {-least.x, -least.y, -least.z, most.x, most.y, most.z}) {
        EXPECT_LE(end, 1);
        EXPECT_GT(end, 0.6f);
    }
}

TEST_F(ParticleTest, NoiseIsTheSameInTwoRuns) {
    // Each run removes its system before the next begins, so the seed is all that differs between
    // them. Equal seeds have to give exactly equal places.
    const auto run = [&](int seed) {
        const auto smoke = system();
        smoke->main.randomSeed = seed;
        smoke->noise.enabled = true;
        smoke->noise.scrollSpeed = 0.5f;
        smoke->noise.octaveCount = 3;
        step(40);
        const auto places = placesOf(*smoke);
        destroy(smoke->object());
        return places;
    };
    const auto first = run(1);
    EXPECT_GT(first.size(), 5u);
    EXPECT_EQ(run(1), first);
    EXPECT_NE(run(2), first);
}

// The field is turned into 1 everywhere, so that its parts can be told apart.
TEST_F(ParticleTest, NoiseIsAsStrongAsItsValuesSay) {
    // With the field at 1, the way after one second is the strength itself: 2 on all axes, or 2, 3
    // and 0 when they are separate. Three octaves, each half as strong as the one before, give 2 *
    // (1 + 0.5 + 0.25) = 3.5. Strength also multiplies the other amounts: 45 degrees become 90,
    // and the size grows from 1 by 0.25 * 2 to 1.5.
    const struct {
        const char* what;
        std::function<void(ParticleNoise&)> set;
        Vector3 way;
        float turned = 0, size = 1; // in a second
    } cases[] = {
        {"a speed", [](auto&) {}, {2, 2, 2}},
        {"damped", [](auto& n) { n.damping = true; }, {4, 4, 4}},
        {"axes", [](auto& n) { n.separateAxes = true; }, {2, 3, 0}},
        {"octaves", [](auto& n) { n.octaveCount = 3; }, {3.5f, 3.5f, 3.5f}},
        {"turns", [](auto& n) { n.positionAmount = 0, n.rotationAmount = 45; }, {}, 90},
        {"sizes", [](auto& n) { n.positionAmount = 0, n.sizeAmount = 0.25f; }, {}, 0, 1.5f},
    };
    for (const auto& c : cases) {
        const auto particles = system();
        particles->main.startLifeTime = 10;
        particles->main.startSpeed = 0;
        particles->emission.enabled = particles->shape.enabled = false;
        ParticleNoise& noise = particles->noise;
        noise.enabled = noise.remapEnabled = true;
        noise.damping = false;
        noise.remap = {1, 1, 1};
        noise.strength = {2, 3, 0};
        c.set(noise);
        particles->emit(1);
        // Fifty steps of 0.02 make the one second for which the cases are written.
        step(50);
        EXPECT_LT(distance(particles->particles().position[0], c.way), 0.01f) << c.what;
        EXPECT_NEAR(particles->particles().rotation[0].z / degree, c.turned, 0.1f) << c.what;
        EXPECT_NEAR(particles->particles().size[0].x, c.size, 0.001f) << c.what;
    }
}

// Drops single particles from a height of 2 on a floor at 0. The emitter is turned and scaled so
// that mixing up its space with the world's shows in the results. Floor and system are members and
// so exist before the constructor sets them up.
class FallingParticle : public ParticleTest {
protected:
    FallingParticle() {
        floor->setPosition({0, -1, 0}); // its top at 0
        floor->add<BoxCollider>()->size = {100, 2, 100};
        // The emitter lies on its side and is larger than the world.
        particles->object()->setPlacement({0, 2, 0}, Quaternion::euler(0, 0, 90));
        particles->object()->setLocalScale({2, 2, 2});
        particles->main.startLifeTime = 10;
        particles->main.startSpeed = 0;
        // Doubled by the emitter's scale this is 0.4 in the world, so a particle lies on the floor
        // with its centre at 0.2.
        particles->main.startSize[0] = 0.2f;
        particles->main.gravityModifier = 1;
        particles->emission.enabled = particles->shape.enabled = false;
        particles->collision.enabled = true;
        particles->collision.type = ParticleCollisionType::world;
        particles->collision.bounce = 0.5f;
    }
    // Positions are in the simulation space and have to be brought into the world before y means a
    // height. Needs at least one living particle.
    float height() const { return particles->toWorld().point(particles->particles().position[0]).y; }

    const Ref<SceneObject> floor = newObject("floor");
    const Ref<ParticleSystem> particles = system();
};

TEST_F(FallingParticle, ComesBackFromTheFloor) {
    particles->velocityOverLifetime.enabled = true;
    // The speed modifier doubles both the fall and the rise, so the particle must come back to the
    // same height in both cases.
    for (const auto& [space, modifier] : {std::pair(ParticleSpace::local, 1.f), {ParticleSpace::world, 2.f}}) {
        particles->main.simulationSpace = space;
        particles->velocityOverLifetime.speedModifier = modifier;
        particles->clear();
        particles->emit(1);
        const float radius = 0.2f;
        float lowest = height(), highest = 0;
        for (int i = 0; i < 200; ++i) {
            app.step(0.01);
            lowest = std::min(lowest, height());
            // While it falls, the height is the lowest so far and nothing is noted. Only after the
            // bounce does the highest point count, otherwise it would be the start at 2.
            if (height() > lowest + 0.001f) highest = std::max(highest, height());
        }
        EXPECT_NEAR(lowest, radius, 0.001f);
        // From 2 down to 0.2 it falls 1.8, so it should rise by 0.45 to 0.65.
        EXPECT_NEAR(highest, radius + (2 - radius) / 4, 0.05f) << "half the speed, a quarter of the height";
        step(200);
        EXPECT_NEAR(height(), radius, 0.01f);
    }
}

TEST_F(FallingParticle, MeetsTheFloorOnItsFirstWay) {
    particles->object()->setPlacement({0, 0.3f, 0}, Quaternion::euler(90, 0, 0)); // z downwards
    particles->main.startSpeed = 20;
    particles->emission.enabled = true;
    particles->emission.rateOverTime = 500;
    // At this speed a particle covers 0.4 or more in one step and starts only 0.3 above the floor.
    // One born early in a step would be through it at once if the way from its birth to the step's
    // end were not tested.
    step(5);
    ASSERT_GT(particles->particleCount(), 40);
    for (const Vector3& place : placesOf(*particles)) EXPECT_GT(particles->toWorld().point(place).y, 0);
}

TEST_F(FallingParticle, GlidesAndLosesWhatItMust) {
    particles->main.simulationSpace = ParticleSpace::world;
    // With no radius and no angle they leave along the emitter's z, which its turn about z leaves
    // level.
    particles->shape.enabled = true; // sideways
    particles->shape.radius = particles->shape.angle = 0;
    particles->main.startSpeed = 1;
    particles->collision.bounce = 0;
    particles->emit(1);
    step(40);
    for (int i = 0; i < 50; ++i) {
        step();
        EXPECT_NEAR(height(), 0.2f, 0.02f);
    }
    // The emitter's scale makes the speed 2 out of 1. Gliding without dampening must not slow it.
    EXPECT_NEAR(particles->particles().velocity[0].z, 2, 0.01f);
    EXPECT_LT(particles->particles().life[0], 0.2f);
    // It touches the floor at each step and so loses 0.3 of its ten seconds in the next one. Its
    // age leaps from about 1.8 to more than 3.
    particles->collision.lifetimeLoss = 0.3f;
    step();
    EXPECT_GT(particles->particles().age[0], 3);
    // Set back, so that the particle survives the checks that follow.
    particles->collision.lifetimeLoss = 0;
    particles->collision.dampen = 0.5f;
    step(10);
    EXPECT_LT(particles->particles().velocity[0].z, 0.3f);
    // It is slower than that now, so its next touch of the floor removes it.
    particles->collision.minKillSpeed = 1;
    step();
    EXPECT_EQ(particles->particleCount(), 0);
}

TEST_F(FallingParticle, MeetsOnlyWhatItIsToldTo) {
    using Set = std::function<void(ParticleCollision&)>;
    // Each of these alone must let the particle fall through: collisions switched off, the floor's
    // layer left out, planes of which none are given, or collisions in 2D, which do not know this
    // floor.
    for (const Set& set : {Set([](auto& c) { c.enabled = false; }), Set([](auto& c) { c.collidesWith = ~1; }),
                           Set([](auto& c) { c.type = ParticleCollisionType::planes; }),
                           Set([](auto& c) { c.mode = ParticleCollisionMode::collision2D; })}) {
        // Kept and put back after each round, so that no setting carries over to the next.
        const ParticleCollision before = particles->collision;
        set(particles->collision);
        particles->clear();
        particles->emit(1);
        step(60);
        // After 1.2 seconds of free fall it is far below the floor's top; had it met the floor, it
        // would be no lower than 0.2.
        EXPECT_LT(height(), -1);
        particles->collision = before;
    }
}

} // namespace
