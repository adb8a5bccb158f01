/*
 * Checks how texts of the backend become enum values, when a squad's game equals a room, and what
 * a room request shows in a log.
 */
#include "records/play_events.h"
#include <gtest/gtest.h>

using namespace records;

TEST(SocialRecords, TextsOfTheBackendBecomeKinds) {
    EXPECT_EQ(PrivacyInfoWithEnum(PrivacyInfo()).privacyType, PrivacyType::NONE);
    EXPECT_EQ(PrivacyInfoWithEnum(PrivacyInfo{"ONLY_INVITE", "x", "den"}).privacyType, PrivacyType::ONLY_INVITE);
    // The text must match in case too. A missing one gives NONE, but an unknown one throws.
    EXPECT_THROW(PrivacyInfoWithEnum(PrivacyInfo{"only_invite", {}, {}}), stage::ArgumentError);

    InviteMsg invitation;
    invitation.inviteType = "HOMESTEAD_INVITATION";
    EXPECT_EQ(invitation.getInviteType(), InviteType::HOMESTEAD_INVITATION);
    // Unlike the privacy type, an invitation has no value for a missing text and throws.
    invitation.inviteType.reset();
    EXPECT_THROW(invitation.getInviteType(), stage::ArgumentError);
}

TEST(SocialRecords, ASquadPlaysInOneRoomOfAGame) {
    SquadPlayingGame playing;
    playing.gameID = "g1";
    playing.roomID = "r1";
    RoomInfo room;
    room.gameID = "g1";
    room.roomID = "r1";
    EXPECT_TRUE(playing.Equals(room));
    EXPECT_TRUE(playing.Equals(BasicRoom(room)));
    EXPECT_FALSE(playing.Equals(BasicRoom()));
    room.gameID = "g2";
    // The room's ID is still "r1", so a different game alone is enough to differ.
    EXPECT_FALSE(playing.Equals(BasicRoom(room)));
}

TEST(SocialRecords, ARoomRequestIsLoggedWithoutItsToken) {
    EXPECT_EQ((RoomInfoInput{"r1", "3", "key"}.ToString()), "{roomID : r1, version : 3}");
}
