/*
 * Covers the values that the settings, RuntimeValue and Util work out from their surroundings:
 * URLs, environment variables, screen, folders, permissions and network. The tests change the
 * fixture's platform or a setting and then ask again, which also shows what is read afresh and
 * what is kept from before. Some values are changed on shared objects, reached through setting()
 * and runtimeValue().
 */
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "settings/util.h"
#include "stage/core/error.h"
#include "stage/graphics/environment.h"
#include "support/app.h"
#include "support/environment_variable.h"
#include "support/temporary_folder.h"
#include <gmock/gmock.h>

namespace {

using namespace settings;

class Values : public AppTest {};

TEST_F(Values, FileListLiesBesideTheLastPartOfThePrefix) {
    const std::string list = "resource/release/android/0.43.0.254482/";
    // The prefix is cut after the last slash of its path, and a bare host gets one. The query goes
    // first, otherwise the slash in from=a/b would count as the last.
    const std::pair<const char*, const char*> cases[] = {
        {"https://assets.example.org", "https://assets.example.org/"},
        {"https://assets.example.org/live/", "https://assets.example.org/live/"},
        {"https://assets.example.org/live/index", "https://assets.example.org/live/"},
        {"https://assets.example.org/live/index?from=a/b", "https://assets.example.org/live/"},
    };
    for (const auto& [prefix, folder] : cases) {
        setting().Prefix = prefix;
        EXPECT_EQ(setting().InternalListRemotePrefix(), folder + list);
    }
    // A missing prefix and one that is no absolute address both throw, instead of giving a list
    // path that leads nowhere.
    for (const stage::OptText& bad : {stage::OptText(), stage::OptText("live/")}) {
        setting().Prefix = bad;
        EXPECT_THROW(setting().InternalListRemotePrefix(), stage::ArgumentError);
    }
}

TEST_F(Values, EnvironmentTurnsRemoteResourcesOff) {
    EnvironmentVariable local("USE_LOCAL_RESOURCES");
    EXPECT_TRUE(setting().UseRemoteInternalRes());
    local = "True";
    EXPECT_FALSE(setting().UseRemoteInternalRes());
    // Of the values tried, "True" turns remote resources off and "1" does not. The member set to
    // false below does so whatever the variable says.
    local = "1";
    EXPECT_TRUE(setting().UseRemoteInternalRes());
    setting().m_useRemoteInternalRes = false;
    EXPECT_FALSE(setting().UseRemoteInternalRes());
}

TEST_F(Values, RegionAndStageAreNames) {
    EXPECT_FALSE(setting().isOversea() || setting().IsApproval());
    setting().REGION_ENV = "REGION_OVERSEA";
    setting().STAGE_ENV = "STAGE_ENV_APPROVAL";
    EXPECT_TRUE(setting().isOversea() && setting().IsApproval());
}

TEST_F(Values, GamesFrameRateEndsWithTheGame) {
    setting().setTargetFrameRate(-1); // before anything was saved
    EXPECT_EQ(platform.screen.targetFrameRate, -1);
    EXPECT_EQ(platform.screen.verticalSync, 0);

    // Unusual values, so that their return after recoverySettings can only come from
    // saveDefaltSyncSetting. In between, setting a frame rate of 30 also puts verticalSync to 0.
    platform.screen.targetFrameRate = 60;
    platform.screen.verticalSync = 2;
    setting().saveDefaltSyncSetting();
    setting().setTargetFrameRate(30);
    EXPECT_EQ(platform.screen.targetFrameRate, 30);
    EXPECT_EQ(platform.screen.verticalSync, 0);

    // Cleared first, so that the grey checked below must have been set by recoverySettings.
    stage::environment().ambientColor = {};
    setting().recoverySettings();
    EXPECT_EQ(platform.screen.targetFrameRate, 60);
    EXPECT_EQ(platform.screen.verticalSync, 2);
    EXPECT_EQ(stage::environment().ambientColor, stage::Color(0.5f, 0.5f, 0.5f, 1));
}

TEST_F(Values, ListenersHearEachWordAboutRunning) {
    std::vector<bool> heard;
    runtimeValue().OnRunningStateChanged.add([&](bool running) {
        // The state changes before the listeners are called, so they may ask for it. Setting true
        // twice is reported twice, as repeats are not filtered out.
        EXPECT_EQ(runtimeValue().isRunning(), running);
        heard.push_back(running);
    });
    for (bool running : {true, true, false}) runtimeValue().setRunning(running);
    EXPECT_THAT(heard, testing::ElementsAre(true, true, false));
}

TEST_F(Values, StorageStaysWhereItWas) {
    platform.facts.persistentFolder = "/first";
    EXPECT_EQ(runtimeValue().StoragePath, "/first");
    // A later change of the platform's folder no longer counts: StartupResPath still builds on the
    // path that was read before.
    platform.facts.persistentFolder = "/second";
    EXPECT_EQ(runtimeValue().StartupResPath(), "/first/resources/");
}

TEST_F(Values, OutermostPixelsAreOutsideTheWindow) {
    // For 100x50 the inside runs from 1 to 98 across and from 1 to 48 down. The edges 0, 99 and 49
    // already count as outside.
    platform.screen.resize({100, 50});
    const auto inside = [&](float x, float y) {
        platform.input.movePointer({x, y});
        step();
        return RuntimeValue::isMouseInGameWindow();
    };
    EXPECT_TRUE(inside(1, 1));
    EXPECT_TRUE(inside(98, 48));
    EXPECT_FALSE(inside(0, 1));
    EXPECT_FALSE(inside(1, 0));
    EXPECT_FALSE(inside(99, 1));
    EXPECT_FALSE(inside(1, 49));
}

TEST_F(Values, DebugConfigurationIsLookedForUntilItIsThere) {
    const TemporaryFolder folder;
    platform.facts.assetFolder = folder.path();
    // Finding no file must not be remembered as the final answer, since the same call has to
    // succeed once the file is written.
    EXPECT_EQ(runtimeValue().MultiClientDebugConfigData(), nullptr);
    stage::writeText(folder / "MultiClientDebugConfig.json", R"({"Debug":true,"ResPath":"/nowhere/at/all"})");
    const auto* const config = runtimeValue().MultiClientDebugConfigData();
    ASSERT_TRUE(config);
    EXPECT_TRUE(config->Debug);
    // The path in the file leads to no folder and comes back empty, while Debug from the same file
    // is kept.
    EXPECT_EQ(config->ResPath, "");
}

TEST_F(Values, MicrophoneAndStorageNeedPermission) {
    using enum Util::ePermissionType;
    // A value outside the named types counts as permitted, and requiring it asks the platform for
    // nothing, as the list at the end shows.
    constexpr auto other = Util::ePermissionType(7);
    EXPECT_TRUE(Util::hasPermission(other));
    Util::requirePermission(other);
    for (const auto type : {kMicrophone, kReadStorage, kWriteStorage}) {
        EXPECT_FALSE(Util::hasPermission(type));
        Util::requirePermission(type);
        // Plays the user who agrees: what was requested last is granted, so hasPermission turns
        // true for exactly the name that was asked for.
        platform.services.permissions.insert(platform.services.requestedPermissions.back());
        EXPECT_TRUE(Util::hasPermission(type));
    }
    EXPECT_THAT(platform.services.requestedPermissions,
                testing::ElementsAre("android.permission.RECORD_AUDIO", "android.permission.READ_EXTERNAL_STORAGE",
                                     "android.permission.WRITE_EXTERNAL_STORAGE"));
}

TEST_F(Values, NetworkHasAName) {
    const char* const names[] = {"NotReachable", "CarrierDataNetwork", "LocalAreaNetwork", "Unknow"};
    // Number 3 lies beyond the named states and gets "Unknow", spelled like this. It still counts
    // as a network, because just 0 means there is none.
    for (int i = 0; i < 4; ++i) {
        platform.facts.reachability = stage::Reachability(i);
        EXPECT_STREQ(Util::GetNetworkTypeString(), names[i]);
        EXPECT_EQ(Util::CheckNetwork(), i != 0);
    }
}

TEST_F(Values, LibraryFolderStandsInThePathOnce) {
    EnvironmentVariable path("PATH");
    path = "/usr/bin:/opt/game/libraries";
    // The folder already occurs in PATH as the beginning of /opt/game/libraries, which is enough
    // to leave it unchanged. A folder that does not occur is put in front.
    SetEnvPath::SetPath("/opt/game");
    EXPECT_EQ(path.get(), "/usr/bin:/opt/game/libraries");
    SetEnvPath::SetPath("/opt/other");
    EXPECT_EQ(path.get(), "/opt/other:/usr/bin:/opt/game/libraries");
}

} // namespace
