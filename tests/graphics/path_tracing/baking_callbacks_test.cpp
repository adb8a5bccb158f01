#include "foundation/sandbox_behaviour.h"
#include "graphics/path_tracing/camera_based_render.h"
#include "graphics/path_tracing/scene_manager.h"
#include "graphics/volumetric_lightmap/volumetric_lightmap.h"
#include "native/engine/builders/world.h"
#include "render_host/render_host_test.h"
#include "stage/graphics/read_back.h"
#include "stage/graphics/start.h"

namespace {

using PathTracing::SceneManager;
using stage::Vector3;

struct EnginesBake : RenderHostTest {
    void* part = nullptr;
    int told = 0, length = 0;
    std::string info;
    standin::sVector3 grid{};

    EnginesBake() {
        stage::startGraphics(app);
        void* const entity = standin::createEntity(engine, standin::kType_cVolumetricLightObject, "light");
        part = standin::addComponent(engine, entity, standin::kType_sVolumetricLightComponent);
        const std::pair<const char*, standin::Value> settings[] = {
            {"_detailDensity", 1.f},  {"_voxelCullingFraction", 1.f}, {"_samplePerPixel", 2},
            {"_samplePerFrame", 0},   {"_batchPerFrame", 0},          {"_bounces", 1},
            {"_enableEmission", true}};
        for (const auto& [name, value] : settings) engine->set(part, name, value);
        // Each call overwrites info, so after a run it holds just the latest message, while told
        // counts the calls.
        engine->set(part, "updateProgress", [this](const standin::Arguments& given) {
            info = given[1].as<std::string>();
            ++told;
            return standin::Value();
        });
        // length stays 0 until light data is delivered, which is how the tests below recognise a
        // bake that produced nothing.
        engine->set(part, "setLightData", [this](const standin::Arguments& given) {
            length = given[1].as<int>();
            return standin::Value();
        });
        engine->set(part, "setVolumeGrid", [this](const standin::Arguments& given) {
            grid = {given[0].as<float>(), given[1].as<float>(), given[2].as<float>()};
            return standin::Value();
        });
        // The id 7 ties this object to the component's entity; startBake(api, 7) picks it, while
        // 99 matches nothing.
        call.createObject(api, entity, 7, {}, {0, 0, 0, 1}, {1, 1, 1});

        const auto floor = stage::newObject("floor");
        floor->setLocalScale({3, 0.5f, 3});
        floor->add<stage::MeshHolder>()->setSharedMesh(stage::loadAsset<stage::Mesh>("Models/Primitive_Box"));
        floor->add<stage::MeshRenderer>()->setSharedMaterial(
            stage::makeAsset<stage::Material>(stage::Shader::find("Vorko/Scene/Base")));
        const auto lamp = stage::newObject("lamp")->add<stage::Light>();
        lamp->object()->setPosition({0, 1, 0});
        stage::additionalData<stage::LightAdditionalData>(*lamp)->bakeType =
            stage::LightAdditionalData::BakeType::baked;
    }
    // frames is an upper limit: the loop ends as soon as the SceneManager instance is gone, so
    // run(300) returns early once a bake ends and at once if none is running.
    void run(int frames) {
        while (frames-- > 0 && SceneManager::Instance()) {
            foundation::SandboxBehaviourManager::Instance().Update();
            step();
        }
    }
};

TEST_F(EnginesBake, HandsTheLightToTheEngine) {
    call.startBake(api, 99); // nobody
    EXPECT_EQ(SceneManager::Instance(), nullptr);
    call.startBake(api, 7);
    const auto manager = SceneManager::Instance();
    run(3);
    call.startBake(api, 7);
    // Comparing pointers shows that the second request neither replaced nor restarted the bake
    // that was still in progress.
    EXPECT_EQ(SceneManager::Instance(), manager) << "one at a time";
    run(300);
    EXPECT_GT(told, 5);
    EXPECT_GT(length, 48);
    EXPECT_EQ(grid.x, 64);
}

TEST_F(EnginesBake, IsCancelledAndTellsWhatWentWrong) {
    call.startBake(api, 7);
    // A few frames let the bake get under way, so the cancel lands in the middle of it.
    run(3);
    call.cancelBake(api);
    run(300);
    EXPECT_EQ(SceneManager::Instance(), nullptr);
    EXPECT_EQ(length, 0);

    engine->set(part, "_detailDensity", 0.0001f);
    call.startBake(api, 7);
    run(300);
    EXPECT_EQ(length, 0);
    EXPECT_THAT(info, testing::HasSubstr("decrease the Density Detail"));
}

TEST_F(EnginesBake, LooksPastThingsThatOnlyCastShadows) {
    const auto camera = stage::newObject("camera")->add<stage::Camera>();
    camera->object()->tag = "MainCamera";
    camera->object()->setPosition({0, 10, -5});
    // With a 1x1 target, pixel (0, 0) is the whole image.
    camera->target = stage::makeAsset<stage::RenderTarget>(1, 1, 24);
    standin::World world(engine);
    const auto& thing =
        world.shape(standin::ePrimitiveShape::kShapeBox, "thing", stage::Color::white).at({0, 10, 0}).size({20, 20, 1});
    world.show();
    using enum standin::eShadowMode;
    for (const auto mode : {On, ShadowsOnly, Off}) {
        call.setObjectCastShadows(api, thing.id(), mode, true);
        // A fresh tracer per mode keeps samples gathered under the previous mode out of the
        // result.
        const auto tracer = stage::newObject("tracer")->add<PathTracing::CameraBasedRender>();
        tracer->SamplePerPixel = 1;
        while (!tracer->finished()) step();
        const auto seen = copyOf(tracer->ResultRT, stage::GraphicsFormat::RGBA32Float)->pixel(0, 0);
        // The bool compares as 1 or 0: alpha must be 1 for On and Off, and 0 for ShadowsOnly,
        // where the camera ray passes through the box.
        EXPECT_EQ(seen.a, mode != ShadowsOnly) << int(mode);
        destroy(tracer->object());
    }
    world.release();
}

} // namespace
