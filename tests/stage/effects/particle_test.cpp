/*
 * Tests particle systems, line renderers and trail renderers by running an app in fixed steps and
 * looking at the outcome. The first group sets a system's modules, emits or waits, and reads the
 * particle arrays directly. The second group draws on a tiny picture and reads its pixels, so what
 * it checks has passed through renderer, material and camera. The two meet in the robustness
 * tests, where odd settings have to leave particle counts within their limits and bounds finite.
 * Expected values are mostly worked out by hand from rate, speed, size or area, so a changed
 * default in the library or the fixtures shifts them.
 */
#include "particles.h"
#include "stage/core/random.h"
#include "stage/effects/particle_renderer.h"
#include "stage/effects/strip_renderers.h"
#include "stage/graphics/frame_stats.h"
#include "stage/physics/ray_cast.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"
#include "support/print_maths.h"
#include "support/small_picture.h"
#include <limits>
#include <set>

using namespace stage;

namespace {

// The counts pin down two defaults: ten particles a second, and a life of one second, which is why
// the number levels off at 10.
TEST_F(ParticleTest, ComeAtTheirRateAndRunOut) {
    const auto particles = system();
    // Half an interval ahead, so that each later check falls midway between two births: after 0.15
    // s 1.5 particles are due and one is there, after 0.25 s two. Without it, rounding in the sum
    // of the steps could decide the count.
    app.step(0.05);
    for (int i = 0; i < 30; ++i) {
        app.step(0.1);
        EXPECT_EQ(particles->particleCount(), std::min(i + 1, 10)) << i;
    }
    particles->stop();
    // Stopping ends the births but not the particles. Half a second later the older half is gone,
    // and after 1.1 s the last one has outlived its second.
    EXPECT_TRUE(particles->isStopped() && particles->isAlive());
    app.step(0.5);
    EXPECT_EQ(particles->particleCount(), 5);
    app.step(0.6);
    EXPECT_FALSE(particles->isAlive());
}

TEST_F(ParticleTest, StandStillWhilePausedOrInactive) {
    const auto particles = system();
    // A child of the first system, there to show that pausing and stop(true) reach down to it.
    const auto below = system(particles->object());
    const auto places = [&] {
        const auto& positions = particles->particles().position;
        // A copy, because the reference follows the live array and a later comparison would
        // otherwise hold it against itself.
        return std::vector<Vector3>(positions.begin(), positions.end());
    };
    step(31);
    const auto then = places();
    ASSERT_EQ(then.size(), 6u);
    particles->pause();
    EXPECT_TRUE(below->isPaused());
    step(30);
    EXPECT_EQ(places(), then);
    particles->play();
    particles->object()->setActive(false);
    // Frames pass while the object is inactive. If that time were made up for on activation, or if
    // deactivation cleared the system, the checks after it would fail.
    step(30);
    EXPECT_EQ(places(), then);
    particles->object()->setActive(true);
    step();
    EXPECT_NE(places(), then);
    EXPECT_GE(particles->particleCount(), 6);
    particles->stop(true);
    EXPECT_EQ(particles->particleCount() + below->particleCount(), 0);
    // Each activation plays it.
    particles->object()->setActive(false);
    particles->object()->setActive(true);
    EXPECT_TRUE(particles->isPlaying());
}

TEST_F(ParticleTest, OneWithoutLoopEndsWithItsStopAction) {
    const auto particles = system();
    particles->main.loop = false;
    particles->main.duration = 0.5f;
    particles->main.startDelay = 0.2f;
    particles->main.stopAction = ParticleStopAction::disable;
    particles->emission.rateOverTime = 0;
    // The first burst gives 4 at once, the second gives 2 three times, 0.1 s apart, and the third
    // has a chance of 0, so its 100 must not come. That makes 4 + 3 * 2 = 10.
    particles->emission.bursts = {{0, 4, 1, 0.01f, 1}, {0.1f, 2, 3, 0.1f, 1}, {0, 100, 1, 0.01f, 0}};
    // Still within the delay of 0.2 s. The next step reaches 0.25 s, which is 0.05 s into the run:
    // the first burst has come, the second one starts at 0.1 s.
    app.step(0.15);
    EXPECT_EQ(particles->particleCount(), 0);
    app.step(0.1);
    EXPECT_EQ(particles->particleCount(), 4);
    app.step(0.5);
    EXPECT_EQ(particles->particleCount(), 10);
    // At 0.75 s the run of 0.5 s after the delay is over, yet the object stays active: the stop
    // action waits for the last particle to die. One more second outlasts them.
    EXPECT_TRUE(particles->isStopped());
    EXPECT_TRUE(particles->object()->activeSelf());
    for (int i = 0; i < 10; ++i) app.step(0.1);
    EXPECT_FALSE(particles->object()->activeSelf());
}

// Seen from the side: what a module does to where particles are after a second.
TEST_F(ParticleTest, MoveAsTheirModulesSay) {
    // Gives one particle a second of life in 100 small steps and returns where it is in the world.
    // The defaults send it along z at 5 a second, so from z = 1 it comes to 6 if nothing
    // interferes. The settings are made before emit, since start values are taken at birth.
    const auto after = [&](const std::function<void(ParticleSystem&)>& set) {
        const auto particles = system();
        particles->main.startLifeTime = 10;
        particles->emission.enabled = particles->shape.enabled = false;
        particles->object()->setPosition({0, 0, 1});
        set(*particles);
        particles->emit(1);
        for (int i = 0; i < 100; ++i) app.step(0.01);
        const Vector3 place = particles->toWorld().point(particles->particles().position[0]);
        destroy(particles->object());
        return place;
    };
    // The tolerance has to cover the error of stepping: under gravity, adding up steps of 0.01 s
    // can be off by about 9.8 * 0.01 / 2 = 0.05.
    const auto near = [](const Vector3& a, const Vector3& b) { return distance(a, b) < 0.1f; };
    EXPECT_PRED2(near, after([](auto&) {}), Vector3(0, 0, 6));
    // The object's scale stretches the way as well: 1 + 5 * 2 = 11. With the scaling mode of the
    // next case it leaves the speed alone, and the result is 6 again.
    EXPECT_PRED2(near, after([](auto& p) { p.object()->setLocalScale({1, 1, 2}); }), Vector3(0, 0, 11));
    EXPECT_PRED2(near, after([](auto& p) {
                     p.object()->setLocalScale({1, 1, 2});
                     p.main.scalingMode = ParticleScaling::shape;
                 }),
                 Vector3(0, 0, 6));
    EXPECT_PRED2(near, after([](auto& p) { p.main.gravityModifier = 1; }), Vector3(0, -4.9f, 6));
    // The world's down, whichever way the object lies.
    EXPECT_PRED2(near, after([](auto& p) {
                     p.object()->setRotation(Quaternion::euler(0, 0, 90));
                     p.main.gravityModifier = 1;
                 }),
                 Vector3(0, -4.9f, 6));
    // A steady push of 2 for a second moves it by 2 / 2 = 1 to the side, while the way along z
    // stays as it was.
    EXPECT_PRED2(near, after([](auto& p) {
                     p.forceOverLifetime.enabled = true;
                     p.forceOverLifetime.force[0] = 2;
                 }),
                 Vector3(1, 0, 6));
    // The modifier also scales the velocity that the module itself adds: 3 * 0.5 = 1.5.
    EXPECT_PRED2(near, after([](auto& p) {
                     p.main.startSpeed = 0;
                     p.velocityOverLifetime.enabled = true;
                     p.velocityOverLifetime.velocity[1] = 3;
                     p.velocityOverLifetime.speedModifier = 0.5f;
                 }),
                 Vector3(0, 1.5f, 1));
    // The limit holds for the speed after the modifier. With full dampening the particle covers 1
    // unit in the second, from z = 1 to 2; a modifier applied after the limit would take it to 3.
    EXPECT_PRED2(near, after([](auto& p) {
                     p.limitVelocityOverLifetime.enabled = true;
                     p.limitVelocityOverLifetime.dampen = 1;
                     p.velocityOverLifetime.enabled = true;
                     p.velocityOverLifetime.speedModifier = 2;
                 }),
                 Vector3(0, 0, 2));
    // A quarter round, at a distance of 2.
    EXPECT_PRED2(near, after([](auto& p) {
                     p.main.startSpeed = 0;
                     p.shape.enabled = p.velocityOverLifetime.enabled = true;
                     p.shape.shapeType = ParticleShapeType::singleSidedEdge;
                     // A spread over the burst puts a lone particle at the start of the edge, at x
                     // = -2. Turning by pi / 2 a second about z then takes it from (-2, 0) to (0,
                     // -2).
                     p.shape.radiusMode = ParticleSpread::burstSpread;
                     p.shape.radius = 2;
                     p.velocityOverLifetime.orbital[2] = pi / 2;
                 }),
                 Vector3(0, -2, 1));
}

// Each property has an array of its own, and random lifetimes make particles die in the middle of
// them. Here every value can be worked out from the particle's own speed, age and start size, so
// an array that was not moved along with the others shows up at once.
TEST_F(ParticleTest, KeepWhatIsTheirsWhenOthersGo) {
    const auto particles = system();
    particles->main.startLifeTime = {0.2f, 2};
    particles->main.startSpeed = {1, 9};
    particles->main.startSize[0] = {1, 2};
    particles->emission.rateOverTime = 200;
    particles->sizeBySpeed.enabled = particles->colorBySpeed.enabled = true;
    particles->sizeBySpeed.range = particles->colorBySpeed.range = {0, 10};
    // The curve rises in a straight line from 0 to 1, as its slopes are 1 at both ends. Over the
    // range 0 to 10, a speed of 5 therefore halves the size and gives a red of about 127.
    particles->sizeBySpeed.size[0] = {1, Curve({{0, 0, 0, 1}, {1, 1, 1, 0}})};
    particles->colorBySpeed.color = Gradient({{{0, 0, 0}, 0}, {{1, 1, 1}, 1}}, {});
    particles->shape.enabled = false; // they start in the middle and go straight on
    for (int i = 0; i < 300; ++i) app.step(0.01);
    const Particles& all = particles->particles();
    // Makes sure that enough particles are left for the loop to mean something.
    ASSERT_GT(all.count(), 100u);
    for (std::size_t i = 0; i < all.count(); ++i) {
        SCOPED_TRACE(i);
        const float speed = all.velocity[i].z;
        ASSERT_LT(all.age[i], all.lifetime[i]);
        ASSERT_NEAR(all.position[i].z, speed * all.age[i], 0.01f);
        ASSERT_NEAR(all.size[i].x, all.startSize[i].x * speed / 10, 0.001f);
        ASSERT_NEAR(all.color[i].r, speed / 10 * 255, 1);
        // Dead particles have to be closed up without changing the order; filling a gap with the
        // last particle would break this.
        if (i) ASSERT_LE(all.age[i], all.age[i - 1] + 0.001f) << "the oldest come first";
    }
}

// What a particle draws at random must depend on the seed and its place in the sequence, not on
// how many are emitted per call. The reach is compared too, because it has to grow to the same
// bounds in 60 small additions as in one large one.
TEST_F(ParticleTest, AreTheSameWhenEmittedOneByOne) {
    const auto emitted = [&](int times, int count) {
        const auto particles = system();
        // With a seed of its own for each system, the two could not be compared.
        particles->main.autoRandomSeed = false;
        particles->main.startSize[0] = {1, 2};
        particles->main.startColor = {{1, 0, 0}, {0, 1, 0}};
        particles->sizeBySpeed.enabled = particles->colorBySpeed.enabled = particles->colorOverLifetime.enabled = true;
        particles->sizeBySpeed.size[0] = particles->main.startSpeed = {0.5f, 3};
        particles->colorBySpeed.color = {{1, 1, 1}, {0, 0, 0}};
        for (int i = 0; i < times; ++i) particles->emit(count);
        return particles;
    };
    const auto one = emitted(1, 60), other = emitted(60, 1);
    ASSERT_EQ(one->particleCount(), 60);
    ASSERT_EQ(other->particleCount(), 60);
    for (int i = 0; i < 60; ++i) {
        EXPECT_EQ(one->particles().size[i], other->particles().size[i]);
        EXPECT_EQ(one->particles().color[i], other->particles().color[i]);
    }
    EXPECT_FLOAT_EQ(one->reach().largest, other->reach().largest);
    EXPECT_NEAR(length(one->reach().positions.extents - other->reach().positions.extents), 0, 1e-5f);
}

TEST_F(ParticleTest, StartOnTheirShape) {
    const auto particles = system();
    particles->emission.enabled = false;
    particles->main.maxParticles = 500;
    particles->shape.radius = 2;
    const auto box = loadAsset<Mesh>("Models/Primitive_Box");
    const auto largest = [](const Vector3& v) { return std::max({std::abs(v.x), std::abs(v.y), std::abs(v.z)}); };
    using V = const Vector3&;
    // Emits 200 afresh and asks the given condition of each start position and direction. The
    // count is part of the answer, as a shape that emits nothing would otherwise pass. Settings on
    // the shape stay from one case to the next.
    const auto emitted = [&](auto fits) {
        particles->clear();
        particles->emit(200);
        const Particles& all = particles->particles();
        for (std::size_t i = 0; i < all.count(); ++i)
            if (!fits(all.position[i], normalized(all.velocity[i]))) return false;
        return particles->particleCount() == 200;
    };
    ParticleShape& shape = particles->shape;
    shape.shapeType = ParticleShapeType::sphere;
    EXPECT_TRUE(emitted([](V at, V way) { return length(at) <= 2.01f && normalized(at) == way; }));
    shape.shapeType = ParticleShapeType::hemisphere;
    // Leaves just the surface, so the distance is the full radius of 2. It still holds for the
    // cone below, whose directions therefore all lean by the whole 25 degrees.
    shape.radiusThickness = 0;
    EXPECT_TRUE(emitted([](V at, V) { return std::abs(length(at) - 2) < 0.01f && at.z >= 0; }));
    shape.shapeType = ParticleShapeType::cone;
    EXPECT_TRUE(emitted([](V at, V way) { return at.z == 0 && std::abs(angle(way, Vector3::forward) - 25) < 0.1f; }));
    shape.shapeType = ParticleShapeType::circle;
    // A quarter of the circle, counted from x towards y, so neither coordinate may be negative
    // beyond rounding.
    shape.arc = 90;
    EXPECT_TRUE(emitted([](V at, V) { return at.x > -0.01f && at.y > -0.01f && at.z == 0; }));
    shape.shapeType = ParticleShapeType::boxShell;
    // A box 2 wide reaches 1 to each side, and on its shell the largest coordinate is exactly
    // that.
    shape.scale = {2, 2, 2};
    EXPECT_TRUE(emitted([&](V at, V way) { return std::abs(largest(at) - 1) < 1e-4f && way == Vector3::forward; }));
    // Turning the shape turns the directions with it: a quarter about y takes forward to right.
    shape.rotation = {0, 90, 0};
    EXPECT_TRUE(emitted([](V, V way) { return way == Vector3::right; }));
    // A number that names no shape must not stop the emission; the particles start at the middle.
    shape.shapeType = ParticleShapeType(99);
    EXPECT_TRUE(emitted([](V at, V) { return at == Vector3(); }));
}

TEST_F(ParticleTest, ShowTheRowOfTheirSheetThatIsMeant) {
    using enum ParticleTextureSheet::RowMode;
    for (const auto& [mode, rows] :
         {std::pair(custom, std::set{2}), {random, std::set{0, 1, 2, 3}}, {meshIndex, {0}}}) {
        const auto particles = system();
        auto& sheet = particles->textureSheetAnimation;
        sheet.enabled = true;
        sheet.numTilesY = 4;
        sheet.animation = ParticleTextureSheet::Animation::singleRow;
        sheet.rowMode = mode;
        sheet.rowIndex = 2;
        // Enough for the random mode to show all four rows: the chance that 50 particles miss one
        // is about 4 * 0.75^50, some two in a million.
        particles->emit(50);
        std::set<int> shown;
        for (const auto& tile : particles->particles().tile) shown.insert(tile.row);
        EXPECT_EQ(shown, rows) << int(mode);
    }
}

// Games send any number. Each frame ends, and memory stays small.
TEST_F(ParticleTest, BearAbsurdNumbers) {
    constexpr float absurd[] = {0, -1, 1e-30f, 1e30f, infinity, -infinity, NAN};
    using Set = std::function<void(ParticleSystem&, float)>;
    // Each function spoils one setting or a few related ones, so that a failure points to its
    // cause. Whole numbers go through toInt, because a plain cast of NaN, infinity or 1e30 to int
    // is undefined in C++.
    const Set sets[] = {
        [](auto& p, float x) { p.main.duration = x; },
        [](auto& p, float x) { p.main.startLifeTime = x; },
        [](auto& p, float x) { p.main.startSpeed = x; },
        [](auto& p, float x) { p.main.startSize[0] = x; },
        [](auto& p, float x) { p.main.startRotation[2] = x; },
        [](auto& p, float x) { p.main.startDelay = x; },
        [](auto& p, float x) { p.main.simulationSpeed = x; },
        [](auto& p, float x) { p.main.maxParticles = std::min(toInt(x), 100); },
        [](auto& p, float x) { p.main.gravityModifier = x; },
        [](auto& p, float x) { p.emission.rateOverTime = p.emission.rateOverDistance = x; },
        [](auto& p, float x) { p.emission.bursts = {{x, 1, 0, x, 1}, {0, x, toInt(x), x, x}}; },
        [](auto& p, float x) { p.shape.radius = p.shape.angle = p.shape.arc = p.shape.arcSpread = x; },
        [](auto& p, float x) { p.shape.scale = {x, x, x}; },
        [](auto& p, float x) { p.limitVelocityOverLifetime.dampen = x; },
        [](auto& p, float x) { p.sizeOverLifetime.size[0] = p.rotationBySpeed.angularVelocity[2] = x; },
        [](auto& p, float x) { p.colorBySpeed.range = p.textureSheetAnimation.speedRange = {x, x}; },
        [](auto& p, float x) {
            p.textureSheetAnimation.numTilesX = p.textureSheetAnimation.numTilesY = toInt(x);
            p.textureSheetAnimation.fps = x;
            p.textureSheetAnimation.startFrame = x;
        },
        [](auto& p, float x) {
            p.noise.frequency = p.noise.octaveScale = x;
            p.noise.octaveCount = toInt(x);
        },
        [](auto& p, float x) { p.noise.strength[0] = p.noise.scrollSpeed = p.noise.sizeAmount = x; },
        [](auto& p, float x) { p.noise.rotationAmount = p.noise.octaveMultiplier = x; },
        [](auto& p, float x) { p.collision.bounce = p.collision.radiusScale = x; },
        [](auto& p, float x) { p.collision.dampen = p.collision.lifetimeLoss = x; },
        [](auto& p, float x) { p.trails.lifetime = p.trails.widthOverTrail = x; },
        [](auto& p, float x) {
            p.trails.minVertexDistance = p.trails.ratio = x;
            p.trails.ribbonCount = toInt(x);
        },
        [](auto& p, float x) {
            p.main.ringBufferMode = ParticleRingBuffer::loopUntilReplaced;
            p.main.ringBufferLoopRange = {x, x / 2};
        },
    };
    // Something for the world collisions to hit. Without it, bounce, dampen and lifetimeLoss would
    // be set but not used.
    const auto floor = newObject("floor");
    floor->add<BoxCollider>()->size = {10, 1, 10};
    floor->setPosition({0, -1, 0});
    for (const float x : absurd)
        for (const Set& set : sets) {
            const auto particles = system();
            particles->main.maxParticles = 100;
            // Prewarming simulates time before the first frame, so an absurd duration, delay or
            // speed could keep it busy for ever. These settings come before the absurd one, which
            // has to be free to replace them.
            particles->main.prewarm = true;
            particles->limitVelocityOverLifetime.enabled = particles->sizeOverLifetime.enabled =
                particles->rotationBySpeed.enabled = particles->colorBySpeed.enabled =
                    particles->textureSheetAnimation.enabled = particles->noise.enabled = particles->collision.enabled =
                        particles->trails.enabled = true;
            particles->collision.type = ParticleCollisionType::world;
            particles->main.gravityModifier = 1;
            set(*particles, x);
            for (int i = 0; i < 3; ++i) {
                app.step(0.1);
                // Moving the object gives rateOverDistance a distance to work with.
                particles->object()->setPosition({float(i), 0, 0});
            }
            EXPECT_LE(particles->particleCount(), 100);
            // A single NaN or infinite position, size or trail point that got through would spread
            // into the bounds, and the sum catches it in any coordinate.
            const Bounds bounds = particles->object()->component<ParticleRenderer>()->bounds();
            EXPECT_TRUE(std::isfinite(bounds.center.sum()));
            destroy(particles->object());
        }

    // The limit on particles is one for all systems together. The first uses it up, so the 10 that
    // the second asks for find no room, and a negative number adds none. With a limit for each,
    // the sum would be 10 higher.
    const auto many = system(), more = system();
    many->main.maxParticles = more->main.maxParticles = std::numeric_limits<int>::max();
    many->emission.rateOverTime = 1e9f;
    step();
    many->emit(std::numeric_limits<int>::max());
    more->emit(std::numeric_limits<int>::min());
    more->emit(10);
    EXPECT_EQ(many->particleCount() + more->particleCount(), ParticleSystem::mostParticles);
    destroy(many->object());
    // Destroying a system has to give its particles back to the common limit, or later ones would
    // stay empty.
    more->emit(10);
    EXPECT_GE(more->particleCount(), 10);
}

// Settings inside modules are reached by a path with a dot, and a copy has to take them over along
// with the renderer's own.
TEST_F(ParticleTest, CopiesTakeOverModulesByName) {
    const auto original = newTemplate("effect");
    const auto particles = original->add<ParticleSystem>();
    EXPECT_TRUE(assign(*particles, "shape.radius", 3.f));
    EXPECT_TRUE(assign(*particles, "colorOverLifetime.enabled", true));
    original->component<ParticleRenderer>()->renderMode = ParticleRenderMode::stretch;
    const auto twin = copy(original.get());
    EXPECT_EQ(twin->component<ParticleSystem>()->shape.radius, 3);
    EXPECT_TRUE(twin->component<ParticleSystem>()->colorOverLifetime.enabled);
    // Adding a particle system brings its renderer along. A copy must fill that one instead of
    // adding a second.
    EXPECT_EQ(twin->components<ParticleRenderer>().size(), 1u);
    EXPECT_EQ(twin->component<ParticleRenderer>()->renderMode, ParticleRenderMode::stretch);
}

// On a picture of 4 x 4 pixels, from -1 to 1.
class EffectPicture : public SmallPicture {
protected:
    EffectPicture() { startEffects(app); }

