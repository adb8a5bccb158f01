/*
 * Turns the host shell's JSON into a ServerConfig and works out the fields that the JSON does not
 * bring. parse reads and then calls postInit, which insists on a backend and completes just the
 * front end that this client uses. A front end's domain may depend on the build:
 * generateVirtualServer fills its placeholders from one table kept for the app.
 */
#include "app/shell/server_config.h"
#include "settings/build.h"
#include "settings/setting.h"
#include "stage/core/log.h"
#include "stage/net/address.h"
#include "stage/scene/of_app.h"
#include <map>

namespace app {

namespace Build = settings::Build;

namespace {

// Values by placeholder name, gathered from the build and the settings when the table is made;
// generateVirtualServer only reads them.
struct Placeholders {
    Placeholders() {
        const std::string& version = Build::appVersion();
        all = {{"branch", Build::BRANCH},
               {"stage", settings::setting().STAGE_ENV.value_or("")},
               {"arch", "arch"},
               {"region", settings::setting().REGION_ENV.value_or("")},
               {"build", "release"},
               {"version", version},
               {"network_version", stage::toText(Build::NETWORK_COMPATIBLE_VERSION)},
               {"archive_version", stage::toText(Build::SANDBOX_ARCHIVE_VERSION)},
               {"sandbox_version", Build::VERSION_STRING}};
        const auto parts = stage::split(version, '.');
        const char* const names[] = {"major_version", "minor_version", "build_number", "revision_version"};
        for (std::size_t i = 0; i < std::size(names); ++i) {
            const auto number = i < parts.size() ? stage::tryParse<std::int32_t>(parts[i]) : std::nullopt;
            // A version of exactly four parts is taken over as text, so "04" stays "04". Otherwise
            // the parts are read as numbers and what is missing or unreadable becomes -1: "1.2.x"
            // gives 1, 2, -1 and -1.
            all[names[i]] = parts.size() == std::size(names) ? parts[i] : stage::toText(number.value_or(-1));
        }
    }
    std::map<std::string, std::string, std::less<>> all;
};

} // namespace

std::string VirtualServerHelper::generateVirtualServer(std::string_view text) {
    std::string result;
    for (;;) {
        const std::size_t open = text.find('{');
        const std::size_t close = open == text.npos ? text.npos : text.find('}', open + 2); // a name is not empty
        // An opening brace without a closing one stays in the text with all that follows it.
        if (close == text.npos) return result.append(text);
        result += text.substr(0, open);
        const std::string_view name = text.substr(open + 1, close - open - 1);
        const auto& values = stage::ofApp<Placeholders>().all;
        const auto value = values.find(name);
        if (value == values.end()) {
            result += name;
        } else {
            stage::log("value:{0},replace by:{1}", name, value->second);
            result += value->second;
        }
        // Goes on behind the closing brace. Values that were put in are not searched again, so
        // braces in them cannot keep the loop going. With major version 1, "v{major_version}-{x}"
        // becomes "v1-x".
        text.remove_prefix(close + 1);
    }
}

void WebConfigBase::postInit() {
    if (stage::hasText(version)) vs = VirtualServerHelper::generateVirtualServer(*version);
    // The two are joined without a separator: "x-" and "v1" give "x-v1". Either may be absent, but
    // the result is set in any case.
    domainCompatible = domain.value_or("") + vs.value_or("");
}

void ServerConfig::postInit() {
    if (!backend) throw stage::NullReference("the server configuration has no backend");
    serverApi = stage::escaped(backend->apiSvr.value_or(""));
    version = Build::appVersion();
    // The same choice as in webConfig. The other front end may be present, but its
    // domainCompatible stays unset.
    if (settings::setting().OnlyPlayer) {
        if (playerhub) playerhub->postInit();
    } else if (editor) {
        editor->postInit();
        // Replaces a loginUrl from the JSON. The domain can be dereferenced because postInit has
        // just set it.
        loginUrl = *editor->domainCompatible + editor->login_editor.value_or("");
    }
}

const WebConfigBase* ServerConfig::webConfig() const {
    if (settings::setting().OnlyPlayer) return playerhub ? &*playerhub : nullptr;
    return editor ? &*editor : nullptr;
}

ServerConfig ServerConfig::parse(const OptText& json) {
    auto config = stage::Json::parse(json.value_or("")).as<ServerConfig>();
    config.postInit();
    return config;
}

} // namespace app
