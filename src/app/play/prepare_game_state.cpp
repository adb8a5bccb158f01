/*
 * Gets one game ready in the engine and tells the player how far it is. Entry takes one of three
 * kinds of request and gives the engine the matching order. From then on the engine's events set
 * the inner step and the progress, from which the panel's text is chosen. Cancelling, leaving or a
 * failure ends this, and what was put off to the next frame must then be stopped too.
 */
#include "app/play/prepare_game_state.h"
#include "app/play/player_hub_play_game.h"
#include "app/screens/play_game_panel.h"
#include "app/screens/screen_orientation_controller.h"
#include "app/texts/localization_keys.h"
#include "app/texts/localization_manager.h"
#include "bridge/sandbox_dll.h"
#include "host/sandbox_manager.h"
#include "protocol/messages.h"
#include "settings/setting.h"

namespace app {

using namespace host;
using namespace settings;
using namespace records;
using namespace AppLocalizationKey;

// Gives several events the same step. The order inside is fixed: step, progress, the extra action,
// then the panel, which shows what was just set.
template <class... Events>
void PrepareGameState::trackProgress(eInnerState state, const std::function<void()>& action) {
    on<Events...>([this, state, action](const PlayEvent& event) {
        // Late events of a preparation that ended or was cancelled are dropped. A failed download
        // is final until the next entry resets the step.
        if (!isRunning || isCanceled || localInnerState == eInnerState::downloading_failed) return;
        localInnerState = state;
        // Events without a progress keep the last value, so 100 stays 100 through a step that
        // reports none.
        if (const auto* step = dynamic_cast<const SandboxProgress*>(event.get())) progress = step->progress();
        if (action) action();
        showStep();
    });
}

PrepareGameState::PrepareGameState() : PlayGameStateBehaviour(ePlayGameStateEnum::kPrepareGameState) {
    on(&PrepareGameState::OnLeaveGame);

    trackProgress<SandboxEventDownloadGame, SandboxEventLANSendingMap>(eInnerState::downloading);
    trackProgress<SandboxEventReadingMap>(eInnerState::loadingmap);
    trackProgress<SandboxEventPreloadingMap>(eInnerState::preloading);
    trackProgress<SandboxEventLANSendingMapSuccess>(eInnerState::downloading_success);
    // The load is put off to the next frame. `stopAll` first removes one that already waits, so a
    // repeated success does not post two.
    trackProgress<SandboxEventDownloadGameSuccess>(eInnerState::downloading_success, [this] {
        stopAll();
        after(0, [this] { SandboxManager::instance()->PostLoadGame(*gameInfo, singlePlayer); });
    });
    trackProgress<SandboxEventDownloadGameFailed>(eInnerState::downloading_failed);
    trackProgress<SandboxEventLoadGameSuccess>(eInnerState::load_success);
    on<SandboxEventClientConnected>([this](const PlayEvent&) {
        hasSyncWorld = true;
        // At 40 percent the player still reads that resources load; from 100 on, that the world is
        // awaited.
        say(progress < 100 ? KEY_LOADING_RESOURCES : KEY_WAIT_FOR_SYNC_WORLD);
    });
    on<SandboxEventPlayGameSuccess>([this](const PlayEvent&) { stateMachine->panel->object()->setActive(false); });
    on<SandboxEventLoadGameFailed, SandboxEventPlayGameFailed, SandboxEventQuitGame>([this](const PlayEvent& event) {
        if (!isRunning) return;
        if (isOneOf<SandboxEventLoadGameFailed>(event)) SandboxManager::instance()->GameStopped();
        // The preparation ends itself without a `transit`, because it runs beside the current
        // state, which hears of the same event on its own.
        OnStateExit(event);
    });
}

void PrepareGameState::entered(const PlayEvent& event) {
    // All that tells of the last game is reset before the request is looked at, since the steps
    // and texts build on it.
    localInnerState = eInnerState::none;
    progress = 0;
    hasConnected = hasSyncWorld = false;
    stateMachine->panel->showWaiting();
    stateMachine->panel->object()->setActive(enableLoadingUI);
    // Not at once: the end of the last game may have led here, and others who hear of it let the screen go dark.
    after(0, [] { stage::platform().services.keepsScreenOn = true; });
    // Exactly one branch runs. An unknown event is only logged, and nothing is asked of the
    // engine.
    if (const auto* request = dynamic_cast<const PrepareGameEvent*>(event.get()))
        prepare(*request);
    else if (const auto* map = dynamic_cast<const PlaySmapLocalEvent*>(event.get()))
        launch(*map);
    else if (const auto* game = dynamic_cast<const PlayerHubLocalGameLocalServer*>(event.get()))
        launch(*game);
    else
        log(" : invalid event {0}", nameOf(event));
}

void PrepareGameState::left(const PlayEvent&) { stateMachine->panel->object()->setActive(false); }

// The screen turns first.

void PrepareGameState::prepare(const PrepareGameEvent& request) {
    // Kept beyond this call: the load after the download needs both again.
    gameInfo = request.gameInfo;
    singlePlayer = request.singlePlayer;
    if (request.landscape) ScreenOrientationController::Instance()->SetLandscapeOrientation();
    after(0, [this] { SandboxManager::instance()->PostPrepareGame(gameInfo.value()); });
}

void PrepareGameState::launch(const PlaySmapLocalEvent& map) {
    ScreenOrientationController::Instance()->SetLandscapeOrientation();
    // The event is copied into the action, as the reference may no longer hold when the next frame
    // runs it.
    after(0, [map] {
        SandboxManager::instance()->hasBeenAsked();
        engine::SandboxDLL::launchLocalGame(map.scenePath, map.commonScenePath);
    });
}

void PrepareGameState::launch(const PlayerHubLocalGameLocalServer& game) {
    SandboxManager::instance()->hasBeenAsked();
    protocol::FlatBufferBuilder builder(1024);
    const auto text = [&](const OptText& text) { return protocol::writeText(builder, text); };
    // All strings are written before the message itself, because FlatBuffers does not allow a
    // string to be built inside an open table.
    const auto path = text(game.assetPath), common = text(game.commonAssetPath), address = text(game.roomAddr);
    protocol::sendToEngine(
        builder, protocol::CreatesAsyncLaunchLocalGameLocalServer(builder, path, common, address, game.roomPort));
}

// Also what was to begin with the next frame.
void PrepareGameState::quit() {
    // First, so that no waiting step starts a game after the engine was told to quit.
    stopAll();
    SandboxManager::instance()->QuitToPlayerHub();
}

// Also true when the preparation is over but the engine still has a game.
bool PrepareGameState::hasGame() const { return isRunning || SandboxManager::instance()->hasGame; }

// Three cases: a game that is past its preparation is quit; a running preparation is cancelled
// once; a second cancel, or one with nothing begun, is only logged.
void PrepareGameState::Cancel() {
    if (!isRunning && hasGame()) return quit();
    if (isCanceled || !isRunning) return log(" : no prepare running.");
    // From here on `trackProgress` drops the engine's steps, so the waiting view set below is not
    // painted over.
    isCanceled = true;
    stopAll();
    stateMachine->panel->showWaiting();
    setting().EatEscapeByWeb = false;
    SandboxManager::instance()->CancelPlayGame();
}

void PrepareGameState::OnLeaveGame(const std::shared_ptr<LeaveGameEvent>&) {
    if (hasGame()) return quit();
    log(" : nothing to leave");
    // The engine has nothing to quit, so the flow gets its closing event from here.
    stateMachine->receiveEvent(std::make_shared<ClosePlayEvent>());
}

// What the player is told

void PrepareGameState::say(const char* key) const { stateMachine->panel->showText(localized(key)); }

// The counterpart of the connected event: both flags together decide what `awaited` says while the
// map preloads.
void PrepareGameState::SetConnecting() {
    hasConnected = true;
    say(progress < 100 ? KEY_LOADING_RESOURCES : KEY_CONNECT_TO_ROOM);
}

// The first thing still missing wins. At 80 percent it is the resources; at 100 with one of the
// two flags the world, with both the player, and with neither the connection or, if no room is
// known yet, the room.
std::string PrepareGameState::awaited() const {
    if (progress < 100) return localized(KEY_LOADING_RESOURCES);
    if (hasConnected && hasSyncWorld)
        return LocalizationManager::Instance()->getInternalValue(KEY_CREATE_PLAYER).value_or("");
    if (hasConnected || hasSyncWorld) return localized(KEY_WAIT_FOR_SYNC_WORLD);
    return localized(stateMachine->roomInfo() ? KEY_CONNECT_TO_ROOM : KEY_WAIT_ROOM);
}

void PrepareGameState::showStep() const {
    PlayGamePanel& panel = *stateMachine->panel;
    switch (localInnerState) {
    case eInnerState::downloading:
        return panel.showProgress(progress, stage::format(localized(KEY_DOWNLOADING_PERCENT), progress));
    case eInnerState::loadingmap:
        return panel.showProgress(progress, localized(KEY_LOADING));
    case eInnerState::preloading:
        return panel.showProgress(progress, awaited());
    case eInnerState::load_success:
        // With a room known, the text shown before stays.
        if (!stateMachine->roomInfo()) say(KEY_WAIT_ROOM);
        return;
    default:
        // Both ends of a download come here: a percentage would no longer say anything.
        return panel.showWaiting();
    }
}

// Preloading counts already, since by then the map has been read. A step left over from an ended
// preparation does not count.
bool PrepareGameState::isLoadSuccess() const {
    return isRunning && (localInnerState == eInnerState::preloading || localInnerState == eInnerState::load_success);
}

// For the report on giving up: steps with a progress carry it, so downloading at 40 ends in
// `_40%`, and the others are the bare name.
std::string PrepareGameState::innerState() const {
    const std::string name(nameOf(localInnerState));
    switch (localInnerState) {
    case eInnerState::downloading:
    case eInnerState::loadingmap:
    case eInnerState::preloading:
        return stage::format("{0}_{1}%", name, progress);
    default:
        return name;
    }
}

// A state that is left as soon as it is entered: closing the play is its last act, as it may lead
// to another state at once.
void PreloadFailedState::entered(const PlayEvent&) {
    setting().EatEscapeByWeb = false;
    closePlay();
}

} // namespace app
