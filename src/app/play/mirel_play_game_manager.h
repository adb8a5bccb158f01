// Brings the player into team games that the host shell asks for, and into games that the engine itself wants to be
// played: the state of the play-game flow from the request until the game runs. It gets places by the backend's
// matchmaking, where all other states use its GraphQL service.
#pragma once
#include "app/play/entering_state.h"
#include "stage/core/json.h"

namespace kestrevan::sandbox::fb::async {
struct sPlayGameEvent;
}

namespace app {

// The engine brings a room for its game. Others have to be matched.
struct HostShellPlayEvent : records::EventData {
    struct Room {
        std::string host; // address and port
        OptText id, token;
    };
    records::GameInfo gameInfo;
    bool fromEngine = false;
    std::optional<Room> room;
};

class MirelPlayGameManager : public EnteringState {
public:
    MEMBER_ENUMERATION(eMatchingState, kNone, kMATCHING, kWAITING_READY, kASSIGN_SANDBOX)
    MEMBER_ENUMERATION(eLoadingGameState, kIdle, kFailed, kDownLoadingGame, kLoadingGame, kSyncWorld, kRunning)

    MirelPlayGameManager();
    static stage::Ref<MirelPlayGameManager> Instance();
    void onWake() override;

    // In the place of whatever is played.
    void BeginPlayTeamGame(const records::PlayTeamGameEvent& event);
    void OnFlatBufferPlayGameEvent(const kestrevan::sandbox::fb::async::sPlayGameEvent& event);

    void OnPlayHubLeaveGame(); // from the game's menu: tells the backend first
    void OnNativeLeaveGame();  // from the engine

    eLoadingGameState currentGameState = eLoadingGameState::kIdle;

private:
    using Answer = std::function<void(const OptText& error, const std::string& body)>;

    void entered(const PlayEvent& event) override;
    void left(const PlayEvent& event) override;
    bool isWanted() const override { return currentGameState > eLoadingGameState::kFailed; }

    void fail(const std::string& reason, const char* dialog);
    void orFail(const std::function<void()>& step);

    // Hands on what the backend says. A failure on either side ends the play.
    Answer then(void (MirelPlayGameManager::*next)(const stage::Json& answer));
    void OnGameDetailResult(const stage::Json& answer);
    void OnMatchPlayCallback(const stage::Json& answer);
    void requestAssignment();
    void OnMatchAssignmentCallback(const stage::Json& answer);
    void beReady(const std::string& assignment);

    void setRoom(const HostShellPlayEvent::Room& room);
    void playWhenReady();

    std::optional<records::PlayerHubRoomInfo> m_roomInfo;
    bool m_gameLoaded = false;
    eMatchingState matchingState = eMatchingState::kNone;
    int failuresInARow = 0;             // of asking for the assignment
    std::string m_currentMatchTicketId; // of the last match
};

} // namespace app
