// The engine's life and its steps. Whatever arrives between the steps, or during one, waits for the next, so that our
// side may call any entry at any time.
#include "native/engine/object.h"
#include <deque>
#include <mutex>

using namespace standin;

namespace {

// The objects through which our side reaches all others, and the members that name them.
constexpr std::pair<eSandboxType, const char*> singletons[] = {
    {kType_sBindingApi, "sBindingApi.instance"},         {kType_sResourceSystem, "sResourceSystem.instance"},
    {kType_sMirelRenderApi, "sMirelRenderApi.instance"}, {kType_sMirelGizmoRenderApi, "sMirelGizmoRenderApi.instance"},
    {kType_ssMirelApi, "ssMirelApi._instance"},          {kType_sCVarBindingApi, "sCVarBindingApi.instance"},
};

void* singleton(const char* owner, const char* name) { return ask(nullptr, {owner, name}, {}, Note::no).as<void*>(); }
void* hostApi() { return singleton("ssMirelApi", "_instance"); } // null while the engine is not initialised

PlayGameDelegate playGameCallback;

std::mutex guard; // of what follows; never held while our side is called
std::deque<Bytes> messages;
std::deque<PlayEvent> playEvents;

void deliverMessages() {
    std::deque<Bytes> batch;
    {
        std::lock_guard lock(guard);
        batch.swap(messages);
    }
    for (const auto& message : batch)
        if (void* const api = hostApi()) // one of them may have quit the engine
            callbacks().ssMirelApi.receiveFlatBuffer(api, message.data(), unsigned(message.size()));
}

void deliverPlayEvent() {
    PlayEvent event;
    {
        std::lock_guard lock(guard);
        if (!playGameCallback || playEvents.empty()) return;
        event = std::move(playEvents.front());
        playEvents.pop_front();
    }
    playGameCallback(event.code, event.argument, event.gameId.c_str());
}

} // namespace

namespace standin {

void postMessage(Bytes message) {
    std::lock_guard lock(guard);
    messages.push_back(std::move(message));
}

void postPlayEvent(PlayEvent event) {
    std::lock_guard lock(guard);
    playEvents.push_back(std::move(event));
}

} // namespace standin

extern "C" EXPORT void initializeSandboxBinding(eApplicationMode mode) {
    note("initializeSandboxBinding", mode);
    if (hostApi()) return;
    auto& control = *standinControl();
    for (const auto& [type, name] : singletons) control.set(nullptr, name, control.create(type));
    control.set(singleton("sBindingApi", "instance"), "bindingSandbox", control.create(kType_sSandbox));
}

extern "C" EXPORT void updateSandboxes() {
    const auto& on = callbacks().ssMirelApi;
    if (!hostApi()) return;
    on.mirelUpdate(hostApi());
    deliverMessages();
    deliverPlayEvent();
    if (hostApi()) on.mirelLateUpdate(hostApi());
}

extern "C" EXPORT void setPlayGameCallback(PlayGameDelegate playGameCall) {
    note("setPlayGameCallback", playGameCall);
    playGameCallback = playGameCall;
}

extern "C" EXPORT void quitPlayerSandbox() {
    note("quitPlayerSandbox");
    {
        std::lock_guard lock(guard);
        messages.clear();
        playEvents.clear();
    }
    playGameCallback = nullptr;
    for (const auto& [type, name] : singletons) standinControl()->set(nullptr, name, {});
    destroyAll();
}
