/*
 * Picks the release package for the running version and compares dotted versions. target tests the
 * patterns of each package through isMatch and falls back on CompareVersion to find the highest.
 * CreateJavaAppUpdateInfo copies update details into an object of the host shell.
 */
#include "app/shell/app_update_checker.h"
#include "stage/core/log.h"

namespace app {

bool ReleasePackage::isMatch(const std::string& input, const VersionPatterns& patters) {
    return patters && std::ranges::any_of(*patters, [&](const std::string& pattern) {
               std::string expression;
               // "0.43.*" becomes 0\.43\.\d+, which finds 0.43.7 but not 0.43.x. Other letters
               // enter the expression unchanged.
               for (const char letter : pattern)
                   expression += letter == '*' ? "\\d+" : letter == '.' ? "\\." : std::string(1, letter);
               // An empty pattern would be found in every version, so it is ruled out first.
               return !pattern.empty() && stage::found(input, expression);
           });
}

const ReleasePackage* ReleaseDir::target() const {
    if (!releases || releases->empty()) return nullptr;
    const std::string& running = stage::platform().facts.appVersion;
    for (const ReleasePackage& package : *releases)
        if (package.isFrom(running) && !package.isExclude(running)) return &package;
    return &*std::ranges::max_element(*releases, [](const auto& left, const auto& right) {
        return AppUpdateChecker::CompareVersion(left.version, right.version) < 0;
    });
}

void AppUpdateChecker::QuitGameFromAndroid() { stage::App::current().quit(); }

int AppUpdateChecker::CompareVersion(const OptText& left, const OptText& right) {
    if (!stage::hasText(left) || !stage::hasText(right)) return 0;
    const auto leftParts = stage::split(*left, '.'), rightParts = stage::split(*right, '.');
    // Parts compare as numbers: 1.10 against 1.9 gives 1, since 10 > 9. With equal beginnings the
    // longer one is newer: 1.2.3 against 1.2 gives 1, and the reverse leaves the loop and gives
    // -1.
    for (std::size_t i = 0; i < leftParts.size(); ++i) {
        const auto ours = stage::tryParse<std::int32_t>(leftParts[i]);
        if (ours && i == rightParts.size()) return 1;
        const auto theirs = ours ? stage::tryParse<std::int32_t>(rightParts[i]) : std::nullopt;
        // Reached at the first part that is no number on either side, unless an earlier part has
        // decided.
        if (!theirs) return std::clamp(left->compare(*right), -1, 1);
        if (*ours != *theirs) return *ours < *theirs ? -1 : 1;
    }
    return leftParts.size() == rightParts.size() ? 0 : -1;
}

std::shared_ptr<stage::HostObject> AppUpdateChecker::CreateJavaAppUpdateInfo(const AppUpdateInfo& info) try {
    const auto type = stage::platform().hostShell->find("com.tamsor.development.orvellibrary.AppUpdateInfo");
    const auto object = type->call("new").as<std::shared_ptr<stage::HostObject>>();
    object->set("force", info.force);
    object->set("appName", info.appName);
    object->set("url", info.url);
    object->set("versionName", info.versionName);
    object->set("versionNotice", info.versionNotice);
    return object;
} catch (const std::exception& error) {
    stage::logError("the host shell takes no update information: {0}", error.what());
    return nullptr;
}

} // namespace app
