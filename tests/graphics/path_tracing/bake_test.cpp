/*
 * Bakes small scenes and compares the light of their probes, or pictures drawn with it, with
 * values worked out beforehand or with what the path tracer sees. The fixture starts graphics and
 * makes the lightmap; a test adds walls and lamps, calls begin() and then finish(), which steps
 * the app until the manager reports its end. That report sets finished, baked and bytes, while
 * progress reports keep info up to date, so a test that bakes again and waits for it has to reset
 * finished. meanAt() reads a single probe back from the device.
 */
#include "graphics/path_tracing/baking_ticker.h"
#include "graphics/path_tracing/camera_based_render.h"
#include "graphics/volumetric_lightmap/volumetric_lightmap.h"
#include "graphics/volumetric_lightmap/volumetric_lightmap_feature.h"
#include "graphics/volumetric_lightmap/volumetric_lightmap_render.h"
#include "stage/core/random.h"
#include "stage/graphics/environment.h"
#include "stage/graphics/lod_group.h"
#include "stage/graphics/pipeline.h"
#include "stage/graphics/read_back.h"
#include "stage/graphics/start.h"
#include "support/app.h"
#include "support/print_maths.h"
#define GL_GLEXT_PROTOTYPES
#include <GL/glcorearb.h>
#include <gmock/gmock.h>

using namespace PathTracing;
using namespace stage;

namespace {

// A closed room with a lamp, which bakes in a moment.
class Bake : public AppTest {
protected:
    Bake() {
        startGraphics(app);
        addLightmapResources();
        addSceneExtractor();
        lightmap = newObject("light")->add<VolumetricLightmap>();
    }

    // A box around the room of this size, seen from inside.
    Asset<Material> wall(const Vector3& at, const Vector3& size, const Color& color = Color::white) {
        // All walls have this name, by which some tests find and destroy them again. Those have
        // one wall at a time, or they could get the wrong one.
        const auto object = newObject("wall");
        object->setPosition(at);
        object->setLocalScale(size);
        object->add<MeshHolder>()->setSharedMesh(loadAsset<Mesh>("Models/Primitive_Box"));
        const auto material = makeAsset<Material>(Shader::find("Vorko/Scene/Base"));
        material->set("_MainColor", color);
        object->add<MeshRenderer>()->setSharedMaterial(material);
        return material;
    }
    std::vector<Asset<Material>> room() {
        std::vector<Asset<Material>> walls;
        for (int axis = 0; axis < 3; ++axis)
            for (const float side : {-1.f, 1.f}) {
                // For axis 0 and side 1 this is a slab from x = 2 to 2.2, 4.4 by 4.4 across. The
                // space within is 4 wide, and the slabs overlap at the edges, so no light gets
                // through there. The order is -x, +x, -y, +y, -z, +z, which tests rely on when
                // they pick walls by number.
                Vector3 at, size{4.4f, 4.4f, 4.4f};
                (&at.x)[axis] = 2.1f * side;
                (&size.x)[axis] = 0.2f;
                walls.push_back(wall(at, size));
            }
        return walls;
    }
    Ref<Light> lamp(const Vector3& at, LightAdditionalData::BakeType bakeType = LightAdditionalData::BakeType::mixed) {
        const auto object = newObject("lamp");
        object->setPosition(at);
        const auto light = object->add<Light>();
        // Reaches every corner of the room from the usual places: from {0, 1, 0} the farthest is
        // sqrt(4 + 9 + 4), about 4.1, away.
        light->range = 6;
        additionalData<LightAdditionalData>(*light)->bakeType = bakeType;
        return light;
    }

    std::shared_ptr<SceneManager> begin(int samples = 4) {
        const auto manager = SceneManager::Create();
        manager->SetResourceAndExtractor(VolumetricLightmapResource::Resource(),
                                         loadAsset<SceneExtractor>("Settings/SceneExtractor"));
        // Tests change more of these settings after begin() has returned. That has an effect
        // because the bake reads them no sooner than the next step.
        manager->Setting.DetailDensity = 1;
        manager->Setting.GISetting.SamplePerPixel = samples;
        manager->Setting.GISetting.Bounces = 2;
        manager->OnFinished.add([this](const Ref<VolumetricLightmap>& result, BytesView data, float) {
            finished = true;
            // A bake that failed or was cancelled reports an empty result and no bytes.
            baked = bool(result);
            // Copied, since the view does not own what it shows.
            bytes.assign(data.begin(), data.end());
        });
        // Keeps the last message, which after a failure tells the reason.
        manager->OnProgress.add([this](const ProgressProxy& progress) { info = progress.info; });
        manager->AddBakingTicker<BakingTicker>();
        SceneManager::StartBake();
        return manager;
    }
    void finish() {
        // The bound turns a bake that hangs into a failure. The assertion below it leaves this
        // method alone, not the test that called it, so callers go on to look at baked.
        for (int i = 0; i < 500 && !finished; ++i) step();
        ASSERT_TRUE(finished);
    }
    // With a lamp. Gives its light as the engine stores it.
    Bytes bakeRoom() {
        room();
        lamp({0, 1, 0});
        begin();
        finish();
        EXPECT_TRUE(baked) << info;
        return bytes;
    }

    // What the nearest probe gives on average.
    Color meanAt(const Vector3& place) const {
        // Two textures are needed: Indirection tells for each cube of the volume which brick
        // covers it, and Ambient holds the probes of all bricks.
        const VolumetricLightData& data = *lightmap->volumetricLightData;
        const auto texel = [](const VolumetricDataLayer& layer, const Int3& at) {
            const Bytes all = bytesOnDevice(*layer.texture);
            // Texels lie by x, then y, then z, with 4 bytes each. In a layer 8 wide and 4 high,
            // {2, 1, 3} is number (3 * 4 + 1) * 8 + 2 = 106.
            const std::size_t number = (std::size_t(at.z) * layer.dimension.y + at.y) * layer.dimension.x + at.x;
            return ByteReader(BytesView(all).subspan(number * 4)).read<std::uint32_t>();
        };
        const Vector3 cubes =
            (place - lightmap->volumeMin) / lightmap->volumeSize * MathUtil::ToVector3(data.Indirection.dimension);
        const Int3 cube = MathUtil::FloorToInt(cubes);
        const std::uint32_t brick = texel(data.Indirection, cube);
        // The top byte is the brick's side in cubes, the rest its number: 0x04000007 is brick 7
        // with a side of 4. Bricks take 5 probes along each axis, so the width divided by 5 is how
        // many stand in a row.
        const int side = int(brick >> 24), number = int(brick & 0xFFFFFF), row = data.Ambient.dimension.x / 5;
        // Dividing and multiplying whole numbers rounds down to the first cube of the brick. At
        // 6.5 cubes with a side of 4 the brick begins at 4, and the place within is 2.5 / 4 * 4 =
        // 2.5 of its 4 steps.
        const Vector3 inside = (cubes - MathUtil::ToVector3(cube / side * side)) / float(side) * 4;
        // Half a step more and rounding down gives the nearest probe: 2.5 becomes 3.
        const Int3 probe = MathUtil::FloorToInt(inside + Vector3::one / 2);
        // With 5 bricks to a row, brick 7 is at {2, 1, 0}, so its probes begin at texel {10, 5,
        // 0}.
        return MathUtil::DecodeR11G11B10(texel(data.Ambient, Int3{number % row, number / row, 0} * 5 + probe));
    }

