// Plays the team games that the host shell asks for, from the request until they run; from then on they are the state
// machine's, like all others. What the engine itself wants to be played comes here too.
#pragma once
#include "app/play/period.h"
#include "foundation/singleton.h"
#include "host/sandbox_events.h"
#include "stage/core/json.h"

namespace kestrevan::sandbox::fb::async {
struct sPlayGameEvent;
}

namespace app {

class PlayerHubPlayGame;

// Stands beside the state machine.
class MirelPlayGameManager : public foundation::BehaviourSingleton<MirelPlayGameManager> {
public:
    MEMBER_ENUMERATION(eMatchingState, kNone, kMATCHING, kWAITING_READY, kASSIGN_SANDBOX)
    MEMBER_ENUMERATION(eLoadingGameState, kIdle, kFailed, kDownLoadingGame, kLoadingGame, kSyncWorld, kRunning)

    void BeginPlayTeamGame(const records::PlayTeamGameEvent& event);
    void OnFlatBufferPlayGameEvent(const kestrevan::sandbox::fb::async::sPlayGameEvent& event);

    void OnPlayHubLeaveGame(); // from the game's menu: tells the backend first
    void OnNativeLeaveGame();  // from the engine

    // Idle: it has no play.
    eLoadingGameState currentGameState = eLoadingGameState::kIdle;
    // The play, if it has one, is somebody else's now.
    void CleanGameState();

protected:
    void OnInitialize() override;

private:
    using Answer = std::function<void(const stage::OptText& error, const std::string& body)>;

    void begin(records::GameInfo game);
    void fail(const std::string& reason, const char* dialog);
    void orFail(const std::function<void()>& step);

    bool isOurs(const host::SandboxEvent& event) const;
    void OnDownloadGameSuccess(const host::SandboxEventDownloadGameSuccess& event);
    void OnLoadGameSuccess(const host::SandboxEventLoadGameSuccess& event);
    void OnFailed(const host::SandboxEvent& event);
    void OnNetWorkClose(const host::SandboxEventNetworkClose& event);

    // Hands on what the backend says. A failure on either side ends the play.
    Answer then(void (MirelPlayGameManager::*next)(const stage::Json& answer));
    void OnGameDetailResult(const stage::Json& answer);
    void OnMatchPlayCallback(const stage::Json& answer);
    void requestAssignment();
    void OnMatchAssignmentCallback(const stage::Json& answer);

    void setRoom(const std::string& host, const stage::OptText& id, const stage::OptText& token);
    void playWhenReady();

    Period m_play;
    records::GameInfo m_gameInfo;
    std::optional<records::PlayerHubRoomInfo> m_roomInfo;
    bool m_gameLoaded = false;
    eMatchingState matchingState = eMatchingState::kNone;
    std::string m_currentMatchTicketId; // of the last match
};

} // namespace app
