// What a client can choose from when it is given more than one server: web front ends, backends and virtual servers,
// and combinations of them.
#pragma once
#include "app/shell/server_config.h"

namespace app {

// A combination, by the ids of its parts.
struct WebBackComponent {
    OptText id, name, env;
    OptText web, backend, vs;
    std::vector<std::string> include; // the versions of the app that it is made for, as "0.43.*"; none: any
    DESCRIBE(WebBackComponent, id, name, env, web, backend, vs, include)
};

struct WebBackendConfigList {
    std::vector<WebBackComponent> webBackCom; // that this version of the app may choose
    bool hasInclude = false;                  // there is one that is made for this version: no other is offered
    // One of these is empty: the client is a player's or an editor's.
    std::vector<WebPlayerHubConfig> webPlayerHubList;
    std::vector<WebEditorConfig> webEditorList;
    std::vector<BackendConfig> backendList;
    std::vector<VirtualServerConfig> virtualServerList;
    stage::Json creator_config_json; // where creators work, by the id of the backend

    // Passes over what cannot be read.
    static WebBackendConfigList parse(const std::string& json);
    // Parts that are not listed are absent.
    WebBackendConfig choice(const WebBackComponent& combination) const;
};

} // namespace app
