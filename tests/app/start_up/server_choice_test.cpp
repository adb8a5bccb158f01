// A list of servers, the choice from it, and what is kept of that for the next start of the app.
#include "app/screens/start.h"
#include "app/screens/ui_choose_server_config.h"
#include "app/shell/common_headers.h"
#include "app/shell/player_hub_archive.h"
#include "app/shell/session.h"
#include "app/start_up/server_config_flow.h"
#include "client/global_ui.h"
#include "settings/setting.h"
#include "stage/core/files.h"
#include "stage/effects/start.h"
#include "stage/ui/start.h"
#include "support/log_recorder.h"
#include "support/random_play.h"
#include "support/temporary_folder.h"
#include <gtest/gtest.h>

namespace {

using namespace testing;
using namespace ::app;
using foundation::EventUtil::EventType;

// Keeps one app and the things it runs on. A test acts on the app from outside: it broadcasts a
// list, touches the chooser screen, and then reads the session, the settings or the written files.
class ServerChoice : public Test {
protected:
    // The facts have to be in place before begin(), which builds the app from this platform.
    ServerChoice() {
        platform.facts.appVersion = "0.43.0.254482";
        platform.facts.persistentFolder = storage.path();
        platform.facts.platform = stage::PlatformKind::desktop;
        begin();
    }

    // Called again, this is a restart: the app is new, but the platform and the folder with its
    // files are the same, so what the last app wrote can be read back.
    void begin() {
        // The old app has to go first. The assignment below alone would build the new one while
        // the old one still lived.
        client = nullptr;
        client = std::make_unique<stage::App>(platform);
        stage::startUi(*client);
        stage::startEffects(*client);
        startScreens(*client);
        client::addGlobalUi();
        stage::newObject("servers")->add<ServerConfigController>();
    }
    static void announce(const std::string& list) {
        foundation::EventUtil::Broadcast(EventType::kServerConfigObtained, {list});
    }
    // The reference is empty when there is no such screen, which is how the tests see that it has
    // closed.
    static stage::Ref<UiChooseServerConfig> chooser() { return stage::findComponent<UiChooseServerConfig>(); }
    // Of the backend that is used now.
    static OptText used() {
        const auto& config = session().serverConfig();
        return config ? config->backend->id : std::nullopt;
    }

    // The dropdowns go by position: 0 is w1, b1 or v1, and 1 is w2, b2 or v2. The bare 5 is no
    // combination and must be passed over, so the screen shows two items.
    const std::string two = R"({"config": {
        "webBackCom": [{"name": "Europe", "env": "prod", "web": "w2", "backend": "b1", "vs": "v2"},
                       {"name": "Test", "web": "w1", "backend": "b2"}, 5],
        "webBase": {"domain": "https://hub.example", "s": "base"},
        "webList": [{"id": "w1", "name": "one"}, {"id": "w2", "name": "two", "s": "own", "version": "-{region}"}],
        "backendList": [{"id": "b1", "name": "first", "apiSvr": "https://one.example/graphql"},
                        {"id": "b2", "name": "second", "apiSvr": "https://two.example/graphql"}],
        "virtualServerList": [{"id": "v1", "template": "-1"}, {"id": "v2", "template": "-{build}"}],
        "webCreator": {"b2": {"domain": "https://create.example"}}}})";

    // Members are destroyed from the last to the first, so the app goes while its platform, its
    // folder and the recorder still exist.
    const LogRecorder log;
    const TemporaryFolder storage;
    stage::Platform platform;
    std::unique_ptr<stage::App> client;
};

