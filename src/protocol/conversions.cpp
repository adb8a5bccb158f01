/*
 * Translates between the engine's FlatBuffers tables and the client's records. Reading goes from a
 * request down to its game or room and their place lists, with absent tables becoming empty
 * optionals. Writing goes the other way and builds texts, lists and inner tables before the table
 * that refers to them, since FlatBuffers does not allow one to be built inside another.
 * CreatesAsyncProtocol runs that path for a login up to the finished bytes.
 */
#include "protocol/conversions.h"

namespace protocol::FlatBufferApi {

using records::OptList;

namespace {

// readList picks the record type by the `read` overload for the table, so a new kind of list needs
// one here and a `write` to match.
records::CommonGamePlace read(const sPlaceInfo& place) {
    return {readText(place.description()), readText(place.asset_id())};
}
records::GamePlace read(const sGamePlaces& place) { return {readText(place.place_name()), readText(place.asset_id())}; }

// An empty list reads as none.
template <class Table> auto readList(const flatbuffers::Vector<Offset<Table>>* tables) {
    OptList<decltype(read(std::declval<Table>()))> list;
    // An absent list and one of length 0 cannot be told apart afterwards. The optional is only
    // filled once there is something to put into it.
    if (!tables || tables->size() == 0) return list;
    list.emplace();
    for (const Table* table : *tables) list->push_back(read(*table));
    return list;
}

Offset<sPlaceInfo> write(FlatBufferBuilder& builder, const records::CommonGamePlace& place) {
    // The texts are arguments and so are complete before the table is begun. The order among them
    // is left to the compiler, which may move bytes in the buffer but does not change what is
    // read.
    return CreatesPlaceInfo(builder, writeText(builder, place.description), writeText(builder, place.assetID));
}
Offset<sGamePlaces> write(FlatBufferBuilder& builder, const records::GamePlace& place) {
    return CreatesGamePlaces(builder, writeText(builder, place.placeName), writeText(builder, place.assetID));
}

template <class Record> auto writeList(FlatBufferBuilder& builder, const OptList<Record>& list) {
    std::vector<decltype(write(builder, std::declval<Record>()))> tables;
    if (list)
        for (const Record& record : *list) tables.push_back(write(builder, record));
    // None and empty both give offset 0, which leaves the field out. Together with readList this
    // means that an empty list returns as none.
    return tables.empty() ? 0 : builder.CreateVector(tables);
}

template <class Edges> stage::Rect rectangle(const Edges& edges) {
    // Widened to 64 bits so that the difference of two 32-bit edges cannot overflow. Edges left 0,
    // top 44, right 1080 and bottom 1920 give position (0, 44) and size 1080 by 1876.
    const std::int64_t left = edges.left(), top = edges.top();
    return {float(left), float(top), float(edges.right() - left), float(edges.bottom() - top)};
}

} // namespace

std::optional<records::GameInfo> Create(const sGameInfo* table) {
    if (!table) return {};
    records::GameInfo game;
    game.id = readText(table->id());
    game.name = readText(table->name());
    game.assetID = readText(table->asset_id());
    game.version = readText(table->version());
    // This table's archive version goes into assetInfo, which the writing Create requires. A game
    // read here can therefore be written again.
    game.assetInfo = {table->archive_version()};
    game.commonGamePlaces = readList(table->common_game_places());
    game.gamePlaces = readList(table->game_places());
    return game;
}

std::optional<records::GameInfo> Create(const sOnlineGame* table) {
    if (!table) return {};
    records::GameInfo game;
    game.id = readText(table->gameId());
    game.name = readText(table->gameName());
    game.assetID = readText(table->assetId());
    game.version = readText(table->gameVersion());
    // Here the version goes into the game itself and assetInfo stays empty, unlike for sGameInfo.
    // Such a game cannot be passed to the writing Create until assetInfo has been filled.
    game.archiveVersion = table->archiveVersion();
    game.commonGamePlaces = readList(table->commonPlaces());
    game.gamePlaces = readList(table->gamePlaces());
    return game;
}

std::optional<records::RoomInfo> Create(const sRoomInfo* table) {
    if (!table) return {};
    records::RoomInfo room;
    room.version = readText(table->version());
    room.gameID = readText(table->game_id());
    room.gameName = readText(table->game_name());
    room.assetID = readText(table->asset_id());
    room.roomID = readText(table->room_id());
    room.gameArchiveVersion = table->game_archive_version();
    room.syncdVersion = readText(table->syncd_version());
    room.numberIDStr = readText(table->number_id_str());
    room.roomAddr = readText(table->room_addr());
    room.roomPort = table->room_port();
    room.roomToken = readText(table->room_token());
    // Homestead and privacy stay none unless their table is present, so callers can tell a plain
    // room by that.
    if (const auto* homestead = table->homestead_info()) room.homesteadInfo = {readText(homestead->owner_id())};
    room.commonGamePlaces = readList(table->common_game_places());
    room.gamePlaces = readList(table->game_places());
    if (const auto* privacy = table->privacy())
        room.privacy = {readText(privacy->type()), readText(privacy->host_user_id()), readText(privacy->room_name())};
    return room;
}

records::PlayTeamGameEvent Create(const sPlayTeamGame& request) {
    records::PlayTeamGameEvent event;
    event.gameInfo = Create(request.game_info());
    // The common places are kept; only the game's own list is dropped. Without a game there is
    // nothing to reset.
    if (event.gameInfo) event.gameInfo->gamePlaces.reset(); // the flow asks the backend for a team game's places
    event.uiStack = readText(request.ui_stack());
    return event;
}

records::SquadPlayGameEvent Create(const sPlaySquadGame& request) {
    records::SquadPlayGameEvent event;
    // Unlike for a team game, the places that came with the request are kept.
    event.gameInfo = Create(request.game_info());
    event.squadID = readText(request.squad_id());
    event.uiStack = readText(request.ui_stack());
    return event;
}

records::PlayHomesteadEvent Create(const sPlayHomestead& request) {
    records::PlayHomesteadEvent event;
    event.gameInfo = Create(request.game_info());
    event.homesteadOwnerID = readText(request.homestead_owner_id());
    event.inviteID = readText(request.invite_id());
    event.uiStack = readText(request.ui_stack());
    return event;
}

records::PlayGameWithRoomInfoEvent Create(const sJoinRoom& request) {
    records::PlayGameWithRoomInfoEvent event;
    // A request without a room still gives an event, with an empty roomInfo that the receiver has
    // to check.
    event.roomInfo = Create(request.room_info());
    return event;
}

records::SquadTickRoomInfoEvent Create(const sTickRoom& request) {
    records::SquadTickRoomInfoEvent event;
    event.gameInfo = Create(request.game_info());
    event.businessToken = readText(request.business_token());
    return event;
}

records::LoginReply Create(const sLoginInfo& login) {
    records::LoginReply reply;
    reply.token = readText(login.token());
    reply.firstLogin = login.first_login();
    // Server and user are each none when their table is absent. Reading accepts that, while
    // writing such a reply does not.
    if (const auto* server = login.svr_info())
        reply.svrInfo = {server->unix_timestamp(), readText(server->im_env_id())};
    if (const auto* user = login.user_info()) {
        auto& info = reply.userInfo.emplace();
        info.userID = readText(user->user_id());
        info.numberID = readText(user->number_id());
        info.name = readText(user->name());
        info.avatarJSON = readText(user->avatar_json());
        info.gender = user->gender();
    }
    return reply;
}

stage::HttpHeaders commonHeaders(const sCommonHeaders& table) {
    stage::HttpHeaders headers;
    if (!table.headers()) return headers;
    for (const sHeader* header : *table.headers()) {
        // Only an absent name is refused, and the headers collected so far are lost with the
        // exception. An absent value is accepted and becomes an empty text.
        if (!header->header()) throw stage::ArgumentError("a common header has no name");
        headers.set(header->header()->str(), readText(header->value()).value_or(""));
    }
    return headers;
}

stage::Rect safeArea(const sNotchSafeArea& edges) { return rectangle(edges); }
stage::Rect safeArea(const sAppSafeArea& edges) { return rectangle(edges); }

Offset<sGameInfo> Create(FlatBufferBuilder& builder, const std::optional<records::GameInfo>& game) {
    // No game is a valid message and is written as a table without fields.
    if (!game) return CreatesGameInfo(builder);
    // Checked before any text goes into the builder, so a refused game leaves nothing behind in
    // it.
    const int archiveVersion = needed(game->assetInfo, "assetInfo").archiveVersion;
    return CreatesGameInfo(builder, writeText(builder, game->id), writeText(builder, game->name),
                           writeText(builder, game->assetID), writeText(builder, game->version), archiveVersion,
                           writeList(builder, game->commonGamePlaces), writeList(builder, game->gamePlaces));
}

// Homestead and privacy are written in every case, empty when the room has none; the syncd version never is.
Offset<sRoomInfo> Create(FlatBufferBuilder& builder, const std::optional<records::RoomInfo>& record) {
    const records::RoomInfo& room = needed(record, "roomInfo");
    // With these defaults the inner tables always exist. A room without a homestead therefore has
    // homesteadInfo set, not none, once it has been written and read back.
    const auto homestead = room.homesteadInfo.value_or(records::RoomHomesteadInfo());
    const auto privacy = room.privacy.value_or(records::RoomPrivacyInfo());
    return CreatesRoomInfo(
        builder, writeText(builder, room.version), writeText(builder, room.gameID), writeText(builder, room.gameName),
        writeText(builder, room.assetID), writeText(builder, room.roomID), room.gameArchiveVersion,
        writeText(builder, room.numberIDStr), writeText(builder, room.roomAddr), room.roomPort,
        writeText(builder, room.roomToken), CreatesRoomHomesteadInfo(builder, writeText(builder, homestead.ownerID)),
        writeList(builder, room.commonGamePlaces), writeList(builder, room.gamePlaces),
        CreatesRoomPrivacyInfo(builder, writeText(builder, privacy.type), writeText(builder, privacy.hostUserID),
                               writeText(builder, privacy.roomName)));
}

Offset<sLoginInfo> Create(FlatBufferBuilder& builder, const records::LoginReply& login, const stage::OptText& account) {
    // Both parts are required and are checked before the first write to the builder.
    const records::SvrInfo& server = needed(login.svrInfo, "svrInfo");
    const records::DisplayUserInfo& user = needed(login.userInfo, "userInfo");
    // The user and server tables are finished here and only their offsets go into the login table.
    // The account is passed beside the record and written as its own field.
    const auto userTable =
        CreatesDisplayUserInfo(builder, writeText(builder, user.userID), writeText(builder, user.numberID),
                               writeText(builder, user.avatarJSON), user.gender, writeText(builder, user.name));
    const auto serverTable = CreatesSvrInfo(builder, server.unixTimestamp, writeText(builder, server.imEnvID));
    return CreatesLoginInfo(builder, writeText(builder, login.token), writeText(builder, account), userTable,
                            login.firstLogin, serverTable);
}

stage::Bytes CreatesAsyncProtocol(const records::LoginReply& login, const stage::OptText& account) {
    FlatBufferBuilder builder;
    const stage::BytesView message = finish(builder, Create(builder, login, account));
    // The view points into the builder's memory, which ends with this function, so the bytes are
    // copied out.
    return {message.begin(), message.end()};
}

} // namespace protocol::FlatBufferApi
