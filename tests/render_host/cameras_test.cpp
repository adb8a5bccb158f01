/*
 * Checks that cameras described by the engine become stage cameras that follow its values, keep
 * their order and report the main one. A test describes things in a standin::World, shows it and
 * looks the cameras up by object ID, counted from 1. After a later change it calls world.changed
 * or step before looking again. The fixture collects each main camera that CameraManager
 * announces.
 */
#include "native/engine/builders/world.h"
#include "render_host/cameras/camera_manager.h"
#include "render_host/objects/utils.h"
#include "render_host/textures/render_texture_manager.h"
#include "render_host_test.h"

namespace {

using namespace render_host;

class Cameras : public RenderHostTest {
protected:
    Cameras() {
        manager.OnMainCameraChange.add([this](const stage::Ref<stage::Camera>& camera) { told.push_back(camera); });
    }

    CameraManager& manager = CameraManager::Instance();
    std::vector<stage::Ref<stage::Camera>> told;
    standin::World world{engine};
};

TEST_F(Cameras, StandInThePlaceAndSeeWhatTheEngineWants) {
    auto& thing = world.camera("eye").at({1, 2, 3});
    thing.set("_nearClip", 0.5f).set("_fieldOfView", 40).set("cullingMask", 4).set("_shadowCascadeCount", 2);
    // The number is the sandbox's, which names the parent object "SandBox3".
    world.show(3);
    const auto camera = Utils::getComponent<stage::Camera>(1);
    ASSERT_TRUE(camera);
    EXPECT_EQ(camera, stage::Camera::main());
    EXPECT_EQ(camera, manager.CurrentMainCamera);
    EXPECT_EQ(told.back(), camera);
    EXPECT_EQ(camera->object()->name, "eye");
    EXPECT_EQ(camera->object()->parent()->name, "SandBox3");
    EXPECT_EQ(camera->object()->position(), stage::Vector3(1, 2, 3));
    EXPECT_EQ(camera->near, 0.5f);
    // The engine's mask counts in its own space bits and has to be converted, not copied.
    EXPECT_EQ(camera->cullingMask, sMirelRenderApi::cullingMaskFromSpaceBit(4));
    camera->fieldOfView = 75; // an animation, say
    step();
    // Each step writes the engine's value again, so a change made only on the stage's side, here
    // 75, does not last.
    EXPECT_EQ(camera->fieldOfView, 40);

    call.setObjectVisible(api, 1, false);
    // Hiding the only camera leaves no main one, and listeners are told so with an empty
    // reference.
    EXPECT_FALSE(told.back());
    world.release();
    EXPECT_FALSE(camera);
    EXPECT_TRUE(manager.cameras().empty());
    // Uses the same sandbox again. A count of 1 shows that nothing of the released world is left
    // in the manager.
    standin::World next(engine);
    next.camera();
    next.show(3);
    EXPECT_EQ(manager.cameras().size(), 1u);
}

TEST_F(Cameras, KeepTheirOrderWhileTheyAreHidden) {
    std::vector<standin::Thing*> things;
    for (int i = 0; i < 3; ++i) things.push_back(&world.camera());
    // Hidden by its own flag from the start, while camera 1 is hidden later by setObjectVisible.
    // Both ways must keep the order.
    things[1]->set("_actived", false);
    world.show();
    const auto expectOrder = [&](const std::vector<int>& ids) {
        std::vector<stage::Camera*> wanted;
        for (const int id : ids) wanted.push_back(Utils::getComponent<stage::Camera>(id).get());
        EXPECT_EQ(stage::Camera::all(), wanted);
    };
    expectOrder({1, 3});
    // The first round hides camera 1, the second shows 1 and 2 together. Camera 3 was on all the
    // time, so an order by time of showing would put it first instead of last.
    for (const bool on : {false, true}) {
        call.setObjectVisible(api, 1, on);
        things[1]->set("_actived", on);
        world.changed(*things[1]);
    }
    expectOrder({1, 2, 3});
    EXPECT_EQ(stage::Camera::main(), Utils::getComponent<stage::Camera>(1));
}

TEST_F(Cameras, RestUntilTheirTextureComesAndGoBackToTheScreen) {
    const int texture = 1;
    auto& thing = world.camera().set("targetTextureId", texture);
    world.show();
    const auto camera = Utils::getComponent<stage::Camera>(1);
    // The texture is named before it exists. Until it comes the camera stays off, so that it does
    // not draw to the screen.
    EXPECT_FALSE(camera->on());
    void* const resource = engine->create(engine::kType_sRenderTextureResource);
    engine->set(resource, "platformId", -1);
    engine->set(resource, "depth", 24);
    engine->set(resource, "width", 8);
    engine->set(resource, "height", 8);
    // Has to be the ID that the camera already waits for, or the rest of the test would say
    // nothing.
    ASSERT_EQ(call.createRenderTexture(api, resource), texture);
    step();
    EXPECT_TRUE(camera->on());
    EXPECT_EQ(camera->target, RenderTextureManager::Instance()->getRenderTexture(texture));
    EXPECT_EQ(camera->clear, stage::CameraClear::color);
    // A camera that draws into a texture is not taken as the main one, even if it is the only one.
    EXPECT_FALSE(stage::Camera::main());

    thing.set("targetTextureId", -1);
    world.changed(thing);
    EXPECT_FALSE(camera->target);
    EXPECT_EQ(camera->clear, stage::CameraClear::sky);
    // Leaving the texture also brings back the default background, not only the sky.
    EXPECT_EQ(camera->background, stage::CameraValues().background);
    EXPECT_EQ(stage::Camera::main(), camera);
}

} // namespace
