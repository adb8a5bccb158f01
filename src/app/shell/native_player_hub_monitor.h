// Plays the host shell where there is none around the client: answers the handshake and signs a player in.
#pragma once
#include "app/shell/platform_channel.h"
#include "foundation/singleton.h"
#include "records/game_records.h"
#include "stage/core/event.h"

namespace app {

enum class eNativeMessage : std::int32_t;

class EditorMonitorSandboxSDK : public IPlatformSandboxSDK {
public:
    void init(const std::string& gameObject) override;
    void send(const std::string& msg, const OptText& msgInfo) override;
    void send(eEngineMessage msg, const Parameters& parameters) override;
    // To the client, as the host shell sends it.
    void sendMessage(const std::string& msg, const OptText& msgInfo) const;

private:
    std::string receiver;
};

class NativePlayerHubMonitor : public foundation::BehaviourSingleton<NativePlayerHubMonitor> {
public:
    bool isReady = false; // the client has said so
    stage::Event<> onReadyEvent;
    // What the client says beyond the handshake, as text or as a buffer: for whoever plays more of the host shell.
    stage::Event<const std::string& /*msg*/, const OptText& /*msgInfo*/> onOtherMessage;
    EditorMonitorSandboxSDK* PlatformSandboxSDK = nullptr; // while the client speaks to this host shell

    void receiveMessage(eEngineMessage msg, const Parameters& parameters);
    void SendNativeMessage(eNativeMessage msg, const OptText& msgInfo) const;

    // The player who is signed in as soon as the client is ready.
    void SetLoginResult(records::LoginReply reply, OptText account = {}) {
        loginReply = std::move(reply);
        m_account = std::move(account);
    }
    void SendLoginInfo() const;
    // Tries a game in the local network, on the server that the settings name.
    void onSendAddrToSandbox() const;

    // Requests to play, as examples.
    void TestPlayTeamGame() const;
    void TestPlayHomestead() const;
    void TestSquadPlay() const;
    void TestJoinRoom() const;

    void onDestroy() override;

protected:
    void OnInitialize() override;

private:
    void sendInit() const;
    void OnLoginFlowEnd(std::span<const stage::Value> arguments);

    std::optional<records::LoginReply> loginReply;
    OptText m_account;
};

} // namespace app
