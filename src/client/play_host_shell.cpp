/*
 * Plays the app round the client: takes the server settings and a login reply from the demo
 * folder, puts in what the command line set, and hands the reply to the monitor as the result of
 * signing in.
 */
#include "client/play_host_shell.h"
#include "app/shell/native_player_hub_monitor.h"
#include "host/setting.h"
#include "stage/core/files.h"
#include "stage/core/json.h"
#include "stage/device/platform.h"

namespace client {

void playHostShell() {
    const std::string demo = stage::platform().facts.assetFolder + "/demo/";
    host::Setting& set = host::setting();
    set.SimulateHostShell = true;
    // A server that is already set is kept.
    if (!set.currentServerConfig) set.currentServerConfig = stage::readText(demo + "server.json");

    const auto login = stage::Json::parse(stage::readText(demo + "login.json"));
    // From here on `userInfo` is there, which the lines that write through it rely on.
    if (!login["userInfo"].present()) return; // nobody signs in
    auto reply = login.as<records::LoginReply>();
    if (set.localUserId) reply.userInfo->userID = *set.localUserId;
    if (set.localClientName) reply.userInfo->name = *set.localClientName;
    reply.svrInfo = {stage::platform().clock.wallTime() / 1000, ""};
    app::NativePlayerHubMonitor::Instance()->SetLoginResult(std::move(reply));
}

} // namespace client
