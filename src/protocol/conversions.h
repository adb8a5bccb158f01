// Engine messages from and to the client's own records. Fields that are not in a table are lost on the way.
#pragma once
#include "host/game_records.h"
#include "protocol/messages.h"
#include "stage/core/maths.h"
#include <map>

namespace protocol::FlatBufferApi {

host::PlayTeamGameEvent Create(const sPlayTeamGame& request);
host::SquadPlayGameEvent Create(const sPlaySquadGame& request);
host::PlayHomesteadEvent Create(const sPlayHomestead& request);
host::PlayGameWithRoomInfoEvent Create(const sJoinRoom& request);
host::SquadTickRoomInfoEvent Create(const sTickRoom& request);
host::LoginReply Create(const sLoginInfo& login);
// None for an absent table.
std::optional<host::GameInfo> Create(const sGameInfo* game);
std::optional<host::RoomInfo> Create(const sRoomInfo* room);

// One header without a name refuses the whole set.
std::map<std::string, std::string> commonHeaders(const sCommonHeaders& headers);

// In the host shell's pixels. Edges in the wrong order give a negative size.
stage::Rect safeArea(const sNotchSafeArea& edges);
stage::Rect safeArea(const sAppSafeArea& edges);

// No game gives an empty table. A game without asset record is a null reference, and so is no room.
Offset<sGameInfo> Create(FlatBufferBuilder& builder, const std::optional<host::GameInfo>& game);
Offset<sRoomInfo> Create(FlatBufferBuilder& builder, const std::optional<host::RoomInfo>& room);
// A reply without user or server is a null reference.
Offset<sLoginInfo> Create(FlatBufferBuilder& builder, const host::LoginReply& login);
// The whole login message.
stage::Bytes CreatesAsyncProtocol(const host::LoginReply& login);

} // namespace protocol::FlatBufferApi
