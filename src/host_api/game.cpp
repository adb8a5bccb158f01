/*
 * Turns the engine's calls about a game's life into changes of the shared runtime values and calls
 * on the managers concerned. startGame and stopGame flip the running flags and clear what an
 * earlier game may have left, while pausing and separating take effect only where a game scene
 * exists. Much of the rest hands a single call on to a single manager.
 */
#include "app/play/mirel_play_game_manager.h"
#include "app/play/player_hub_manager.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/toast_dialog.h"
#include "app/screens/toast_manager.h"
#include "app/social/ui_menu.h"
#include "audio/vorko_fmod_audio_manager.h"
#include "foundation/event_bus.h"
#include "graphics/outline/editing_soft_outline.h"
#include "graphics/outline/selection_outline_mgr.h"
#include "graphics/presentation/environment_manager.h"
#include "host_api/ss_mirel_api.h"
#include "render_host/cameras/camera_manager.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/scene/app.h"
#include "stage/scene/resources.h"
#include "terrain/terrain_manager.h"
#include "ui/sandbox/ui_runtime.h"

namespace host_api {

using settings::runtimeValue;
using settings::setting;

namespace {

// Whether there is a scene for games, which has an environment.
bool hasGameScene() { return bool(graphics::EnvironmentManager::Instance()); }

} // namespace

void ssMirelApi::startGame() {
    runtimeValue().setRunning(true);
    // stopGame does not assign these two flags itself, so a game that ended while paused or
    // separated would pass them on to the next one.
    runtimeValue().isPausing = false;
    runtimeValue().isSeparating = false;
    if (const auto runtime = ui::UiRuntime::Instance()) runtime->onReturnGame(); // the last one may have ended without
    terrain::TerrainManager::isRunning(true);
    if (const auto sound = audio::VorkoFModAudioManager::Instance()) sound->stopAllFmodAudioEvents();
}

// Marks the game as ended first, then restores the settings and empties what may still be on
// screen: toasts, dialogs and outlines. Sound and haptics come last.
void ssMirelApi::stopGame() {
    runtimeValue().setRunning(false);
    terrain::TerrainManager::isRunning(false);
    setting().recoverySettings();
    if (const auto toasts = app::ToastManager::Instance()) toasts->ClearAll();
    if (app::ToastDialogManager::HasInstance()) app::ToastDialogManager::Instance()->ClearAll();
    app::DialogStack::Instance().PopAll();
    graphics::editingSoftOutline().Clear();
    graphics::SelectionOutlineMgr::Instance().Clear();
    if (const auto sound = audio::VorkoFModAudioManager::Instance()) sound->endGame();
    // Drops what playConstant or playEmphasis has set, which would otherwise outlast the game.
    stage::platform().services.haptic.reset();
}

void ssMirelApi::pauseGame() {
    if (hasGameScene()) runtimeValue().isPausing = true;
}
// A resume that comes after the scene has gone leaves isPausing as it was; the next startGame
// clears it.
void ssMirelApi::resumeGame() {
    if (hasGameScene()) runtimeValue().isPausing = false;
}

// The flag is set before the UI runtime is told, so whatever onSeparateGame runs already reads the
// new state. Without a runtime the flag is set all the same.
void ssMirelApi::separateGame() {
    if (!hasGameScene()) return;
    runtimeValue().isSeparating = true;
    if (const auto runtime = ui::UiRuntime::Instance()) runtime->onSeparateGame();
}
void ssMirelApi::returnGame() {
    if (!hasGameScene()) return;
    runtimeValue().isSeparating = false;
    if (const auto runtime = ui::UiRuntime::Instance()) runtime->onReturnGame();
}

void ssMirelApi::triggerMenu() { app::UIMenu::instance()->triggerMenu(); }
void ssMirelApi::triggerMenuButton(bool _active) { app::UIMenu::instance()->buttonActive = _active; }
void ssMirelApi::isShowSystemBar(bool isShow) { app::UIMenu::instance()->isShowSystemBar = isShow; }

void ssMirelApi::QuitGame() { app::MirelPlayGameManager::Instance()->OnNativeLeaveGame(); }
void ssMirelApi::reenterGame() { app::PlayerHubManager::reEnterGame(); }
void ssMirelApi::prepareTeleporting(Text gameId, Text assetId, Text commonAssetId, Text homeSteadId,
                                    Text businessToken) {
    app::PlayerHubManager::Instance()->triggerQuickTeleport(gameId, assetId, commonAssetId, homeSteadId, businessToken);
}

// Goes over the event bus, so nothing here has to know who shows the image.
void ssMirelApi::removeTeleportImage() {
    foundation::EventUtil::Broadcast(foundation::EventUtil::EventType::kRemoveTeleportImage);
}

void ssMirelApi::cleanupMemory() { stage::dropUnused(); }

void ssMirelApi::enableRenderUpdate(bool enable) { render_host::CameraManager::Instance().EnableRender(enable); }

bool ssMirelApi::isFocused() { return stage::App::current().focused(); }

void ssMirelApi::setTargetFrameRate(int frameRate) { setting().setTargetFrameRate(frameRate); }
// Reads the rate from the platform's screen, not from the settings that the setter goes through.
int ssMirelApi::getTargetFrameRate() { return stage::platform().screen.targetFrameRate; }

} // namespace host_api
