// The engine's life and its steps. Whatever arrives between the steps, or during one, waits for the next, so that our
// side may call any entry at any time.
#include "native/engine/figures.h"
#include "native/engine/object.h"
#include "native/engine/play.h"
#include <mutex>

using namespace standin;

namespace {

// The objects through which our side reaches all others, and the members that name them.
constexpr std::pair<eSandboxType, const char*> singletons[] = {
    {kType_sBindingApi, "sBindingApi.instance"},         {kType_sResourceSystem, "sResourceSystem.instance"},
    {kType_sMirelRenderApi, "sMirelRenderApi.instance"}, {kType_sMirelGizmoRenderApi, "sMirelGizmoRenderApi.instance"},
    {kType_ssMirelApi, "ssMirelApi._instance"},          {kType_sCVarBindingApi, "sCVarBindingApi.instance"},
};

struct News {
    std::vector<std::function<void()>> calls;
    std::vector<Bytes> messages;
};
std::mutex guard; // of the news; never held while our side is called
News news;
int stepped = 0;

} // namespace

namespace standin {

void* hostApi() { return standinControl()->get(nullptr, "ssMirelApi._instance").as<void*>(); }
int steps() { return stepped; }

void postCall(std::function<void()> call) {
    std::lock_guard lock(guard);
    news.calls.push_back(std::move(call));
}

void postMessage(Bytes message) {
    std::lock_guard lock(guard);
    news.messages.push_back(std::move(message));
}

} // namespace standin

extern "C" EXPORT void initializeSandboxBinding(eApplicationMode mode) {
    note("initializeSandboxBinding", mode);
    if (hostApi()) return;
    auto& control = *standinControl();
    for (const auto& [type, name] : singletons) control.set(nullptr, name, control.create(type));
    void* const api = control.get(nullptr, "sBindingApi.instance").as<void*>();
    control.set(api, "bindingSandbox", control.create(kType_sSandbox));
    control.set(renderApi(control), "blurRenderTextureId", 1'000'000); // our side counts its own targets from 1
    control.set(hostApi(), "sendCommandScreenSize", [&control](const Arguments& told) {
        const int* const size = told[0].as<int*>();
        control.set(nullptr, "screenSize", sVector2{float(size[0]), float(size[1])}); // for games that begin later
        return Value();
    });
    control.set(hostApi(), "quitCurrentGame", [](const Arguments&) { return leaveGame(), Value(); });
    control.set(hostApi(), "sendCommandAudioEnable", [&control](const Arguments& given) {
        const bool muted = !given[0].as<bool>();
        postCall([&control, muted] { callbacks().sMirelRenderApi.setAudioMuteMode(renderApi(control), muted); });
        return Value();
    });
}

// Each call to our side may quit the engine.
extern "C" EXPORT void updateSandboxes() {
    const auto& on = callbacks().ssMirelApi;
    if (!hostApi()) return;
    ++stepped;
    News arrived;
    {
        std::lock_guard lock(guard);
        std::swap(arrived, news);
    }
    const auto event = nextPlayEvent();

    on.mirelUpdate(hostApi());
    for (const auto& call : arrived.calls)
        if (hostApi()) call();
    if (hostApi()) stepGame(event);
    for (const auto& message : arrived.messages) {
        void* const api = hostApi();
        if (!api) break;
        on.receiveFlatBuffer.traffic.count(message.size(), 0);
        on.receiveFlatBuffer(api, message.data(), unsigned(message.size()));
    }
    if (hostApi() && event) deliver(*event);
    if (void* const api = hostApi()) on.mirelLateUpdate(api);
    countTraffic(secondsOfFrame(*standinControl()));
    recordStep();
}

extern "C" EXPORT void quitPlayerSandbox() {
    note("quitPlayerSandbox");
    {
        std::lock_guard lock(guard);
        news = {};
    }
    stepped = 0;
    forgetGame();
    forgetTraffic();
    forgetRecordings();
    forgetScriptLogs();
    for (const auto& [type, name] : singletons) standinControl()->set(nullptr, name, {});
    destroyAll();
}
