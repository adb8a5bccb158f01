#include "client/play_host_shell.h"
#include "app/shell/native_player_hub_monitor.h"
#include "host/setting.h"
#include "stage/device/platform.h"

namespace client {

void playHostShell() {
    host::Setting& set = host::setting();
    set.SimulateHostShell = true;
    if (!set.currentServerConfig)
        set.currentServerConfig = R"({"name": "local", "backend": {"apiSvr": "http://localhost:8080/graphql"}})";

    records::LoginReply reply;
    reply.token = "local";
    reply.userInfo.emplace();
    reply.userInfo->userID = set.localUserId.value_or("1");
    reply.userInfo->name = set.localClientName.value_or("Player");
    reply.svrInfo = {stage::platform().clock.wallTime() / 1000, ""};
    app::NativePlayerHubMonitor::Instance()->SetLoginResult(std::move(reply));
}

} // namespace client