    Ref<VolumetricLightmap> lightmap;
    bool finished = false, baked = false;
    Bytes bytes;
    std::string info;
};

} // namespace

TEST_F(Bake, LeavesItsLightAndItsBytes) {
    room();
    lamp({0, 1, 0});
    begin();
    finish();
    EXPECT_TRUE(baked) << info;
    EXPECT_TRUE(lightmap->isValid());
    EXPECT_FALSE(bytes.empty());
}

// Before the first rays have come back, its light would make the room black.
TEST_F(Bake, ShowsItselfFromTheFirstLightOn) {
    room();
    lamp({0, 1, 0});
    // So many samples keep the bake busy while the loop waits for the light to be switched on. If
    // the bake ended first, the next assertion would say so.
    begin(64)->Setting.PreviewBaking = true;
    while (!finished && !globalKeyword("_VOLUMETRICGI_ON")) step();
    ASSERT_FALSE(finished);
    ASSERT_TRUE(lightmap->isValid());
    EXPECT_GT(meanAt({}).g, 0);
}

// What each wall sends out comes back from the others, and half of that from them, and so on.
TEST_F(Bake, AddsUpAllBouncesInAGlowingRoom) {
    for (const auto& material : room()) {
        // The shader's colours are given in sRGB, but the sums are done in linear light, where the
        // walls give back exactly half.
        material->set("_MainColor", toSrgb(Color{0.5f, 0.5f, 0.5f}));
        material->set("_EmissionColor", toSrgb(Color{0.2f, 0.1f, 0}));
    }
    for (const bool preview : {false, true}) {
        SCOPED_TRACE(preview);
        finished = false;
        const auto manager = begin(64);
        // After 32 halvings what is left out is too small to measure, so the finite sum can stand
        // for the endless one.
        manager->Setting.GISetting.Bounces = 32;
        manager->Setting.PreviewBaking = preview;
        finish();
        ASSERT_TRUE(baked) << info;
        // In the middle, off it, and 0.1 from a wall. Equal walls all round give the same light
        // everywhere.
        for (const Vector3& place : {Vector3{0, 0, 0}, Vector3{1.2f, -0.8f, 1}, Vector3{-1.9f, 0, 0}}) {
            const Color mean = meanAt(place);
            // The series 0.2 + 0.1 + 0.05 and so on comes to 0.2 / (1 - 0.5) = 0.4, and for green,
            // from 0.1, to 0.2.
            EXPECT_NEAR(mean.r, 0.4f, 0.03f);
            EXPECT_NEAR(mean.g, 0.2f, 0.02f);
            EXPECT_EQ(mean.b, 0) << "the sky is blue, but nothing comes in";
        }
    }

    // The same in an even grid.
    const auto manager = SceneManager::Create();
    manager->SetResourceAndExtractor(VolumetricLightmapResource::Resource(),
                                     loadAsset<SceneExtractor>("Settings/SceneExtractor"));
    manager->Setting.DetailDensity = 1;
    manager->Setting.GISetting.SamplePerPixel = 64;
    // Only prepares the scene. The render below is made and run by hand, without a ticker, so no
    // report comes and finished plays no part.
    manager->PrepareScene(false);
    VolumetricLightmapRender even(*manager, lightmap);
    even.Init().runToEnd();
    even.FrameTick().runToEnd();
    const Bytes all = bytesOnDevice(*even.ShadingData->Ambient.texture);
    const auto [w, h, d] = even.VolumeGrid;
    // The texel in the middle of the grid. In one of 8 by 8 by 8 it is (4 * 8 + 4) * 8 + 4 = 292,
    // which begins at byte 1168.
    const Color middle = MathUtil::DecodeR11G11B10(
        ByteReader(BytesView(all).subspan(4 * std::size_t(((d / 2) * h + h / 2) * w + w / 2))).read<std::uint32_t>());
    EXPECT_NEAR(middle.r, 0.4f, 0.03f);
    EXPECT_EQ(middle.b, 0);
}

TEST_F(Bake, IsBrighterNearTheLampAndDarkBeyondTheWall) {
    room();
    lamp({1, 0, 0});
    begin(64);
    finish();
    ASSERT_TRUE(baked) << info;
    // The lamp at x = 1 is 0.9 from the one place and 2.9 from the other.
    EXPECT_GT(meanAt({1.9f, 0, 0}).r, 1.2f * meanAt({-1.9f, 0, 0}).r);
    EXPECT_GT(meanAt({-1.9f, 0, 0}).r, 0.02f);
}

// In a turned room, where no coordinate is a round number.
TEST_F(Bake, IsAsBrightFarFromTheWorldsMiddle) {
    room();
    const auto house = newObject("house");
    const auto light = lamp({0, 1, 0});
    for (const auto& renderer : findComponents<MeshRenderer>())
        renderer->object()->setParent(house, Keep::localPlacement);
    // Keeps the numbers of the placement and lets the parent decide where they lead, so walls and
    // lamp move and turn with the house as one.
    light->object()->setParent(house, Keep::localPlacement);
    house->setRotation(Quaternion::euler(10, 30, 0));
    float near = 0;
    for (const Vector3& place : {Vector3(), Vector3{10000, 0, 3000}, Vector3{-8000, 500, 20000}}) {
        house->setPosition(place);
        finished = false;
        begin(64);
        finish();
        ASSERT_TRUE(baked) << info;
        const float seen = meanAt(place).r;
        // The first place is the origin and gives the measure for the others, so it has to stay
        // first in the list.
        if (place == Vector3()) near = seen;
        // At 20000, neighbouring floats are about 0.002 apart, so rays that start from a surface
        // need more care there than near the origin.
        EXPECT_NEAR(seen / near, 1, 0.05f) << place.x;
    }
}

