#include "native/engine/step.h"
#include <deque>
#include <mutex>

namespace standin {
namespace {

// The objects through which our side reaches all others, and the members that name them.
constexpr std::pair<eSandboxType, const char*> singletons[] = {
    {kType_sBindingApi, "sBindingApi.instance"},         {kType_sResourceSystem, "sResourceSystem.instance"},
    {kType_sMirelRenderApi, "sMirelRenderApi.instance"}, {kType_sMirelGizmoRenderApi, "sMirelGizmoRenderApi.instance"},
    {kType_ssMirelApi, "ssMirelApi._instance"},          {kType_sCVarBindingApi, "sCVarBindingApi.instance"},
};

std::mutex guard;
std::deque<std::function<void()>> waiting[4]; // by phase

void run(Phase phase) {
    auto& queue = waiting[int(phase)];
    std::unique_lock lock(guard);
    for (std::size_t left = phase == Phase::play ? std::min<std::size_t>(queue.size(), 1) : queue.size(); left;
         --left) {
        if (queue.empty()) return; // the engine was quit meanwhile
        const auto action = std::move(queue.front());
        queue.pop_front();
        lock.unlock();
        action();
        lock.lock();
    }
}

} // namespace

void atNextStep(Phase phase, std::function<void()> action) {
    std::lock_guard lock(guard);
    waiting[int(phase)].push_back(std::move(action));
}

sBindingBase* hostApi() { return ask(nullptr, {"ssMirelApi", "_instance"}, {}, Note::no).as<sBindingBase*>(); }

} // namespace standin

using namespace standin;

extern "C" EXPORT void initializeSandboxBinding(eApplicationMode mode) {
    note("initializeSandboxBinding", mode);
    if (hostApi()) return;
    auto& control = *standinControl();
    for (const auto& [type, name] : singletons) control.set(nullptr, name, control.create(type));
    void* const api = ask(nullptr, {"sBindingApi", "instance"}, {}, Note::no).as<void*>();
    control.set(api, "bindingSandbox", control.create(kType_sSandbox));
}

extern "C" EXPORT void updateSandboxes() {
    const auto& on = callbacks().ssMirelApi;
    if (const auto api = hostApi()) on.mirelUpdate(api);
    for (const auto phase : {Phase::world, Phase::messages, Phase::play, Phase::services}) run(phase);
    if (const auto api = hostApi()) on.mirelLateUpdate(api);
}

extern "C" EXPORT void quitPlayerSandbox() {
    note("quitPlayerSandbox");
    {
        std::lock_guard lock(guard);
        for (auto& queue : waiting) queue.clear();
    }
    for (const auto& [type, name] : singletons) standinControl()->set(nullptr, name, {});
    destroyAll();
}