    // A system whose particles come by emit alone and stay where they are born, at the object's
    // position. With no speed and no shape, what is seen depends on the size and on what the test
    // changes.
    Ref<ParticleSystem> still(float size) {
        const auto particles = newObject("particles")->add<ParticleSystem>();
        particles->emission.enabled = particles->shape.enabled = false;
        particles->main.startSpeed = 0;
        particles->main.startSize[0] = size;
        const auto renderer = particles->object()->component<ParticleRenderer>();
        renderer->setSharedMaterial(material);
        renderer->maxParticleSize = 10;
        return particles;
    }

    // The renderers of a test share it, so a texture, keyword or shader set on it reaches them all
    // and stays for the rest of that test.
    const Asset<Material> material = makeAsset<Material>(Shader::find("Vorko/Particle"));
};

TEST_F(EffectPicture, QuadsFaceTheCameraFadeAndHide) {
    const auto particles = still(1);
    particles->main.startLifeTime = 1;
    particles->colorOverLifetime.enabled = true;
    particles->colorOverLifetime.color = Gradient({{{1, 0, 0}, 0}, {{0, 0, 1}, 1}}, {{1, 0}});
    // Looks along x from the side. A quad fixed in the world's xy plane would be seen edge on and
    // leave the picture empty.
    camera->object()->setPlacement({-5, 0, 0}, Quaternion::euler(0, 90, 0));
    particles->emit(1);
    // A step of no time draws the particle at age 0, while its colour is still pure red.
    app.step(0);
    EXPECT_EQ(pixels()[5], Color(1, 0, 0));
    EXPECT_EQ(pixels()[0].r, 0);
    app.step(0.5);
    const Color half = pixels()[10];
    EXPECT_NEAR(half.r, 0.5f, 0.02f);
    EXPECT_NEAR(half.b, 0.5f, 0.02f);
    flat({-2, 0, 0}, {0, 1, 0}); // before it
    app.step(0);
    EXPECT_EQ(pixels()[5], Color(0, 1, 0));
}

// Near 20000 a float moves in steps of about 0.002. A corner 0.0027 from the centre would be
// rounded to 0.002 there and miss the pixel centres at 0.0025, so corners must be worked out
// relative to the camera and not in world coordinates.
TEST_F(EffectPicture, KeepTheirShapeFarFromTheWorldsMiddleHoweverSmallTheyAre) {
    camera->orthographicSize = 0.01f;
    for (const bool far : {false, true}) {
        const Vector3 place = far ? Vector3{20000, 20000, 20000} : Vector3();
        const auto particles = still(0.0054f); // a little more than the four pixels in the middle need
        particles->object()->setPosition(place);
        camera->object()->setPosition(place - Vector3::forward * 5);
        particles->emit(1);
        step();
        const auto seen = pixels();
        for (int i = 0; i < 16; ++i)
            EXPECT_EQ(seen[i].a, float(i == 5 || i == 6 || i == 9 || i == 10)) << i << (far ? " far out" : "");
        destroy(particles->object());

        const auto line = newObject("line")->add<LineRenderer>();
        line->setSharedMaterial(material);
        // The line runs past both sides of the picture, which is 0.02 wide here, so its two rows
        // are covered from edge to edge.
        line->points = {place - Vector3::right, place + Vector3::right};
        line->widthMultiplier = 0.0054f;
        step();
        const auto along = pixels();
        for (int i = 0; i < 16; ++i)
            EXPECT_EQ(along[i].a, float(i / 4 == 1 || i / 4 == 2)) << i << (far ? " far out" : "");
        destroy(line->object());
    }
}

// Materials may go by their coordinates, and one picture may be drawn while another one waits.
TEST_F(EffectPicture, LieInTheWorldWhoeverLooks) {
    // Paints each pixel with its position in the world. Positions handed over relative to one
    // camera would give other colours as soon as a second camera draws.
    material->setShader(readShaders(R"(
        shader     Coordinates
        queue      3000
        pass       flat: cull=0
        [vertex]
        out vec3 spot;
        void vertex() {
            spot = position;
            gl_Position = inPicture(wayTo(position));
        }
        [fragment]
        in vec3 spot;
        out vec4 result;
        void fragment() { result = vec4(spot * 0.2 + 0.5, 1); }
    )")[0]);
    const auto line = newObject("line")->add<LineRenderer>();
    line->setSharedMaterial(material);
    line->points = {{-1, -0.25f, 0}, {1, -0.25f, 0}};
    line->widthMultiplier = 0.5f;
    const auto particles = still(0.5f);
    particles->object()->setPosition({0.25f, 0.25f, 0});
    particles->emit(1);
    step();
    const auto alone = pixels();
    // The line fills the second row from the bottom, pixels 4 to 7, and the particle fills pixel
    // 10.
    EXPECT_EQ(alone[4].a + alone[10].a, 2);

    const auto eye = newObject("eye")->add<Camera>();
    eye->copyFrom(*camera);
    eye->target = makeAsset<RenderTarget>(4, 4, 24);
    // Half a unit to the left is one pixel, so the same spot of the world appears one pixel
    // further right in this picture.
    eye->object()->setPosition({-0.5f, 0, -5});
    // Disabled, it draws when render is called and not by itself in each step.
    eye->setEnabled(false);
    const Callback<GroupWork&> group([&](GroupWork& work) {
        // Draws the second picture in the middle of the first. The condition keeps the eye's own
        // drawing from starting another one without end.
        if (&work.camera != eye.get()) eye->render();
    });
    pipelineHooks().drawGroups.add(group);
    step();
    // The callback refers to locals of this test, so it must not stay registered.
    pipelineHooks().drawGroups.remove(group);
    EXPECT_EQ(pixels(), alone);
    // Makes pixels() read the eye's picture. Pixel 7 is not compared, since its spot has moved out
    // on the right.
    camera->target = eye->target;
    const auto beside = pixels();
    for (const int pixel : {4, 5, 6, 10}) EXPECT_EQ(beside[pixel + 1], alone[pixel]) << pixel;
}

TEST_F(EffectPicture, CustomDataTintsParticlesAndMovesTheirTexture) {
    const auto halves = makeAsset<Texture>(2, 1);
    halves->setPixel(0, 0, {1, 0, 0});
    halves->setPixel(1, 0, {0, 0, 1});
    halves->filter = Filter::point;
    halves->apply();
    using enum ParticleCustomStream::Mode;
    const Color red{1, 0, 0}, green{0, 1, 0}, blue{0, 0, 1}, white{1, 1, 1};
    const struct {
        const char* what;
        ParticleCustomStream first, second;
        std::vector<std::int32_t> vertexStreams;
        Asset<Texture> texture;
        Color shown;
    } cases[] = {
        {"not taken", {color, 0, {}, green}, {}, {0, 3, 4}, {}, white},
        {"the first tints", {color, 0, {}, green}, {}, {0, 3, 34, 4}, {}, green},
        {"the second tints", {vector, 0, {}, {}}, {color, 0, {}, green}, {0, 3, 34, 38, 4}, {}, green},
        {"nothing moves", {}, {}, {0, 3, 36, 4}, halves, red},
        {"two numbers of the second move", {}, {vector, 2, {0.5f, 0}, {}}, {0, 3, 36, 4}, halves, blue},
    };
    for (const auto& [what, first, second, vertexStreams, texture, color] : cases) {
        // Much larger than the picture, so the texture coordinates seen stay close to 0.5. Just
        // left of the middle that is red, and adding 0.5 moves it into the blue half.
        const auto particles = still(8);
        particles->customData = {true, first, second};
        particles->object()->component<ParticleRenderer>()->activeVertexStreams = vertexStreams;
        if (texture) material->set("_MainTex", texture);
        particles->emit(1);
        EXPECT_EQ(shown(), color) << what;
        destroy(particles->object());
    }
}

TEST_F(EffectPicture, SoftParticlesFadeWhereTheyMeetTheScene) {
    const auto particles = still(2);
    // A long life, so that the steps between the checks don't use the particle up.
    particles->main.startLifeTime = 100;
    particles->emit(1);
    const auto wall = place("Box", {0, 0, 0.75f}, {0, 0, 0}); // its front lies a quarter behind them
    EXPECT_EQ(shown(), Color(1, 1, 1));
    material->setKeyword("SOFTPARTICLES_ON", true);
    // Half of the white over a black wall is a half in linear light; the stored value is brighter
    // and has to be converted first.
    EXPECT_NEAR(toLinear(shown().r), 0.5f, 0.03f);
    wall->object()->setPosition({0, 0, 2});
    EXPECT_EQ(shown(), Color(1, 1, 1));
}

TEST_F(EffectPicture, LitOnesLookRoundAndStepOutOfTheirShadow) {
    const auto particles = still(2);
    const auto renderer = particles->object()->component<ParticleRenderer>();
    renderer->setSharedMaterial(makeAsset<Material>(Shader::find("Vorko/Scene/Base")));
    renderer->activeVertexStreams = {0, 1, 3, 4};
    particles->main.startLifeTime = 100;
    particles->emit(1);
    sun->object()->setRotation(Quaternion::euler(0, 45, 0)); // it stands on the left
    // Compares the leftmost with the rightmost pixel of a row that the particle fills. At 1 the
    // quad is lit evenly, at 0 it is shaded like a ball, and 0.5 lies in between.
    const auto leftIsBrighterBy = [&](float normalDirection) {
        renderer->normalDirection = normalDirection;
        step();
        return pixels()[4].r - pixels()[7].r;
    };
    EXPECT_NEAR(leftIsBrighterBy(1), 0, 0.01f);
    EXPECT_GT(leftIsBrighterBy(0), leftIsBrighterBy(0.5f) + 0.1f);
    EXPECT_GT(leftIsBrighterBy(0.5f), 0.1f);

    place("Box", {0, 0, 2.5f}, Color::white)->object()->setLocalScale({4, 4, 1});
    // The light goes as far along x as along z. From z = 0 to the box's front at z = 2 the shadow
    // therefore moves 2 to the right, from x = -2 to the middle of the picture.
    particles->object()->setPosition({-2, 0, 0}); // out of sight; its shadow falls on the box
    renderer->setShadowCasting(ShadowCasting::twoSided);
    sun->shadows = LightShadows::hard;
    const float dark = shown().r;
    renderer->shadowBias = 2;
    EXPECT_GT(shown().r, dark + 0.1f);
}

TEST_F(EffectPicture, QuadsStandAsTheyAreTold) {
    const auto particles = still(0);
    particles->main.startSize3D = true;
    particles->main.startSize = {1, 2, 1};
    const auto renderer = particles->object()->component<ParticleRenderer>();
    enum Stand { upright, lying };
    // Emits anew, because direction and size are taken at birth. A quad of 1 by 2 covers the two
    // middle columns when upright and the two middle rows when lying, so one pixel of each kind
    // tells them apart.
    const auto expect = [&](Stand stand, const char* when) {
        particles->clear();
        particles->emit(1);
        step();
        const auto picture = pixels();
        EXPECT_EQ(picture[1].a, stand == upright) << when; // in the middle of the lowest row
        EXPECT_EQ(picture[4].a, stand == lying) << when;   // left
    };
    expect(upright, "at first");
    camera->object()->setRotation(Quaternion::euler(0, 0, 90));
    expect(upright, "as the camera tilts");
    // Without roll the quad keeps to the world's up. The camera is still tilted by a quarter, so
    // the picture shows it lying.
    renderer->allowRoll = false;
    expect(lying, "as the world has them");
    camera->object()->setRotation({});
    particles->shape.enabled = particles->shape.alignToDirection = true;
    particles->shape.shapeType = ParticleShapeType::box;
    // A box of no size is a point. It gives each particle the same place and direction, which the
    // shape's rotation then turns: first to the right, then up.
    particles->shape.scale = {};
    particles->shape.rotation = {0, 90, 0};
    expect(lying, "on their way to the right");
    particles->shape.rotation = {-90, 0, 0};
    expect(upright, "on their way up");
    renderer->renderMode = ParticleRenderMode::mesh;
    renderer->mesh = loadAsset<Mesh>("Models/Primitive_Box");
    // A mesh points its z axis along the way, where a quad uses its height, so the long side moves
    // to z.
    particles->main.startSize = {1, 1, 2};
    camera->object()->setRotation(Quaternion::euler(0, 0, 90));
    expect(lying, "as meshes on their way up, however the camera tilts");
    camera->object()->setRotation({});
    particles->main.startSize = {1, 2, 1};
    particles->shape.alignToDirection = false;

    // 2 high and 2.5 units a second make 1 + 1, seen from the side of their way.
    renderer->renderMode = ParticleRenderMode::stretch;
    // Just enough speed to have a direction, with hardly any movement or stretch from the particle
    // itself.
    particles->main.startSpeed = 0.001f;
    renderer->lengthScale = 0.1f;
    particles->shape.rotation = {0, 90, 0};
    renderer->cameraVelocityScale = 1;
    // Tells whether the quad is long enough to cover the pixel at the left edge. The camera backs
    // away for some frames, since its speed shows only between positions. It moves along its own
    // line of sight, which leaves the rest of an orthographic picture unchanged.
    const auto reaches = [&](float speed) {
        particles->clear();
        particles->emit(1);
        for (int i = 0; i < 3; ++i) {
            camera->object()->setPosition({0, 0, -5 - speed * float(i * frame)});
            step();
        }
        return pixels()[4].a == 1;
    };
    EXPECT_FALSE(reaches(0));
    EXPECT_TRUE(reaches(1));
}

TEST_F(EffectPicture, StartOnAMeshInItsColors) {
    const auto particles = still(0.1f);
    particles->main.maxParticles = 200;
    ParticleShape& shape = particles->shape;
    shape.enabled = true;
    shape.shapeType = ParticleShapeType::mesh;
    shape.meshShapeType = ParticleMeshShape::triangle;
    shape.mesh = makeAsset<Mesh>();
    // A square from -1 to 1 whose texture coordinates run with x and y, so the left half of the
    // mesh reads the left half of the texture.
    shape.mesh->setPositions(std::vector<Vector3>{{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}});
    shape.mesh->setUv(0, std::vector<Vector2>{{0, 0}, {0, 1}, {1, 1}, {1, 0}});
    shape.mesh->setTriangles(std::vector<std::uint32_t>{0, 1, 2, 0, 2, 3});
    const auto colored = [&](const Color& color, bool leftOnly) {
        particles->clear();
        particles->emit(200);
        const Particles& all = particles->particles();
        // Where half the mesh is cut away, about half of the 200 are lost. Chance moves that
        // number by about 7 either way, so 40 is ample; with nothing cut away the count has to be
        // exact.
        EXPECT_NEAR(double(all.count()), leftOnly ? 100 : 200, leftOnly ? 40 : 0);
        for (std::size_t i = 0; i < all.count(); ++i) {
            if (leftOnly) EXPECT_LE(all.position[i].x, 0);
            EXPECT_EQ(all.startColor[i], color);
        }
    };
    const auto paint = [&](const Color& color) { shape.mesh->setColors(std::vector<Color>(4, color)); };
    colored(Color::white, false);
    // Colours of all zeros count as none; taken literally, the particles would be invisible.
    paint(Color::clear); // as meshes without colours come
    colored(Color::white, false);
    paint({0, 1, 1});
    colored({0, 1, 1}, false);
    // Green on the left, cut away on the right.
    const auto texture = makeAsset<Texture>(2, 1);
    texture->setPixels(std::vector<Color>{{0, 1, 0}, {1, 1, 1, 0}});
    texture->apply();
    shape.texture = texture;
    // Mesh colour and texture are multiplied: (0, 1, 1) times (0, 1, 0) is green.
    colored({0, 1, 0}, true);
    // Takes the colours out of play, but the transparent half still cuts particles away.
    shape.useMeshColors = shape.textureColorAffectsParticles = false;
    colored(Color::white, true);
    // Nothing is cut away any more.
    texture->setPixels(std::vector<Color>(2, Color::white));
    texture->apply();
    // The changed texture is expected to count from the next play on, so the system is started
    // again before the check.
    particles->stop();
    particles->play();
    colored(Color::white, false);
}

TEST_F(EffectPicture, StartWhereBonesHaveTakenTheMesh) {
    const auto mesh = makeAsset<Mesh>();
    mesh->setPositions(std::vector<Vector3>{{-1, 0, 0}, {0, 1, 0}, {1, 0, 0}});
    mesh->setTriangles(std::vector<std::uint32_t>{0, 1, 2});
    // Every vertex follows both bones by half. One has moved by 20 and the other by 0, so the mesh
    // lies 10 further right and its points run from 9 to 11.
    mesh->setBoneWeights(std::vector(3, BoneWeights{{0, 1}, {0.5f, 0.5f}}));
    mesh->bindPoses.resize(2);
    const auto skin = newObject("skin")->add<SkinnedRenderer>();
    const auto moved = newObject("moved");
    moved->setPosition({20, 0, 0});
    skin->setSharedMesh(mesh);
    skin->setBones({moved, newObject("still")});
    const auto particles = still(0.1f);
    particles->shape.enabled = true;
    particles->shape.shapeType = ParticleShapeType::skinnedMeshRenderer;
    particles->shape.meshRenderer = skin;
    // No step comes before this, so emit cannot rely on a skinned mesh left over from a drawn
    // frame.
    particles->emit(5);
    for (const Vector3& position : particles->particles().position) EXPECT_NEAR(position.x, 10, 1.01f);
}

// Any values, also those that no game should send.
void shuffle(const Type& type, void* at, Random& random) {
    constexpr float numbers[] = {0, 0.1f, 0.5f, 1, 1, 2, 3, -1, 50, 1e30f, infinity, NAN};
    // The upper end is exclusive. Three times out of four the pick is among the first seven,
    // ordinary numbers; otherwise it is among all twelve. If wild values were as likely
    // everywhere, few systems would get as far as emitting something.
    const auto any = [&] { return numbers[random.between(0, random.between(0, 4) ? 7 : int(std::size(numbers)))]; };
    if (type.kind == Type::boolean) *static_cast<bool*>(at) = random.between(0, 2);
    if (type.kind == Type::whole || type.kind == Type::enumeration) *static_cast<std::int32_t*>(at) = toInt(any());
    if (type.kind == Type::floating) *static_cast<float*>(at) = any();
    if (type.kind == Type::record)
        for (const Field& field : type.described().fields) shuffle(field.type(), field.in(at), random);
    if (type.kind == Type::list)
        for (std::size_t i = 0; i < type.count(at); ++i) shuffle(type.element(), type.item(at, i), random);
    // Comes last, so it replaces whatever the steps above wrote into the curve's parts with a
    // whole one: two numbers, or a factor with a curve of two keys.
    if (*type.id == typeid(MinMaxCurve))
        *static_cast<MinMaxCurve*>(at) =
            random.between(0, 2) ? MinMaxCurve(any(), any()) : MinMaxCurve(any(), Curve({{0, any()}, {1, any()}}));
}

TEST_F(EffectPicture, AnyMixOfValuesIsBorne) {
    place("Box", {0, -1, 0}, {1, 1, 1})->object()->add<BoxCollider>();
    // A fixed seed makes each run the same, so the traced number is enough to find a failing mix
    // again.
    Random random(1);
    for (int i = 0; i < 300; ++i) {
        SCOPED_TRACE(i);
        const auto particles = still(1);
        const auto renderer = particles->object()->component<ParticleRenderer>();
        particles->emission.bursts.resize(2);
        renderer->mesh = particles->shape.mesh = loadAsset<Mesh>("Models/Primitive_Box");
        particles->shape.texture = Texture::red();
        // Shuffles the same system again while particles of the previous mix are still about,
        // which a fresh one would not test.
        for (int turn = 0; turn < 3; ++turn) {
            for (const Described& each : {described(*particles), described(*renderer)})
                for (const Field& field : each.type->fields) shuffle(field.type(), field.in(each.object), random);
            // Put back after the shuffle: the check below needs a known limit, and a stop action
            // could disable or remove the object that the test goes on using.
            particles->main.maxParticles = 50;
            particles->main.stopAction = ParticleStopAction::none;
            particles->play();
            particles->emit(random.between(0, 9));
            app.step(0.1);
            EXPECT_LE(particles->particleCount(), 50);
            EXPECT_TRUE(std::isfinite(renderer->bounds().center.sum()));
        }
        destroy(particles->object());
    }
}

TEST_F(EffectPicture, CopiesOfMeshesShareALimit) {
    constexpr int most = 500'000, count = 12'000;
    std::vector<Ref<ParticleSystem>> all;
    for (int i = 0; i < 2; ++i) {
        const auto particles = all.emplace_back(still(0.01f));
        particles->main.maxParticles = count;
        const auto renderer = particles->object()->component<ParticleRenderer>();
        renderer->renderMode = ParticleRenderMode::mesh;
        renderer->mesh = loadAsset<Mesh>("Models/Primitive_Box");
        particles->emit(count);
    }
    const int vertices = loadAsset<Mesh>("Models/Primitive_Box")->vertexCount();
    // Makes sure that the two systems together really go beyond the limit. Boxes of 24 vertices,
    // for example, would make 24 * 12000 * 2 = 576000.
    ASSERT_GT(vertices * count * 2, most);
    step(2);
    const std::int64_t together = frameStats().all.triangles;
    // The division comes first and gives the whole boxes that fit into the limit; each has 12
    // triangles.
    EXPECT_LE(together, most / vertices * 12);
    destroy(all[0]->object());
    step();
    // In the first frame after the other has gone, the one left draws half of the former total, so
    // neither had been served at the other's cost.
    EXPECT_NEAR(double(frameStats().all.triangles), double(together) / 2, 20) << "each had its share";
}

TEST_F(EffectPicture, TrailsFollowAndLinesStand) {
    const auto line = newObject("line")->add<LineRenderer>();
    line->setSharedMaterial(material);
    line->points = {{-1, 0.25f, 0}, {1, 0.25f, 0}};
    line->widthMultiplier = 0.5f;
    line->colorGradient = Gradient({{{1, 0, 0}, 0}, {{0, 0, 1}, 1}}, {{1, 0}});
    line->object()->setPosition({0, -0.5f, 0});
    step();
    // The object lies 0.5 lower, which would put the line into this row if its position were
    // added. It is drawn at y = 0.25, in the row above, until useWorldSpace is turned off.
    EXPECT_EQ(pixels()[4], Color(0, 0, 0, 0)); // the points are the world's
    EXPECT_GT(pixels()[8].r, pixels()[8].b);
    EXPECT_LT(pixels()[11].r, pixels()[11].b);
    line->useWorldSpace = false;
    step();
    EXPECT_EQ(pixels()[9], Color(0, 0, 0, 0));
    EXPECT_EQ(pixels()[5].a, 1);
    // A point that is not a number together with an infinite width must lead to an empty picture,
    // not to stray triangles.
    line->points.push_back({NAN, 0, 0});
    line->setEndWidth(infinity);
    step();
    EXPECT_EQ(pixels()[5], Color(0, 0, 0, 0));
    destroy(line->object());

    const auto trail = newObject("trail")->add<TrailRenderer>();
    trail->setSharedMaterial(material);
    trail->time = 0.5f;
    trail->widthMultiplier = 2;
    for (int i = 0; i <= 20; ++i) {
        trail->object()->setPosition({float(i) * 0.1f - 1, 0, 0});
        step();
    }
    EXPECT_EQ(pixels()[4], Color(1, 1, 1));
    // The object rests while the trail goes on ageing. The left end was laid first and goes first;
    // the right end is still there.
    for (int i = 0; i < 12; ++i) step();
    EXPECT_EQ(pixels()[4], Color(0, 0, 0, 0));
    EXPECT_EQ(pixels()[7], Color(1, 1, 1));
    step(20);
    EXPECT_EQ(pixels()[7], Color(0, 0, 0, 0));
    EXPECT_LE(trail->pointCount(), 1);
}

// The short time is less than a frame at 20 and 10 pictures a second. At 2 units a second the
// trail should be 0.08 long, but a frame at 10 covers 0.2, so the end has to be cut within a
// segment and not at a point.
TEST_F(EffectPicture, TrailsAreAsLongAsTheirTimeAtAnyFrameRate) {
    for (const int rate : {60, 20, 10})
        for (const float time : {0.04f, 0.5f}) {
            const auto trail = newObject("trail")->add<TrailRenderer>();
            trail->time = time;
            // No width, so the bounds measure the length alone.
            trail->widthMultiplier = 0;
            for (int i = 0; i <= rate; ++i) {
                trail->object()->setPosition({2 * float(i) / float(rate), 0, 0});
                app.step(1.0 / rate);
            }
            const auto length = [&] { return trail->bounds().size().x; };
            EXPECT_NEAR(length(), 2 * time, 0.001f) << rate << " pictures a second";
            for (int i = 0; i <= rate; ++i) app.step(1.0 / rate);
            EXPECT_EQ(length(), 0);
            destroy(trail->object());
        }
}

// Covers trails from 0.05 * 0.5 = 0.025 to 5 * 0.5 = 2.5 units long. Once the object stops, the
// length must never grow again and must reach exactly 0 when the time is up.
TEST_F(EffectPicture, TrailsEndTheirTimeAfterTheObjectStops) {
    for (const float speed : {0.05f, 0.3f, 5.f}) {
        const auto trail = newObject("trail")->add<TrailRenderer>();
        trail->time = 0.5f;
        trail->widthMultiplier = 0;
        for (int i = 0; i <= 90; ++i) {
            trail->object()->setPosition({speed * float(i * frame), 0, 0});
            step();
        }
        const auto length = [&] { return trail->bounds().size().x; };
        // The error allowed is what the object covers in 0.06 s.
        EXPECT_NEAR(length(), speed * trail->time, 0.06f * speed) << speed;
        float last = length();
        for (int i = 0; i < 26; ++i) {
            step();
            EXPECT_LE(length(), last) << speed;
            last = length();
        }
        EXPECT_EQ(last, 0) << speed;
        destroy(trail->object());
    }
}

// Half transparent: what lies on itself is brighter.
TEST_F(EffectPicture, RibbonsDontLieOnThemselves) {
    constexpr int side = 64;
    camera->target = makeAsset<RenderTarget>(side, side, 24);
    const auto line = newObject("line")->add<LineRenderer>();
    line->setSharedMaterial(material);
    line->colorGradient = Gradient({{{1, 1, 1}, 0}}, {{0.5f, 0}});
    // Draws the points and sorts the pixels by how often they were covered. With an alpha of 0.5,
    // one layer leaves about 0.5 and two leave 0.75, so 0.55 tells them apart.
    const auto draw = [&](std::vector<Vector3> points) {
        line->points = std::move(points);
        step();
        Texture read(side, side);
        RenderTarget::setActive(camera->target);
        read.readPixels({0, 0, side, side});
        const auto all = read.pixels();
        std::array<int, 3> counts{}; // of pixels that are empty, covered once, covered more often
        for (const Color& color : all) ++counts[color.a == 0 ? 0 : color.a < 0.55f ? 1 : 2];
        return counts;
    };
    constexpr float pixel = 2.f / side;
    // Turns an area of the world into a number of pixels: each is 1/32 wide, so one square unit
    // holds 1024.
    const auto pixelsOf = [&](float area) { return area / (pixel * pixel); };

    std::vector<Vector3> bend; // much narrower than the line is wide
    for (int i = -10; i <= 20; ++i)
        bend.push_back(i < 0    ? Vector3{-0.05f * float(-i), 0.1f, 0}
                       : i > 10 ? Vector3{-0.05f * float(i - 10), -0.1f, 0}
                                : Vector3{0.1f * std::sin(pi * float(i) / 10), 0.1f * std::cos(pi * float(i) / 10), 0});
    line->widthMultiplier = 0.4f;
    const int once = draw(bend)[1], more = draw(bend)[2];
    // The arms lie at y = 0.1 and -0.1 and reach 0.2 to each side, so they overlap in a strip 0.2
    // high and 0.5 long. That is about 102 pixels, with a fifth more allowed for the edges; the
    // bend itself may add no overlap beyond that.
    EXPECT_LT(more, pixelsOf(0.5f * 0.2f) * 1.2f) << "only where both ends pass each other";
    EXPECT_GT(once, 0);

    const std::vector<Vector3> corner{{-0.5f, 0.5f, 0}, {0.5f, 0.5f, 0}, {0.5f, -0.5f, 0}};
    constexpr float half = 0.25f, disc = pi * half * half;
    line->widthMultiplier = half * 2;
    line->numCornerVertices = 20;
    // Two arms of 1 by 0.5 make 4 * half. The inner square that both cover is taken off once, and
    // the round outer corner adds a quarter of a disc, in all about 1010 pixels.
    EXPECT_NEAR(draw(corner)[1], pixelsOf(4 * half - half * half + disc / 4), 15);
    EXPECT_EQ(draw(corner)[2], 0);
    line->numCapVertices = 20;
    // The two round caps add one whole disc, about 201 pixels.
    EXPECT_NEAR(draw(corner)[1], pixelsOf(4 * half - half * half + disc * 5 / 4), 15);
    EXPECT_EQ(draw(corner)[2], 0);

    Random random(1);
    // Nothing is compared here; each draw just has to come to its end. Coordinates in thirds,
    // often 0, make points coincide and ways turn back on themselves, along with empty lists,
    // negative widths and corner counts up to the largest int.
    for (int i = 0; i < 200; ++i) { // whatever games send
        const auto any = [&] { return random.between(0, 4) ? float(random.between(-3, 4)) / 3 : 0; };
        std::vector<Vector3> points;
        for (int j = random.between(0, 6); j > 0; --j) points.push_back({any(), any(), any()});
        line->widthMultiplier = any() * 2;
        line->numCornerVertices = random.between(0, 3) ? random.between(-1, 5) : std::numeric_limits<int>::max();
        line->numCapVertices = random.between(-1, 5);
        draw(points);
    }
}

} // namespace
