/*
 * Reads release lists of the editor from JSON and checks the download addresses and the latest
 * version drawn from them.
 */
#include "host/ide_update_checker.h"
#include "stage/core/json.h"
#include <gmock/gmock.h>

namespace {

using namespace host;

TEST(EditorUpdates, ReleasesOfTheEditorSayWhereTheyAre) {
    const auto all = stage::Json::parse(R"({"servers":["a","b"],"latestVersion":{"file":"editor.zip"}})")
                         .as<IdeUpdateChecker::ReleaseDir>();
    EXPECT_THAT(all.addresses(), testing::ElementsAre("a/editor.zip", "b/editor.zip"));
    const auto releases = stage::Json::parse(R"({"releases":[{"version":"3"},{"version":"2"}]})");
    // The last entry of the list counts, not the highest number: of 3 and 2 it is 2. An empty list
    // has no latest version.
    EXPECT_EQ(releases.as<IdeUpdateChecker::EditorReleaseDir>().LatestVersion(), "2");
    EXPECT_EQ(IdeUpdateChecker::EditorReleaseDir().LatestVersion(), std::nullopt);
}

} // namespace
