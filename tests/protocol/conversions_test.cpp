#include "protocol/conversions.h"
#include "stage/core/json.h"
#include <gtest/gtest.h>

namespace protocol::FlatBufferApi {
namespace {

using stage::Json;
using stage::toJson;

const char* const gameText = R"({
    "id": "g1", "name": "Hill", "assetID": "a1", "version": "7", "archiveVersion": 12, "assetInfo": {"archiveVersion": 94},
    "commonGamePlaces": [{"description": "hall", "assetID": "c1"}, {"assetID": "c2"}],
    "gamePlaces": [{"placeName": "top", "assetID": ""}]})";
const char* const roomText = R"({
    "version": "3", "gameID": "g1", "gameName": "Hill", "gameVersion": "7", "placeName": "top", "assetID": "a1",
    "roomID": "r1", "gameArchiveVersion": 90, "syncdVersion": "5", "numberIDStr": "0042", "roomAddr": "10.0.0.1",
    "roomPort": 7777, "roomToken": "key", "homesteadInfo": {"ownerID": "u1"},
    "commonGamePlaces": [{"description": "hall", "assetID": "c1"}], "gamePlaces": [],
    "privacy": {"type": "PASSWORD", "hostUserID": "u2", "roomName": "Ours"}, "currentRoom": {}, "nextRoom": {}})";

// What a reader of the message makes of the content that `write` puts into it.
template <class Table> auto passOn(auto write) {
    FlatBufferBuilder builder;
    const stage::BytesView message = finish(builder, Offset<Table>(write(builder)));
    EXPECT_TRUE(sound(message));
    return Create(contentOf<Table>(*GetsAsyncProtocol(message.data())));
}
records::SquadPlayGameEvent passOn(const std::optional<records::GameInfo>& game) {
    return passOn<sPlaySquadGame>([&](auto& builder) {
        return CreatesPlaySquadGame(builder, Create(builder, game), writeText(builder, "[]"), writeText(builder, "s1"));
    });
}
records::PlayGameWithRoomInfoEvent passOn(const std::optional<records::RoomInfo>& room) {
    return passOn<sJoinRoom>([&](auto& builder) { return CreatesJoinRoom(builder, Create(builder, room)); });
}

} // namespace

TEST(Conversions, GameKeepsAllButItsOwnArchiveVersion) {
    auto game = Json::parse(gameText).as<records::GameInfo>();
    const auto event = passOn(game);
    game.archiveVersion = 0;
    EXPECT_EQ(toJson(event.gameInfo), toJson(game));
    EXPECT_EQ(event.uiStack, "[]");
    EXPECT_EQ(event.squadID, "s1");

    records::GameInfo none;
    none.assetInfo.emplace();
    EXPECT_EQ(toJson(passOn(std::optional<records::GameInfo>()).gameInfo), toJson(none));
    game.assetInfo.reset();
    EXPECT_THROW(passOn(game), stage::NullReference);
}

TEST(Conversions, TeamGameComesWithoutPlaces) {
    const auto event = passOn<sPlayTeamGame>([](auto& builder) {
        return CreatesPlayTeamGame(builder, Create(builder, Json::parse(gameText).as<records::GameInfo>()));
    });
    EXPECT_FALSE(event.gameInfo->gamePlaces);
    EXPECT_EQ(event.gameInfo->commonAssetID(), "c1");
    EXPECT_FALSE(event.uiStack);
}

TEST(Conversions, AbsentPartsStayAbsentAndEmptyListsReadAsNone) {
    const auto login = passOn<sLoginInfo>([](auto& builder) { return CreatesLoginInfo(builder); });
    EXPECT_EQ(toJson(login), toJson(records::LoginReply()));
    const auto join = passOn<sJoinRoom>([](auto& builder) {
        const std::vector<Offset<sPlaceInfo>> common;
        const std::vector<Offset<sGamePlaces>> places;
        return CreatesJoinRoom(builder, CreatesRoomInfo(builder, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0,
                                                        builder.CreateVector(common), builder.CreateVector(places)));
    });
    EXPECT_EQ(toJson(join.roomInfo), toJson(std::optional(records::RoomInfo())));
    EXPECT_FALSE(passOn<sTickRoom>([](auto& builder) { return CreatesTickRoom(builder); }).gameInfo);
}

