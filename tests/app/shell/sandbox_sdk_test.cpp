/*
 * Drives the sandbox from the host shell's side: sends it messages by name and JSON text, steps
 * some frames, and compares what the shell was told, what the engine was called with and what was
 * logged. Most tests begin with startScene(); the engine is loaded once an init message names a
 * backend. The list of what the shell was told is shared and is emptied by reading it, so the
 * order of reads and steps matters. Two tests replace the outer shell by a simulated one, whose
 * settings have to stand before the scene starts.
 */
#include "app/shell/common_headers.h"
#include "app/shell/native_player_hub_monitor.h"
#include "app/shell/sandbox_sdk.h"
#include "app/shell/shell_callbacks.h"
#include "app/texts/localization_manager.h"
#include "bindings/host_api/classes.h"
#include "graphics/start.h"
#include "host/sandbox_test.h"
#include "quality/device_quality_mgr.h"
#include "render_host/start.h"
#include "settings/setting.h"
#include "support/message_text.h"

namespace {

using namespace testing;
using app::eEngineMessage;

// serverConfig is JSON kept as text inside JSON. The literal is raw, so the backslashes belong to
// the message and not to C++.
const char* const init = R"({"deviceId":"d1","serverConfig":"{\"backend\":{\"apiSvr\":\"https://a.example/graphql\"}}",
                             "appLanguage":"en"})";

class HostShell : public SandboxTest {
protected:
    // Hands over what the shell was told since the last call and leaves an empty list. Tests also
    // call it for that effect alone, so that a later ElementsAre or IsEmpty sees just the answers
    // to their own steps.
    std::vector<std::string> told() { return std::exchange(shell.told, {}); }
    static app::SandboxSDK& sdk() { return *app::SandboxSDK::Instance(); }
};

TEST_F(HostShell, AgreesOnTheStart) {
    startScene();
    EXPECT_THAT(told(), Contains(R"(sFlatBufferMessage {"type":"MsgPreReady"})"));
    // MsgPreReady is out, yet nothing is loaded: the engine waits for the init message, and
    // MsgReady follows after that.
    EXPECT_FALSE(sandbox().isLoadedDLL());

    shell.send("msg_native_init", init);
    step(2);
    EXPECT_TRUE(sandbox().isLoadedDLL());
    EXPECT_THAT(told(), ElementsAre(R"(sFlatBufferMessage {"type":"MsgReady"})"));
    EXPECT_EQ(app::DeviceID::getDeviceID(), "d1");
    EXPECT_EQ(app::LocalizationManager::Instance()->currentLanguage, "en");

    // What it says later, as a message and by name.
    shell.send("msg_native_on_language_change", R"({"appLanguage":"ja","osLanguage":"fr"})");
    // The second way in, addressed to a scene object and a method by name. The object is asked for
    // its name, so the test holds even if that changes.
    stage::sendToScene(sdk().object()->name, "onCommonHeader", R"({"m-a-s-t":"android"})");
    step(2);
    EXPECT_EQ(app::LocalizationManager::Instance()->currentLanguage, "ja");
    EXPECT_EQ(app::LocalizationManager::Instance()->osLanguage, "fr");
    EXPECT_THAT(calls(), Contains("setStatistics"));

    app.quit();
    step();
    // Looks at the last call and not for any call: nothing may be asked of the engine after it was
    // told to quit.
    EXPECT_EQ(calls().back(), "quitPlayerSandbox");
}

TEST_F(HostShell, AsksHowGoodAPictureTheDeviceCanAfford) {
    startScene();
    void* const api = engine->get(nullptr, "ssMirelApi._instance").as<void*>();
    engine->set(api, "isResFilterRequired", true);
    // A result kept from an earlier run. Its first line equals the model of this device; Medium
    // comes back as the current level and 2.5 as the score sent to the engine.
    stage::writeText(storage + "/BenchmarkConfigCache", platform.facts.model + "\nMedium\n2.5\n3");
    // "Ultr" must not get in the way of the kept result, so the level stays Medium.
    stage::writeText(storage + "/BenchmarkUserConfig", "Ultr"); // damaged: the device decides
    told();
    shell.send("msg_native_init", init);
    step(2);
    EXPECT_THAT(told(), ElementsAre(R"(sFlatBufferMessage {"type":"MsgReady"})"));
    const auto& quality = quality::DeviceQualityMgr::Instance();
    EXPECT_EQ(quality.m_currentLevel, quality::QualityLevel::Medium);
    EXPECT_TRUE(quality.IsResFilterRequired);
    EXPECT_FALSE(quality.IsLowMemoryDevice);
    EXPECT_THAT(engine->calls(), Contains(Field(&standin::Call::text, HasSubstr("sendBenchmarkTimeScore 2.5"))));
}

