// What the engine says of a game while its scene is there.
#include "graphics/presentation/environment_manager.h"
#include "host/host_callbacks.h"
#include "host/start.h"
#include "native/engine/builders/controls.h"
#include "settings/build.h"
#include "settings/runtime_value.h"
#include "stage/graphics/camera.h"
#include "stage/ui/event_system.h"
#include "ui/sandbox/sandbox_ui_test.h"
#include "ui/sandbox/ui_event_proxy.h"

namespace {

// Builds a running host with the environment and the event system in place, then takes one step
// before a test begins. The engine's callbacks are then called directly, as the engine would do
// it.
class GameScene : public SandboxUiTest {
protected:
    GameScene() {
        platform.facts.appVersion = settings::Build::VERSION_STRING;
        host::startHost(app);
        graphics::addEnvironment();
        ui::addEventSystem();
        step();
    }

    const standin::ssMirelApiCallbacks& call = engine->callbacks().ssMirelApi;
};

// Pausing and separating are two flags. Only separation hides the pages, and it outlasts
// resumeGame; returnGame ends it, and so does the start of another game.
TEST_F(GameScene, APausedGameIsSeenAndOneThatThePlayerLeftIsNot) {
    const settings::RuntimeValue& now = settings::runtimeValue();
    const auto& pages = ui::UiRuntime::Instance()->UiScreenRoot;
    call.pauseGame(api);
    EXPECT_TRUE(now.isPausing && !now.isSeparating && pages->active());
    call.separateGame(api);
    call.resumeGame(api);
    EXPECT_TRUE(!now.isPausing && now.isSeparating && !pages->active());
    call.returnGame(api);
    EXPECT_TRUE(!now.isSeparating && pages->active());
    call.separateGame(api);
    call.startGame(api);
    EXPECT_TRUE(!now.isSeparating && pages->active()) << "in the next game he is there";
}

// A camera that is switched off no longer counts as the main one, so the test keeps hold of it to
// see that the same camera comes back.
TEST_F(GameScene, TheEngineStopsAndStartsThePicture) {
    world.camera();
    world.show();
    const auto camera = stage::Camera::main();
    ASSERT_TRUE(camera);
    call.enableRenderUpdate(api, false);
    EXPECT_FALSE(stage::Camera::main());
    call.enableRenderUpdate(api, true);
    EXPECT_EQ(stage::Camera::main(), camera);
}

TEST_F(GameScene, TheEngineChoosesTheWidgetThatGetsTheKeys) {
    const standin::Thing& page = standin::page(world);
    const standin::Thing& name = standin::inputField(world, page, {0, 0, 400, 80}, "Name", {});
    const standin::Thing& other = standin::inputField(world, page, {0, 100, 400, 80}, "Place", {});
    world.show();
    // Returns what is selected after the call, so that a call without effect shows the earlier
    // selection.
    const auto focus = [&](int id, bool on) {
        call.updateUiFocus(api, id, on);
        return stage::EventSystem::current()->selected();
    };
    EXPECT_EQ(focus(idOf(name), true), object(name));
    // Taking the focus from a widget that does not have it must not clear the selection of
    // another, and an unknown id such as 12345 changes nothing either.
    EXPECT_EQ(focus(idOf(other), false), object(name)) << "only its own";
    EXPECT_EQ(focus(12345, true), object(name));
    EXPECT_EQ(focus(idOf(name), false), nullptr);
}

} // namespace
