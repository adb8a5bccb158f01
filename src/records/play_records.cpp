/*
 * Checks a room that the backend assigned, prints a room request for the log and turns the text of
 * a privacy type into its enumerator.
 */
#include "records/play_records.h"

namespace records {

using stage::hasText;

// The port is not looked at, so 0 passes.
bool TeamRoomInfo::valid() const { return hasText(roomID) && hasText(roomAddr); }

std::string RoomInfoInput::ToString() const {
    // Doubled braces print as single ones.
    return stage::format("{{roomID : {0}, version : {1}}}", roomID, version); // the token opens the room
}

PrivacyInfoWithEnum::PrivacyInfoWithEnum(const PrivacyInfo& privacy)
    : privacyType(stage::parseEnum<PrivacyType>(privacy.privacyType.value_or("")))
    , roomName(privacy.roomName)
    , password(privacy.password) {}

} // namespace records
