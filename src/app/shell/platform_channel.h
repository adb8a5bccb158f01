// The ways from the client to the host shell, the phone app that it runs in.
#pragma once
#include "stage/core/describe.h"

namespace stage {
struct HostObject;
}

namespace app {

using stage::OptText;

// What the client tells the host shell.
ENUMERATION(eEngineMessage, msg_pre_ready, msg_error, msg_ready, msg_game_start, msg_game_stop, msg_game_incompatible,
            msg_show_app_quit_dialog, msg_logout, msg_game_running, msg_player_show, msg_player_close, msg_report_json,
            msg_report_role_create, msg_report_play_indeed, msg_exterior_mgr, msg_pre_download_game_progress,
            msg_save2Album, msg_lantest_server_invitation, msg_lantest_server_list)

using Parameters = std::vector<OptText>;

class IPlatformSandboxSDK {
public:
    virtual ~IPlatformSandboxSDK() = default;
    // The host shell answers to the scene object of this name.
    virtual void init(const std::string& gameObject) = 0;
    virtual void send(const std::string& msg, const OptText& msgInfo) = 0;
    // As a buffer, which the engine passes on.
    virtual void send(eEngineMessage msg, const Parameters& parameters) = 0;
};

// Writes the buffers. Kinds that have none are left out.
struct NativeSandboxSDKImp {
    static void send(eEngineMessage msg, const Parameters& parameters);
};

class AndroidSandboxSDK : public IPlatformSandboxSDK {
public:
    static constexpr const char* CLASS_NAME = "com.zestvorko.sandbox.SandboxSDK";
    static constexpr const char* GAME_OBJECT_NAME = "m_gameObjectName";
    static constexpr const char* F_RECEIVE_MESSAGE = "receiveMessage";

    void init(const std::string& gameObject) override;
    void send(const std::string& msg, const OptText& msgInfo) override;
    void send(eEngineMessage msg, const Parameters& parameters) override { m_nativeSandboxImp.send(msg, parameters); }
    bool inited = false;

    // Asked of the host shell once.
    static std::string getAndroidId();
    static OptText getProduct(); // none when it does not tell
    // In megabytes; none when the host shell does not tell.
    static std::optional<std::int64_t> knownDiskSpace();
    static std::int64_t GetFreeDiskSpace() { return knownDiskSpace().value_or(1024); } // enough to start with

private:
    NativeSandboxSDKImp m_nativeSandboxImp;
};

// Knows buffers only.
class iOSSandboxSDK : public IPlatformSandboxSDK {
public:
    void init(const std::string&) override { inited = true; }
    void send(const std::string&, const OptText&) override {}
    void send(eEngineMessage msg, const Parameters& parameters) override { m_nativeSandboxImp.send(msg, parameters); }
    bool inited = false;

private:
    NativeSandboxSDKImp m_nativeSandboxImp;
};

} // namespace app
