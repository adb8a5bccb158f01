/*
 * Translates the host shell's messages, each a name with a text that is mostly JSON, into flat
 * buffers for the engine. onMessage turns the name into an eNativeMessage, and send chooses the
 * branch that reads the text into a record and writes the matching table. Play requests pass
 * through readRequest, which completes their archive version first. Strings and inner tables have
 * to be finished before the table that refers to them is begun, which sets the order of steps in
 * the branches.
 */
#include "app/shell/native_messages.h"
#include "protocol/conversions.h"
#include "settings/build.h"
#include "stage/core/json.h"
#include "stage/core/log.h"

namespace app {

using namespace protocol;

namespace {

// The records here give the JSON its shape: described names are the keys, and the fields are
// optional texts because the host shell may leave some out.
struct InitMessage {
    OptText storagePath, deviceInfo, deviceId, serverConfig, appVersion, appLanguage, osLanguage;
    DESCRIBE(InitMessage, storagePath, deviceInfo, deviceId, serverConfig, appVersion, appLanguage, osLanguage)
};
struct PlayLocalMapInfo {
    OptText mapName;
    DESCRIBE(PlayLocalMapInfo, mapName)
};
struct photoSaveInfoMessage {
    OptText taskId, photoName, msg;
    DESCRIBE(photoSaveInfoMessage, taskId, photoName, msg)
};
struct LanguageChangeInfoMessage {
    OptText appLanguage, osLanguage;
    DESCRIBE(LanguageChangeInfoMessage, appLanguage, osLanguage)
};

// A message without info is parsed as an empty text.
template <class Record> Record read(const OptText& info) { return stage::Json::parse(info.value_or("")).as<Record>(); }

// With the archive version where the engine looks for it.
template <class Event> Event readRequest(const OptText& info) {
    Event event = read<Event>(info);
    records::GameInfo& game = needed(event.gameInfo, "gameInfo");
    // A reference into the event, so the assignment below changes what is returned.
    std::int32_t& version = needed(game.assetInfo, "assetInfo").archiveVersion;
    // Zero counts as not given: 0 here and 12 in the game yields 12, while a 5 here stays 5
    // whatever the game says.
    if (version == 0) version = game.archiveVersion;
    return event;
}

void sendInit(FlatBufferBuilder& builder, const OptText& info) {
    InitMessage init = read<InitMessage>(info);
    // Has to come before the texts are written, since the buffer takes a copy of each. An empty
    // version is replaced just like an absent one.
    if (!stage::hasText(init.appVersion)) {
        init.appVersion = settings::Build::appVersion();
        stage::log("msg_native_init appVersion IsNullOrEmpty, use mirel value: {0}", init.appVersion);
    }
    sendToEngine(builder, CreatesInitPlayerHubSandbox(
                              builder, writeText(builder, init.storagePath), writeText(builder, init.deviceInfo),
                              writeText(builder, init.serverConfig), writeText(builder, init.deviceId),
                              writeText(builder, init.appVersion), writeText(builder, init.appLanguage),
                              writeText(builder, init.osLanguage)));
}

void sendHeaders(FlatBufferBuilder& builder, const OptText& info) {
    std::vector<Offset<sHeader>> headers;
    // Each header is finished, with both its strings, before the next is begun. The vector holds
    // just their offsets, from which CreateVector then writes the list.
    for (const auto& [name, value] : readHeaders(info))
        headers.push_back(CreatesHeader(builder, writeText(builder, name), writeText(builder, value)));
    // Without a single usable header the engine gets no message at all, not an empty list.
    if (!headers.empty()) sendToEngine(builder, CreatesCommonHeaders(builder, builder.CreateVector(headers)));
}

void sendPreDownload(FlatBufferBuilder& builder, const OptText& info) {
    // Plain read is enough, as only ids are sent on and no archive version has to be filled in.
    const auto event = read<records::PlayTeamGameEvent>(info);
    const records::GameInfo& game = needed(event.gameInfo, "gameInfo");
    // A missing id is written as an empty text here, whereas the lambda of the same name in send
    // hands on the absent value.
    const auto write = [&](const OptText& id) { return writeText(builder, id.value_or("")); };
    sendToEngine(builder,
                 CreatesPreDownLoadGame(builder, write(game.id), write(game.assetID), write(game.commonAssetID())));
}

void send(eNativeMessage kind, const OptText& info) {
    // A fresh builder for each message, so nothing of an earlier one remains in the buffer.
    FlatBufferBuilder builder;
    const auto write = [&](const OptText& text) { return writeText(builder, text); };
    switch (kind) {
        using enum eNativeMessage;
    case msg_native_init:
        return sendInit(builder, info);
    case msg_native_login:
        // CreatesAsyncProtocol makes the whole message from the reply, so the builder stays unused
        // in this branch.
        return sendToEngine(FlatBufferApi::CreatesAsyncProtocol(read<records::LoginReply>(info)));
    case msg_native_header:
        return sendHeaders(builder, info);
    case msg_native_logout:
        // Logout carries no table: the content type alone tells the engine, and the offset is 0.
        return sendToEngine(finish(builder, sAsyncContent::sLogout, 0));
    case msg_native_play_team_game: {
        const auto event = readRequest<records::PlayTeamGameEvent>(info);
        // The game is written first and the outer table stores its offset. Creating it while that
        // table is open would break the buffer; the other branches with a game keep the same
        // order.
        const auto game = FlatBufferApi::Create(builder, event.gameInfo);
        return sendToEngine(builder, CreatesPlayTeamGame(builder, game, write(event.uiStack)));
    }
    case msg_native_pre_download_game:
        return sendPreDownload(builder, info);
    case msg_native_cancel_pre_download_game:
        return sendToEngine(builder, CreatesCancelPreDownlodGame(builder));
    case msg_native_play_homestead: {
        const auto event = readRequest<records::PlayHomesteadEvent>(info);
        const auto game = FlatBufferApi::Create(builder, event.gameInfo);
        return sendToEngine(builder,
                            CreatesPlayHomestead(builder, game, write(event.homesteadOwnerID), write(event.uiStack)));
    }
    case msg_native_play_squad: {
        const auto event = readRequest<records::SquadPlayGameEvent>(info);
        const auto game = FlatBufferApi::Create(builder, event.gameInfo);
        return sendToEngine(builder, CreatesPlaySquadGame(builder, game, write(event.uiStack), write(event.squadID)));
    }
    case msg_native_join_room: {
        // This event is read for its roomInfo, so the archive version step of readRequest does not
        // apply.
        const auto event = read<records::PlayGameWithRoomInfoEvent>(info);
        return sendToEngine(builder, CreatesJoinRoom(builder, FlatBufferApi::Create(builder, event.roomInfo)));
    }
    case msg_native_tick_room: {
        const auto event = readRequest<records::SquadTickRoomInfoEvent>(info);
        const auto game = FlatBufferApi::Create(builder, event.gameInfo);
        return sendToEngine(builder, CreatesTickRoom(builder, game, write(event.businessToken)));
    }
    case msg_native_exterior_mgr:
        // The info goes on unparsed, together with the message's name as text, so the receiver has
        // to interpret it.
        return sendToEngine(builder, CreatesExteriorMgr(builder, write("msg_native_exterior_mgr"), write(info)));
    case msg_native_play_local_smap:
        return sendToEngine(builder, CreatesPlayLocalSmap(builder, write(read<PlayLocalMapInfo>(info).mapName)));
    case msg_native_LAN_connect_server:
        stage::log("start send lan connect server");
        return sendToEngine(builder, CreatesLANConnectServer(builder, write(info)));
    case msg_native_get_photo_save_info: {
        const auto photo = read<photoSaveInfoMessage>(info);
        return sendToEngine(builder, CreatesPhotoSaveInfoMessage(builder, write(photo.taskId), write(photo.photoName),
                                                                 write(photo.msg)));
    }
    case msg_native_on_back_press:
        return sendToEngine(builder, CreatesOnBackPress(builder));
    case msg_native_on_language_change: {
        const auto change = read<LanguageChangeInfoMessage>(info);
        return sendToEngine(builder,
                            CreatesOnLanguageChange(builder, write(change.appLanguage), write(change.osLanguage)));
    }
    case msg_native_LAN_get_server_list:
        return sendToEngine(builder, CreatesLANGetServerList(builder));
    }
}

} // namespace

// Keeps members that are strings and drops the others: {"a": "x", "b": 1} gives only a. JSON that
// is not an object gives no headers, which sendHeaders takes as nothing to send.
stage::HttpHeaders readHeaders(const OptText& json) {
    stage::HttpHeaders headers;
    const stage::Json object = stage::Json::parse(json.value_or(""));
    if (object.kind() != stage::Json::Kind::Object) return headers;
    for (const auto& [name, value] : object.members())
        if (value.kind() == stage::Json::Kind::String) headers.set(name, value.as<std::string>());
    return headers;
}

void NativeMessageToFlatBuffers::onMessage(const OptText& msg, const OptText& msgInfo) {
    stage::log("onMessage {0} start , msgInfo : {1}", msg, msgInfo);
    // The name matches in any mix of upper and lower case, and an absent one is looked up as an
    // empty text.
    const auto kind = stage::parseEnum<eNativeMessage>(msg.value_or(""), stage::Case::ignored);
    // A value without a name stands for an unknown message, which is logged and dropped before it
    // can reach the switch.
    if (nameOf(kind).empty())
        stage::logWarning("NativeMessageToFlatBuffers onMessage  default: {0}", msg);
    else
        send(kind, msgInfo);
    stage::log("onMessage {0} end", msg);
}

} // namespace app
