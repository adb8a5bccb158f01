// The state machine that brings the player from a request to play into the running game, and back to the hub. Its
// states stand beside it on one object; one of them is current. The preparation runs beside the current one: it gets
// the game ready in the engine.
//
// The engine has one game at a time. The idle state has the last one left before the next begins, so whatever the
// engine tells is for the play of now.
//
// Transitions act at once, also from inside a state's entry, exit or event: what follows a `transit` runs when the next
// state was entered, or even left. So let it be the last thing that a state does.
#pragma once
#include "app/play/play_game_state.h"

namespace app {

class PlayGamePanel;
class UiPlayerHubMessage;

class PlayerHubPlayGame : public stage::Script, public ISandboxPlayGameListener, public IPlayGameStateMachine {
public:
    void onWake() override;
    void onUpdate() override;
    void onDestroy() override;

    // The event may be null. The state that is left gets it too.
    void transit(ePlayGameStateEnum state, const PlayEvent& event);
    // From anywhere, the engine included. An editor's engine begins games by itself: there, only leaving one counts.
    void receiveEvent(const PlayEvent& event) override;
    void OnAcceptGameInvitation(const records::InviteMsg& invitation, const OptText& uiStack) override;
    void PlaySinglePlayerGame(const records::GameInfo& game) override;

    // What is being played, from the request on.
    const std::optional<records::GameInfo>& gameInfo() const override { return m_gameInfo; }
    void setGameInfo(std::optional<records::GameInfo> game);
    const std::optional<records::PlayerHubRoomInfo>& roomInfo() const override { return m_internalRoomInfo; }
    void setRoomInfo(std::optional<records::PlayerHubRoomInfo> room);
    double startPlayTime = 0; // seconds since the app's start

    // The player's squad plays in this room, or he is on his way after it. Once seen, it holds until the room is left.
    bool isSquadPlayGame() const override { return m_isSquadPlayGame || m_followsSquad; }
    void OnSquadInfoHander(const std::optional<records::SquadInfo>& squad);

    PlayGameStateBehaviour* currentState = nullptr;
    PlayGameStateBehaviour* getState(ePlayGameStateEnum state) const; // null for one that does not exist
    PrepareGameState* prepareGameState = nullptr;

    // Over the hub while a game is on its way, if the preparation shows it.
    stage::Ref<PlayGamePanel> panel;

    // The player reads a message before the play closes.
    stage::Ref<UiPlayerHubMessage> m_message;
    void ShowMessage(const std::string& text);
    void ShowMessageLocalization(const char* key);
    // The host shell makes room for the game.
    void ShowEngine(bool landscape);
    void reportGiveUp() const;

    void RegisterObserver(IPlayGameObserver* observer) override { Observer = observer; }

    // The player goes back: cancels what has begun. False when there is nothing to cancel.
    bool OnBackClick();

private:
    void OnBack();
    template <class Event> void hear(const Event& event) {
        if (isOurs(event)) receiveEvent(std::make_shared<Event>(event));
    }
    bool isOurs(const host::SandboxEvent& event) const;
    void ClosePlay();

    std::unordered_map<ePlayGameStateEnum, PlayGameStateBehaviour*> mStates;
    std::optional<records::GameInfo> m_gameInfo;
    std::optional<records::PlayerHubRoomInfo> m_internalRoomInfo;
    bool m_isSquadPlayGame = false, m_followsSquad = false;

    bool isIdle = true; // no play is open
    // The close that comes with the next frame, or after the message.
    std::optional<records::CloseNativePlayEvent> pendingCloseNativePlay;
    double delayExit = 0; // when the message has been read
    IPlayGameObserver* Observer = nullptr;
};

// The object of the first scene. It needs the engine's host.
void addPlayGame();

} // namespace app