// Surfaces of a room read the next probe behind its wall, too.
TEST_F(Bake, LetsNothingThroughThinWalls) {
    room();
    // Outside the room, whose wall ends at x = 2.2.
    lamp({4.5f, 0, 0});
    begin(32)->Setting.DetailDensity = 0.9f;
    finish();
    ASSERT_TRUE(baked) << info;
    // This probe is the nearest beyond the wall, although the lamp shines on it. It has to be
    // quite black, or the room's surfaces would take up its light. The one at 3.6, a step of 0.9
    // farther, keeps what it gets.
    EXPECT_EQ(meanAt({2.7f, 0, 0}), (Color{0, 0, 0, 1}));
    EXPECT_GT(meanAt({3.6f, 0, 0}).r, 0.01f);
}

TEST_F(Bake, ThatComesToNothingLeavesTheLightAsItWas) {
    room();
    lamp({0, 1, 0});
    // Grid, density and data get values that no bake here would give, so that any trace of a
    // failed one shows.
    lightmap->volumeGrid = {1, 2, 3};
    lightmap->densityDetail = 7;
    const auto former = lightmap->volumetricLightData = std::make_shared<VolumetricLightData>();
    // The change is made after begin() but before the first step, and the reason is looked for in
    // the last message.
    struct Case {
        const char* name;
        std::function<void(SceneManager&)> change;
        const char* reason;
    };
    const Case cases[] = {
        {"too many probes", [](SceneManager& bake) { bake.Setting.DetailDensity = 0.001f; }, "Probes Count"},
        {"no distance between probes", [](SceneManager& bake) { bake.Setting.DetailDensity = 0; },
         "cells of some size"},
        {"a distance that is none", [](SceneManager& bake) { bake.Setting.DetailDensity = NAN; }, "cells of some size"},
        {"a place that is no folder", [](SceneManager& bake) { bake.LightmapDataPath = "/dev/null/light"; }, "light"},
        {"cancelled at once", [](SceneManager&) { SceneManager::CancelBake(); }, ""},
        {"cancelled in the middle",
         [](SceneManager& bake) {
             bake.Setting.GISetting.SamplePerPixel = 0; // would go on for ever
             // Cancels from within a report, while the manager is in the middle of its own work.
             bake.OnProgress.add([](const ProgressProxy& progress) {
                 if (progress.title == "Baking") SceneManager::CancelBake();
             });
         },
         "Baking"},
    };
    for (const auto& [name, change, reason] : cases) {
        SCOPED_TRACE(name);
        finished = false;
        change(*begin());
        finish();
        EXPECT_FALSE(baked);
        EXPECT_TRUE(bytes.empty());
        EXPECT_THAT(info, testing::HasSubstr(reason));
        // Compares the pointers: the former data itself must be back or still there, not something
        // equal to it.
        EXPECT_EQ(lightmap->volumetricLightData, former);
        EXPECT_EQ(lightmap->volumeGrid, (Int3{1, 2, 3}));
        EXPECT_EQ(lightmap->densityDetail, 7);
        EXPECT_EQ(SceneManager::Instance(), nullptr);
    }
}

// Under an even sky, a thing that stands alone has the colours of its texture, wherever its shader lays that.
TEST_F(Bake, SeesTexturesWhereTheyAreDrawn) {
    pipelineRenderers()[0].features.push_back(std::make_shared<VolumetricLightmapFeature>());
    environment().ambientMode = AmbientMode::color;
    environment().ambientColor = toSrgb(Color{0.8f, 0.8f, 0.8f});
    const auto camera = newObject("camera")->add<Camera>();
    // Nothing here hands the camera to the tracer. Each test that uses one gives its camera this
    // tag.
    camera->object()->tag = "MainCamera";
    camera->object()->setPlacement({2, 1.5f, -2}, Quaternion::look({-2, -1.5f, 2}));
    camera->clear = CameraClear::color;
    camera->fieldOfView = 40;
    camera->target = makeAsset<RenderTarget>(24, 24, 24);
    const auto texture = makeAsset<Texture>(64, 64);
    // Red changes at column 20 and green at row 40. As neither is the middle and they differ, a
    // picture that is mirrored, turned or has its axes swapped would not pass for the right one.
    for (int i = 0; i < 64 * 64; ++i)
        texture->setPixel(i % 64, i / 64, {i % 64 < 20 ? 1.f : 0.2f, i / 64 < 40 ? 0.1f : 0.9f, 0.5f});
    texture->apply();
    const auto picture = [&] {
        step();
        return copyOf(camera->target)->pixels();
    };
    for (const int space : {0, 1, 2}) {
        const auto material = wall({0.1f, 0, 0}, {1, 1.3f, 0.8f});
        material->set("_MainTex", texture);
        material->set("_UVSpaceType", space);
        // The same numbers as the size of the wall, which the shader is told separately.
        material->set("_ObjectScale", Vector4{1, 1.3f, 0.8f, 0});
        material->set("_UVParams", Vector4{0.7f, 0.9f, 0.5f, 0.866f});
        const auto drawn = picture();
        const auto tracer = newObject("tracer")->add<CameraBasedRender>();
        tracer->SamplePerPixel = 8;
        while (!tracer->finished()) step();
        // Taken from the same target as before, where the finished tracer now shows its own
        // picture.
        const auto traced = picture();
        int other = 0;
        // Of the 576 pixels fewer than 115 may be off, which leaves room for edges but not for a
        // wrongly laid texture.
        for (std::size_t i = 0; i < drawn.size(); ++i) other += distance(drawn[i], traced[i]) > 0.1f;
        EXPECT_LT(other, int(drawn.size()) / 5) << space << ": edges alone may differ";
        destroy(tracer->object());
        // Has to go before the next round, which puts its wall in the same place under the same
        // name.
        destroy(findObject("wall"));
    }
}

