// Scenes to look at: particles.png and sparks.png beside the test program.
#include "stage/core/files.h"
#include "stage/core/random.h"
#include "stage/effects/particle_renderer.h"
#include "stage/effects/start.h"
#include "stage/effects/strip_renderers.h"
#include "stage/graphics/environment.h"
#include "stage/graphics/image_codec.h"
#include "stage/physics/ray_cast.h"
#include "stage/scene/resources.h"
#include "support/picture.h"

using namespace stage;

namespace {

// A soft round spot.
Asset<Texture> spot() {
    auto texture = makeAsset<Texture>(32, 32);
    for (int y = 0; y < 32; ++y)
        for (int x = 0; x < 32; ++x) {
            // 15.5 is the middle of pixels 0 to 31. The four innermost pixels lie 0.05 away and
            // get an alpha of 0.95, the middle of an edge gets 0, and in the corners, 1.41 away,
            // clamping keeps it from going below 0.
            const float away = length(Vector2{float(x) - 15.5f, float(y) - 15.5f}) / 15.5f;
            texture->setPixel(x, y, {1, 1, 1, clamp(1 - away, 0, 1)});
        }
    texture->wrap = Wrap::clamp;
    texture->apply();
    return texture;
}

enum class Blending { over, glowing };
// Without a texture, or with Blending::over, the material keeps what the shader itself sets for
// that property.
Asset<Material> effectMaterial(Blending blending, const Asset<Texture>& texture = {}) {
    auto material = makeAsset<Material>(Shader::find("Vorko/Particle"));
    if (texture) material->set("_MainTex", texture);
    if (blending == Blending::glowing) material->set("_DstBlend", 1);
    return material;
}

// Adding the system brings its renderer along, which is why the renderer can be asked for at once.
Ref<ParticleSystem> particles(const Vector3& position, const Asset<Material>& material) {
    const auto object = newObject("particles");
    object->setPlacement(position, Quaternion::euler(-90, 0, 0)); // z upwards
    const auto system = object->add<ParticleSystem>();
    object->component<ParticleRenderer>()->setSharedMaterial(material);
    return system;
}

// Both inner tangents equal the slope between the two keys, which makes the curve straight. From 1
// to 0.2 the slope is -0.8 and the value halfway 0.6.
Curve line(float from, float to) { return Curve({{0, from, 0, to - from}, {1, to, to - from, 0}}); }

} // namespace

