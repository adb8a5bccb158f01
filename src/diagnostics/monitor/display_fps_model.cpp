/*
 * Follows the host's game events and counts frames only between a successful start and a failure
 * or quit. begin clears the figures and notes the game and room, onUpdate counts while Active is
 * set, and end drops the notes.
 */
#include "diagnostics/monitor/display_fps_model.h"
#include "app/play/player_hub_manager.h"
#include "host/sandbox_manager.h"

namespace diagnostics {
namespace {

struct Latest {
    stage::Ref<DisplayFPSModel> model;
};

} // namespace

stage::Ref<DisplayFPSModel> DisplayFPSModel::Instance() { return stage::ofApp<Latest>().model; }

void DisplayFPSModel::onWake() { stage::ofApp<Latest>().model = this; }

void DisplayFPSModel::onStart() {
    Reset();
    const auto host = host::SandboxManager::instance();
    // The handlers are not removed here and may outlive the model, so they hold a reference and
    // test it before use.
    const stage::Ref<DisplayFPSModel> self = this;
    const auto ended = [self](const auto&) {
        if (self) self->end();
    };
    host->playGameSuccessHandler.add([self](const auto&) {
        if (self) self->begin();
    });
    host->playGameFailedHandler.add(ended);
    host->sandboxQuitHandler.add(ended);
}

void DisplayFPSModel::onUpdate() {
    if (Active) countFrame();
}

void DisplayFPSModel::begin() {
    Reset();
    Active = true;
    const auto hub = app::PlayerHubManager::Instance();
    gameInfo = hub->currentGame();
    roomInfo = hub->currentRoomInfo();
}

void DisplayFPSModel::end() {
    // The rates stay as they were last counted; the next begin resets them.
    Active = false;
    gameInfo.reset();
    roomInfo.reset();
}

} // namespace diagnostics
