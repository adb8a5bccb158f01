/*
 * Carries out what the engine asks of the app: frame updates, the life of a game, focus,
 * vibration, permissions and messages. The handlers hold no state of their own; they set flags in
 * the runtime values and pass calls on to the managers for sound, terrain, interface and
 * rendering. startGame and stopGame enclose a game. Between them, pauseGame and separateGame raise
 * flags that resumeGame and returnGame lower again. Several managers may be missing, and their
 * part of the work is then left out.
 */
#include "host/host_callbacks.h"
#include "app/texts/localization_manager.h"
#include "audio/vorko_fmod_audio_manager.h"
#include "bindings/host_api/classes.h"
#include "bindings/render/classes.h"
#include "foundation/event_bus.h"
#include "graphics/instancing/instancing_callbacks.h"
#include "graphics/outline/editing_soft_outline.h"
#include "graphics/outline/selection_outline_mgr.h"
#include "graphics/presentation/environment_manager.h"
#include "graphics/presentation/post_processing_manager.h"
#include "host/sandbox_manager.h"
#include "protocol/flat_buffer_api.h"
#include "render_host/cameras/camera_manager.h"
#include "render_host/objects/place_manager.h"
#include "render_host/objects/rendering_object.h"
#include "render_host/s_mirel_render_api.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "settings/util.h"
#include "stage/graphics/debug_view.h"
#include "stage/scene/app.h"
#include "stage/scene/resources.h"
#include "stage/ui/event_system.h"
#include "terrain/terrain_manager.h"
#include "ui/sandbox/ui_runtime.h"
#include "ui/vorko/vorko_ui_manager.h"
#define ENGINE_LIST "engine_api/classes/host_api.def"
#include "bindings/serve.h"

