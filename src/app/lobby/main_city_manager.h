// The way into the lobby, an online game in which players meet: which game that is, a room there, a place in that room,
// while the engine loads the game. What fails waits in front of the loader's button, and goes on from there.
//
// Whoever leads players there says `OnLoginSuccess`, then `StartMainCity`, and hands on what the engine tells.
#pragma once
#include "app/backend/graph_query.h"
#include "foundation/singleton.h"
#include "host/sandbox_events.h"
#include "stage/core/event.h"

namespace app {

class MainCityLoader;
class MainCityMenu;

struct MainCityGame {
    std::optional<records::TeamGameInfo> gameInfo;
    DESCRIBE(MainCityGame, gameInfo)
};
struct MainCity {
    std::optional<MainCityGame> mainCity;
    DESCRIBE(MainCity, mainCity)
};
using MainCityData = Data<MainCity>;

class MainCityManager : public foundation::BehaviourSingleton<MainCityManager> {
public:
    MEMBER_ENUMERATION(eStates, kIdle, kReplace, kMainCityRequest, kMainCityRequestSuccess, kMainCityRequestFailed,
                       kPlayRequest, kPlayRequestSuccess, kPlayRequestFailed, kJoinRequest, kJoinRequestSuccess,
                       kJoinRequestFailed, kPendingPlayMainCity, kPlaying, kPlayFailed, kPendingRestart,
                       kPendingNetworkClosed, kNetworkClosed, kRetry, kStop)
    MEMBER_ENUMERATION(eGameLoadState, kIdle, kDownloading, kDownloadSuceess, kDownloadFailed, kLoading,
                       kLoadingSuccess, kLoadingFailed, kPlaying)
    static constexpr int MAX_TRY_TIMES = 3; // requests for a room, before the player is told that there is none

    // Set by the scene.
    stage::Ref<MainCityLoader> m_mainCityLoader;
    stage::Ref<MainCityMenu> m_mainCityMenu;

    void OnLoginSuccess();
    void StartMainCity();
    void OnPlayGameEvent(host::eEventType type, int argument, const OptText& gameId);
    void OnLogout();
    void Restart(); // the player tries again

    eStates state() const { return m_state; }
    eGameLoadState gameLoadState() const { return m_gameLoadState; }
    std::string message;      // what went wrong, for the player
    int downloadProgress = 0; // percent
    std::optional<records::TeamGameInfo> mainCity;
    std::optional<records::TeamRoomInfo> roomInfo;

    // The player's team is in a game already: that one is to be played.
    stage::Event<const records::PlayGameInfo&> onReplaceGame;

    void onStart() override;

private:
    using Status = GraphQuery::Status;

    void setState(eStates state);
    void setGameLoadState(eGameLoadState state);
    void fail(eStates state);
    void updateState();
    void leave(eStates state);
    void OnRunningStateChanged(bool running);

    void OnTeamInfo(const GraphQLResult<records::PlayGameInfo>* result);
    void SendMainCityRequest();
    void OnMainCityRequestCallback(const stage::HttpResult& result);
    void SendPlayRequest(bool checkState);
    void OnPlayMainCityRequestCallback(Status status, const std::string& content);
    void SendJoinMainCityRequest();
    void OnJoinRequestCallback(Status status, const std::string& content);
    void OnLeaveGameCallback(Status status, const std::string& content);
    void StartGameLoading();
    bool loadingFailed() const;
    stage::Routine<> PreLoadMainCity();

    eStates m_state = eStates::kIdle;
    eStates lastState = eStates::kIdle; // in which the retry goes on
    eGameLoadState m_gameLoadState = eGameLoadState::kIdle;
    bool requestTeamInfo = true;
    int playTryTimes = 0;
    double m_startPlayTime = 0;                         // seconds since the app's start
    std::optional<MainCityData> m_mainCityRequstResult; // the last answer
    stage::Running m_request;                           // under way: there is one at a time
};

// With its loader and its menu, which are hidden at first, onto a canvas above all games.
stage::Ref<MainCityManager> addMainCity(const stage::Ref<stage::SceneObject>& canvas);

} // namespace app
