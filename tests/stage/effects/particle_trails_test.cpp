#include "particles.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/draw_queue.h"

using namespace stage;

namespace {

// A cross-section of a trail, made from two neighbouring vertices. The position has gone through
// the placement matrix, while across and width are still measured in the mesh's own space.
struct Knot {
    Vector3 position, across;
    float width, texture;
    Color color;
};
using Strip = std::vector<Knot>;

// What a renderer would draw, with the eye far behind.
class Drawn : public DrawQueue {
public:
    std::vector<Strip> strips;
    std::vector<Vector3> normals;
    // Kept so that a test can read the same mesh once more after a second drawing, which is how
    // the shadow test sees whether its vertices were changed.
    Asset<Mesh> drawn;

    // Draws right here, as a side effect of construction. The render mode is set to none first, so
    // that the trails are what reaches add, and it stays that way on the renderer afterwards.
    Drawn(const Ref<ParticleSystem>& particles, const Ref<Camera>& eye, bool shadows = false)
        : m_eye(eye)
        , m_shadows(shadows) {
        const auto renderer = particles->object()->component<ParticleRenderer>();
        renderer->renderMode = ParticleRenderMode::none;
        renderer->draw(*this);
    }
    const Camera& camera() const override { return *m_eye; }
    bool forShadows() const override { return m_shadows; }
    // Straight down for whatever position is asked, so the shadow test can read a shift along this
    // way as a difference in y alone.
    Vector3 wayAt(const Vector3&) const override { return -Vector3::up; }
    void add(const Asset<Mesh>& mesh, int, const Asset<Material>&, const Matrix4& placement,
             const PropertyBlock*) override {
        const auto positions = mesh->positions();
        const auto colors = mesh->colors();
        const auto uv = mesh->uv(0);
        normals = mesh->normals();
        drawn = mesh;
        // One flag for each pair of vertices, set where a quad leads to that pair from the one
        // before. A pair without it begins a new strip.
        std::vector<bool> goesOn(positions.size() / 2);
        const auto indices = mesh->indices(0);
        // Six indices make a quad, and the first of them lies in its earlier pair. A quad that
        // begins at vertex 4 belongs to pair 2 and therefore marks pair 3.
        for (std::size_t i = 0; i < indices.size(); i += 6) goesOn[indices[i] / 2 + 1] = true;
        for (std::size_t i = 0; i < positions.size(); i += 2) {
            // Pair 0 can't be marked, because marks go to the pair after a quad's first one. So
            // the first pair opens a strip, and back() below has something to give.
            if (!goesOn[i / 2]) strips.emplace_back();
            const Vector3 across = positions[i + 1] - positions[i];
            strips.back().push_back(
                {placement.point(positions[i] + across / 2), across, stage::length(across), uv[i].x, colors[i]});
        }
    }

private:
    const Ref<Camera> m_eye;
    const bool m_shadows;
};

class ParticleTrail : public ParticleTest {
protected:
    // One that goes to the right with a speed of 2, for a second, and leaves all of its way behind it.
    Ref<ParticleSystem> flying(const std::function<void(ParticleSystem&)>& set = {}) {
        const auto particles = system();
        // Turns the system's forward to the right, so that the way a particle has gone can be read
        // from x.
        particles->object()->setRotation(Quaternion::euler(0, 90, 0));
        particles->emission.enabled = particles->shape.enabled = false;
        particles->main.startSpeed = 2;
        particles->trails.enabled = true;
        // With no least distance a knot is left in each step, and tests can count on that number.
        particles->trails.minVertexDistance = 0;
        // Has to come before the particle is emitted, as start values such as size and color are
        // given to it at that moment. It also comes after the defaults above, so a test can
        // override them.
        if (set) set(*particles);
        particles->emit(1);
        return particles;
    }
    std::vector<Strip> draw(const Ref<ParticleSystem>& particles) const { return Drawn(particles, eye).strips; }

