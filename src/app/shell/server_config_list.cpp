/*
 * Reads a list of servers and narrows it to what this client may choose. Front ends are completed
 * from a shared base, placeholders are filled in, and the combinations are filtered by the app's
 * version. A combination holds just ids; choice looks them up in the lists and returns copies.
 * Whether the client is a player's or an editor's decides which lists are read.
 */
#include "app/shell/server_config_list.h"
#include "settings/build.h"
#include "settings/setting.h"
#include <algorithm>

namespace app {

using stage::Json;

namespace {

// Each has the base's members, too, unless it has its own.
template <class T> std::vector<T> entries(const Json& list, const Json& base = {}) {
    std::vector<T> all;
    // A list that is absent or of another kind counts as empty.
    if (list.kind() != Json::Kind::Array) return all;
    for (const Json& entry : list.items())
        stage::guard("an entry in the list of servers", [&] {
            Json whole = base.kind() == Json::Kind::Object ? base : Json::object();
            // Starts from a copy of the base and lets the entry overwrite it: base {"a":1,"b":2}
            // and entry {"b":3} give a = 1 and b = 3.
            for (const auto& [name, value] : entry.members()) whole.set(name, value);
            all.push_back(whole.as<T>());
        });
    return all;
}

template <class T> std::vector<T> parseWebConfig(const Json& list, const Json& base) {
    auto all = entries<T>(list, base);
    // Only after the merge, since version, domain and vs may come from the base.
    for (T& web : all) web.postInit();
    return all;
}

bool isMadeFor(const WebBackComponent& combination, std::string_view version) {
    return std::ranges::any_of(combination.include, [&](std::string pattern) {
        // Dots are meant literally and a star stands for one or more digits: "0.43.*" becomes the
        // expression "0\.43\.(\d)+".
        pattern = stage::replaced(stage::replaced(pattern, ".", "\\."), "*", "(\\d)+");
        // Stays false when the pattern cannot be read, so such a pattern fits no version.
        bool matches = false;
        stage::guard("a pattern of versions", [&] { matches = stage::found(version, pattern); });
        return matches;
    });
}

// Where an id occurs twice, the first entry counts.
template <class T> std::optional<T> withId(const std::vector<T>& list, const OptText& id) {
    const auto entry = std::ranges::find(list, id, &T::id);
    return entry == list.end() ? std::nullopt : std::optional(*entry);
}

} // namespace

WebBackendConfigList WebBackendConfigList::parse(const std::string& json) {
    const Json whole = Json::parse(json);
    const Json& config = whole["config"];
    const bool player = settings::setting().OnlyPlayer;
    // Players and editors have lists of their own, or share one.
    const auto prefixOf = [&](const char* list) -> std::string {
        const std::string own = player ? "webPlayerHub" : "webEditor";
        return config[own + list].present() ? own : "web";
    };

    WebBackendConfigList result;
    const std::string prefix = prefixOf("List");
    const Json &webs = config[prefix + "List"], &base = config[prefix + "Base"];
    if (player)
        result.webPlayerHubList = parseWebConfig<WebPlayerHubConfig>(webs, base);
    else
        result.webEditorList = parseWebConfig<WebEditorConfig>(webs, base);
    result.backendList = entries<BackendConfig>(config["backendList"]);
    result.virtualServerList = entries<VirtualServerConfig>(config["virtualServerList"]);
    for (VirtualServerConfig& server : result.virtualServerList)
        if (server.template_) server.vs = VirtualServerHelper::generateVirtualServer(*server.template_);
    result.creator_config_json = config["webCreator"];

    result.webBackCom = entries<WebBackComponent>(config[prefixOf("BackCom") + "BackCom"]);
    // The first combination that fits wins, even if later ones fit as well. Take A without
    // versions and B for "0.43.*": version 0.43.2 is offered B alone, version 0.44.0 only A.
    const auto made = std::ranges::find_if(result.webBackCom, [](const WebBackComponent& combination) {
        return isMadeFor(combination, settings::Build::appVersion());
    });
    result.hasInclude = made != result.webBackCom.end();
    if (result.hasInclude)
        result.webBackCom = {*made};
    else
        std::erase_if(result.webBackCom, [](const WebBackComponent& one) { return !one.include.empty(); });
    return result;
}

WebBackendConfig WebBackendConfigList::choice(const WebBackComponent& combination) const {
    WebBackendConfig choice;
    choice.id = combination.id;
    choice.name = combination.name;
    choice.env = combination.env;
    // Both lookups use the same id. The list of the other kind of client is empty, so at most one
    // of them finds something.
    choice.playerhub = withId(webPlayerHubList, combination.web);
    choice.editor = withId(webEditorList, combination.web);
    choice.backend = withId(backendList, combination.backend);
    choice.vs = withId(virtualServerList, combination.vs);
    return choice;
}

} // namespace app
