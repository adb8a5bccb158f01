// Servers to choose from, for a client whose host shell does not name one.
#pragma once
#include "app/start_up/flow_control.h"
#include "foundation/event_bus.h"

namespace app {

class UiChooseServerConfig;

// Applies the configuration that is announced, and announces how that went. Of several, the player chooses.
class ServerConfigController : public stage::Script {
public:
    void onEnable() override;
    void onDisable() override;

    void OnServerConfigChoosed(const stage::OptText& config);

private:
    void OnServerConfigObtained(foundation::EventUtil::Arguments arguments);

    stage::Ref<UiChooseServerConfig> m_chooser;
};

// A start-up step that waits for a list of servers and for the choice. Its reactions are all there is: nothing fetches
// the list, and the step cannot be started.
class ServerConfigFlow : public FlowBase {
public:
    enum eCheckServerStatus { kIdle, kChecking, kConnecting, kFinished, kTimeOut, kLocal };

    using FlowBase::FlowBase;
    void Start() override { throw stage::NotSupported("ServerConfigFlow"); }
    void Update() override;

    void OnDownloadSuccess(const std::string& response);
    void OnDownloadJsonError();
    void OnLocalServerConfigList(const std::string& list);
    void OnServerConfigSuccess(foundation::EventUtil::Arguments) { chosen("config_select_success"); }
    void OnServerConfigFailed(foundation::EventUtil::Arguments) { chosen("config_select_failed"); }

    eCheckServerStatus checkStatus = kIdle;
    std::string configStr;

private:
    void SetServerConfig(const std::string& text);
    void chosen(const char* action);
    void report(const char* action) const;

    double startTime = stage::platform().clock.realTime();
    bool WillEnd = false;
};

} // namespace app