TEST(Conversions, RoomLosesWhatTheTableLacks) {
    auto room = Json::parse(roomText).as<records::RoomInfo>();
    const auto event = passOn(room);
    room.syncdVersion = room.gameVersion = room.placeName = {};
    room.gamePlaces = {};
    room.currentRoom = {};
    room.nextRoom = {};
    EXPECT_EQ(toJson(event.roomInfo), toJson(room));

    // Homestead and privacy are there in every case, then empty.
    records::RoomInfo empty;
    const auto back = passOn(empty);
    empty.homesteadInfo.emplace();
    empty.privacy.emplace();
    EXPECT_EQ(toJson(back.roomInfo), toJson(empty));
    EXPECT_THROW(passOn(std::optional<records::RoomInfo>()), stage::NullReference);
}

TEST(Conversions, LoginKeepsWhatTheClientActsOn) {
    auto login = Json::parse(R"({"token": "key", "firstLogin": true, "svrInfo": {"unixTimestamp": 5000000000},
        "userInfo": {"userID": "u1", "numberID": "42", "name": "Ann", "avatarJSON": "{}", "gender": 2}})")
                     .as<records::LoginReply>();
    const stage::Bytes message = CreatesAsyncProtocol(login, "ann@a.example");
    ASSERT_TRUE(sound(message));
    const auto& table = contentOf<sLoginInfo>(*GetsAsyncProtocol(message.data()));
    EXPECT_EQ(table.account()->str(), "ann@a.example");
    EXPECT_EQ(toJson(Create(table)), toJson(login));

    const stage::Bytes fromTheHostShell = CreatesAsyncProtocol(login);
    EXPECT_FALSE(contentOf<sLoginInfo>(*GetsAsyncProtocol(fromTheHostShell.data())).account());
    login.svrInfo.reset();
    EXPECT_THROW(CreatesAsyncProtocol(login), stage::NullReference);
}

TEST(Conversions, CommonHeadersTakeTheLastOfANameAndNoneWithout) {
    const auto headers = [](std::initializer_list<std::pair<OptText, OptText>> pairs) {
        FlatBufferBuilder builder;
        std::vector<Offset<sHeader>> tables;
        for (const auto& [name, value] : pairs)
            tables.push_back(CreatesHeader(builder, writeText(builder, name), writeText(builder, value)));
        const auto message = finish(builder, CreatesCommonHeadersDirect(builder, &tables));
        return commonHeaders(contentOf<sCommonHeaders>(*GetsAsyncProtocol(message.data())));
    };
    const auto set = headers({{"m-a-app-v", "1"}, {"m-a-s-t", {}}, {"m-a-app-v", "2"}});
    EXPECT_EQ(*set.find("m-a-app-v"), "2");
    EXPECT_EQ(*set.find("m-a-s-t"), "");
    EXPECT_THROW(headers({{"m-a-app-v", "1"}, {{}, "2"}}), stage::ArgumentError);
}

TEST(Conversions, SafeAreaFromEdges) {
    struct Case {
        int left, top, right, bottom;
        stage::Rect area;
    };
    for (const Case& c : {Case{10, 20, 110, 220, {10, 20, 100, 200}}, Case{30, 0, 10, 5, {30, 0, -20, 5}},
                          Case{-2147483647 - 1, 0, 2147483647, 0, {-2147483648.f, 0, 4294967296.f, 0}}}) {
        FlatBufferBuilder builder;
        const auto message = finish(builder, CreatesNotchSafeArea(builder, c.left, c.top, c.right, c.bottom));
        EXPECT_EQ(safeArea(contentOf<sNotchSafeArea>(*GetsAsyncProtocol(message.data()))), c.area);
    }
}

} // namespace protocol::FlatBufferApi