// Whatever makes their looks, and wherever that is said.
TEST_F(Bake, SeesThingsAsTheyAreDrawn) {
    pipelineRenderers()[0].features.push_back(std::make_shared<VolumetricLightmapFeature>());
    environment().ambientMode = AmbientMode::color;
    environment().ambientColor = toSrgb(Color{0.6f, 0.6f, 0.6f});
    const auto camera = newObject("camera")->add<Camera>();
    camera->object()->tag = "MainCamera";
    camera->object()->setPosition({0, 0, -2});
    camera->clear = CameraClear::color;
    camera->background = {0, 0.5f, 0};
    camera->fieldOfView = 40;
    camera->target = makeAsset<RenderTarget>(32, 32, 24);
    const auto picture = [&] {
        step();
        return copyOf(camera->target)->pixels();
    };
    const auto halves = makeAsset<Texture>(64, 64);
    for (int i = 0; i < 64 * 64; ++i)
        halves->setPixel(i % 64, i / 64, i % 64 < 32 ? Color{0.9f, 0.2f, 0.1f} : Color{0.1f, 0.3f, 0.8f});
    halves->apply();
    const auto colored = [](MeshRenderer& thing, const Color& color) {
        // The thing gets a mesh of its own, since all walls share the primitive and would be
        // coloured with it.
        const auto mesh = thing.object()->component<MeshHolder>()->ownMesh();
        mesh->setColors(std::vector(mesh->vertexCount(), color));
    };

    // Values come from two places, the material that things may share and a block that belongs to
    // one thing. The cases set the one, the other or both, because the tracer must combine them as
    // drawing does.
    struct Case {
        const char* name;
        std::function<void(MeshRenderer& thing, Material& shared, PropertyBlock& own)> change;
    };
    const Case cases[] = {
        {"a sign that is switched off",
         [](auto&, auto&, auto& own) {
             // A colour that glows with an intensity of 0 gives nothing. A tracer that read the
             // colour alone would show a lit sign.
             own.set("_EmissionColor", Color{0.8f, 0.7f, 0});
             own.set("_EmissionIntensity", 0.f);
         }},
        {"black by its own values", [](auto&, auto&, auto& own) { own.set("_MainColor", Color::clear); }},
        {"own values beside those of its material",
         [&](auto&, auto& shared, auto& own) {
             shared.set("_MainColor", Color{0.8f, 0.4f, 0.6f});
             shared.set("_MainTex", halves);
             // The block names nothing but the smoothness, so colour and texture must still come
             // from the material.
             own.set("_Smoothness", 0.f);
         }},
        {"glows in its own colours",
         [&](auto& thing, auto& shared, auto&) {
             colored(thing, {0.5f, 1, 0.3f});
             shared.set("_MainTex", halves);
             shared.set("_MainColor", Color{0.9f, 0.6f, 0.9f});
             shared.set("_EmissionColor", Color{0, 0, 0.2f});
             shared.set("_EmissionStrength", 0.5f);
         }},
        {"a mesh without colours", [&](auto& thing, auto&, auto&) { colored(thing, Color::clear); }},
        {"a mesh whose colours do not count",
         [&](auto& thing, auto&, auto& own) {
             colored(thing, {0.9f, 0.1f, 0.1f});
             own.set("_VertexColor", 0);
         }},
        {"one part of a shared picture",
         [&](auto&, auto&, auto& own) {
             own.set("_MainTex", halves);
             // Scales by 0.5 and shifts by 0.5, so the thing shows u from 0.5 to 1, the blue half.
             own.set("_MainTex_ST", Vector4{0.5f, 1, 0.5f, 0});
         }},
        {"only casts shadows",
         [](auto&, auto& shared, auto&) { shared.setShader(Shader::find("Vorko/Scene/ShadowOnly")); }},
    };
    const auto expectSame = [&](const std::string& name, const auto& change) {
        const auto material = wall({}, {2, 2, 0.2f});
        const auto thing = findObject("wall")->component<MeshRenderer>();
        PropertyBlock own;
        // Fills own first; only then is it given to the thing.
        change(*thing, *material, own);
        thing->setBlock(own);
        const auto drawn = picture();
        const auto tracer = newObject("tracer")->add<CameraBasedRender>();
        tracer->SamplePerPixel = 8;
        tracer->MaxBounces = 1;
        while (!tracer->finished()) step();
        const auto traced = picture();
        int other = 0;
        // Stricter than in the test before, 0.05 for a pixel, and fewer than 204 of the 1024 may
        // exceed it.
        for (std::size_t i = 0; i < drawn.size(); ++i) other += distance(drawn[i], traced[i]) > 0.05f;
        EXPECT_LT(other, int(drawn.size()) / 5) << name << ": edges alone may differ";
        destroy(tracer->object());
        // The next call looks for a wall by name and must find its own.
        destroy(thing->object());
    };
    for (const auto& [name, change] : cases) expectSame(name, change);
    for (const Wrap wrap : {Wrap::repeat, Wrap::clamp, Wrap::mirror, Wrap::mirrorOnce})
        expectSame("a picture that goes on as " + std::to_string(int(wrap)), [&](auto&, auto& shared, auto&) {
            // The texture is shared by all these rounds, so each sets the way it goes on. The
            // values below carry the coordinates past the picture's edge, where alone the ways
            // differ.
            halves->wrap = wrap;
            shared.set("_MainTex", halves);
            shared.set("_UVParams", Vector4{4, 1, 0, 1});
            shared.set("_UVOffsets", Vector4{0.2f, 0, 0, 0});
        });
}

// A glowing box, seen from inside.
TEST_F(Bake, SeesBacksWhereTheyAreDrawn) {
    pipelineRenderers()[0].features.push_back(std::make_shared<VolumetricLightmapFeature>());
    environment().ambientMode = AmbientMode::color;
    environment().ambientColor = Color::black;
    // Spans from -2 to 2 on each axis, so the camera at the origin is within it and sees nothing
    // but backs.
    const auto material = wall({}, {4, 4, 4});
    material->set("_EmissionColor", Color{0.8f, 0.5f, 0.2f});
    const auto camera = newObject("camera")->add<Camera>();
    camera->object()->tag = "MainCamera";
    camera->clear = CameraClear::color;
    camera->background = Color::black;
    camera->target = makeAsset<RenderTarget>(4, 4, 24);
    const auto shown = [&] {
        step();
        return copyOf(camera->target)->pixel(2, 2);
    };
    // With 2 backs are left out and the camera sees the black behind them, with 0 they are drawn.
    for (const int cull : {2, 0}) {
        material->set("_Cull", cull);
        const Color drawn = shown();
        EXPECT_EQ(drawn.r > 0.5f, cull == 0);
        const auto tracer = newObject("tracer")->add<CameraBasedRender>();
        tracer->SamplePerPixel = 1;
        // Without bounces the tracer gives just what the wall itself sends out, which is all there
        // is in this scene.
        tracer->MaxBounces = 0;
        step(3);
        ASSERT_TRUE(tracer->ResultRT);
        const Color traced = copyOf(tracer->ResultRT, GraphicsFormat::RGBA32Float)->pixel(2, 2);
        // The tracer's result is linear and has to be turned to sRGB first. Its alpha tells
        // whether the ray met anything: 1 where the back counts, 0 where it does not.
        EXPECT_TRUE(MathUtil::Equal(toSrgb(traced), Color(drawn.r, drawn.g, drawn.b, float(cull == 0)), 0.02f)) << cull;
        destroy(tracer->object());
    }
}

