// What the client knows of the player and his servers. Rooms that talk to these hear of changes here.
#pragma once
#include "app/shell/server_config.h"
#include "records/game_records.h"
#include "stage/core/event.h"
#include "stage/net/http.h"

namespace app {

class Session {
public:
    // The server's clock: Unix seconds at one moment, and that moment in seconds since the app's start. Until somebody
    // signs in it is the device's.
    std::int64_t ServerTimeInLogin;
    double GameTimePassedInLogin;
    std::int64_t ServerTimeStamp() const;

    const std::optional<records::DisplayUserInfo>& userInfo() const { return m_userInfos; }
    void setUserInfo(std::optional<records::DisplayUserInfo> user);

    // All requests go to its servers from here on. One without an address is a format error.
    const std::optional<ServerConfig>& serverConfig() const { return m_config; }
    void setServerConfig(std::optional<ServerConfig> config);
    stage::Event<const std::string& /*address*/> onServer;

    const std::optional<WebBackendConfig>& webBackendConfig() const { return m_webBackendConfig; }
    void setWebBackendConfig(std::optional<WebBackendConfig> config);

    // Told by the host shell: the headers of all requests, and that it has signed the player in.
    stage::Event<const stage::HttpHeaders&> onCommonHeaders;
    stage::Event<const records::LoginReply&> onLogin;

    Session();

private:
    std::optional<records::DisplayUserInfo> m_userInfos;
    std::optional<ServerConfig> m_config;
    std::optional<WebBackendConfig> m_webBackendConfig;
};

Session& session();

} // namespace app
