// Engine messages from and to the client's own records. Fields that are not in a table are lost on the way.
#pragma once
#include "protocol/messages.h"
#include "records/game_records.h"
#include "stage/core/maths.h"
#include "stage/net/http.h"

namespace protocol::FlatBufferApi {

records::PlayTeamGameEvent Create(const sPlayTeamGame& request);
records::SquadPlayGameEvent Create(const sPlaySquadGame& request);
records::PlayHomesteadEvent Create(const sPlayHomestead& request);
records::PlayGameWithRoomInfoEvent Create(const sJoinRoom& request);
records::SquadTickRoomInfoEvent Create(const sTickRoom& request);
records::LoginReply Create(const sLoginInfo& login);
// None for an absent table.
std::optional<records::GameInfo> Create(const sGameInfo* game);
std::optional<records::GameInfo> Create(const sOnlineGame* game);
std::optional<records::RoomInfo> Create(const sRoomInfo* room);

// One header without a name refuses the whole set.
stage::HttpHeaders commonHeaders(const sCommonHeaders& headers);

// In the host shell's pixels. Edges in the wrong order give a negative size.
stage::Rect safeArea(const sNotchSafeArea& edges);
stage::Rect safeArea(const sAppSafeArea& edges);

// No game gives an empty table. A game without asset record is a null reference, and so is no room.
Offset<sGameInfo> Create(FlatBufferBuilder& builder, const std::optional<records::GameInfo>& game);
Offset<sRoomInfo> Create(FlatBufferBuilder& builder, const std::optional<records::RoomInfo>& room);
// A reply without user or server is a null reference.
Offset<sLoginInfo> Create(FlatBufferBuilder& builder, const records::LoginReply& login,
                          const stage::OptText& account = {});
// The whole login message.
stage::Bytes CreatesAsyncProtocol(const records::LoginReply& login, const stage::OptText& account = {});

} // namespace protocol::FlatBufferApi
