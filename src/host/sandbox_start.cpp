#include "bindings/binding_delegates_container.h"
#include "bindings/host_api/classes.h"
#include "bridge/sandbox_dll.h"
#include "host/not_built.h"
#include "host/sandbox_manager.h"
#include "host/setting.h"
#include "stage/scene/of_app.h"

namespace host {

using engine::eApplicationMode;
namespace SandboxDLL = engine::SandboxDLL;

namespace {

struct Woken {
    stage::Ref<SandboxManager> last;
};

} // namespace

stage::Ref<SandboxManager> SandboxManager::instance() { return stage::ofApp<Woken>().last; }

void SandboxManager::GlobalInitialize() {
    notBuiltYet("ProfilerNative");
    if (setting().isLocalTest) setting().IgnoreLogin = setting().EnableGuestLogin = true;
    SandboxDLL::initializeSandboxBinding(setting().IsElectronEditor ? eApplicationMode::kElectronEditor
                                                                    : eApplicationMode::kPlayer);
    engine::BindingDelegatesContainer::initBindingDelegates();
    notBuiltYet("createMatAndMesh");
}

void SandboxManager::onWake() { stage::ofApp<Woken>().last = this; }

void SandboxManager::onStart() { setting().saveDefaltSyncSetting(); }

void SandboxManager::StartSandbox() { notBuiltYet("SandboxSDK"); }

void SandboxManager::OnSandboxInited() {
    m_isLoadedDLL = true;
    notBuiltYet("DeviceQualityMgr");
}

} // namespace host
