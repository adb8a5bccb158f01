// The channel between the client and the host shell. The shell's messages become messages of the engine, which gives
// back what the client must act on itself.
#pragma once
#include "app/shell/platform_channel.h"
#include "foundation/singleton.h"
#include "stage/core/bytes.h"
#include "stage/core/value.h"
#include "stage/net/http.h"
#include <deque>

namespace kestrevan::sandbox::fb::async {
struct sInitPlayerHubSandbox;
struct sInitEditorSandbox;
} // namespace kestrevan::sandbox::fb::async

namespace app {

namespace fb = kestrevan::sandbox::fb::async;

// What the host shell sends, and the client too where it plays the host shell.
struct Message {
    OptText msg, msgInfo;
    DESCRIBE(Message, msg, msgInfo)
};

class SandboxSDK : public foundation::BehaviourSingleton<SandboxSDK> {
public:
    std::unique_ptr<IPlatformSandboxSDK> PlatformSandboxSDK;

    // To the host shell: a text, at the frame's end in order of asking ...
    void EngineMessageToNative(eEngineMessage msg, const OptText& msgInfo = {});
    // ... or a buffer, at once.
    void EngineMessageToNativeByFlatBuffer(eEngineMessage msg, const Parameters& parameters = {});
    void save2Album(std::int32_t taskId, stage::BytesView image, const OptText& fileName);
    void showPlayerInfo(const OptText& userId);
    void closePlayerInfo();

    // From the host shell: a `Message` as JSON. What fails is logged and dropped.
    void receiveNativeMessage(const OptText& data);
    // The same without the engine, called by name with the info alone.
    void onNativeLogin(const OptText& msgInfo);
    void onCommonHeader(const OptText& msgInfo);

    // Given back by the engine: it has started, and these are the headers of all requests.
    void postInited(const fb::sInitPlayerHubSandbox& content);
    void postInited(const fb::sInitEditorSandbox& content);
    void setCommonHeaders(const stage::HttpHeaders& headers);

    void onLateUpdate() override;

protected:
    void OnInitialize() override;

private:
    void OnPostInited(const OptText& serverConfig, const OptText& appLanguage);

    std::deque<std::pair<eEngineMessage, OptText>> MsgSendQueue;

    DESCRIBE(SandboxSDK, operation(receiveNativeMessage), operation(onNativeLogin), operation(onCommonHeader))
};

} // namespace app
