/*
 * Covers comparing two versions, choosing the release for a running version, and the calls
 * exchanged with the host shell. ReleaseDir takes the running version from the platform's facts,
 * so appVersion has to be set before target() is asked.
 */
#include "app/shell/app_update_checker.h"
#include "support/app.h"

using namespace app;

TEST(AppVersions, AreComparedPartByPart) {
    struct Case {
        const char *left, *right;
        int result;
    };
    // Parts count as numbers, so 1.2 comes before 1.10 (2 < 10), and after equal parts the longer
    // version is greater. Letters are compared as text. 99999999999 does not fit a 32-bit int and
    // must still beat 2.
    for (const Case& c : {Case{"1.2", "1.10", -1},
                          {"1.2.0", "1.2", 1},
                          {"1.2", "1.2.0", -1},
                          {"1.2", "1.2", 0},
                          {"", "1", 0},
                          {"2.x", "2.a", 1},
                          {"b", "c", -1},
                          {"1.99999999999", "1.2", 1}})
        EXPECT_EQ(AppUpdateChecker::CompareVersion(c.left, c.right), c.result) << c.left << " " << c.right;
}

class AppUpdates : public AppTest {};

TEST_F(AppUpdates, APackageIsMeantForSomeVersions) {
    const auto directory = stage::Json::parse(R"({"releases": [
        {"version": "0.44", "from": ["0.43.*"], "excludeReg": ["0.43.7"]},
        {"version": "0.50", "from": ["", "0.40"]}, {"version": "0.6"}, {"version": "0.50.0", "force": ["0.1"]}]})")
                               .as<ReleaseDir>();
    struct Case {
        const char *running, *wanted;
    };
    // A release whose from fits wins over a higher one without from: 0.43.0.254482 gets 0.44, not
    // 0.50.0. A match may begin inside the version, as in 10.43.8, but the dot is literal, so
    // 0x43.1 does not fit. 0.43.7 is excluded, and both fall to 0.50.0.
    for (const Case& c : {Case{"0.43.0.254482", "0.44"},
                          {"10.43.8", "0.44"},
                          {"0x43.1", "0.50.0"},
                          {"0.43.7", "0.50.0"},
                          {"0.40.1", "0.50"}}) {
        platform.facts.appVersion = c.running;
        EXPECT_EQ(directory.target()->version, c.wanted) << c.running;
    }
    EXPECT_TRUE(directory.releases->back().isForce("0.1.2"));
    EXPECT_EQ(ReleaseDir().target(), nullptr);
}

TEST_F(AppUpdates, TheHostShellSpeaksToTheChecker) {
    const auto checker = stage::newObject("AppUpdateChecker")->add<AppUpdateChecker>();
    std::string heard;
    checker->cancelEvent.add([&] { heard += "cancel "; });
    checker->onResumeEvent.add([&] { heard += "resume "; });
    checker->playGameUpdateCancelEvent.add([&] { heard += "stay "; });
    // The object's name and the operation's name choose the method, so both must stay as the host
    // shell sends them. The last operation ends the app, which is checked at the end.
    for (const char* operation : {"Cancel", "OnResume", "CancelPlayGameUpdate", "OnStatus", "QuitGameFromAndroid"})
        stage::sendToScene("AppUpdateChecker", operation, "x");
    step();
    EXPECT_EQ(heard, "cancel resume stay ");

    const auto record = std::make_shared<stage::HostObject>(), type = std::make_shared<stage::HostObject>();
    record->fields = {{"force", {}}, {"appName", {}}, {"url", {}}, {"versionName", {}}, {"versionNotice", {}}};
    // Gives out the one record made above, so that the test can compare the pointer and read the
    // filled fields.
    type->methods["new"] = [&](const auto&) { return stage::Value(record); };
    EXPECT_EQ(AppUpdateChecker::CreateJavaAppUpdateInfo({}), nullptr);
    platform.hostShell->classes["com.tamsor.development.orvellibrary.AppUpdateInfo"] = type;
    AppUpdateChecker::AppUpdateInfo info;
    info.force = true;
    info.url = "there";
    EXPECT_EQ(AppUpdateChecker::CreateJavaAppUpdateInfo(info), record);
    EXPECT_TRUE(record->get("force").as<bool>());
    EXPECT_EQ(record->get("url").toText(), "there");
    EXPECT_TRUE(app.ended());
}