TEST_F(Bake, BearsThatTheEngineClearsAndLoadsLightMeanwhile) {
    const Bytes stored = bakeRoom();
    const Vector3 size = lightmap->volumeSize;

    for (const bool cancelled : {false, true}) {
        finished = false;
        // The message of the former bake could begin with the same word, and the loop below would
        // then not wait for this one.
        info.clear();
        // Without samples a bake does not end by itself, so it is sure to be running still when it
        // is cancelled. The other one must reach its end.
        begin(cancelled ? 0 : 40);
        while (!info.starts_with("Baking...")) step();
        if (cancelled) {
            lightmap->Init(stored);
            // Time for the stored light to be loaded. The next test cancels without it.
            step(20);
            SceneManager::CancelBake();
        } else {
            // Takes the light away from under the running bake, which still has to leave its own
            // at the end.
            lightmap->Reset();
        }
        const auto loaded = lightmap->volumetricLightData;
        finish();
        EXPECT_EQ(baked, !cancelled);
        EXPECT_TRUE(lightmap->isValid());
        EXPECT_EQ(lightmap->volumeSize, size);
        // Light that was loaded during the bake is newer than what was there before it, so
        // cancelling must not bring the older back.
        if (cancelled) EXPECT_EQ(lightmap->volumetricLightData, loaded);
    }
}

// It lies where its component says, not where the light before the bake lay.
TEST_F(Bake, BearsThatLightIsStillBeingLoadedWhenItIsCancelled) {
    const Bytes stored = bakeRoom();
    finished = false;
    begin(0);
    while (!info.starts_with("Baking...")) step();
    // Far from where the room is, so that a place put back from before the bake would show.
    lightmap->volumeMin = {10, 20, 30};
    lightmap->volumeSize = {4, 5, 6};
    lightmap->Init(stored);
    SceneManager::CancelBake();
    finish();
    // The loading goes on after the bake has ended, and what it sets last is what counts.
    step(20);
    EXPECT_TRUE(lightmap->isValid());
    EXPECT_EQ(lightmap->volumeMin, (Vector3{10, 20, 30}));
    // The shaders read the place from here, so the component alone being right would not do.
    EXPECT_EQ(globalProperties().vector("_VolumeMin"), (Vector4{10, 20, 30, 0}));
}

// What is no number spoils nothing but itself.
TEST_F(Bake, LeavesOutWhatIsNoNumber) {
    const auto walls = room();
    lamp({0, 1, 0});
    Ref<Light> bad[3];
    for (auto& light : bad) light = lamp({1, 0, 0});
    // 1e38 is a number, but four of them added up exceed what a float can hold, about 3.4e38.
    for (const float number : {NAN, infinity, 1e38f}) {
        bad[0]->intensity = number;
        bad[1]->color.g = number;
        // As 1e38 is finite, it serves as brightness and colour but not as a place.
        if (!std::isfinite(number)) {
            bad[2]->object()->setPosition({number, 0, 0});
            wall({number, 0, 0}, Vector3::one);
        }
        walls[0]->set("_MainColor", Color{1, 1, number});
        walls[1]->set("_Smoothness", number);
        walls[1]->set("_Metallic", number);
        walls[2]->set("_EmissionColor", Color{0, number, 0});
        walls[3]->set("_EmissionStrength", number);
        finished = false;
        begin();
        finish();
        EXPECT_TRUE(baked) << info;
        const Color mean = meanAt({0, 0, 0});
        // One channel that is not finite spoils the sum, so a single check covers all of them. The
        // good lamp must still light the room.
        EXPECT_TRUE(std::isfinite(mean.sum()) && mean.r > 0.02f) << number << ": " << mean.r;
    }
}

// Walls whose colour says that they give back more than they get would make light out of nothing.
TEST_F(Bake, AddsNoLightOnBrightWalls) {
    const auto walls = room();
    lamp({0, 1, 0});
    const auto middle = [&](float color, float smoothness) {
        for (const auto& wall : walls) {
            wall->set("_MainColor", toSrgb(Color{color, color, color}));
            wall->set("_Smoothness", smoothness);
        }
        finished = false;
        // Enough bounces for a gain to show: walls that gave back 4 times what they get would
        // multiply light by 4 at each, about 17 million times after 12.
        begin(64)->Setting.GISetting.Bounces = 12;
        finish();
        return meanAt({0, 0, 0}).r;
    };
    const float white = middle(1, 0);
    // A colour of 4 has to count as plain white.
    EXPECT_NEAR(middle(4, 0), white, white / 10);
    EXPECT_LT(middle(1, 1), white * 1.2f);
}

// A room that gives back 0.8 of all light has five times what its walls send out.
TEST_F(Bake, LosesNoLightOnMetal) {
    const auto walls = room();
    for (const float smoothness : {0.f, 0.5f}) {
        for (const auto& wall : walls) {
            wall->set("_MainColor", toSrgb(Color{0.8f, 0.8f, 0.8f}));
            wall->set("_EmissionColor", toSrgb(Color{0.1f, 0.1f, 0.1f}));
            wall->set("_Metallic", 1.f);
            wall->set("_Smoothness", smoothness);
        }
        finished = false;
        // With 0.8 kept at each bounce, less than a thousandth is left after 32.
        begin(64)->Setting.GISetting.Bounces = 32;
        finish();
        // 0.1 / (1 - 0.8) = 0.5. A loss of a few hundredths at each bounce would already fall
        // outside the bound.
        EXPECT_NEAR(meanAt({0, 0, 0}).r, 0.5f, 0.03f) << smoothness;
    }
}

