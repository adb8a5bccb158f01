// Gets a game ready in the engine, beside the machine's current state: the engine downloads and loads it. A state that
// needs a game enters this one with a `PrepareGameEvent`; local maps come with their own events.
#pragma once
#include "app/play/play_game_state.h"

namespace app {

class PrepareGameState : public PlayGameStateBehaviour {
public:
    MEMBER_ENUMERATION(eInnerState, none, downloading, downloading_failed, downloading_success, loadingmap, preloading,
                       prepare_failed, load_success, wait_for_stop)

    PrepareGameState();

    // It runs from the request until the engine has left the game.
    bool hasGame() const; // or the engine has one that somebody else got ready
    void Cancel();        // whichever that is: ends with the engine's word that it has left it
    void quit();          // the same for a game that the engine has
    // The engine can play the game now.
    bool isLoadSuccess() const;
    std::string innerState() const; // for reports

    // On the machine's panel; otherwise the host shell shows how far it is.
    bool enableLoadingUI = false;
    void SetConnecting(); // to the game's room

private:
    void entered(const PlayEvent& event) override;
    void left(const PlayEvent& event) override;
    void prepare(const records::PrepareGameEvent& event);
    void launch(const records::PlaySmapLocalEvent& event);
    void launch(const records::PlayerHubLocalGameLocalServer& event);

    // The engine's events that show how far it is.
    template <class... Events> void trackProgress(eInnerState state, const std::function<void()>& action = {});
    void showStep() const;
    void say(const char* key) const; // whether the panel shows or not
    std::string awaited() const;     // by a game that is being loaded
    void OnLeaveGame(const std::shared_ptr<records::LeaveGameEvent>& event);

    std::optional<records::GameInfo> gameInfo;
    bool singlePlayer = false;
    eInnerState localInnerState = eInnerState::none;
    int progress = 0;          // percent
    bool hasConnected = false; // to the room, or it is trying to
    bool hasSyncWorld = false; // the room's server sends the world
};

// The engine lacks what the game needs: the play closes.
class PreloadFailedState : public PlayGameStateBehaviour {
public:
    PreloadFailedState() : PlayGameStateBehaviour(ePlayGameStateEnum::kPreloadFailedState) {}

private:
    void entered(const PlayEvent& event) override;
};

} // namespace app
