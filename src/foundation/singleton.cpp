#include "foundation/singleton.h"
#include "stage/core/log.h"

namespace foundation {
namespace {

std::mutex lock;
std::vector<std::shared_ptr<ISingletonDispose>> s_signletons;

} // namespace

void SignletonManager::Add(std::shared_ptr<ISingletonDispose> singleton) {
    const std::lock_guard guard(lock);
    s_signletons.push_back(std::move(singleton));
}

void SignletonManager::Dispose() {
    std::unique_lock guard(lock);
    const auto round = s_signletons;
    guard.unlock();
    for (const auto& singleton : round) singleton->OnDispose();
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