// Floor and walls below it are as bright as without the ceiling, and nothing shines through that.
TEST_F(Bake, SeesAllLightOfALampCloseToTheCeiling) {
    environment().ambientMode = AmbientMode::color;
    environment().ambientColor = Color::black;
    const auto camera = newObject("camera")->add<Camera>();
    camera->object()->tag = "MainCamera";
    camera->target = makeAsset<RenderTarget>(8, 8, 24);
    const auto mean = [&](const Vector3& from, const Vector3& way) {
        camera->object()->setPosition(from);
        camera->object()->setRotation(Quaternion::look(way));
        const auto tracer = newObject("tracer")->add<CameraBasedRender>();
        tracer->SamplePerPixel = 32;
        // Light straight from the lamp only, so that what the ceiling would throw back does not
        // blur the comparison.
        tracer->MaxBounces = 0;
        while (!tracer->finished()) step();
        float sum = 0;
        // The target has 8 by 8 pixels, hence 64.
        for (const Color& pixel : copyOf(tracer->ResultRT, GraphicsFormat::RGBA32Float)->pixels()) sum += pixel.r / 64;
        destroy(tracer->object());
        return sum;
    };
    const auto floor = [&] { return mean({}, -Vector3::up); };
    const auto side = [&] { return mean({}, Vector3::forward); };
    const auto above = [&] { return mean({0, 2, 0}, Vector3::forward); };
    wall({0, -1.1f, 0}, {4, 0.2f, 4});
    wall({0, 1, 1.1f}, {4, 4, 0.2f});
    lamp({0, 0.98f, 0});
    // Measured while there is no ceiling, so these two must come before the wall that makes one.
    const float openFloor = floor(), openSide = side();
    for (const float open : {openFloor, openSide, above()}) EXPECT_GT(open, 0.1f);
    // From y = 1 to 1.02, so the lamp at 0.98 hangs 0.02 below it. An offset or a lamp size
    // greater than that would reach into the ceiling or through it.
    wall({0, 1.01f, 0}, {4, 0.02f, 2});
    EXPECT_NEAR(floor(), openFloor, openFloor / 20);
    EXPECT_NEAR(side(), openSide, openSide / 20);
    EXPECT_EQ(above(), 0);
    // Reaches from 0.965 to 0.995 and so encloses the lamp, whose light must still get out.
    wall({0, 0.98f, 0}, {0.03f, 0.03f, 0.03f}); // the bulb
    EXPECT_NEAR(floor(), openFloor, openFloor / 20);
}

// Terrain and grass know their colours under other names, and vertices of people have some that nobody sees.
TEST_F(Bake, SeesGroundAndPeopleInTheirOwnColor) {
    pipelineRenderers()[0].features.push_back(std::make_shared<VolumetricLightmapFeature>());
    environment().ambientMode = AmbientMode::color;
    environment().ambientColor = toSrgb(Color{0.8f, 0.8f, 0.8f});
    const auto camera = newObject("camera")->add<Camera>();
    camera->object()->tag = "MainCamera";
    camera->object()->setPlacement({0, 3, 0}, Quaternion::look(-Vector3::up));
    camera->target = makeAsset<RenderTarget>(8, 8, 24);
    const auto mean = [&] {
        step();
        Vector3 sum;
        for (const Color& pixel : copyOf(camera->target)->pixels()) sum += MathUtil::ToVector3(pixel) / 64;
        return sum;
    };
    const auto terrain = loadAsset<Mesh>("Models/Primitive_Box")->copy();
    // Green with an alpha of 0. The clothes below wear this mesh as well, and their drawn colour
    // must not take it up.
    terrain->setColors(std::vector(terrain->vertexCount(), Color{0, 0.5f, 0, 0}));
    terrain->setUv(0, std::vector(terrain->vertexCount(), Vector2{0, 0.5f}));
    terrain->setUv(1, std::vector(terrain->vertexCount(), Vector2{}));
    const auto ground = makeAsset<Material>(Shader::find("Vorko/Terrain/Ground"));
    // Two of the eight layers have colours of their own and the others are plain blue, so a tracer
    // that took the wrong layer would come out blue.
    for (int layer = 0; layer < 8; ++layer) {
        const auto texture = makeAsset<Texture>(2, 2);
        for (int i = 0; i < 4; ++i)
            texture->setPixel(i % 2, i / 2,
                              layer == 1   ? Color{0.7f, 0.2f, 0.1f}
                              : layer == 5 ? Color{0.7f, 0.6f, 0.1f}
                                           : Color{0, 0, 1});
        texture->apply();
        ground->set("_Tex" + std::to_string(layer), texture);
    }
    const auto grass = makeAsset<Material>(Shader::find("Vorko/Scene/Voxel/GrassGround")),
               clothes = makeAsset<Material>(Shader::find("Vorko/Character/V4_1/Body"));
    for (const auto& look : {ground, grass, clothes}) {
        SCOPED_TRACE(look->shader()->name);
        wall({}, {9, 0.1f, 9});
        const auto object = findObject("wall");
        object->component<MeshRenderer>()->setSharedMaterial(look);
        // Grass keeps the mesh of the primitive; the other two need the colours and coordinates
        // that were set above.
        if (look != grass) object->component<MeshHolder>()->setSharedMesh(terrain);
        const Vector3 drawn = mean();
        const auto tracer = newObject("tracer")->add<CameraBasedRender>();
        tracer->SamplePerPixel = 32;
        tracer->MaxBounces = 1;
        while (!tracer->finished()) step();
        const Vector3 traced = mean();
        EXPECT_LT(length(drawn - traced), 0.15f);
        destroy(tracer->object());
        destroy(object);
    }
}

// Rays would meet the back of such a thing as often as its front, or nothing.
TEST_F(Bake, SeesTheFrontOfThingsWithoutThickness) {
    environment().ambientMode = AmbientMode::color;
    environment().ambientColor = Color::white;
    const auto camera = newObject("camera")->add<Camera>();
    camera->object()->tag = "MainCamera";
    camera->object()->setPlacement({0, 3, 0}, Quaternion::look(-Vector3::up));
    camera->target = makeAsset<RenderTarget>(8, 8, 24);
    // No thickness, hardly any, the same turned over, and none with one side mirrored: signs that
    // turn a mesh inside out must not make its front a back.
    for (const Vector3& size : {Vector3{9, 0, 9}, Vector3{9, 1e-7f, 9}, Vector3{9, -1e-7f, 9}, Vector3{-9, 0, 9}}) {
        wall({}, size);
        const auto tracer = newObject("tracer")->add<CameraBasedRender>();
        tracer->SamplePerPixel = 4;
        tracer->MaxBounces = 1;
        while (!tracer->finished()) step();
        Color mean;
        for (const Color& pixel : copyOf(tracer->ResultRT, GraphicsFormat::RGBA32Float)->pixels()) mean += pixel / 64;
        // A white surface under an even white sky is as bright as the sky.
        EXPECT_NEAR(mean.r, 1, 0.05f) << size.y;
        destroy(tracer->object());
        destroy(findObject("wall"));
    }
}