TEST_F(PictureTest, example) {
    startEffects(app);
    // A fixed seed gives the same particles in every run; the pixels checked below depend on it.
    chance() = Random(1);
    camera->object()->setPlacement({0, 2, -7}, Quaternion::euler(8, 0, 0));
    camera->clear = CameraClear::color;
    camera->background = {0.08f, 0.1f, 0.16f};
    sun->intensity = 0.4f;
    // Its centre at -0.6 and its height of 1.2 put its top at 0, the ground for all that follows.
    const auto floor = place("Box", {0, -0.6f, 10}, {0.4f, 0.42f, 0.45f});
    floor->object()->setLocalScale({60, 1.2f, 60});

    const auto soft = effectMaterial(Blending::glowing, spot());
    soft->setKeyword("SOFTPARTICLES_ON", true);
    const auto fire = particles({-2.6f, 0.05f, 0}, soft);
    fire->main.prewarm = true;
    fire->main.startLifeTime = {0.8f, 1.4f};
    fire->main.startSpeed = {1, 1.8f};
    fire->main.startSize = {MinMaxCurve(0.5f, 0.9f), 1, 1};
    fire->emission.rateOverTime = 70;
    fire->shape.radius = 0.35f;
    fire->shape.angle = 6;
    fire->colorOverLifetime.enabled = fire->sizeOverLifetime.enabled = true;
    // The alpha climbs from 0 to 0.5 within the first 0.15 of a life and sinks back to 0 at its
    // end, so no flame appears or vanishes suddenly.
    fire->colorOverLifetime.color = Gradient(
        {{{1, 0.8f, 0.35f}, 0}, {{1, 0.4f, 0.1f}, 0.4f}, {{0.5f, 0.08f, 0.02f}, 1}}, {{0, 0}, {0.5f, 0.15f}, {0, 1}});
    fire->sizeOverLifetime.size[0] = {1, line(1, 0.2f)};
    place("Box", {-2.1f, 0.4f, -0.9f}, {0.5f, 0.5f, 0.6f})->object()->setLocalScale({0.5f, 0.8f, 0.2f}); // hides some

    const auto sparks = particles({-0.4f, 0.1f, 0}, effectMaterial(Blending::glowing, spot()));
    sparks->main.startLifeTime = {0.8f, 1.2f};
    sparks->main.startSpeed = {4, 6};
    sparks->main.startSize = {0.06f, 1, 1};
    sparks->main.startColor = Color{1, 0.8f, 0.4f};
    sparks->main.gravityModifier = 1;
    sparks->emission.rateOverTime = 120;
    sparks->shape.radius = 0.05f;
    sparks->object()->component<ParticleRenderer>()->renderMode = ParticleRenderMode::stretch;
    sparks->object()->component<ParticleRenderer>()->velocityScale = 0.06f;

    const auto pieces = particles({1.8f, 0.1f, 0.5f}, makeAsset<Material>(Shader::find("Vorko/Scene/Base")));
    pieces->main.startLifeTime = 1.5f;
    pieces->main.startSpeed = {4, 7};
    pieces->main.startSize = {MinMaxCurve(0.15f, 0.35f), 1, 1};
    pieces->main.startRotation3D = true;
    pieces->main.startRotation = {MinMaxCurve(0, 6), MinMaxCurve(0, 6), MinMaxCurve(0, 6)};
    pieces->main.startColor = {Color{0.9f, 0.5f, 0.3f}, Color{0.4f, 0.6f, 0.9f}};
    pieces->main.gravityModifier = 1;
    pieces->emission.rateOverTime = 25;
    pieces->rotationOverLifetime.enabled = pieces->rotationOverLifetime.separateAxes = true;
    pieces->rotationOverLifetime.angularVelocity = {3, 2, 1};
    const auto shown = pieces->object()->component<ParticleRenderer>();
    shown->renderMode = ParticleRenderMode::mesh;
    shown->alignment = ParticleAlignment::world;
    shown->mesh = loadAsset<Mesh>("Models/Primitive_Wedge");

    const auto flying = place("Sphere", {}, {0.9f, 0.9f, 0.95f});
    flying->object()->setLocalScale(Vector3::one * 0.25f);
    const auto trail = flying->object()->add<TrailRenderer>();
    trail->setSharedMaterial(effectMaterial(Blending::glowing));
    trail->time = 1;
    trail->setStartWidth(0.25f);
    trail->setEndWidth(0);
    trail->colorGradient = Gradient({{{0.5f, 0.8f, 1}, 0}, {{0.2f, 0.2f, 1}, 1}}, {{0.9f, 0}, {0, 1}});

    for (const float x : {3.3f, 4.6f})
        place("Cylinder", {x, 0.6f, 1}, {0.7f, 0.7f, 0.7f})->object()->setLocalScale({0.12f, 1.2f, 0.12f});
    const auto rope = newObject("rope")->add<LineRenderer>();
    rope->setSharedMaterial(effectMaterial(Blending::over));
    rope->widthMultiplier = 0.05f;
    rope->colorGradient = Gradient({{{0.9f, 0.7f, 0.3f}, 0}}, {{1, 0}});
    // Hangs the rope as a parabola between the two posts. Both ends are at 1.15, and the middle,
    // where at * (1 - at) is 0.25, sags by 0.4 to 0.75.
    for (int i = 0; i <= 16; ++i) {
        const float at = float(i) / 16;
        rope->points.push_back({lerp(3.3f, 4.6f, at), 1.15f - 1.6f * at * (1 - at), 1});
    }

    camera->setEnabled(false); // until there is something to see
    // The hundredth step reaches a turn of 6, just short of a full round at 6.28, so the trail
    // does not run into its own beginning.
    const auto flight = [](int i) {
        const float turn = float(i) * 0.06f;
        return Vector3{2.6f * std::sin(turn), 2.9f + 0.5f * std::cos(turn * 2), 1.5f * std::cos(turn)};
    };
    for (int i = 0; i <= 100; ++i) {
        flying->object()->setPosition(flight(i));
        // Switched on before the last step, so that this step draws the picture captured below.
        if (i == 100) camera->setEnabled(true);
        step();
    }
    const auto picture = captureScreen();
    writeFile(programFolder() + "/particles.png", toPng(*picture));
    // Red less blue at the pixel where a place is seen. The background gives -0.08 and the floor's
    // colour is bluish too, so neither can pass for fire or for the trail. The place has to lie
    // inside the picture, as the pixel is read without a check.
    const auto warmth = [&](const Vector3& place) {
        const Vector3 at = camera->worldToScreen(place);
        const Color seen = picture->pixel(int(at.x), int(at.y));
        return seen.r - seen.b;
    };
    EXPECT_GT(warmth({-2.8f, 0.6f, 0}), 0.3f) << "fire";
    // The point is on the front face of the box, whose centre is at -0.9 and whose depth is 0.2.
    // The box is slightly blue itself, so a value above 0 would mean that the fire is drawn over
    // it.
    EXPECT_LT(warmth({-2.1f, 0.4f, -1}), 0) << "what stands before it";
    EXPECT_GT(warmth({-0.4f, 0.3f, 0}), 0.3f) << "sparks";
    // The sphere was there ten steps before the picture, so this is a young part of the trail,
    // well behind the sphere itself.
    EXPECT_LT(warmth(flight(90)), -0.3f) << "a trail";
    // Point 10 hangs freely between the posts, at about x 4.11 and y 0.78.
    EXPECT_GT(warmth(rope->points[10]), 0.3f) << "a rope";
}

