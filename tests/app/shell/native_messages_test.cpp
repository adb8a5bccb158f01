/*
 * Feeds message names and JSON texts to NativeMessageToFlatBuffers::onMessage and compares what
 * reaches the engine's receiveFlatbuffer with an expected text. Both tests go through sent(),
 * which puts a recorder in the place of that engine function; the recorder turns the buffer into
 * readable text and appends it to a string shared by the fixture. One test walks through a table
 * of messages and their results. The other feeds input that has to throw, and then looks at the
 * same string, which must have stayed empty.
 */
#include "app/shell/native_messages.h"
#include "support/log_test.h"
#include "support/message_text.h"
#include "support/test_engine.h"

namespace {

class NativeMessages : public LogTest {
protected:
    // What the engine gets; "" when it gets nothing.
    std::string sent(const char* msg, const stage::OptText& info) {
        // Cleared before the call, not after it: if onMessage throws, no value is returned, and
        // text still holds exactly what this call has sent.
        text.clear();
        // The recorder appends instead of assigning, so a message sent twice shows up as a doubled
        // text. It reads the bytes while the engine function runs and keeps no pointer to them.
        engine->set(nullptr, "receiveFlatbuffer", [&](const standin::Arguments& arguments) {
            text += messageText({arguments[0].as<const unsigned char*>(), arguments[1].as<unsigned>()});
            return nullptr;
        });
        app::NativeMessageToFlatBuffers::onMessage(msg, info);
        return text;
    }
    const TestEngine engine;
    // A member and not a local of sent(), because the recorder stays set on the engine after
    // sent() has returned, and because a test reads it after a throw.
    std::string text;
};

// The game as the shell writes it. It carries two versions, its own and that of its assetInfo,
// both pasted in as string literals; different numbers let a case show which of them was used.
#define GAME(own, asset)                                                                                               \
    R"("gameInfo":{"id":"g1","assetID":"a1","archiveVersion":)" own R"(,"assetInfo":{"archiveVersion":)" asset         \
    R"(},"commonGamePlaces":[{"assetID":"c1"}]})"
// The same game in the engine's table, where one version is left. The cases fix the choice: 90
// with an asset version of 91 gives 91, while 90 with an asset version of 0 gives 90.
#define GAME_TABLE(version)                                                                                            \
    R"("game_info":{"id":"g1","asset_id":"a1","archive_version":)" version                                             \
    R"(,"common_game_places":[{"asset_id":"c1"}]})"

TEST_F(NativeMessages, EachKindBecomesAMessageOfTheEngine) {
    // Needed by the init case with an empty appVersion, which falls back to the platform's: its
    // table must say 9.8.
    platform.facts.appVersion = "9.8";
    struct Case {
        const char* msg;
        stage::OptText info;
        const char* message;
    };
    // The texts are compared whole, so a field too many or in another order fails. The key
    // "unknown" leaves no trace, a number such as count is no header, and a header message with no
    // header left sends nothing. Names may come in capitals, and "3" is taken as a logout by its
    // number.
    const Case cases[] = {
        {"msg_native_init",
         R"({"storagePath":"/s","deviceInfo":"m,b","deviceId":"d1","serverConfig":"{}","appVersion":"1.2",
             "appLanguage":"zh_CN","osLanguage":"de","unknown":1})",
         R"(sInitPlayerHubSandbox {"storage_path":"/s","device_info":"m,b","server_config":"{}","device_id":"d1","app_version":"1.2","app_language":"zh_CN","os_language":"de"})"},
        {"msg_native_init", R"({"appVersion":""})", R"(sInitPlayerHubSandbox {"app_version":"9.8"})"},
        {"MSG_NATIVE_LOGIN",
         R"({"token":"t","firstLogin":true,"userInfo":{"userID":"u1","numberID":"7","name":"Ann","gender":2},
             "svrInfo":{"unixTimestamp":1700000000000,"imEnvID":"e"}})",
         R"(sLoginInfo {"token":"t","user_info":{"user_id":"u1","number_id":"7","gender":2,"name":"Ann"},"first_login":true,"svr_info":{"unix_timestamp":1700000000000,"im_env_id":"e"}})"},
        {"msg_native_header", R"({"m-a-app-v":"1","count":2,"m-a-s-t":"android"})",
         R"(sCommonHeaders {"headers":[{"header":"m-a-app-v","value":"1"},{"header":"m-a-s-t","value":"android"}]})"},
        {"msg_native_header", R"({"count":2})", ""},
        {"msg_native_logout", {}, "sLogout"},
        {"3", {}, "sLogout"},
        {"msg_native_play_team_game", "{\"uiStack\":\"[]\"," GAME("90", "0") "}",
         "sPlayTeamGame {" GAME_TABLE("90") ",\"ui_stack\":\"[]\"}"},
        {"msg_native_pre_download_game", "{" GAME("90", "0") "}",
         R"(sPreDownLoadGame {"game_id":"g1","asset_id":"a1","common_asset_id":"c1"})"},
        {"msg_native_pre_download_game", R"({"gameInfo":{"id":"g1"}})",
         R"(sPreDownLoadGame {"game_id":"g1","asset_id":"","common_asset_id":""})"},
        {"msg_native_cancel_pre_download_game", {}, "sCancelPreDownlodGame {}"},
        {"msg_native_play_homestead", "{\"homesteadOwnerID\":\"u2\",\"uiStack\":\"[]\"," GAME("90", "91") "}",
         "sPlayHomestead {" GAME_TABLE("91") R"(,"homestead_owner_id":"u2","ui_stack":"[]"})"},
        {"msg_native_play_squad", "{\"squadID\":\"s1\"," GAME("90", "91") "}",
         "sPlaySquadGame {" GAME_TABLE("91") R"(,"squad_id":"s1"})"},
        {"msg_native_join_room", R"({"roomInfo":{"gameID":"g1","roomID":"r1","roomPort":70}})",
         R"(sJoinRoom {"room_info":{"game_id":"g1","room_id":"r1","room_port":70,"homestead_info":{},"privacy":{}}})"},
        {"msg_native_tick_room", "{\"businessToken\":\"b\"," GAME("90", "0") "}",
         "sTickRoom {" GAME_TABLE("90") R"(,"business_token":"b"})"},
        {"msg_native_exterior_mgr", "no {json",
         R"(sExteriorMgr {"type":"msg_native_exterior_mgr","value":"no {json"})"},
        {"msg_native_play_local_smap", R"({"mapName":"m"})", R"(sPlayLocalSmap {"mapName":"m"})"},
        {"msg_native_LAN_connect_server", "10.0.0.1", R"(sLANConnectServer {"server_addr":"10.0.0.1"})"},
        {"msg_native_get_photo_save_info", R"({"taskId":"1","photoName":"p","msg":"ok"})",
         R"(sPhotoSaveInfoMessage {"task_id":"1","photo_name":"p","msg":"ok"})"},
        {"msg_native_on_back_press", {}, "sOnBackPress {}"},
        {"msg_native_on_language_change", R"({"appLanguage":"en","osLanguage":"fr"})",
         R"(sOnLanguageChange {"appLanguage":"en","osLanguage":"fr"})"},
        {"msg_native_LAN_get_server_list", {}, "sLANGetServerList {}"},
        {"18", {}, ""},
    };
    for (const Case& c : cases) EXPECT_EQ(sent(c.msg, c.info), c.message) << c.msg;
    // 18 is a number that is understood but leads to no message: it is logged and dropped without
    // an error, unlike the unknown name msg_native_dance in the next test.
    EXPECT_TRUE(said("2 NativeMessageToFlatBuffers onMessage  default: 18"));
}

TEST_F(NativeMessages, WhatCannotBeReadSendsNothing) {
    // Each pair must end in a stage::Error: a name that is no kind, a text that is no JSON, a
    // login with nothing but its token, a game without its assetInfo, or a room message without a
    // room.
    const std::pair<const char*, const char*> cases[] = {
        {"msg_native_dance", "{}"},
        {"msg_native_init", "no json"},
        {"msg_native_login", R"({"token":"t"})"},
        {"msg_native_play_squad", R"({"squadID":"s1"})"},
        {"msg_native_play_squad", R"({"squadID":"s1","gameInfo":{"id":"g1"}})"},
        {"msg_native_play_squad", R"({"squadID":1})"},
        {"msg_native_join_room", "{}"},
        {"msg_native_header", "{\"m-a-s-t\":\"a\\r\\nm-a-app-v: b\"}"}, // would be two headers
    };
    for (const auto& [msg, info] : cases) {
        EXPECT_THROW(sent(msg, info), stage::Error) << info;
        // Checked apart from the throw, since a message that went out before the error was noticed
        // would pass the line above.
        EXPECT_EQ(text, "") << info;
    }
}

} // namespace