TEST_F(ServerChoice, IsOfferedToVersionsOfTheApp) {
    struct Case {
        const char *pattern, *version;
        bool fits;
    };
    // A pattern may fit anywhere in the version (43 in 0.43.0), its dots are literal, and a star
    // does not stand for letters. Broken patterns fit nothing. The last case is a nested
    // repetition over forty digits without the final mark, on which a backtracking matcher could
    // spend ages.
    for (const Case& c : {Case{"0.43.*", "0.43.0.254482", true},
                          {"0.43.*", "0.4301.2", false},
                          {"0.43.*", "0.43.x", false},
                          {"43", "0.43.0", true},
                          {"*.44", "0.43.0", false},
                          {"0.43.0|0.44.0", "0.44.0", true},
                          {"(0.43.*", "0.43.0", false},
                          {"[", "[", false},
                          {"(*)*!", "1111111111111111111111111111111111111111", false}}) {
        platform.facts.appVersion = c.version;
        // Doubled braces come out of the format as single ones, and {0} is the pattern.
        const auto list = WebBackendConfigList::parse(
            stage::format(R"({{"config": {{"webBackCom": [{{"id": "any"}}, {{"id": "no", "include": ["7.*"]}},
                {{"id": "this", "include": ["7.*", "{0}"]}}, {{"id": "late", "include": ["*"]}}]}}}})",
                          c.pattern));
        // Just one of the four entries is kept: "this" if the pattern fits, although "late"
        // follows with a star. If it does not fit, hasInclude tells whether "late" or the entry
        // without an include remains.
        ASSERT_EQ(list.webBackCom.size(), 1u);
        EXPECT_EQ(list.webBackCom[0].id, c.fits ? "this" : list.hasInclude ? "late" : "any") << c.pattern;
    }
}

TEST_F(ServerChoice, FromTheListIsApplied) {
    announce(two);
    ASSERT_TRUE(chooser());
    client->step(0.1);
    const auto items = chooser()->object()->componentsBelow<UiServerConfigItem>();
    ASSERT_EQ(items.size(), 2u);
    items[0]->object()->component<stage::Button>()->clicked();
    EXPECT_FALSE(chooser());
    const ServerConfig& config = *session().serverConfig();
    EXPECT_EQ(config.name, "Europe");
    // The domain comes from webBase and is followed by the version of w2, in which {region} became
    // empty: "-{region}" leaves "-".
    EXPECT_EQ(config.playerhub->domainCompatible, "https://hub.example-");
    // The "s" of w2 itself wins over the "base" of webBase.
    EXPECT_EQ(config.sVersion(), "own");
    EXPECT_EQ(config.virtualServer(), "-release");
    EXPECT_EQ(used(), "b1");
}

TEST_F(ServerChoice, ByHandIsFoundAgainAtTheNextStart) {
    announce(two);
    const auto screen = chooser();
    screen->m_backend->setValue(1);
    screen->m_virtualServerInput->endEdit("-mine");
    // Once the input is emptied, the first virtual server of the list is selected again.
    screen->m_virtualServerInput->endEdit("");
    EXPECT_EQ(screen->m_virtualServer->value(), 0);
    screen->m_virtualServerInput->endEdit("-{mine}");
    screen->m_areaName->setText("north");
    screen->m_mainCity->setOn(false);
    screen->m_custom->clicked();
    EXPECT_FALSE(chooser());
    EXPECT_EQ(session().serverConfig()->name, "custom_second");
    // There is no value for {mine}, so it stays as typed, whereas {build} was replaced in the test
    // above.
    EXPECT_EQ(session().serverConfig()->virtualServer(), "-{mine}");
    // webCreator is looked up by the id of the chosen backend, here b2.
    EXPECT_EQ(settings::setting().creatorUrl, "https://create.example");
    // The switch says whether to load and the setting whether not to, so off becomes true.
    EXPECT_TRUE(settings::setting().DisableMainCityLoad);
    EXPECT_EQ(*AppUtil::GetCommonHeaderMap().find("m-a-area-name"), "north");
    // The text is compared whole, so the order of the keys counts too. The web dropdown was not
    // touched, hence w1. The typed server stands under "input", with useInput set, while "vs"
    // stays null.
    EXPECT_EQ(
        stage::readText(storage / "archive/playerhub/config_custom.json"),
        R"({"web":null,"playerhub":"w1","editor":null,"backend":"b2","vs":null,"input":{"id":null,"name":"input",)"
        R"("template":"-{mine}","vs":"-{mine}"},"useInput":true,"version":1,"m_a_area_name":"north"})");

    begin();
    announce(two);
    EXPECT_EQ(chooser()->m_backend->value(), 1);
    // The typed server is a third option behind v1 and v2.
    EXPECT_EQ(chooser()->m_virtualServer->value(), 2);
    EXPECT_EQ(chooser()->m_virtualServerInput->text(), "-{mine}");
    EXPECT_EQ(chooser()->m_areaName->text(), "north");
    announce(R"({"config": {}})");
    EXPECT_FALSE(chooser()->m_custom->interactable()) << "there is nothing to use";
}

