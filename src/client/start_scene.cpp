#include "client/start_scene.h"
#include "app/backend/graph_query.h"
#include "app/backend/http_request_mgr.h"
#include "app/play/player_hub_play_game.h"
#include "app/screens/app_manager.h"
#include "app/screens/download_slider.h"
#include "app/screens/game_network_close.h"
#include "app/shell/app_update_checker.h"
#include "app/social/start.h"
#include "app/start_up/flow_control.h"
#include "audio/controller/bgm_control_mgr.h"
#include "client/app_background.h"
#include "client/global_ui.h"
#include "foundation/command_queue.h"
#include "graphics/presentation/environment_manager.h"
#include "graphics/sightview/sight_view_world.h"
#include "host/sandbox_manager.h"
#include "quality/screen_size_manager.h"
#include "stage/device/platform.h"
#include "stage/graphics/gpu.h"
#include "stage/scene/scenes.h"
#include "ui/notch_screen_manager.h"
#include "ui/sandbox/ui_event_proxy.h"
#include "ui/sandbox/ui_runtime.h"
#include "voxel/start.h"

namespace client {

constexpr int startScreenOrder = 900; // below all that the app shows later

void addStartScene(std::function<void()> addMore) {
    stage::addScene(startScene, [addMore = std::move(addMore)] {
        graphics::addEnvironment();
        graphics::addSightViewWorld();
        addGlobalUi(); // whoever wakes may have something to show
        addAppBackground();
        app::addDownloadSlider(addCanvas("DownloadSlider", startScreenOrder)->object());
        ui::addUiRuntime();
        ui::addEventSystem();
        // In this order: the first loads the engine, which the others reach through the second.
        stage::newObject("FlowControl")->add<app::FlowControl>();
        const auto sandbox = stage::newObject("SandboxManager");
        sandbox->add<host::SandboxManager>();
        fitPictures(sandbox);
        stage::newObject("SingletonCreator")->add<foundation::SingletonCreator>();
        stage::newObject("NotchScreenManager")->add<ui::NotchScreenManager>(); // the host shell knows this name
        stage::newObject("AppUpdateChecker")->add<app::AppUpdateChecker>();    // and this one
        stage::newObject("GameNetworkClose")->add<app::GameNetworkClose>();
        stage::newObject("AppManager")->add<app::AppManager>();
        stage::newObject("GraphQuery")->add<app::GraphQuery>();
        stage::newObject("HttpRequestMgr")->add<app::HttpRequestMgr>();
        stage::newObject("MirelApiCallingManager")->add<foundation::MirelApiCallingManager>();
        stage::newObject("bgminit")->add<audio::bgminit>();
        app::addPlayGame();
        app::addSocial();
        stage::newObject("Art");
        voxel::addVoxelLevel();
        if (addMore) addMore();
    });
}

void fitPictures(const stage::Ref<stage::SceneObject>& object) {
    const auto sizes = object->add<quality::ScreenSizeManager>(); // strong phones smooth edges over time
    sizes->high.taaScale = sizes->high.render;
    sizes->ultra.taaScale = sizes->ultra.render;
    // Where the processor draws, only the world costs much: pages stay sharp.
    if (stage::drawsOnProcessor(stage::platform().facts.graphics.name)) sizes->veryLow = {720, 360, 360};
}

} // namespace client