TEST_F(HostShell, StartsNothingWithoutABackend) {
    startScene();
    told();
    // Four ways to name no backend: an empty text, no JSON, an object without the entry, and JSON
    // null. They run one after the other in the same scene, so a refused message must not leave
    // anything that lets the next one start the engine.
    for (const char* config : {"", "no json", "{}", "null"}) {
        shell.send("msg_native_init", stage::Json::object({{"serverConfig", config}, {"appLanguage", "en"}}).write());
        step(2);
        EXPECT_FALSE(sandbox().isLoadedDLL()) << config;
    }
    EXPECT_THAT(told(), IsEmpty());
}

TEST_F(HostShell, GetsTextsAtTheFramesEndAndBuffersAtOnce) {
    render_host::startRenderHost(app);
    graphics::startPresentation(app);
    startScene();
    told();
    sdk().EngineMessageToNative(eEngineMessage::msg_report_role_create);
    sdk().showPlayerInfo("u1");
    // Known names are accepted in capitals too. This one goes out twice, at once as MsgExterior
    // and at the frame's end as text; the progress goes out as text alone, and msg_dance, which is
    // no known name, not at all.
    engine->callbacks().ssMirelApi.engineMessageToNative(nullptr, "MSG_EXTERIOR_MGR", "info");
    engine->callbacks().ssMirelApi.engineMessageToNative(nullptr, "msg_pre_download_game_progress", "9");
    engine->callbacks().ssMirelApi.engineMessageToNative(nullptr, "msg_dance", "");
    unsigned char picture[] = {'a', 'b', 'c'};
    // The three bytes a, b and c arrive as YWJj, their Base64 form, and the number 7 as the text
    // "7". The same call with a length of -1 is dropped, so no taskId 8 may show up.
    engine->callbacks().sMirelRenderApi.save2Album(nullptr, 7, picture, 3, "p.png");
    engine->callbacks().sMirelRenderApi.save2Album(nullptr, 8, picture, -1, "p.png");
    // Read before step(), so that it holds just what went out during the calls themselves. The
    // read empties the list, and the texts checked after the step stand alone, in the order of
    // their calls.
    EXPECT_THAT(
        told(),
        ElementsAre(R"(sFlatBufferMessage {"type":"MsgExterior","param_type":"sText","param":{"value":"info"}})",
                    AllOf(HasSubstr(R"("MsgSaveToAlbum")"),
                          HasSubstr(R"({\"taskId\":\"7\",\"srcBuffer\":\"YWJj\",\"fileName\":\"p.png\"})"))));
    step();
    EXPECT_THAT(told(), ElementsAre("msg_report_role_create ", R"(msg_player_show {"userId":"u1"})",
                                    "msg_exterior_mgr info", "msg_pre_download_game_progress 9"));
}

TEST_F(HostShell, ReportsWithoutAReporterAreLogged) {
    // No scene has been started, so there is no reporter; key and text then go to the log in its
    // place.
    app::ShellCallbacks::reportJson("shop", R"({"price":3})");
    EXPECT_TRUE(said(R"(ReporterManager no instance, eventKey : shop, eventJson : {"price":3})"));
}

TEST_F(HostShell, BuffersNeedTheirText) {
    startScene();
    told();
    // This message takes one text, so two are refused with a log line. msg_error without a text is
    // dropped as well, and msg_player_show sends no buffer even when it has one.
    sdk().EngineMessageToNativeByFlatBuffer(eEngineMessage::msg_report_json, {"a", "b"});
    sdk().EngineMessageToNativeByFlatBuffer(eEngineMessage::msg_error);
    sdk().EngineMessageToNativeByFlatBuffer(eEngineMessage::msg_player_show, {"a"});
    EXPECT_THAT(told(), IsEmpty());
    EXPECT_TRUE(said("msg_report_json params value error"));
    // An optional without a value counts as given: the message goes out, with an empty table as
    // its param. An empty list of texts, as above, sends nothing.
    sdk().EngineMessageToNativeByFlatBuffer(eEngineMessage::msg_error, {std::nullopt});
    EXPECT_THAT(told(), ElementsAre(R"(sFlatBufferMessage {"type":"MsgGameOnError","param_type":"sText","param":{}})"));
}

