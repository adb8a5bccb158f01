// Which servers and web pages the client uses. The host shell brings it as JSON when the client starts.
#pragma once
#include "stage/core/json.h"

namespace app {

using stage::OptText;

// A web front end.
struct WebConfigBase {
    OptText id, name, env, domain, s, vs, version;
    stage::Json param; // what the addresses of its pages get beside their own: names and texts

    // The domain of the virtual server that `version` names with placeholders, or else `vs`.
    OptText domainCompatible;

    void postInit();
    DESCRIBE(WebConfigBase, id, name, env, domain, s, vs, version, param)
};

struct WebPlayerHubConfig : WebConfigBase {
    OptText login_play, login_1play1, login_google, login_tamsor, hub_games, user_friends, terms, privacy_policy;
    DESCRIBE(WebPlayerHubConfig, base(WebConfigBase), login_play, login_1play1, login_google, login_tamsor, hub_games,
             user_friends, terms, privacy_policy)
};

struct WebEditorConfig : WebConfigBase {
    OptText login_editor, mart, disk, mart_max, my_game, lets_playgame, audit_submit, game_banner;
    DESCRIBE(WebEditorConfig, base(WebConfigBase), login_editor, mart, disk, mart_max, my_game, lets_playgame,
             audit_submit, game_banner)
};

struct BackendConfig {
    OptText id, name, env;
    OptText apiSvr; // takes GraphQL requests; the REST services lie beside it
    OptText resSvr, plog_serverid;
    std::int64_t resourceUpdateTime = 0;
    DESCRIBE(BackendConfig, id, name, env, apiSvr, resSvr, plog_serverid, resourceUpdateTime)
};

struct VirtualServerConfig {
    OptText id, name;
    OptText template_; // what `vs` is made from, with placeholders
    OptText vs;
    DESCRIBE(VirtualServerConfig, id, name, named(template_, "template"), vs)
};

struct ServerConfig {
    OptText imEnvID = "";
    OptText name;
    std::optional<WebPlayerHubConfig> playerhub;
    std::optional<WebEditorConfig> editor;
    std::optional<BackendConfig> backend;
    std::optional<VirtualServerConfig> vs;

    // For the hub's pages.
    OptText serverApi, version, defaultParams;
    OptText loginUrl; // an editor's is made from its front end
    OptText hubGamesURL, socialURL, settingURL, personalURL;

    // Text that is no JSON object, or names no backend, is an error.
    static ServerConfig parse(const OptText& json);
    void postInit();

    OptText apiSvr() const { return backend ? backend->apiSvr : std::nullopt; }
    OptText serverName() const { return name; }
    const WebConfigBase* webConfig() const; // the player's or the editor's, as the client is; null without one
    OptText sVersion() const { return webConfig() ? webConfig()->s : std::nullopt; }
    OptText virtualServer() const { return vs ? vs->vs : std::nullopt; }
    DESCRIBE(ServerConfig, imEnvID, name, playerhub, editor, backend, vs, defaultParams, loginUrl, hubGamesURL,
             socialURL, settingURL, personalURL)
};

ENUMERATION(WebBackendConfigType, kDefault, kCustom) // from a list, or put together by hand

// One choice from a list of servers. Its JSON is a `ServerConfig` as well.
struct WebBackendConfig {
    OptText id, name, env;
    std::optional<WebPlayerHubConfig> playerhub;
    std::optional<WebEditorConfig> editor;
    std::optional<BackendConfig> backend;
    std::optional<VirtualServerConfig> vs;
    WebBackendConfigType comType = WebBackendConfigType::kDefault;
    DESCRIBE(WebBackendConfig, id, name, env, playerhub, editor, backend, vs, comType)
};

// Where creators work, for each kind of server.
struct CreatorConfigItem {
    OptText domain;
    DESCRIBE(CreatorConfigItem, domain)
};
struct CreatorConfig {
    std::optional<CreatorConfigItem> test, prod;
    DESCRIBE(CreatorConfig, test, prod)
};

namespace VirtualServerHelper {

// With "{version}" and its like replaced; what is unknown only loses its braces.
std::string generateVirtualServer(std::string_view text);

} // namespace VirtualServerHelper
} // namespace app
