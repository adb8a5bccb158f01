/*
 * Answers the backend's operations on games and rooms from memory. answer() looks the operation up
 * in a table and calls its handler with the arguments. A handler that starts a game calls begin(),
 * which notes a play under a new token and gives it the player's only seat; later requests bring
 * that token back until isOpen() lets them have the room. What cannot be done is thrown as a
 * Refusal.
 */
#include "client/demo/rooms.h"
#include "client/demo/words.h"
#include "records/social_records.h"

namespace client {

using records::CodeMessage;
using stage::Json;
using stage::toJson;

namespace {

constexpr std::string_view host = "127.0.0.1";
constexpr std::int32_t port = 7777;
constexpr std::string_view rideTo = "ride-to-"; // the token of who comes out of another game

records::TeamRoomInfo placeIn(const records::RoomInfo& room) {
    return {room.roomID, room.roomAddr, room.roomPort, room.roomToken, {}};
}

} // namespace

const std::map<std::string, Rooms::Answer, std::less<>> Rooms::answers = {
    // Team games
    {"detail", &Rooms::detail},
    {"matchplay", &Rooms::matchPlay},
    {"assignment", &Rooms::assignment},
    {"matchready", &Rooms::matchReady},
    {"leavegame", &Rooms::leave},
    // All others
    {"game", &Rooms::describe},
    {"playTeamGame", &Rooms::playTeamGame},
    {"visitHomestead", &Rooms::visitHomestead},
    {"roomInfo", &Rooms::roomInfo},
    {"joinGameV2", &Rooms::joinGame},
    {"pollJoinGame", &Rooms::pollJoinGame},
    {"mainCity", &Rooms::mainCity},
    {"playMainCity", &Rooms::playMainCity},
    {"joinMainCity", &Rooms::joinMainCity},
    {"leaveGameV1", &Rooms::leave},
    {"convertPrivacyRoom", &Rooms::convertRoom},
    {"privacyRoomSetName", &Rooms::renameRoom},
    {"nodes", &Rooms::machinesToPing},
    // What it only takes note of
    {"playSingleGame", &Rooms::agree},
    {"joinSingleGame", &Rooms::agree},
    {"quitSingleGame", &Rooms::agree},
    {"playGameOnLoadFinish", &Rooms::agree},
};

Json Rooms::answer(const std::string& operation, const Json& arguments) {
    const auto found = answers.find(operation);
    if (found == answers.end())
        throw Refusal(Refusal::unknown, "\"" + operation + "\" is nothing that is served here.");
    return (this->*found->second)(arguments);
}

// at() relies on m_seat being empty or a token in m_plays. begin() sets both together, and leaving
// clears the seat but keeps the play.
std::string Rooms::seat() const { return m_seat.empty() ? "" : m_plays.at(m_seat).game; }

namespace {

// An unknown id gives a default Game, so the lookups below never refuse, while game() does.
Game gameIn(const std::vector<Game>& games, const std::string& id) {
    const auto found = std::ranges::find(games, id, &Game::id);
    return found == games.end() ? Game() : *found;
}

} // namespace

records::GameInfo Rooms::infoOf(const std::string& id) const { return gameIn(games, id).info(); }
std::string Rooms::titleOf(const std::string& id) const { return gameIn(games, id).name(); }
int Rooms::playersIn(const std::string& id) const { return gameIn(games, id).players; }
float Rooms::focusOf(const std::string& id) const { return gameIn(games, id).focus; }

// The reference points into the list of games and holds only until that list changes.
const Game& Rooms::game(const std::string& id) const {
    for (const Game& game : games)
        if (game.id == id) return game;
    throw Refusal(Refusal::unknown, "There is no game \"" + id + "\".");
}

std::string Rooms::begin(const std::string& gameId, const std::string& owner) {
    const Game& wanted = game(gameId);
    // Checked before anything is changed, so a refusal leaves the player in the seat that he had.
    if (wanted.isFull()) throw Refusal(Refusal::full, stage::format(say("All seats of {0} are taken."), wanted.name()));
    // Plays are not removed, so the count only grows and no token comes twice: the first play of
    // "market" gets "market-1", a second one "market-2".
    m_seat = stage::format("{0}-{1}", gameId, m_plays.size() + 1);
    m_plays[m_seat] = {gameId, owner};
    return m_seat;
}

Rooms::Play& Rooms::play(const std::string& token) {
    const auto found = m_plays.find(token);
    if (found == m_plays.end()) throw Refusal(Refusal::unknown, "Nobody has begun to play with this token.");
    return found->second;
}

// A game with players is open at once. One without them opens at the second asking, so each call
// matters: ask once for each request. The count goes up even when the game has players, as it
// stands first.
bool Rooms::isOpen(Play& play) const { return ++play.asked > 1 || game(play.game).players > 0; }

records::RoomInfo Rooms::room(const std::string& token, const Play& play) const {
    const Game& played = game(play.game);
    const records::GameInfo info = played.info();
    records::RoomInfo room;
    room.version = "1";
    room.gameID = info.id;
    room.gameName = info.name;
    room.gameVersion = info.version;
    // Needs a game with at least one place.
    room.placeName = info.gamePlaces->front().placeName;
    room.assetID = info.assetID;
    room.roomID = roomOf(played.id);
    room.gameArchiveVersion = played.mapFormat;
    room.roomAddr = host;
    room.roomPort = port;
    room.roomToken = "key-of-" + token;
    // Only visitHomestead names an owner, so other plays leave this out.
    if (!play.owner.empty()) room.homesteadInfo = records::RoomHomesteadInfo{play.owner};
    if (!played.privateRoom.empty()) room.privacy = records::RoomPrivacyInfo{played.privacy, "1", played.privateRoom};
    room.commonGamePlaces = info.commonGamePlaces;
    room.gamePlaces = info.gamePlaces;
    return room;
}

Json Rooms::detail(const Json& arguments) {
    const records::GameInfo info = game(textOf(arguments["game_id"])).info();
    Json places = Json::array();
    for (const auto& place : *info.gamePlaces)
        places.add(Json::object({{"place_name", place.placeName}, {"asset_id", place.assetID}}));
    return Json::object(
        {{"game", Json::object({{"game_package_id", *info.id + "-package"},
                                {"game_package_version", info.version},
                                {"game_package_version_info", Json::object({{"game_places", places}})}})}});
}

Json Rooms::matchPlay(const Json& arguments) {
    return Json::object({{"match_ticket_id", begin(textOf(arguments["game_entry_id"]))}});
}

// The client asks again and again with its ticket. For a game without players the first answer is
// MATCHING, as asked is 1. The second is WAITING_READY and hands the ticket out as assign_id. Once
// matchReady has brought that back, the next answer gives the room. When others play already, the
// first answer gives it.
Json Rooms::assignment(const Json& arguments) {
    const std::string ticket = textOf(arguments["match_ticket_id"]);
    Play& wish = play(ticket);
    if (!isOpen(wish)) return Json::object({{"match_state", "MATCHSTATE_MATCHING"}});
    if (!wish.ready && game(wish.game).players == 0)
        return Json::object({{"match_state", "MATCHSTATE_WAITING_READY"},
                             {"assignment_detail_info", Json::object({{"assign_id", ticket}})}});
    const records::RoomInfo assigned = room(ticket, wish);
    return Json::object({{"match_state", "MATCHSTATE_ASSIGN_SANDBOX"},
                         {"connect_ticket", Json::object({{"room_host", stage::format("{0}:{1}", host, port)},
                                                          {"room_id", assigned.roomID},
                                                          {"token", assigned.roomToken}})}});
}

Json Rooms::matchReady(const Json& arguments) {
    // The assign_id is the ticket itself, so it finds the same play that assignment() looks at.
    play(textOf(arguments["assignment_id"])).ready = true;
    return Json::object();
}

Json Rooms::describe(const Json& arguments) { return toJson(game(textOf(arguments["id"])).info()); }

Json Rooms::playTeamGame(const Json& arguments) {
    const records::GameInfo info = game(textOf(arguments["input"]["gameID"])).info();
    records::CommonPayload reply;
    // The client brings this token back to roomInfo. Beginning may refuse, and then there is no
    // reply at all.
    reply.businessToken = begin(*info.id);
    reply.gamePlaceRuntime = {info.id, info.assetID, info.commonGamePlaces};
    reply.gamePlaces = info.gamePlaces;
    reply.gameVersion = info.version;
    return toJson(reply);
}

Json Rooms::visitHomestead(const Json& arguments) {
    const records::GameInfo info = game(textOf(arguments["input"]["gameID"])).info();
    records::HomeSteadInfo reply;
    // The owner is kept with the play, as the later request for the room carries only the token.
    reply.businessToken = begin(*info.id, textOf(arguments["input"]["homesteadOwnerID"]));
    reply.gamePlaceRuntime = {info.id, info.assetID, info.commonGamePlaces};
    return toJson(reply);
}

// Of a play; else the one in which the player has his seat.
Json Rooms::roomInfo(const Json& arguments) {
    std::string token = textOf(arguments["input"]["businessToken"]);
    if (token.empty()) token = m_seat;
    if (token.empty()) return nullptr;
    // Such a token names a game and not a play. With "ride-to-market" and a seat elsewhere, the
    // first request begins a play of "market" and gets an empty room. The following ones find the
    // seat there and go on with its real token. If nobody plays there, the second is still empty
    // and the third has the room.
    if (token.starts_with(rideTo)) {
        const std::string game = token.substr(rideTo.size());
        // Without this check each request would begin another play, and none would ever be asked
        // for twice.
        if (seat() != game) {
            begin(game);
            return toJson(records::RoomInfo()); // it takes a moment
        }
        token = m_seat;
    }
    Play& wish = play(token);
    return toJson(isOpen(wish) ? room(token, wish) : records::RoomInfo());
}

Json Rooms::joinGame(const Json& arguments) {
    const Json& input = arguments["input"];
    const std::string gameId = textOf(input["gameID"]);
    // An unknown game is refused by game() before the rooms are compared. Each game has one room,
    // so "market" is joined only with "market-room".
    if (textOf(input["roomID"]) != roomOf(game(gameId).id)) throw Refusal(Refusal::unknown, "This room is closed.");
    return toJson(records::JoinGamePayload{begin(gameId)});
}

Json Rooms::pollJoinGame(const Json& arguments) {
    const std::string token = textOf(arguments["businessToken"]);
    Play& wish = play(token);
    // Null tells the client to ask again; the second asking opens a room that was empty.
    if (!isOpen(wish)) return nullptr;
    return toJson(records::PollJoinGame{1, placeIn(room(token, wish))});
}

Json Rooms::mainCity(const Json&) {
    return Json::object({{"gameInfo", toJson(records::TeamGameInfo(game(lobby).info()))}});
}
Json Rooms::playMainCity(const Json&) { return toJson(records::PlayMainCityPayload{roomOf(lobby)}); }

// Only for who has left his last game.
Json Rooms::joinMainCity(const Json&) {
    // A seat in the lobby itself is no hindrance: he then gets a new play there, and a new token.
    if (!seat().empty() && seat() != lobby)
        throw Refusal(Refusal::playsAnother, stage::format(say("You are still in {0}."), titleOf(seat())));
    const std::string token = begin(lobby);
    // The room is given without isOpen(), so the lobby needs no second request even when it is
    // empty.
    return Json::object({{"roomInfo", toJson(placeIn(room(token, play(token))))}});
}

Json Rooms::leave(const Json& arguments) {
    const std::string ticket = textOf(arguments["match_ticket_id"]);
    // Without a ticket he leaves whatever seat he has. The ticket of an earlier play changes
    // nothing: with the seat at "market-3", leaving "market-2" keeps it. The answer is the same in
    // both cases.
    if (ticket.empty() || ticket == m_seat) m_seat.clear();
    return toJson(CodeMessage());
}

// The player's own.
Game& Rooms::hostedRoom(const std::string& roomId) {
    // Only a game with a name for its private room counts as his; the rooms of all others are
    // refused, even when the id fits.
    for (Game& game : games)
        if (!game.privateRoom.empty() && roomOf(game.id) == roomId) return game;
    throw Refusal(Refusal::unknown, "The room \"" + roomId + "\" is not his.");
}
Json Rooms::convertRoom(const Json& arguments) {
    hostedRoom(textOf(arguments["input"]["roomID"])).privacy = textOf(arguments["input"]["toType"]);
    return toJson(records::ConvertPrivacyRoomPayload());
}
Json Rooms::renameRoom(const Json& arguments) {
    const std::string name = textOf(arguments["input"]["newName"]);
    // An empty name would turn the game into one without a private room, and hostedRoom() would
    // not find it again. The refusal goes into the reply here instead of being thrown.
    if (name.empty()) return toJson(records::PrivacyRoomSetNamePayload{Refusal::unknown});
    hostedRoom(textOf(arguments["input"]["roomID"])).privateRoom = name;
    return toJson(records::PrivacyRoomSetNamePayload());
}

Json Rooms::machinesToPing(const Json&) { return Json::array(); } // this one is near

// Neither the plays nor the seat change, so a single game leaves him where he was.
Json Rooms::agree(const Json&) { return Json::object({{"code", CodeMessage::CODE_SUCCESS}, {"pass", true}}); }

} // namespace client