TEST_F(HostShell, SecretsReachNeitherLog) {
    startScene();
    // The first round runs before the init message, which is sent at its end; the second repeats
    // the same messages with the engine loaded. Each state has to keep the secrets out of the
    // logs.
    for (const bool engineIsThere : {false, true}) {
        // The secrets sit at different depths, at the top and inside roomInfo. They share the
        // beginning "secret", so one search finds each of them, and the digit tells which one got
        // through.
        shell.send("msg_native_login", R"({"token":"secret1","userInfo":{},"svrInfo":{}})");
        shell.send("msg_native_join_room", R"({"password":"secret2","roomInfo":{"roomToken":"secret3"}})");
        shell.send("msg_native_tick_room", R"({"businessToken":"secret4","gameInfo":{"assetInfo":{}}})");
        step(2);
        if (!engineIsThere) shell.send("msg_native_init", init);
        step(2);
    }
    // These checks come first to show that the messages were logged at all. With empty logs the
    // search for secrets would pass and prove nothing.
    EXPECT_TRUE(said("msg_native_join_room"));
    EXPECT_THAT(engineLog(), HasSubstr("msg_native_join_room"));
    EXPECT_FALSE(said("secret"));
    EXPECT_THAT(engineLog(), Not(HasSubstr("secret")));
}

TEST_F(HostShell, IsPlayedByTheClientWhereThereIsNone) {
    // With nobody outside to send an init message, the backend comes from currentServerConfig and
    // the login from SetLoginResult. Both are laid down before startScene().
    settings::setting().SimulateHostShell = true;
    settings::setting().currentServerConfig = R"({"backend":{"apiSvr":"https://a.example/graphql"}})";
    records::LoginReply reply;
    reply.token = "t";
    // Present but empty: a login message that has nothing but its token cannot be read.
    reply.userInfo.emplace();
    reply.svrInfo.emplace();
    app::NativePlayerHubMonitor::Instance()->SetLoginResult(reply);
    startScene();
    step(2);
    EXPECT_TRUE(sandbox().isLoadedDLL());
    EXPECT_TRUE(app::NativePlayerHubMonitor::Instance()->isReady);
    EXPECT_THAT(engineLog(), HasSubstr("msg_native_header"));
    // The outer shell hears nothing, although the engine's log shows that messages did arrive: the
    // simulated shell takes its place entirely.
    EXPECT_THAT(told(), IsEmpty());

    const auto& monitor = *app::NativePlayerHubMonitor::Instance();
    monitor.TestPlayTeamGame();
    monitor.TestPlayHomestead();
    monitor.TestSquadPlay();
    monitor.TestJoinRoom();
    step(2);
    // Looks for the line that ends the handling of a request, not merely for its name.
    for (const char* request : {"play_team_game", "play_homestead", "play_squad", "join_room"})
        EXPECT_THAT(engineLog(), HasSubstr(stage::format("onMessage msg_native_{0} end", request)));
}

TEST_F(HostShell, StartsAnEditorWithAMessageOfItsOwn) {
    settings::setting().SimulateHostShell = true;
    // The difference from the test above: now the first message is sInitEditorSandbox.
    settings::setting().OnlyPlayer = false;
    settings::setting().currentServerConfig = R"({"backend":{"apiSvr":"https://a.example/graphql"}})";
    settings::setting().explorer = "explorer page";
    settings::setting().creatorUrl = "creator page";
    platform.facts.deviceId = "first";
    platform.facts.appVersion = "9.8";
    // Only the language is passed on, not the country: de-AT has to arrive as os_language de.
    platform.facts.language = "de-AT";
    std::vector<std::string> messages;
    // Set before startScene(), because the check concerns the very first message. Each buffer is
    // turned into text during the call, and what is kept is a string of its own.
    engine->set(nullptr, "receiveFlatbuffer", [&](const standin::Arguments& given) {
        messages.push_back(messageText({given[0].as<const unsigned char*>(), given[1].as<unsigned>()}));
        return standin::Value();
    });
    startScene();
    step(2);
    EXPECT_TRUE(sandbox().isLoadedDLL());
    ASSERT_THAT(messages, Not(IsEmpty()));
    EXPECT_THAT(messages[0], StartsWith("sInitEditorSandbox "));
    EXPECT_THAT(messages[0], HasSubstr(R"("app_version":"9.8","os_language":"de","explorer":"explorer page",)"
                                       R"("creator_url":"creator page")"));
    EXPECT_NE(app::DeviceID::getDeviceID(), "first") << "a player's message would have laid it down";
}

} // namespace
