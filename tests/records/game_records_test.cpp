/*
 * Checks how the records of rooms and games are made from one another and what counts as the same
 * game. One RoomInfo is turned into a BasicRoom and into GameInfo, directly or by way of
 * PlayerHubRoomInfo, and what the backend tells goes the same ways. Fields that a source lacks
 * stay empty or keep their value.
 */
#include "records/game_records.h"
#include <gtest/gtest.h>

using namespace records;

namespace {

RoomInfo room() {
    RoomInfo room;
    room.gameID = "g1";
    room.assetID = "a1";
    room.roomID = "r1";
    room.gameVersion = "7";
    room.commonGamePlaces = {{{"hall", "c1"}, {"yard", "c2"}}};
    // Present but empty, unlike a list that is missing. The records made from this room must treat
    // both alike.
    room.gamePlaces.emplace();
    room.syncdVersion = "3";
    return room;
}

} // namespace

TEST(GameRecords, BasicRoomIsTheNextThenTheCurrentThenOneMadeOfTheRoom) {
    RoomInfo info = room();
    const BasicRoom made = *info.getBasicRoom();
    EXPECT_TRUE(made.valid());
    // The room has "3" here, but a BasicRoom made from it does not take it over.
    EXPECT_FALSE(made.syncdVersion);
    EXPECT_FALSE(made.gamePlaces) << "an empty list of places is no list";
    EXPECT_EQ(made.ToString(), "roomID : r1, placeInfo : gameID : g1 assetID : a1 commonGamePlaces : size [2]"
                               " 0 :: assetID : c1 1 :: assetID : c2");

    info.currentRoom.emplace().basicRoom.emplace().roomID = "current";
    EXPECT_EQ(info.getBasicRoom()->roomID, "current");
    info.nextRoom.emplace();
    EXPECT_FALSE(info.getBasicRoom()) << "a next room without content hides the current one";
}

TEST(GameRecords, GameOfARoom) {
    const GameInfo direct(room());
    EXPECT_TRUE(direct.valid());
    EXPECT_EQ(direct.version, "7");
    EXPECT_EQ(direct.commonAssetID(), "c1");
    EXPECT_FALSE(direct.gamePlaces);

    GameInfo kept;
    kept.version = "1";
    kept.Copy(PlayerHubRoomInfo(room()));
    // The versions are "1" and "7", so equality does not look at them.
    EXPECT_TRUE(kept.Equals(direct));
    EXPECT_EQ(kept.version, "1") << "the hub's room does not tell the game's version";

    EXPECT_FALSE(GameInfo().commonAssetID());
    EXPECT_FALSE(GameInfo(PlayerHubRoomInfo()).valid());
}

TEST(GameRecords, GameAndRoomFromWhatTheBackendTellsOfThem) {
    const RoomGameInfo told{"g1", "Hill", "icon", "a1", {{{"hall", "c1"}}}, 90};
    const GameInfo game = *GameInfo::create(told);
    EXPECT_EQ(game.name, "Hill");
    EXPECT_EQ(game.commonAssetID(), "c1");
    EXPECT_FALSE(GameInfo::create({}));

    const RoomInfo room("r1", told);
    EXPECT_TRUE(room.valid());
    EXPECT_EQ(room.gameArchiveVersion, 90);
    EXPECT_TRUE(GameInfo(room).Equals(game));

    const GameInfo running(GamePlaceRuntime{"g1", "a1", {}}, {{{"top", "p1"}}}, "7");
    EXPECT_EQ(running.gamePlaces->front().placeName, "top");
    EXPECT_EQ(running.version, "7");
    // running was given no name while game is called "Hill", and only running has the place "top".
    // Neither keeps them from being equal.
    EXPECT_TRUE(running.Equals(TeamGameInfo(game)));
    EXPECT_FALSE(running.Equals(TeamGameInfo()));
}
