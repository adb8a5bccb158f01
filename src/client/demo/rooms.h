// The backend's games, with one room each: who gets a seat, and where it is.
#pragma once
#include "client/demo/games.h"
#include "stage/core/error.h"
#include "stage/core/json.h"
#include <map>

namespace client {

// What the backend will not do, and the code that the client knows it by.
struct Refusal : stage::Error {
    static constexpr std::int32_t unknown = 1003, playsAnother = 1007, full = 1058;

    Refusal(std::int32_t code, const std::string& why) : Error(why), code(code) {}
    const std::int32_t code;
};

// Absent and null are none.
inline std::string textOf(const stage::Json& value) { return value.present() ? value.as<std::string>() : ""; }
// The one that a game has.
inline std::string roomOf(const std::string& game) { return game + "-room"; }

class Rooms {
public:
    std::vector<Game> games;
    std::string lobby = "market"; // the one in which all meet

    // A refusal when it won't or can't.
    stage::Json answer(const std::string& operation, const stage::Json& arguments);
    // The game in which the player has his seat; empty when he has none.
    std::string seat() const;
    // Of a game; of one that there is not, nothing.
    records::GameInfo infoOf(const std::string& id) const;
    std::string titleOf(const std::string& id) const;
    int playersIn(const std::string& id) const;
    float focusOf(const std::string& id) const;

private:
    // A wish to play, from the request on. The room of a game that nobody plays has to be opened first.
    struct Play {
        std::string game, owner;
        int asked = 0;
        bool ready = false;
    };
    using Answer = stage::Json (Rooms::*)(const stage::Json& arguments);
    static const std::map<std::string, Answer, std::less<>> answers;

    const Game& game(const std::string& id) const;
    Game& hostedRoom(const std::string& roomId);
    std::string begin(const std::string& gameId, const std::string& owner = {});
    Play& play(const std::string& token);
    bool isOpen(Play& play) const; // counts as asking
    records::RoomInfo room(const std::string& token, const Play& play) const;

    stage::Json detail(const stage::Json& arguments);
    stage::Json matchPlay(const stage::Json& arguments);
    stage::Json assignment(const stage::Json& arguments);
    stage::Json matchReady(const stage::Json& arguments);
    stage::Json describe(const stage::Json& arguments);
    stage::Json playTeamGame(const stage::Json& arguments);
    stage::Json visitHomestead(const stage::Json& arguments);
    stage::Json roomInfo(const stage::Json& arguments);
    stage::Json joinGame(const stage::Json& arguments);
    stage::Json pollJoinGame(const stage::Json& arguments);
    stage::Json mainCity(const stage::Json& arguments);
    stage::Json playMainCity(const stage::Json& arguments);
    stage::Json joinMainCity(const stage::Json& arguments);
    stage::Json leave(const stage::Json& arguments);
    stage::Json convertRoom(const stage::Json& arguments);
    stage::Json renameRoom(const stage::Json& arguments);
    stage::Json machinesToPing(const stage::Json& arguments);
    stage::Json agree(const stage::Json& arguments);

    std::map<std::string, Play> m_plays; // by token
    std::string m_seat;                  // the token of the play that has it
};

} // namespace client
