/*
 * Keeps one locked list of the singletons made and disposes of them in a round. The list holds
 * weak references, so it keeps none alive, and those already gone are skipped.
 */
#include "foundation/singleton.h"
#include "stage/core/log.h"

namespace foundation {
namespace {

struct Singletons {
    std::mutex lock;
    std::vector<std::weak_ptr<ISingletonDispose>> s_signletons;
};

} // namespace

void SignletonManager::Add(const std::shared_ptr<ISingletonDispose>& singleton) {
    auto& [lock, s_signletons] = stage::ofApp<Singletons>();
    const std::lock_guard guard(lock);
    s_signletons.push_back(singleton);
}

void SignletonManager::Dispose() {
    auto& [lock, s_signletons] = stage::ofApp<Singletons>();
    std::unique_lock guard(lock);
    const auto round = s_signletons;
    // The mutex is not recursive: an OnDispose that makes another singleton, and so calls Add,
    // would deadlock if it were still held.
    guard.unlock();
    for (const auto& singleton : round)
        if (const auto present = singleton.lock()) present->OnDispose();
    guard.lock();
    s_signletons.clear();
}

std::vector<void (*)()>& SingletonCreator::initOnLoad() {
    struct Declared {
        std::vector<void (*)()> all;
    };
    return stage::ofApp<Declared>().all;
}

void SingletonCreator::onStart() {
    object()->staysLoaded = true;
    stage::log("SingletonCreator InitOnLoad");
    for (auto make : initOnLoad()) make();
}

} // namespace foundation
