// Base of all states of the play-game flow. A state says in its constructor which events it hears, does its work when
// it is entered, and sends the machine on with `transit`.
#pragma once
#include "app/backend/graphql_result.h"
#include "app/play/period.h"
#include "app/play/play_game.h"
#include "host/sandbox_events.h"
#include "stage/scene/script.h"
#include <typeindex>
#include <unordered_map>

namespace app {

class PlayerHubPlayGame;
class PrepareGameState;

// The states of 10, 13 and 17 do not exist.
ENUMERATION(ePlayGameStateEnum, kIdleState, kPlayTeamGameState, kTickRoomInfoState, kWaitForSandboxState,
            kJoinGameState, kRunningState, kNetworkCloseState, kSinglePlayerGameState, kSmapLocalState,
            kPlayInvitationGameState, kReloadGameState, kCheckLastPlayState, kPlayGameWithRoomState,
            kSquadPlayGameState, kGameInfoState, kUserInfoState, kPrepareGameState, kTeamInfoState, kPreloadFailedState,
            kLANConnectState, kPlayerHUBClientConnectLocalServer,
            kHostShellPlayState) // `MirelPlayGameManager`

// Its class, for the log.
std::string nameOf(const PlayEvent& event);
template <class... Events> bool isOneOf(const PlayEvent& event) {
    return (dynamic_cast<const Events*>(event.get()) || ...);
}
// The state that serves a request to play; idle for all other events.
ePlayGameStateEnum stateServing(const PlayEvent& request);
bool followsSquad(const PlayEvent& request); // he goes where it plays
inline bool isRequest(const PlayEvent& event) { return event && stateServing(event) != ePlayGameStateEnum::kIdleState; }

class PlayGameStateBehaviour : public stage::Script {
public:
    explicit PlayGameStateBehaviour(ePlayGameStateEnum state) : stateEnum(state) {}

    const ePlayGameStateEnum stateEnum;
    PlayerHubPlayGame* stateMachine = nullptr; // there from the first entry on

    // From the machine, in this order. The event is null when nothing in particular leads there.
    void OnStateEnter(const PlayEvent& event);
    void OnEvent(const PlayEvent& event);
    void OnStateExit(const PlayEvent& event); // ends routines and delayed calls, and drops what `here` has wrapped

    // The engine is to leave whatever it has. States on the way into a game end at once, before it is told to; all
    // others wait until it has.
    virtual void leave() {}

    // For answers that arrive later: they count only for the entry that asked.
    //
    //     PlayerHubRequest::QueryGame(id, here([this](const GraphQLResult<GameInfo>* game) { ... }));
    template <class Action> auto here(Action action) const { return m_stay.within(std::move(action)); }

    bool isRunning = false; // between entry and exit
    bool isCanceled = false;
    OptText uiStack; // of the event that led here

protected:
    virtual void entered(const PlayEvent& /*event*/) {}
    virtual void left(const PlayEvent& /*event*/) {}

    // What the state does on events of a class. Of all others only the machine's log tells.
    //
    //     on(&JoinGameState::OnCancel);                                       // (const std::shared_ptr<CancelEvent>&)
    //     on<SandboxEventQuitGame, SandboxEventNetworkClose>([this](const PlayEvent&) { closePlay(); });
    template <class... Events, class Handler> void on(Handler handler) {
        ((m_handlers[typeid(Events)] =
              [handler](const PlayEvent& event) { handler(std::static_pointer_cast<Events>(event)); }),
         ...);
    }
    template <class State, class Event> void on(void (State::*handler)(const std::shared_ptr<Event>&)) {
        on<Event>(
            [this, handler](const std::shared_ptr<Event>& event) { (static_cast<State*>(this)->*handler)(event); });
    }

    // The same for what the engine tells of the game: it counts only as long as the player wants that one.
    template <class... Events> void follow(std::function<void(const PlayEvent&)> action) {
        on<Events...>([this, action = std::move(action)](const PlayEvent& event) {
            if (!isWanted()) return log(" : ignore event : {0}", nameOf(event));
            action(event);
        });
    }
    virtual bool isWanted() const { return !isCanceled; }

    // For states in which the backend may have a seat for the player, be it that of his last game. It keeps it until he
    // is back in the hub, or in a game that it has no room for.
    void giveSeatBack(const PlayEvent& next) const;

    // For states in which no game runs yet: whatever the player asks for takes their place.
    void serveRequests();

    // Ends routines and delayed calls, and drops what `here` has wrapped.
    void stopWaiting();

    void transit(ePlayGameStateEnum state, const PlayEvent& event) const;
    // Back to idle, which closes the play towards the host shell.
    void closePlay(bool backToHome = false, bool closeInvitation = false) const;
    // Gets the game ready in the engine, beside this state and those that follow.
    PrepareGameState& prepareGame() const;
    void startPreparation(bool landscape, bool singlePlayer = false) const; // of the machine's game
    // ... and joins a room of it.
    void joinRoom(const records::PlayerHubRoomInfo& room, const OptText& password = {}) const;
    // Its map is of a newer format.
    void refuse(const records::GameInfo& game) const;

    // The connection to a game in the local network has failed: tells the player, and closes the play.
    void closeConnection() const;

    // What the backend says of a failure, or else the default.
    void ShowErrorMessage(const GraphQLError* error, const char* defaultKey) const;
    // The engine cannot load the game. Around a phone's client the host shell says so, and the player's answer makes
    // the engine quit the game; anywhere else the state is to leave it: false.
    bool showLoadFailure() const;
    static bool onPhone();

    template <class... Arguments> void log(std::string_view format, const Arguments&... arguments) const {
        logLine(stage::format(format, arguments...));
    }

private:
    std::string name() const; // of the class
    void logLine(const std::string& line) const;

    std::unordered_map<std::type_index, std::function<void(const PlayEvent&)>> m_handlers;
    Period m_stay;
};

} // namespace app
