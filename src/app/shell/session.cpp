/*
 * Keeps the player, the servers and the clock, and passes changes on from its setters: the
 * nickname to the sandbox and the reporter, the server's id to the reporter, the address to the
 * listeners of onServer.
 */
#include "app/shell/session.h"
#include "app/shell/reporter_manager.h"
#include "host/sandbox_manager.h"
#include "stage/device/platform.h"
#include "stage/net/address.h"
#include "stage/scene/of_app.h"

namespace app {

namespace {

template <class Config> void reportServer(const std::optional<Config>& config) {
    // Without a backend the id is cleared. Both setters write it, so the latest call counts.
    ReporterManager::Instance()->serverId = config && config->backend ? config->backend->plog_serverid : std::nullopt;
}

} // namespace

Session& session() { return stage::ofApp<Session>(); }

Session::Session()
    : ServerTimeInLogin(stage::platform().clock.wallTime() / 1000)
    , GameTimePassedInLogin(stage::platform().clock.realTime()) {}

std::int64_t Session::ServerTimeStamp() const {
    // Fractions are cut off: 1000 at sign-in, with 20.0 seconds then and 25.7 now, gives 1005.
    return ServerTimeInLogin + std::int64_t(stage::platform().clock.realTime() - GameTimePassedInLogin);
}

void Session::setUserInfo(std::optional<records::DisplayUserInfo> user) {
    // Compared before the old user is replaced. Only a first or changed name is passed on;
    // clearing the user tells nobody.
    if (user && (!m_userInfos || m_userInfos->name != user->name)) {
        if (const auto host = host::SandboxManager::instance()) host->OnSetNickname(user->name);
        ReporterManager::Instance()->SetNickname(user->name);
    }
    m_userInfos = std::move(user);
}

void Session::setServerConfig(std::optional<ServerConfig> config) {
    const std::string address = (config ? config->apiSvr() : std::nullopt).value_or("");
    // Called for its exception alone, before anything changes: a bad address leaves the former
    // configuration in force.
    stage::schemeAndAuthority(address); // or it is none
    m_config = std::move(config);
    reportServer(m_config);
    // Last, so that listeners already find the new configuration in serverConfig().
    onServer(address);
}

void Session::setWebBackendConfig(std::optional<WebBackendConfig> config) {
    m_webBackendConfig = std::move(config);
    reportServer(m_webBackendConfig);
}

} // namespace app