namespace host {

using settings::runtimeValue;
using settings::setting;
using settings::Util::ePermissionType;

namespace {

// Whether there is a scene for games, which has an environment.
bool hasGameScene() { return bool(graphics::EnvironmentManager::Instance()); }

// What a game has set for all that is seen, and what it has left there without an id.
void forgetWorld() {
    // Called at the end of stopGame, and only for players. Environment and interface may be
    // missing and are then passed over, while the other steps still run.
    graphics::InstancingCallbacks::revertAll();
    render_host::PlaceManager::Instance().DestroyScenes();
    if (const auto environment = graphics::EnvironmentManager::Instance()) environment->endGame();
    if (graphics::PostProcessingManager::HasInstance())
        graphics::PostProcessingManager::Instance()->UpdatePostProcessingData({});
    // Portrait is what the next game finds until it sets an orientation itself.
    if (const auto runtime = ui::UiRuntime::Instance())
        runtime->m_uiScreenOrientationSetting = engine::eScreenOrientation::kPortrait;
    stage::platform().screen.pointerImage.image = nullptr; // such as the hand of a gizmo below the pointer
    stage::setDebugMode(stage::DebugMode::none);
}

} // namespace

void serveHostCallbacks() { engine::serve<HostCallbacks>(); }

// The frame

void HostCallbacks::mirelUpdate() { SandboxManager::instance()->sandboxUpdate(); }
// The frame calls use the manager without a test, so it has to exist for as long as the engine
// sends them.
void HostCallbacks::mirelLateUpdate() { SandboxManager::instance()->sandboxLateUpdate(); }
void HostCallbacks::enableSandboxUpdate(bool enable) { SandboxManager::instance()->enableSandboxUpdate = enable; }
void HostCallbacks::setFocus(bool _focus) { SandboxManager::instance()->SetFocusInSandbox(_focus); }
bool HostCallbacks::isFocused() { return stage::App::current().focused(); }

// Setting goes through the settings, but the getter below reads the screen, so it answers the rate
// in force there.
void HostCallbacks::setTargetFrameRate(int frameRate) { setting().setTargetFrameRate(frameRate); }
int HostCallbacks::getTargetFrameRate() { return stage::platform().screen.targetFrameRate; }

// Games

void HostCallbacks::startGame() {
    // All three flags are set, not just the first, because a game may have been stopped while it
    // was paused or separated, and stopGame leaves those two as they are.
    runtimeValue().setRunning(true);
    runtimeValue().isPausing = false;
    runtimeValue().isSeparating = false;
    if (const auto runtime = ui::UiRuntime::Instance()) runtime->onReturnGame(); // the last one may have ended without
    terrain::TerrainManager::isRunning(true);
    // Silences what was still playing before the game begins.
    if (const auto sound = audio::VorkoFModAudioManager::Instance()) sound->stopAllFmodAudioEvents();
}

void HostCallbacks::stopGame() {
    runtimeValue().setRunning(false);
    terrain::TerrainManager::isRunning(false);
    setting().recoverySettings();
    // A game may have hidden or locked the pointer; without these two calls it would stay so after
    // the end.
    render_host::sMirelRenderApi::updateCursorVisible(true);
    render_host::sMirelRenderApi::updateCursorLockState(false);
    // Actions still waiting for the main thread belong to the game that ends, and would otherwise
    // run after it.
    ui::VorkoUIManager::forgetMainThreadActions();
    graphics::editingSoftOutline().Clear();
    graphics::SelectionOutlineMgr::Instance().Clear();
    if (const auto sound = audio::VorkoFModAudioManager::Instance()) sound->endGame();
    // An empty setting in place of the last one, so that a vibration does not outlast its game.
    stage::platform().services.haptic = stage::Services::Haptic(); // none
    if (setting().OnlyPlayer) forgetWorld();                       // creators go on with the world that they have tried
}

void HostCallbacks::pauseGame() {
    // Without a game scene the request is ignored, not kept for later: a scene that appears
    // afterwards is not paused.
    if (hasGameScene()) runtimeValue().isPausing = true;
}
void HostCallbacks::resumeGame() {
    if (hasGameScene()) runtimeValue().isPausing = false;
}

void HostCallbacks::separateGame() {
    if (!hasGameScene()) return;
    // The flag is set before the interface is told, so whatever onSeparateGame calls already finds
    // the new state. returnGame keeps the same order.
    runtimeValue().isSeparating = true;
    if (const auto runtime = ui::UiRuntime::Instance()) runtime->onSeparateGame();
}
void HostCallbacks::returnGame() {
    // Does nothing without a game scene, so a flag that is still raised then stays until startGame
    // clears it.
    if (!hasGameScene()) return;
    runtimeValue().isSeparating = false;
    if (const auto runtime = ui::UiRuntime::Instance()) runtime->onReturnGame();
}

void HostCallbacks::removeTeleportImage() {
    foundation::EventUtil::Broadcast(foundation::EventUtil::EventType::kRemoveTeleportImage);
}

void HostCallbacks::cleanupMemory() { stage::dropUnused(); }

void HostCallbacks::enableRenderUpdate(bool enable) { render_host::CameraManager::Instance().EnableRender(enable); }

// The way leads from the engine's entity to its render component, from there to the platform id,
// and by that id to the object. The pointer must be an entity of the engine, as nothing here can
// check it. The answer is empty if no object has the id.
stage::Ref<stage::SceneObject> HostCallbacks::IntPtrtoGameObject(void* pointer) {
    const int id = engine::cGameEntity(pointer)._sRenderComponent().platformId();
    return render_host::tryGetRenderGameObject(id);
}

// The editor

void HostCallbacks::ssIdeClosed(bool closed) {
    // A call with false does nothing.
    if (closed) stage::App::current().quit();
}

void HostCallbacks::updateUiFocus(int platformId, bool focus) {
    const auto widget = ui::UiRuntime::getControl(platformId);
    // An id without a control is ignored, for instance when the control is already gone.
    if (!widget) return;
    const auto events = stage::EventSystem::current();
    // Focus is taken away only from the control that still has it. If B gets the focus and the
    // loss of A is reported afterwards, B keeps it; clearing without the test would leave nothing
    // selected.
    if (focus)
        events->select(widget->gameObject());
    else if (events->selected() == widget->gameObject())
        events->select(nullptr);
}

// The phone

int HostCallbacks::hasMicrophonePermission() { return settings::Util::hasPermission(ePermissionType::kMicrophone); }
void HostCallbacks::requireMicrophonePermission() { settings::Util::requirePermission(ePermissionType::kMicrophone); }

// A single tap is a vibration with a duration of 0.
void HostCallbacks::playEmphasis(float amplitude, float frequency) { playConstant(amplitude, frequency, 0); }
void HostCallbacks::playConstant(float amplitude, float frequency, float duration) {
    // Replaces the values set before, so the last call counts and vibrations do not queue up.
    stage::platform().services.haptic = {amplitude, frequency, duration};
}

std::string HostCallbacks::getSystemLanguage() { return app::LocalizationManager::Instance()->twoLetterISOLanguage; }

// Messages

void HostCallbacks::receiveFlatBuffer(const unsigned char* bufferPointer, unsigned size) {
    protocol::FlatBufferApi::ReceiveFlatBuffer(bufferPointer, size);
}

} // namespace host