// A dark hall under a bright sky, longer than the volume with the finer light: at its ends, probes stand so far apart
// that the next one before the floor is above the roof.
TEST_F(Bake, LetsNoSkyThroughTheRoofOfALongHall) {
    environment().ambientMode = AmbientMode::color;
    environment().ambientColor = Color::white;
    const Vector3 hall{20, 3, 4};
    for (int axis = 0; axis < 3; ++axis)
        for (const float side : {-1.f, 1.f}) {
            // Slabs 0.2 thick round a space of 20 by 3 by 4. The roof lies at y = 1.6 and reaches
            // from 1.5 to 1.7, and the additional 0.4 closes the edges.
            Vector3 at, size = hall + Vector3::one * 0.4f;
            (&at.x)[axis] = ((&hall.x)[axis] / 2 + 0.1f) * side;
            (&size.x)[axis] = 0.2f;
            wall(at, size);
        }
    // Covers x from -4 to 4 only, while the hall reaches to 10 either way. The places looked at
    // below lie beyond the fine part.
    lightmap->AddVolume()->size = {8, 4, 5};
    lightmap->SetQualityLocal(VolumetricLightmap::Quality::High);
    // A bake needs some lamp, but this one is too faint to count, so brightness in the picture
    // would be the sky's.
    lamp({})->intensity = 0.002f;
    const auto camera = newObject("camera")->add<Camera>();
    camera->object()->tag = "MainCamera";
    camera->near = 0.01f;
    camera->target = makeAsset<RenderTarget>(1, 1, 24);
    begin(8)->Setting.DetailDensity = 0.5f;
    finish();
    ASSERT_TRUE(baked) << info;
    for (const float up : {-1.f, 1.f})
        for (const float x : {-9.5f, -8.5f, 8.5f, 9.5f}) {
            camera->object()->setPlacement({x, 0, 0}, Quaternion::look(Vector3::up * up));
            step();
            EXPECT_LT(toLinear(copyOf(camera->target)->pixel(0, 0)).r, 0.6f) << x << ' ' << up;
        }
}

TEST_F(Bake, NeedsALightThatIsNotOnlyDrawn) {
    room();
    // Such a lamp is left to drawing, and without another the bake has no light to begin with.
    lamp({0, 1, 0}, LightAdditionalData::BakeType::realtime);
    begin();
    finish();
    EXPECT_FALSE(baked);
    EXPECT_EQ(info, "Error: No Light or Renderer.");
}

// A red and a green wall, lit by a lamp: what is drawn with baked light looks as the path tracer sees it.
TEST_F(Bake, LooksLikeTheTracedPicture) {
    const auto walls = room();
    // By the order of room(), these are the walls at -x and +x. Their light colours what is near
    // them, which tells bounced light from that of the lamp.
    walls[0]->set("_MainColor", Color{0.8f, 0.2f, 0.15f});
    walls[1]->set("_MainColor", Color{0.2f, 0.6f, 0.2f});
    lamp({0.3f, 0.8f, 0.2f})->intensity = 2;
    pipelineRenderers()[0].features.push_back(std::make_shared<VolumetricLightmapFeature>());
    const auto camera = newObject("camera")->add<Camera>();
    camera->object()->tag = "MainCamera";
    camera->object()->setPosition({0, 0, -1.9f});
    camera->fieldOfView = 80;
    camera->target = makeAsset<RenderTarget>(16, 9, 24);
    const auto picture = [&] {
        step();
        std::vector<Color> pixels = copyOf(camera->target)->pixels();
        // Pictures come in sRGB; differences are to be measured in linear light.
        for (Color& pixel : pixels) pixel = toLinear(pixel);
        return pixels;
    };
    // The sum of all differences as a part of the light in b, so b has to be the reference. 0.06
    // means that 6 percent of it is misplaced, missing or too much.
    const auto apart = [](const std::vector<Color>& a, const std::vector<Color>& b) {
        float sum = 0, all = 0;
        for (std::size_t i = 0; i < a.size(); ++i) {
            sum += length(MathUtil::ToVector3(a[i]) - MathUtil::ToVector3(b[i]));
            all += length(MathUtil::ToVector3(b[i]));
        }
        return sum / all;
    };

    environment().ambientMode = AmbientMode::color;
    environment().ambientColor = Color::black;
    lightmap->SetQualityLocal(VolumetricLightmap::Quality::High);
    // Drawn without baked light, to show that the later agreement is the work of the bake.
    const auto before = picture();
    begin(256)->Setting.DetailDensity = 0.5f;
    finish();
    ASSERT_TRUE(baked) << info;
    // From here on this name hides the fixture's flag, which has to be checked before.
    const auto baked = picture();

    const auto tracer = newObject("tracer")->add<CameraBasedRender>();
    tracer->SamplePerPixel = 256;
    // Spreads the samples over at least 16 frames, so the test also covers results that are
    // gathered bit by bit.
    tracer->MaxSamplePerFrame = 16;
    tracer->MaxBounces = 2;
    while (!tracer->finished()) step();
    const auto traced = picture();
    EXPECT_GT(apart(before, traced), 0.2f) << "there is light that only walls can have brought";
    EXPECT_LT(apart(baked, traced), 0.06f);
    tracer->setEnabled(false);
    // Switching it on again drops what was gathered. The second picture must then agree with the
    // first, within a hundredth.
    tracer->setEnabled(true);
    EXPECT_FALSE(tracer->finished()) << "it starts anew";
    while (!tracer->finished()) step();
    EXPECT_LT(apart(picture(), traced), 0.01f);
    RenderTarget::setActive(nullptr);
}

// The finest alone is traced, or each level would stand in the other's light.
TEST_F(Bake, SeesOneLevelOfDetail) {
    room();
    lamp({0, 1, 0});
    std::vector<LodLevel> levels;
    for (const float height : {0.5f, 0.1f}) {
        const auto object = newObject("level");
        object->add<MeshHolder>()->setSharedMesh(loadAsset<Mesh>("Models/Primitive_Sphere"));
        const auto renderer = object->add<MeshRenderer>();
        renderer->setSharedMaterial(makeAsset<Material>(Shader::find("Vorko/Scene/Base")));
        levels.push_back({height, {renderer}});
    }
    newObject("thing")->add<LodGroup>()->setLevels(levels);
    const auto manager = begin(1);
    finish();
    // Six walls and one sphere; with both levels there would be 8.
    EXPECT_EQ(manager->Renderers.size(), 7u);
    EXPECT_THAT(manager->Renderers, testing::Contains(levels[0].renderers[0].as<MeshRenderer>()));
}

