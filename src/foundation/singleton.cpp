#include "foundation/singleton.h"
#include "stage/core/log.h"
#include "stage/scene/app.h"

namespace foundation {
namespace {

std::mutex lock;
std::vector<std::weak_ptr<ISingletonDispose>> s_signletons;

} // namespace

int currentApp() { return stage::App::count(); }

void SignletonManager::Add(const std::shared_ptr<ISingletonDispose>& singleton) {
    const std::lock_guard guard(lock);
    s_signletons.push_back(singleton);
}

void SignletonManager::Dispose() {
    std::unique_lock guard(lock);
    const auto round = s_signletons;
    guard.unlock();
    for (const auto& singleton : round)
        if (const auto present = singleton.lock()) present->OnDispose();
    guard.lock();
    s_signletons.clear();
}

std::vector<void (*)()> SingletonCreator::initOnLoad;

void SingletonCreator::onStart() {
    object()->staysLoaded = true;
    stage::log("SingletonCreator InitOnLoad");
    for (auto make : initOnLoad) make();
}

} // namespace foundation
