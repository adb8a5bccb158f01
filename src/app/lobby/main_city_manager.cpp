/*
 * Brings the player into the lobby along two ways at once. One is a chain of requests, for the
 * city, a room and the place in it, where a good answer moves m_state on and begins the next; the
 * other is the engine's download and loading, which moves m_gameLoadState through
 * OnPlayGameEvent(). updateState() joins the two, and the setters tell the loader. The chain's
 * callbacks check m_state before they act, so an answer to a step already left is dropped.
 * Requests are registered before they are begun, so OnLoginSuccess() has to precede the first
 * request for the city.
 */
#include "app/lobby/main_city_manager.h"
#include "app/lobby/main_city_loader.h"
#include "app/lobby/main_city_menu.h"
#include "app/play/player_hub_request.h"
#include "app/texts/localization_keys.h"
#include "app/texts/localization_manager.h"
#include "host/sandbox_manager.h"
#include "settings/build.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/core/log.h"
#include "stage/core/secrets.h"

namespace app {

using namespace records;
using enum GraphQuery::MessageType;
using host::eEventType;
namespace Build = settings::Build;

namespace {

constexpr const char* LOG_TAG = "Log MainCity:";

// The shape of an answer's data. The members are optional, so an answer that lacks them can still
// be read and is then treated as a failure.
struct PlayMainCity {
    std::optional<PlayMainCityPayload> playMainCity;
    DESCRIBE(PlayMainCity, playMainCity)
};
struct JoinMainCityPayload {
    std::optional<TeamRoomInfo> roomInfo;
    DESCRIBE(JoinMainCityPayload, roomInfo)
};
struct JoinMainCity {
    std::optional<JoinMainCityPayload> joinMainCity;
    DESCRIBE(JoinMainCity, joinMainCity)
};

// The backend's own word for what went wrong, if it has one.
template <class T> const GraphQLError* errorOf(const std::optional<Data<T>>& answer) {
    // An error counts only with its extensions, because codeOf() reads through them; one without
    // them is treated like none. The pointer leads into the answer and must not outlive it.
    const bool known = answer && answer->errors && !answer->errors->empty() && answer->errors->front().extensions;
    return known ? &answer->errors->front() : nullptr;
}
template <class T> std::int32_t codeOf(const std::optional<Data<T>>& answer) {
    const GraphQLError* error = errorOf(answer);
    // 0 stands for an answer without a code, so callers can compare without asking first whether
    // there was an error.
    return error ? error->extensions->errcode : 0;
}
template <class T> std::string messageOf(const std::optional<Data<T>>& answer, std::string otherwise = {}) {
    const GraphQLError* error = errorOf(answer);
    return error ? error->message.value_or("") : otherwise;
}

// A request that was not completed and an answer that cannot be used both end as an empty
// optional, so callers have one case to test.
template <class Answer> std::optional<Answer> read(GraphQuery::Status status, const std::string& content) {
    return status == GraphQuery::Status::Complete ? Answer::read(content) : std::nullopt;
}

void keepScreenOn(bool on) { stage::platform().services.keepsScreenOn = on; }

} // namespace

void MainCityManager::onStart() {
    settings::runtimeValue().OnRunningStateChanged.add({this, &MainCityManager::OnRunningStateChanged});
}

void MainCityManager::setState(eStates state) {
    // The loader hears of changes only, and after the state is stored, because it asks for state()
    // while it is being told. It also has to exist by then: it is not checked here.
    if (m_state == state) return;
    m_state = state;
    m_mainCityLoader->OnMainCityStateChanged(state);
}
void MainCityManager::setGameLoadState(eGameLoadState state) {
    if (m_gameLoadState == state) return;
    m_gameLoadState = state;
    m_mainCityLoader->OnLoadGameStateChanged(state);
}

void MainCityManager::OnRunningStateChanged(bool running) {
    // A change can be announced before addMainCity() has set the menu.
    if (!m_mainCityMenu) return;
    stage::log("isPlayMainCity state = {0}", m_state);
    // With both settings on there is no lobby to play: the menu is there exactly while nothing
    // runs, and the loader stays away.
    if (settings::setting().DisableMainCityLoad && settings::setting().OnlyPlayer) {
        m_mainCityMenu->Active(!running);
        m_mainCityLoader->object()->setActive(false);
    } else {
        m_mainCityMenu->Active(running && m_state == eStates::kPlaying);
    }
}

void MainCityManager::OnLoginSuccess() {
    // Makes the next StartMainCity() ask first whether the player still has a place in a game.
    requestTeamInfo = true;
    GraphQuery::RegisterMessage(eMainCity, GraphQuery::CreateMainCityQuery(Build::VERSION_STRING),
                                {{}, stage::Callback(this, &MainCityManager::OnMainCityRequestCallback)});
}

// Nobody waits in front of the loader any more.
void MainCityManager::leave(eStates state) {
    // Stops the routines, such as PreLoadMainCity(), and the request under way, so that neither
    // moves the states set below.
    stopAll();
    m_request.stop();
    setState(state);
    // From here on OnPlayGameEvent() ignores what the engine still reports of the game that was
    // left.
    setGameLoadState(eGameLoadState::kIdle);
    m_mainCityLoader->object()->setActive(false);
    m_mainCityMenu->Active(false);
    keepScreenOn(false);
    if (const auto host = host::SandboxManager::instance()) host->MainCityStopped();
}

void MainCityManager::OnLogout() {
    leave(eStates::kIdle);
    const auto host = host::SandboxManager::instance();
    if (host && settings::setting().OnlyPlayer) host->QuitToPlayerHub();
}

// From the first request to the place in a room

void MainCityManager::StartMainCity() {
    if (m_state == eStates::kPlaying) return;
    m_request.stop();
    // SendMainCityRequest() starts from few states, and kIdle is one of them; without this a start
    // from kRetry or kNetworkClosed would end at its guard.
    setState(eStates::kIdle);
    // The first pass after a login ends here. OnTeamInfo() clears the flag and, if there is no
    // game to return to, calls StartMainCity() again, which then gets past this point.
    if (requestTeamInfo) {
        setState(eStates::kReplace);
        m_request = GraphQuery::SendRequest<PlayGameInfo>(GraphQuery::CreateTeamInfoQuery("0", "0"), "teamInfo",
                                                          stage::Callback(this, &MainCityManager::OnTeamInfo));
        return;
    }
    const bool disabled = settings::setting().DisableMainCityLoad;
    m_mainCityLoader->object()->setActive(!disabled);
    if (disabled) return m_mainCityMenu->Active(true);
    playTryTimes = 0;
    m_startPlayTime = stage::platform().clock.realTime();
    SendMainCityRequest();
}

void MainCityManager::OnTeamInfo(const GraphQLResult<PlayGameInfo>* result) {
    // Cleared before anything else: otherwise StartMainCity() below would send the same request
    // again, without end.
    requestTeamInfo = false;
    const bool answered = result && result->mirelWebRequest.error().empty();
    if (answered) stage::log("{0}{1}", LOG_TAG, result->mirelWebRequest.text());
    // A failed request and an answer without game or room are treated alike, as no game to return
    // to, so trouble here does not keep the player out of the lobby.
    if (!answered || !result->data || !result->data->gameInfo || !result->data->roomInfo) return StartMainCity();
    leave(eStates::kIdle);
    onReplaceGame(*result->data);
}

void MainCityManager::SendMainCityRequest() {
    using enum eStates;
    if (m_state != kIdle && m_state != kMainCityRequestFailed && m_state != kStop) return;
    setState(kMainCityRequest);
    // Restart() looks for an error code in this answer. Emptied here, it cannot show the code of
    // an earlier attempt when this one fails on the network.
    m_mainCityRequstResult = {};
    m_request = GraphQuery::BeginRequest(eMainCity);
}

void MainCityManager::OnMainCityRequestCallback(const stage::HttpResult& result) {
    const std::string error = result.error();
    stage::log("{0} {1}", LOG_TAG, error.empty() ? result.text() : error);
    if (m_state != eStates::kMainCityRequest)
        return stage::log("{0}invalid state at OnMainCityCallback, state={1}", LOG_TAG, m_state);
    if (!error.empty()) {
        // The text comes before fail(), since the loader reads it during the change of state.
        message = localized(result.networkError() ? AppLocalizationKey::KEY_NETWORK_ERROR
                                                  : AppLocalizationKey::KEY_MAIN_CITY_GET_ROOM_FAILED);
        return fail(eStates::kMainCityRequestFailed);
    }
    m_mainCityRequstResult = MainCityData::read(result.text());
    const auto& answer = m_mainCityRequstResult;
    const auto city = answer && answer->data ? answer->data->mainCity : std::nullopt;
    if (!city || !city->gameInfo || !city->gameInfo->valid()) {
        // Without an error from the backend the message is empty; "data error" is for an answer
        // that could not be read at all.
        message = answer ? messageOf(answer) : "data error";
        return fail(eStates::kMainCityRequestFailed);
    }

    // Compared before the new game replaces the old one in the next line.
    const bool mainCityDirty = !mainCity || !city->gameInfo->Equals(*mainCity); // it is another one now
    mainCity = city->gameInfo;
    setState(eStates::kMainCityRequestSuccess);
    // A game that is being loaded, or is loaded already, is kept if it is still the same.
    // Otherwise loading begins now and runs beside the requests for the room.
    if (mainCityDirty || loadingFailed() || m_gameLoadState == eGameLoadState::kIdle) StartGameLoading();
    // The query contains the ids of the game, so it is registered anew with each answer.
    GraphQuery::RegisterMessage(
        ePlayMainCity,
        GraphQuery::CreatePlayMainCityQuery({mainCity->gameID, mainCity->assetID, Build::VERSION_STRING}),
        {stage::Callback(this, &MainCityManager::OnPlayMainCityRequestCallback), {}});
    SendPlayRequest(true);
}

void MainCityManager::SendPlayRequest(bool checkState) {
    using enum eStates;
    // OnLeaveGameCallback() passes false because it comes from kJoinRequest, which this guard
    // would turn away.
    if (checkState && m_state != kMainCityRequestSuccess && m_state != kPlayRequestFailed) return;
    setState(kPlayRequest);
    // Tries are counted across the whole way, including those after another game was left, which
    // ends a circle of joining and leaving. With a limit of 3, the fourth call would set the count
    // back and fail instead of asking.
    if (++playTryTimes <= MAX_TRY_TIMES) {
        m_request = GraphQuery::BeginRequest(ePlayMainCity);
    } else {
        playTryTimes = 0;
        fail(kPlayRequestFailed);
    }
}

void MainCityManager::OnPlayMainCityRequestCallback(Status status, const std::string& content) {
    stage::log("{0}play callback={1}", LOG_TAG, content);
    if (m_state != eStates::kPlayRequest) return stage::log("ignore play main city result.");
    const auto answer = read<Data<PlayMainCity>>(status, content);
    const auto room = answer && answer->data ? answer->data->playMainCity : std::nullopt;
    if (!room || !stage::hasText(room->roomID)) {
        // If the request was not completed, there is no answer to read and the content itself
        // serves as the message.
        message = status == Status::Complete ? messageOf(answer) : content;
        return fail(eStates::kPlayRequestFailed);
    }
    // Only the id is known so far, and the join needs no more; its answer puts the full room in
    // this place.
    roomInfo.emplace().roomID = room->roomID;
    setState(eStates::kPlayRequestSuccess);
    SendJoinMainCityRequest();
}

void MainCityManager::SendJoinMainCityRequest() {
    using enum eStates;
    // A retry after a failed join comes in here too and uses the room it already has.
    if (m_state != kPlayRequestSuccess && m_state != kJoinRequestFailed) return;
    setState(kJoinRequest);
    GraphQuery::RegisterMessage(eJoinMainCity,
                                GraphQuery::CreateJoinMainCityQuery(
                                    {mainCity->gameID, mainCity->assetID, roomInfo->roomID, Build::VERSION_STRING}),
                                {stage::Callback(this, &MainCityManager::OnJoinRequestCallback), {}});
    m_request = GraphQuery::BeginRequest(eJoinMainCity);
}

void MainCityManager::OnJoinRequestCallback(Status status, const std::string& content) {
    stage::log("{0}{1}", LOG_TAG, content);
    if (m_state != eStates::kJoinRequest) return;
    const auto answer = read<Data<JoinMainCity>>(status, content);
    const auto joined = answer && answer->data ? answer->data->joinMainCity : std::nullopt;
    if (joined && joined->roomInfo && joined->roomInfo->valid()) {
        roomInfo = joined->roomInfo;
        setState(eStates::kJoinRequestSuccess);
        // The game may have been loaded long before; then this call leads straight on to
        // kPendingPlayMainCity.
        return updateState();
    }
    // Without a word from the backend the raw content is shown on the screen, so secrets are taken
    // out of it first.
    message = messageOf(answer, stage::hideSecrets(content));
    const std::int32_t code = codeOf(answer);
    if (code != Code::CODE_1006 && code != Code::CODE_1007) return fail(eStates::kJoinRequestFailed);
    // He is still in another game.
    GraphQuery::RegisterMessage(eLeaveGame, GraphQuery::CreateLeaveGameQuery({}),
                                {stage::Callback(this, &MainCityManager::OnLeaveGameCallback), {}});
    // The state stays kJoinRequest while the other game is being left, which is what
    // OnLeaveGameCallback() checks for.
    m_request = GraphQuery::BeginRequest(eLeaveGame);
}

void MainCityManager::OnLeaveGameCallback(Status, const std::string& content) {
    stage::log("{0}{1}", LOG_TAG, content);
    if (m_state != eStates::kJoinRequest) return;
    // Once he has left, a room is asked for again instead of joining the earlier one, and that
    // counts as another try.
    if (hasLeft(content))
        SendPlayRequest(false);
    else
        fail(eStates::kJoinRequestFailed);
}

// What the engine does in the meantime

void MainCityManager::StartGameLoading() {
    // Set before the state, because the loader draws the value as soon as it hears of the
    // download.
    downloadProgress = 0;
    setGameLoadState(eGameLoadState::kDownloading);
    keepScreenOn(true);
    if (const auto host = host::SandboxManager::instance())
        host->PostPrepareMainCity(mainCity->gameID, mainCity->assetID);
}

bool MainCityManager::loadingFailed() const {
    return m_gameLoadState == eGameLoadState::kDownloadFailed || m_gameLoadState == eGameLoadState::kLoadingFailed;
}

// The engine may have loaded it before the frame is over.
stage::Routine<> MainCityManager::PreLoadMainCity() {
    co_await stage::endOfFrame();
    if (m_gameLoadState == eGameLoadState::kDownloadSuceess) setGameLoadState(eGameLoadState::kLoading);
}

void MainCityManager::OnPlayGameEvent(eEventType type, int argument, const OptText& gameId) {
    // It also tells of the game that was left for this one, and of this one after it was left.
    using enum eGameLoadState;
    // The test for kIdle has to come first: loading starts only after mainCity is set, so past it
    // the game's id can be read. An event without an id is taken to be about this game.
    if (m_gameLoadState == kIdle || (stage::hasText(gameId) && mainCity->gameID != gameId)) return;
    const auto host = host::SandboxManager::instance();
    switch (type) {
    case eEventType::kDownloadGame:
        keepScreenOn(true);
        stage::log("{0} progress {1}", LOG_TAG, argument);
        // No state changes here; the loader fetches the number in its next frame.
        downloadProgress = argument;
        break;
    case eEventType::kDownloadGameFailed:
        setGameLoadState(kDownloadFailed);
        updateState();
        break;
    case eEventType::kDownloadGameSuccess:
        // Before the state again, so that the loader draws a full bar when it is told.
        downloadProgress = 100;
        setGameLoadState(kDownloadSuceess);
        run(PreLoadMainCity());
        break;
    case eEventType::kLoadGameFailed:
        setGameLoadState(kLoadingFailed);
        stage::log("load main city map failed.");
        updateState();
        break;
    case eEventType::kLoadGameSuccess:
        setGameLoadState(kLoadingSuccess);
        updateState();
        break;
    case eEventType::kPlayGameFailed:
        keepScreenOn(false);
        if (host) host->MainCityStopped();
        m_mainCityLoader->object()->setActive(true);
        setState(eStates::kPlayFailed);
        // kIdle counts as at rest, so updateState() below turns the failure into kRetry at once.
        setGameLoadState(kIdle);
        updateState();
        break;
    case eEventType::kPlayGameSuccess:
        stage::log("{0}join Game: consume={1:0.0}", LOG_TAG, stage::platform().clock.realTime() - m_startPlayTime);
        keepScreenOn(true);
        setState(eStates::kPlaying);
        setGameLoadState(kPlaying);
        // Called by hand, since the menu depends on m_state as well, and that has just become
        // kPlaying.
        OnRunningStateChanged(settings::runtimeValue().isRunning());
        if (host) {
            host->isPlayMainCity = true;
            host->isPrepareMainCity = false;
        }
        break;
    case eEventType::kQuitGame:
        // kStop and not kIdle, though a request for the city may begin from either.
        leave(eStates::kStop);
        break;
    default:
        break;
    }
}

// Failures

void MainCityManager::fail(eStates state) {
    setState(state);
    // The state of failure is passed through even when kRetry follows immediately: it is what
    // makes the loader show the message.
    updateState();
}

// Both ways end here, in either order: that of the player and that of his game. He is asked once neither goes on.
void MainCityManager::updateState() {
    using enum eStates;
    const bool joined = m_state == kJoinRequestSuccess;
    const bool failed = m_state == kMainCityRequestFailed || m_state == kPlayRequestFailed ||
                        m_state == kJoinRequestFailed || m_state == kPlayFailed;
    const bool loaded = m_gameLoadState == eGameLoadState::kLoadingSuccess;
    // A download or a loading in progress is not at rest. If the join fails at 40 percent, the
    // state stays kJoinRequestFailed and the player is asked when the game has loaded or failed.
    const bool atRest = loaded || loadingFailed() || m_gameLoadState == eGameLoadState::kIdle;
    if (joined && loaded) return setState(kPendingPlayMainCity); // the engine plays it
    // A player who has his room but whose game has failed is asked as well; one whose game is
    // still coming just waits.
    if ((failed && atRest) || (joined && loadingFailed())) {
        // Restart() needs the state from before kRetry to know which step to repeat.
        lastState = m_state;
        setState(kRetry);
    }
}

void MainCityManager::Restart() {
    using enum eStates;
    if (m_state == kNetworkClosed) return StartMainCity();
    if (m_state != kRetry) return;
    // Goes back to the state of the failure, because the Send methods check for it; lastState
    // falls back to kIdle and is used once.
    setState(std::exchange(lastState, kIdle));
    switch (m_state) {
    case kPlayFailed:
        return StartMainCity(); // neither room nor game are left
    case kMainCityRequestFailed:
        // For this code nothing is repeated, and the return passes by the loading below as well.
        if (codeOf(m_mainCityRequstResult) == Code::CODE_500) return setState(kIdle);
        SendMainCityRequest();
        break;
    case kPlayRequestFailed:
        SendPlayRequest(true);
        break;
    case kJoinRequestFailed:
        SendJoinMainCityRequest();
        break;
    default:
        break; // only the game was missing
    }
    // The two ways are repeated independently: after a failed join and a failed download one press
    // of the button starts both again.
    if (loadingFailed()) StartGameLoading();
}

stage::Ref<MainCityManager> addMainCity(const stage::Ref<stage::SceneObject>& canvas) {
    const auto lobby = stage::newObject("MainCity")->add<MainCityManager>();
    // Menu and loader are set before the object is handed out, as the setters and leave() use them
    // without a check.
    lobby->m_mainCityMenu = addMainCityMenu(canvas);
    lobby->m_mainCityLoader = addMainCityLoader(canvas);
    return lobby;
}

} // namespace app
