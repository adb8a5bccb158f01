/*
 * Compares a squad's running game with a room and reads the kind of an invitation.
 */
#include "records/social_records.h"

namespace records {

// A room without placeInfo matches nothing, even if this game has no id.
bool SquadPlayingGame::Equals(const BasicRoom& room) const {
    return roomID == room.roomID && room.placeInfo && gameID == room.placeInfo->gameID;
}

InviteType InviteMsg::getInviteType() const { return stage::parseEnum<InviteType>(inviteType.value_or("")); }

} // namespace records