// Finer probes stand along the surfaces in the importance volume; those inside of things are left out.
TEST_F(Bake, IsFinerWhereThatIsImportant) {
    room();
    lamp({0, 1, 0});
    // A block from -0.95 to 0.95 in the middle of the room, with room for whole bricks inside it.
    wall({}, Vector3::one * 1.9f);
    const auto volume = lightmap->AddVolume();
    volume->size = {4, 4, 4};
    const auto bricksOfSize = [this](int size) {
        const Bytes all = bytesOnDevice(*lightmap->volumetricLightData->Indirection.texture);
        int count = 0;
        // Looks at every fourth byte, the highest of each texel, where meanAt() finds the side of
        // the brick.
        for (std::size_t i = 3; i < all.size(); i += 4) count += all[i] == size;
        return count;
    };
    int fine[2];
    for (const float culling : {1.f, 0.4f}) {
        finished = false;
        const auto manager = begin(1);
        manager->Setting.DetailDensity = 0.2f;
        manager->Setting.VoxelCullingFraction = culling;
        finish();
        ASSERT_TRUE(baked) << info;
        // The comparison gives 0 for a fraction of 1 and 1 for 0.4, so fine[1] is the count with
        // more bricks left out.
        fine[culling < 1] = bricksOfSize(1);
    }
    // A brick is 4 steps of 0.2 wide, 0.8, so the volume of 4 is 5 bricks long and touches 6 where
    // its edge falls within one.
    EXPECT_EQ(fine[0], 6 * 6 * 6) << "as many as the volume touches: no place in it is far from a wall";
    // Along each axis 2 bricks of 0.8 fit wholly into the block of 1.9, and 2 * 2 * 2 = 8.
    EXPECT_EQ(fine[0] - fine[1], 8) << "those in the middle of the block";
    EXPECT_GT(bricksOfSize(16) + bricksOfSize(4), 0);
}

TEST_F(Bake, GoesOnWhenAViewThatSharesItCloses) {
    room();
    lamp({0, 1, 0});
    const auto camera = newObject("camera")->add<Camera>();
    camera->object()->tag = "MainCamera";
    camera->target = makeAsset<RenderTarget>(4, 4, 24);
    const auto manager = begin(8);
    step(3);
    const auto view = newObject("view")->add<CameraBasedRender>();
    step(3);
    destroy(view->object());
    // The view joined a bake that was under way. Closing it must leave that bake its manager and
    // its scene.
    EXPECT_EQ(SceneManager::Instance(), manager);
    finish();
    EXPECT_TRUE(baked);
    // One that outlives the bake goes on with its scene.
    finished = false;
    begin(8);
    step(2);
    const auto later = newObject("view")->add<CameraBasedRender>();
    // Without a limit of samples this view outlives the bake, yet the manager must be gone once
    // the bake is over.
    later->SamplePerPixel = 0;
    finish();
    EXPECT_TRUE(baked);
    step(2);
    EXPECT_EQ(SceneManager::Instance(), nullptr);
    // And one whose bake ends before there is a scene finds its own.
    begin(8);
    const auto last = newObject("view")->add<CameraBasedRender>();
    last->SamplePerPixel = 1;
    // Comes before any step, so the bake has not prepared a scene that the view could take over.
    SceneManager::CancelBake();
    step(5);
    EXPECT_TRUE(last->finished());
}

TEST_F(Bake, EndsWithItsGame) {
    room();
    lamp({0, 1, 0});
    begin(0);
    step(20);
    EXPECT_FALSE(finished);
    // The bake would not end by itself, so the end that is reported must come from the loss of its
    // lightmap.
    destroy(lightmap->object());
    step(2);
    EXPECT_TRUE(finished);
    EXPECT_FALSE(baked);
}

TEST_F(Bake, LeavesNothingBehind) {
    room();
    lamp({0, 1, 0});
    const auto left = [] {
        int count = int(findComponents<Component>(true).size());
        // Buffers and textures are numbered apart, so the same name may count twice. Going through
        // the names finds what is left on the device without knowing who made it.
        for (GLuint name = 1; name < 20'000; ++name) count += glIsBuffer(name) + glIsTexture(name);
        return count;
    };
    int afterTwo = 0;
    for (int i = -2; i < 20; ++i) { // the first two make what stays for all
        finished = false;
        begin(1);
        // Every other bake is cut short, after 1 to 7 steps, so that it is caught at different
        // stages. The 2 that is added keeps the remainder from being negative at i = -1.
        if (i & 1) {
            step(1 + (i + 2) % 7);
            SceneManager::CancelBake();
        }
        finish();
        step(2);
        // Four bakes have run by then, two of them whole and two cancelled. The 18 that follow may
        // not leave anything more.
        if (i == 1) afterTwo = left();
    }
    EXPECT_LE(left(), afterTwo);
}

// Things come and go while light is baked, views open and close, and the engine changes its mind.
TEST_F(Bake, BearsWhateverHappensMeanwhile) {
    // With a fixed seed the same events come in the same order, so a failure can be repeated.
    Random chance(11);
    room();
    lamp({0, 1, 0});
    const auto camera = newObject("camera")->add<Camera>();
    camera->object()->tag = "MainCamera";
    camera->target = makeAsset<RenderTarget>(4, 4, 24);
    std::vector<Ref<SceneObject>> views;
    // Picks one at random among the things of that name. One with several components is listed
    // once for each, and if there is none the result is an empty reference, which the events pass
    // on to destroy() as it is.
    const auto any = [&](const char* name) {
        const auto all = findComponents<Component>();
        std::vector<Ref<SceneObject>> named;
        for (const auto& part : all)
            if (part->object()->name == name) named.push_back(part->object());
        return named.empty() ? Ref<SceneObject>() : named[chance.between(0, int(named.size()))];
    };
    const std::function<void()> events[] = {
        [&] {
            // A new bake begins only when none is being processed. With 0 samples it runs until
            // something ends it.
            if (const auto running = SceneManager::Instance(); !running || !running->IsProcessing())
                begin(chance.between(0, 6))->Setting.DetailDensity = chance.between(0.5f, 2.f);
        },
        [&] { SceneManager::CancelBake(); },
        [&] { lamp({chance.between(-1.f, 1.f), 0, 0})->range = chance.between(0.f, 9.f); },
        [&] { wall({chance.between(-2.f, 2.f), 0, 0}, Vector3::one * chance.between(0.f, 1.f)); },
        [&] { destroy(any("wall")); },
        [&] { destroy(any("lamp")); },
        [&] {
            if (const auto found = any("wall")) found->component<MeshHolder>()->ownMesh()->clear();
        },
        [&] { views.push_back(newObject("view")->add<CameraBasedRender>()->object()); },
        [&] { destroy(any("view")); },
        [&] { destroy(any("light")); },
        [&] { lightmap = newObject("light")->add<VolumetricLightmap>(); },
        [&] { lightmap ? void(lightmap->AddVolume()) : void(); },
    };
    for (int i = 0; i < 250; ++i) {
        // While there is a manager, one round in twelve or so passes without an event; without
        // one, each round has its event.
        if (!SceneManager::Instance() || chance.between(0, 12) > 0) events[chance.between(0, int(std::size(events)))]();
        // Takes 0 to 3 steps, so several events can fall into the same frame.
        step(chance.between(0, 4));
    }
    // Ends a bake that may still run. Nothing is compared at the end: getting here without a crash
    // is what the test asks for.
    SceneManager::CancelBake();
    step(3);
}
