/*
 * Builds the game, place and room records from one another and checks that they carry the ids they
 * need. A RoomInfo with flat ids becomes a BasicRoom with the ids nested in a PlaceInfo, and
 * GameInfo can be filled from either form. On the way into a GameInfo, lists of places that are
 * empty become absent. Validity is a matter of ids that have text; addresses, names and places
 * play no part in it.
 */
#include "records/game_records.h"

namespace records {

using stage::hasText;

namespace {

// Folds an empty list into an absent one, so that a reader of the result needs a single test. A
// list with elements is copied whole.
template <class T> OptList<T> noneIfEmpty(const OptList<T>& list) {
    return list && !list->empty() ? list : std::nullopt;
}

} // namespace

bool PlaceInfo::valid() const { return hasText(gameID) && hasText(assetID); }

// An absent list prints as "null" and an empty one as "size [0]". One place with asset a1 gives
// "size [1] 0 :: assetID : a1".
std::string PlaceInfo::ToString() const {
    std::string text = stage::format("gameID : {0} assetID : {1} commonGamePlaces : ", gameID, assetID);
    if (!commonGamePlaces) return text + "null";
    text += stage::format("size [{0}]", commonGamePlaces->size());
    for (std::size_t i = 0; i < commonGamePlaces->size(); ++i)
        text += stage::format(" {0} :: assetID : {1}", i, (*commonGamePlaces)[i].assetID);
    return text;
}

TeamGameInfo::TeamGameInfo(const GameInfo& game) : gameID(game.id), gameName(game.name), assetID(game.assetID) {}

bool TeamGameInfo::valid() const { return hasText(gameID) && hasText(assetID); }

// Two absent ids compare as equal, so two records without any ids are equal too. Names and places
// do not count.
bool TeamGameInfo::Equals(const GameInfo& game) const { return gameID == game.id && assetID == game.assetID; }

// placeInfo is set here even when the room has no ids, so its presence proves nothing and valid()
// has to look inside. The common places go in as they are, while gamePlaces is folded.
BasicRoom::BasicRoom(const RoomInfo& room)
    : version(room.version)
    , roomID(room.roomID)
    , gameName(room.gameName)
    , placeInfo(PlaceInfo{room.gameID, room.placeName, room.assetID, room.commonGamePlaces})
    , roomAddr(room.roomAddr)
    , roomPort(room.roomPort)
    , gameArchiveVersion(room.gameArchiveVersion)
    , roomToken(room.roomToken)
    , gamePlaces(noneIfEmpty(room.gamePlaces)) {
    // Without homestead info the owner stays absent.
    if (room.homesteadInfo) homesteadOwnerID = room.homesteadInfo->ownerID;
}

bool BasicRoom::valid() const { return hasText(roomID) && placeInfo && placeInfo->valid(); }

std::string BasicRoom::ToString() const {
    return stage::format("roomID : {0}, placeInfo : {1}", roomID, placeInfo ? placeInfo->ToString() : "");
}

PlayerHubRoomInfo::PlayerHubRoomInfo(const RoomInfo& room) : BasicRoom(room), gameVersion(room.gameVersion) {}

// Address, port and token stay unset, and valid() can still be true, as it asks for the three ids
// alone.
RoomInfo::RoomInfo(const OptText& roomID, const RoomGameInfo& game)
    : gameID(game.gameID)
    , gameName(game.gameName)
    , assetID(game.assetID)
    , roomID(roomID)
    , gameArchiveVersion(game.gameArchiveVersion)
    , commonGamePlaces(noneIfEmpty(game.commonGamePlaces)) {}

bool RoomInfo::valid() const { return hasText(gameID) && hasText(assetID) && hasText(roomID); }

std::optional<BasicRoom> RoomInfo::getBasicRoom() const {
    if (nextRoom) return nextRoom->basicRoom;
    // As with the next room, a current room without content yields none and does not fall back to
    // this room.
    if (currentRoom) return currentRoom->basicRoom;
    return BasicRoom(*this);
}

// The name stays unset, as a GamePlaceRuntime has none. In the brackets `version` and `gamePlaces`
// are the parameters, not the members.
GameInfo::GameInfo(const GamePlaceRuntime& place, const OptList<GamePlace>& gamePlaces, const OptText& version)
    : id(place.gameID)
    , assetID(place.assetID)
    , version(version)
    , commonGamePlaces(noneIfEmpty(place.commonGamePlaces))
    , gamePlaces(noneIfEmpty(gamePlaces)) {}

// Goes through the constructor above so that the common places are folded there, then adds the
// name.
std::optional<GameInfo> GameInfo::create(const std::optional<RoomGameInfo>& game) {
    if (!game) return {};
    GameInfo info(GamePlaceRuntime{game->gameID, game->assetID, game->commonGamePlaces});
    info.name = game->gameName;
    return info;
}

void GameInfo::Copy(const PlayerHubRoomInfo& room) {
    // A room without place info gives an empty one, so that id, assetID and common places are
    // cleared and not kept from an earlier game.
    const PlaceInfo place = room.placeInfo.value_or(PlaceInfo());
    id = place.gameID;
    name = room.gameName;
    assetID = place.assetID;
    commonGamePlaces = noneIfEmpty(place.commonGamePlaces);
    gamePlaces = noneIfEmpty(room.gamePlaces);
}

// Assigns without a test, so a field that the room lacks wipes the one held here. The version is
// the room's gameVersion, not its `version`.
void GameInfo::Copy(const RoomInfo& room) {
    id = room.gameID;
    name = room.gameName;
    assetID = room.assetID;
    version = room.gameVersion;
    commonGamePlaces = noneIfEmpty(room.commonGamePlaces);
    gamePlaces = noneIfEmpty(room.gamePlaces);
}

bool GameInfo::valid() const { return hasText(id) && hasText(assetID); }

OptText GameInfo::commonAssetID() const {
    return commonGamePlaces && !commonGamePlaces->empty() ? commonGamePlaces->front().assetID : std::nullopt;
}

} // namespace records
