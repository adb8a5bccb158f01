/*
 * Brings the engine up in stages and ties it to the manager. GlobalInitialize loads it and binds
 * the delegates before any manager is needed; onWake makes the newest manager the one that
 * instance() returns; OnSandboxInited then connects play events and exchanges settings with the
 * engine. From there until onDestroy m_isLoadedDLL is set and the log uses the engine.
 */
#include "bindings/binding_delegates_container.h"
#include "bindings/host_api/classes.h"
#include "bridge/sandbox_dll.h"
#include "host/engine_log.h"
#include "host/profiler_native.h"
#include "host/sandbox_manager.h"
#include "quality/device_quality_mgr.h"
#include "render_host/s_mirel_render_api.h"
#include "settings/app_log.h"
#include "settings/build.h"
#include "settings/setting.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"

namespace host {

using engine::eApplicationMode;
using engine::ssMirelApi;
namespace SandboxDLL = engine::SandboxDLL;

namespace {

struct Woken {
    stage::Ref<SandboxManager> last;
};
struct Engine {
    bool started = false;
};

void NativeOnPlayGameCallback(int result, int arg2, engine::Text gameId) {
    if (const auto host = SandboxManager::instance()) host->OnPlayGameCallback(result, arg2, gameId);
}

} // namespace

stage::Ref<SandboxManager> SandboxManager::instance() { return stage::ofApp<Woken>().last; }

void SandboxManager::GlobalInitialize() {
    ProfilerNative::Initialize();
    EngineLog::Init();
    if (settings::setting().isLocalTest) settings::setting().IgnoreLogin = settings::setting().EnableGuestLogin = true;
    if (settings::setting().isDesktopEditor()) stage::platform().screen.resize({1024, 768});
    // The Electron editor is asked for first, so it wins when OnlyPlayer is set as well.
    SandboxDLL::initializeSandboxBinding(settings::setting().IsElectronEditor ? eApplicationMode::kElectronEditor
                                         : settings::setting().OnlyPlayer     ? eApplicationMode::kPlayer
                                                                              : eApplicationMode::kEditor);
    // Set once the binding call has returned, but before the delegates and materials are made:
    // hasStartedEngine() is already true while those two steps run.
    stage::ofApp<Engine>().started = true;
    engine::BindingDelegatesContainer::initBindingDelegates();
    render_host::sMirelRenderApi::createMatAndMesh();
}

bool SandboxManager::hasStartedEngine() { return stage::ofApp<Engine>().started; }

void SandboxManager::onWake() {
    stage::ofApp<Woken>().last = this;
    HandleFilesInStreamingAssets();
    if (settings::Build::isDebug) InitReporter();
}

void SandboxManager::InitReporter() {
    reporterGo = stage::copy(stage::loadAsset<stage::Template>(reporterPath)->root.get());
    reporterGo->name = "Reporter";
    reporterGo->staysLoaded = true;
    reporterGo->setActive(false);
}

void SandboxManager::onStart() { settings::setting().saveDefaltSyncSetting(); }

void SandboxManager::OnSandboxInited() {
    // The callback is in place before the manager counts as loaded. setLoadedDLL comes next
    // because it also switches the log, so the lines written further down already go the engine's
    // way.
    SandboxDLL::setPlayGameCallback(engine::guarded<&NativeOnPlayGameCallback>);
    setLoadedDLL(true);
    const ssMirelApi api = ssMirelApi::_instance();
    auto& quality = quality::DeviceQualityMgr::Instance();
    quality.setQualityLevel(quality::MorwentBenchmark::ReadUserConfig(), false);
    // Only silence is sent; with SoundState on, the engine is told nothing here.
    if (!settings::setting().SoundState) api.sendCommandAudioEnable(false); // at once: the hub has sounds, too
    api.sendBenchmarkTimeScore(quality::MorwentBenchmark::TimeScore());
    // These two go the other way: the engine judges the device, and the quality manager keeps the
    // answers.
    quality.IsLowMemoryDevice = api.isLowMemDevice();
    quality.IsResFilterRequired = api.isResFilterRequired();
    settings::Log::i(settings::Log::DefautChannel, "Mirel Api : IsLowMemoryDevice [{0}], IsResFilterRequired [{1}].",
                     quality.IsLowMemoryDevice, quality.IsResFilterRequired);
    settings::Log::i(settings::Log::DefautChannel, "use remote files : {0}",
                     settings::setting().UseRemoteInternalRes());
    logArguments("OnSandboxInited ");
    const settings::Setting& set = settings::setting();
    // All four switches must be on together. For a local test GlobalInitialize has already set
    // IgnoreLogin.
    if (set.OnlyPlayer && set.WebPlayerHub && set.IgnoreLogin && set.isLocalTest && set.localTestServerAddr != "")
        SandboxDLL::initPlayerHubClient(set.localTestServerAddr);
}

void SandboxManager::setLoadedDLL(bool loaded) {
    m_isLoadedDLL = loaded;
    settings::Log::useEngine(loaded);
}

// A manager whose handshake never ended has not switched the log, so there is nothing to undo.
void SandboxManager::onDestroy() {
    if (m_isLoadedDLL) setLoadedDLL(false);
}

} // namespace host