    const Ref<Camera> eye = [] {
        const auto eye = newObject("eye")->add<Camera>();
        eye->object()->setPosition({0, 0, -100});
        return eye;
    }();
};

bool near(float a, float b) { return std::abs(a - b) < 1e-3f; }
// The straight distance between both ends, which equals the way gone as long as the trail doesn't
// bend.
float length(const Strip& strip) { return distance(strip.front().position, strip.back().position); }
// Goes from black to full red, so the red part of a color tells at which place of the gradient it
// was read.
const Gradient reddens({{{0, 0, 0}, 0}, {{1, 0, 0}, 1}}, {{1, 0}});

TEST_F(ParticleTrail, LooksAsItsValuesSay) {
    using Texture = ParticleTrails::TextureMode;
    // The particle moves 0.1 in each step, 1.6 in all, and s[0] is the newest knot. The start and
    // 16 steps make 17 knots. With a least distance of 0.45, knots stay at 0, 0.5, 1 and 1.5, and
    // the particle itself at 1.6 is the fifth.
    const struct {
        const char* what;
        std::function<void(ParticleSystem&)> set;
        std::function<bool(const Strip&)> isRight; // after 0.8 seconds in 16 steps, from the particle on
    } cases[] = {
        {"as it comes",
         {},
         [](auto& s) { return s.size() == 17 && near(s[0].position.x, 1.6f) && near(length(s), 1.6f); }},
        {"lifetime", [](auto& p) { p.trails.lifetime = 0.5f; }, [](auto& s) { return near(length(s), 1); }},
        {"sizeAffectsLifetime",
         [](auto& p) {
             // A size of 0.5 halves the lifetime of one second. What is left are the last 0.5
             // seconds of the way, at a speed of 2 a length of 1.
             p.trails.sizeAffectsLifetime = true;
             p.main.startSize[0] = 0.5f;
         },
         [](auto& s) { return near(length(s), 1); }},
        {"minVertexDistance", [](auto& p) { p.trails.minVertexDistance = 0.45f; },
         [](auto& s) { return s.size() == 5; }},
        {"textureMode stretch", {}, [](auto& s) { return near(s[4].texture, 0.25f) && near(s[16].texture, 1); }},
        {"textureMode tile", [](auto& p) { p.trails.textureMode = Texture::tile; },
         [](auto& s) { return near(s[16].texture, 1.6f); }},
        {"textureMode distributePerSegment",
         [](auto& p) {
             // Five knots make four segments, and each takes a quarter of the texture whatever its
             // length. So s[1] is at 0.25 although its segment is 0.1 long and the others 0.5.
             p.trails.textureMode = Texture::distributePerSegment;
             p.trails.minVertexDistance = 0.45f; // the newest segment is shorter
         },
         [](auto& s) { return near(s[1].texture, 0.25f) && near(s[4].texture, 1); }},
        {"textureMode repeatPerSegment", [](auto& p) { p.trails.textureMode = Texture::repeatPerSegment; },
         [](auto& s) { return s[16].texture == 16; }},
        {"sizeAffectsWidth", [](auto& p) { p.main.startSize[0] = 0.5f; },
         [](auto& s) { return near(s[8].width, 0.5f); }},
        {"sizeAffectsWidth off",
         [](auto& p) {
             p.main.startSize[0] = 0.5f;
             p.trails.sizeAffectsWidth = false;
         },
         [](auto& s) { return near(s[8].width, 1); }},
        {"widthOverTrail", [](auto& p) { p.trails.widthOverTrail = {1.5f, Curve({{0, 1, 0, -1}, {1, 0, -1, 0}})}; },
         [](auto& s) { return near(s[0].width, 1.5f) && near(s[8].width, 0.75f) && near(s[16].width, 0); }},
        {"inheritParticleColor", [](auto& p) { p.main.startColor = Color{0, 1, 0}; },
         [](auto& s) { return s[8].color == Color(0, 1, 0); }},
        {"inheritParticleColor off",
         [](auto& p) {
             p.main.startColor = Color{0, 1, 0};
             p.trails.inheritParticleColor = false;
         },
         [](auto& s) { return s[8].color == Color::white; }},
        {"colorOverTrail", [](auto& p) { p.trails.colorOverTrail = reddens; },
         [](auto& s) { return s[0].color == Color::black && s[16].color == Color(1, 0, 0); }},
        {"colorOverLifetime", [](auto& p) { p.trails.colorOverLifetime = reddens; },
         [](auto& s) { return near(s[0].color.r, 0.8f) && near(s[16].color.r, 0.8f); }},
        {"with its system's scale", [](auto& p) { p.object()->setLocalScale({2, 2, 2}); },
         [](auto& s) { return near(length(s), 3.2f) && near(s[8].width, 2); }},
    };
    for (const auto& [what, set, isRight] : cases) {
        const auto particles = flying(set);
        for (int i = 0; i < 16; ++i) app.step(0.05);
        const auto strips = draw(particles);
        // Stops the test when nothing was drawn, since strips[0] is read next.
        ASSERT_EQ(strips.size(), 1u) << what;
        EXPECT_TRUE(isRight(strips[0])) << what;
        destroy(particles->object());
    }
}

TEST_F(ParticleTrail, GoesWithItsParticleOrRunsOut) {
    for (const bool dies : {true, false}) {
        const auto particles = flying([=](auto& p) {
            p.trails.dieWithParticles = dies;
            // A short run without a loop, so that later nothing but the particle or its trail can
            // keep the system alive.
            p.main.loop = false;
            p.main.duration = 0.1f;
        });
        const auto lengthNow = [&] {
            const auto strips = draw(particles);
            return strips.empty() ? 0 : length(strips[0]);
        };
        for (int i = 0; i < 15; ++i) app.step(0.1);
        EXPECT_EQ(particles->particleCount(), 0);
        EXPECT_EQ(particles->isAlive(), !dies);
        // The particle dies after 1 second at x = 2. At 1.5 seconds the knots from the first half
        // second have run out, so the trail reaches from 1 to 2. The tolerance allows for one step
        // of 0.2.
        EXPECT_NEAR(lengthNow(), dies ? 0 : 1, 0.21f);
        const auto renderer = particles->object()->component<ParticleRenderer>();
        EXPECT_NEAR(renderer->bounds().size().x, dies ? 0 : 2, 0.21f) << "with its width";
        for (int i = 0; i < 10; ++i) app.step(0.1);
        EXPECT_EQ(lengthNow(), 0);
        EXPECT_FALSE(particles->isAlive());
    }
}

TEST_F(ParticleTrail, StaysInTheWorldOrGoesAlongWithTheSystem) {
    for (const bool stays : {false, true}) {
        const auto particles = flying([=](auto& p) {
            p.trails.worldSpace = stays;
            p.main.startSize[0] = 0.001f;
        });
        for (int i = 1; i <= 5; ++i) {
            app.step(0.1);
            particles->object()->setPosition({0, float(i), 0});
        }
        // One more step after the last move, so that the trail takes in the place at a height of
        // 5.
        app.step(0.1);
        const Strip strip = draw(particles).at(0);
        EXPECT_NEAR(strip.front().position.y, 5, 1e-3f);
        EXPECT_NEAR(strip.back().position.y, stays ? 0 : 5, 1e-3f);
        // A leap of 995 units. A strip drawn across it would be far longer than the 2 that are
        // allowed below.
        particles->object()->setPosition({0, 1000, 0});
        app.step(0.1);
        app.step(0.1);
        EXPECT_LT(length(draw(particles).at(0)), 2) << "it does not lead along a leap";
        destroy(particles->object());
    }
}

// Its way hardly goes to a side then, now to the left, now to the right.
TEST_F(ParticleTrail, IsWholeWhereItComesTowardsTheEye) {
    const auto particles = flying([](auto& p) {
        p.trails.worldSpace = true;
        // The particle doesn't move by itself, so its whole way comes from moving the system
        // towards the eye.
        p.main.startSpeed = 0;
    });
    for (int i = 0; i < 18; ++i) {
        constexpr float aside[] = {0, 0.1f, 0.05f};
        particles->object()->setPosition({aside[i % 3], 0, float(-i)});
        app.step(0.05);
    }
    const Strip strip = draw(particles).at(0);
    ASSERT_GT(strip.size(), 15u);
    // A negative product would mean that left and right change places between two knots, which
    // twists the quad between them.
    for (std::size_t i = 1; i < strip.size(); ++i)
        EXPECT_GT(dot(strip[i - 1].across, strip[i].across), 0) << "its edges cross at " << i;
}

TEST_F(ParticleTrail, HasItsShareOfParticlesAndOfMemory) {
    const auto particles = flying([](auto& p) {
        // A quarter of the 1 + 999 particles is 250. Chance decides which ones get a trail, hence
        // the wide tolerance.
        p.trails.ratio = 0.25f;
        p.main.maxParticles = 100'000;
        p.shape.enabled = true;
    });
    particles->emit(999);
    app.step(0.1);
    EXPECT_NEAR(double(draw(particles).size()), 250, 50);
    particles->trails.ratio = 1;
    particles->emit(90'000);
    for (int i = 0; i < 9; ++i) app.step(0.1);
    std::size_t knots = 0;
    for (const Strip& strip : draw(particles)) {
        knots += strip.size();
        EXPECT_NEAR(length(strip), 2, 0.3f);
    }
    // Nine steps with a knot in each would give about ten knots to a strip, some 900,000 for
    // 90,000 strips. The upper bound asks for far fewer, while the lengths above must stay near
    // the full way.
    EXPECT_GT(knots, 30'000u);
    EXPECT_LT(knots, 300'000u);
}

TEST_F(ParticleTrail, JoinsParticlesToRibbons) {
    const auto particles = flying([](auto& p) { p.trails.mode = ParticleTrails::Mode::ribbon; });
    const auto lengths = [&] {
        std::vector<int> lengths;
        // In tenths and rounded, so that lengths can be compared as whole numbers: 1.2 becomes 12.
        for (const Strip& strip : draw(particles)) lengths.push_back(toInt(length(strip) * 10 + 0.5f));
        return lengths;
    };
    for (int i = 0; i < 5; ++i) {
        app.step(0.1);
        particles->emit(1);
    }
    // The first particle has flown for 0.5 seconds and is 1 away, while the last one has just been
    // emitted at the origin.
    EXPECT_EQ(lengths(), std::vector{10});
    particles->object()->setPosition({-1, 0, 0});
    particles->trails.attachRibbonsToTransform = true;
    app.step(0.1);
    EXPECT_EQ(draw(particles).at(0).front().position, Vector3(-1, 0, 0));

    particles->clear();
    particles->trails.attachRibbonsToTransform = false;
    particles->trails.ribbonCount = 2;
    for (int i = 0; i < 7; ++i) {
        particles->emit(1);
        app.step(0.1);
    }
    // Seven particles are 0.2 to 1.4 away, 0.2 apart, and go to the two ribbons in turn. The first
    // ribbon has those at 1.4, 1, 0.6 and 0.2, a length of 1.2; the second reaches from 1.2 to
    // 0.4, a length of 0.8.
    auto both = lengths();
    std::ranges::sort(both);
    EXPECT_EQ(both, (std::vector{8, 12}));

    particles->clear();
    particles->trails.ribbonCount = 1;
    particles->main.simulationSpace = ParticleSpace::world;
    // Three particles at each place, 0.2 apart, make a ribbon of 0.4. In world space the first
    // three stay behind when the system leaps to 1000.
    for (const float x : {0.f, 1000.f}) {
        particles->object()->setPosition({x, 0, 0});
        for (int i = 0; i < 3; ++i) {
            app.step(0.1);
            particles->emit(1);
        }
    }
    EXPECT_EQ(lengths(), (std::vector{4, 4})) << "none leads along a leap";
    particles->trails.attachRibbonsToTransform = true;
    EXPECT_EQ(lengths(), (std::vector{4, 4})) << "nor back from the object";
}

TEST_F(ParticleTrail, IsLitAndStepsOutOfItsOwnShadow) {
    const auto particles = flying();
    app.step(0.8);
    EXPECT_TRUE(Drawn(particles, eye).normals.empty());
    particles->trails.generateLightingData = true;
    particles->trails.shadowBias = 0.25f;
    const Drawn lit(particles, eye);
    // Read before the shadow is drawn, to be compared with the same mesh afterwards.
    const auto seen = lit.drawn->positions();
    const Drawn shadow(particles, eye, true);
    EXPECT_LT(lit.normals.at(0).z, -0.99f);
    // The shadow's strip lies 0.25 further along wayAt, which is down, while the lit one stays
    // where it was.
    EXPECT_FLOAT_EQ(lit.strips.at(0)[0].position.y - shadow.strips.at(0)[0].position.y, 0.25f);
    EXPECT_EQ(lit.drawn->positions(), seen) << "the camera's picture is still to be drawn";
}

} // namespace