TEST_F(ServerChoice, OfOlderClientsIsFound) {
    for (const bool player : {true, false}) {
        begin();
        settings::setting().OnlyPlayer = player;
        // These files have the id under "web", where the newer ones write "playerhub". The path is
        // asked for after OnlyPlayer is set, so that it is right for either value.
        stage::writeText(PlayerHubUtil::archivePath(), R"({"web": "w2", "vs": "v2"})");
        announce(two);
        EXPECT_EQ(chooser()->m_web->value(), 1);
        EXPECT_EQ(chooser()->m_virtualServer->value(), 1);
    }
    begin();
    // A file that cannot be parsed counts as no choice, and the first entry is selected.
    stage::writeText(PlayerHubUtil::archivePath(), "[torn");
    announce(two);
    EXPECT_EQ(chooser()->m_web->value(), 0);
}

TEST_F(ServerChoice, IsMadeWhereThereIsNone) {
    // A single combination leaves nothing to choose, so it is applied at once.
    announce(R"({"config": {"webBackCom": [{"web": "w", "backend": "b"}], "webList": [{"id": "w"}],
                            "backendList": [{"id": "b", "apiSvr": "https://one.example/graphql"}]}})");
    EXPECT_EQ(used(), "b");
    // This setting picks the backend without the screen. An id that is not in the list gives b1,
    // which is the first backend and also that of the first combination.
    for (const auto& [tested, backend] : {std::pair("b2", "b2"), {"unknown", "b1"}}) {
        settings::setting().PlayerHubLANTestBacEndkId = tested;
        announce(two);
        EXPECT_EQ(used(), backend);
    }
    EXPECT_FALSE(chooser());
}

TEST_F(ServerChoice, SurvivesWhateverIsTouched) {
    // Each seed plays sixty turns in a new app, but in the folder that the earlier ones have
    // written to.
    for (unsigned seed = 0; seed < 12; ++seed) {
        RandomPlay random(seed);
        begin();
        for (int i = 0; i < 60; ++i) {
            // Looked up in every turn, because the touch before may have closed the screen.
            const auto screen = chooser();
            if (!screen || random.below(12) == 0) {
                // Three times in four this is the good list, otherwise one with an unclosed tag in
                // a name and an object where an array belongs.
                announce(random.below(4)
                             ? two
                             : R"({"config": {"backendList": [{"name": "<color=#"}], "virtualServerList": {}}})");
                continue;
            }
            const stage::Ref<stage::Dropdown> lists[] = {screen->m_web, screen->m_backend, screen->m_virtualServer};
            const auto items = screen->object()->componentsBelow<UiServerConfigItem>();
            switch (random.below(7)) {
            case 0:
                lists[random.below(3)]->open();
                break;
            case 1:
                // Goes up to 3, past the end of a list with two entries.
                lists[random.below(3)]->setValue(random.below(4));
                break;
            case 2:
                screen->m_virtualServerInput->endEdit(random.below(2) ? "-x" : "");
                break;
            case 3:
                client->step(0.1);
                break;
            case 4:
                platform.screen.resize(random.below(2) ? stage::Int2{720, 1280} : stage::Int2{1280, 720});
                break;
            case 5:
                if (!items.empty() && random.below(4) == 0) items[0]->OnClick();
                break;
            default:
                // Pressed only where a player could press it and with more than one backend on
                // offer. The draw of one in four keeps the screen open for longer.
                if (random.below(4) == 0 && screen->m_custom->interactable() && screen->m_backend->options().size() > 1)
                    screen->m_custom->clicked();
            }
        }
        // Whatever happened before, a good list has to open the screen again, and its last item
        // has to work.
        announce(two);
        chooser()->object()->componentsBelow<UiServerConfigItem>().back()->OnClick();
        EXPECT_EQ(used(), "b2");
        EXPECT_FALSE(chooser());
    }
}

} // namespace