// Sparks fall on a board, a crate and the floor, and bounce off each.
TEST_F(PictureTest, sparks) {
    startEffects(app);
    chance() = Random(1);
    camera->object()->setPlacement({0.1f, 2, -4.8f}, Quaternion::euler(8, 0, 0));
    camera->clear = CameraClear::color;
    camera->background = {0.05f, 0.06f, 0.09f};
    sun->intensity = 0.5f;
    // The collider is added to the scaled and turned object itself, so what the sparks hit is what
    // the picture shows.
    const auto solid = [](const Vector3& position, const Vector3& size, float turned, const Color& color) {
        const auto object = place("Box", position, color)->object();
        object->setRotation(Quaternion::euler(0, 0, turned));
        object->setLocalScale(size);
        object->add<BoxCollider>();
    };
    solid({0, -0.5f, 4}, {40, 1, 20}, 0, {0.35f, 0.37f, 0.42f});
    // Turned by -24 degrees, the board has its right end lower, at about x 0 and y 1. Sparks that
    // fall on its upper half at x -1.6 are led down towards the crate, which begins at x 0.7.
    solid({-1.1f, 1.5f, 0}, {2.4f, 0.12f, 1.6f}, -24, {0.5f, 0.38f, 0.25f});
    solid({1.1f, 0.4f, 0}, {0.8f, 0.8f, 0.8f}, 0, {0.3f, 0.42f, 0.5f});

    const auto sparks = particles({-1.6f, 3.4f, 0}, effectMaterial(Blending::glowing, spot()));
    sparks->object()->setRotation(Quaternion::euler(90, 0, 0)); // z downwards
    // Positions are kept in this space, so the check below can compare y with the floor directly.
    // In local space it would be measured along the axes of the turned emitter.
    sparks->main.simulationSpace = ParticleSpace::world;
    sparks->main.startLifeTime = {2, 3};
    sparks->main.startSpeed = {0.5f, 1.5f};
    sparks->main.startSize = {0.07f, 1, 1};
    sparks->main.gravityModifier = 1;
    sparks->emission.rateOverTime = 160;
    sparks->shape.radius = 0.1f;
    sparks->shape.angle = 15;
    sparks->colorOverLifetime.enabled = true;
    sparks->colorOverLifetime.color =
        Gradient({{{1, 0.95f, 0.7f}, 0}, {{1, 0.6f, 0.2f}, 0.5f}, {{0.8f, 0.15f, 0.05f}, 1}}, {{1, 0.7f}, {0, 1}});
    sparks->collision.enabled = true;
    sparks->collision.type = ParticleCollisionType::world;
    sparks->collision.bounce = {0.4f, 0.7f};
    sparks->collision.dampen = 0.1f;
    const auto shown = sparks->object()->component<ParticleRenderer>();
    shown->renderMode = ParticleRenderMode::stretch;
    shown->lengthScale = 1;
    shown->velocityScale = 0.05f;

    camera->setEnabled(false);
    step(200);
    // The floor's top is at 0, since its centre is at -0.5 and it is 1 high. A spark at or below
    // that has gone through.
    for (const Vector3& place : sparks->particles().position) EXPECT_GT(place.y, 0);
    // The positions are checked before anything is drawn; one more step with the camera on then
    // makes the picture.
    camera->setEnabled(true);
    step();
    writeFile(programFolder() + "/sparks.png", toPng(*captureScreen()));
}
