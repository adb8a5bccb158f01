/*
 * Checks that a version notice is asked for once, however many callers want it, and that later
 * calls are served from the kept answer. Requests go out through a GraphQuery component, so one is
 * created first.
 */
#include "app/backend/app_version_notice.h"
#include "app/backend/graph_query.h"
#include "stage/scene/scene_object.h"
#include "support/backend.h"
#include <gmock/gmock.h>

using namespace app;

using AppVersionNotices = BackendTest;

TEST_F(AppVersionNotices, AreAskedForOnce) {
    stage::newObject("GraphQuery")->add<GraphQuery>();
    const auto notice = stage::newObject("Notice")->add<AppVersionNotice>();
    step();
    // Drops whatever start-up has sent, so the counts below concern the notice alone.
    requests.clear();
    std::vector<std::string> heard;
    const auto listen = [&](const auto& payload) { heard.push_back(payload ? payload->version.value_or("") : "none"); };
    notice->Run({.version = "0.44", .language = "en"}, listen);
    notice->Run({.version = "0.44", .language = "en"}, listen);
    EXPECT_EQ(requests.size(), 1u);
    EXPECT_THAT(body(), testing::HasSubstr("versionNotice"));
    answer(R"({"data":{"versionNotice":{"id":"1","version":"0.44","noticeList":[]}}})");
    // Even an empty input hears 0.44: the kept answer is not compared with the version asked for.
    notice->Run({}, listen);
    EXPECT_THAT(heard, testing::ElementsAre("0.44", "0.44", "0.44"));
    EXPECT_EQ(requests.size(), 1u);

    const auto failing = stage::newObject("Notice")->add<AppVersionNotice>();
    failing->Run({}, listen);
    fail();
    EXPECT_EQ(heard.back(), "none");
}
