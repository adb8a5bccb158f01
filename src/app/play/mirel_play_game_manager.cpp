/*
 * Leads a team game from the request to the running game along two tracks that meet in
 * playWhenReady(): the engine downloads and loads the game, while the room comes from the
 * backend's matchmaking or, for a game that the engine asks for, with the event itself. The
 * matchmaking goes from the game's details to a ticket and then polls for the assignment,
 * confirming readiness on the way. Answers run through then(), which turns errors and exceptions
 * into fail() and its dialog. One object serves one play after another, so entered() has to reset
 * what the last one left.
 */
#include "app/play/mirel_play_game_manager.h"
#include "app/backend/http_request_mgr.h"
#include "app/play/avatar_player_hub.h"
#include "app/play/play_codes.h"
#include "app/play/player_hub_manager.h"
#include "app/play/player_hub_play_game.h"
#include "app/play/player_hub_request.h"
#include "app/play/prepare_game_state.h"
#include "app/shell/sandbox_sdk.h"
#include "host/sandbox_manager.h"
#include "protocol/conversions.h"
#include "settings/app_log.h"
#include "settings/setting.h"

namespace app {

using namespace host;
using namespace settings;
using namespace records;
using enum ePlayGameStateEnum;
using stage::Json;

namespace {

constexpr double secondsBetweenPolls = 1;
constexpr int mostFailuresInARow = 3;

struct Current {
    stage::Ref<MirelPlayGameManager> manager;
};

// The backend writes some of its texts as numbers.
std::string textOf(const Json& value) {
    // A string is taken without its JSON form, a number becomes its digits (1001 gives "1001"),
    // and an absent value gives an empty text instead of an error.
    return value.kind() == Json::Kind::String ? value.as<std::string>() : value.present() ? value.write() : "";
}

// What an answer brings, when all went well.
const Json& dataOf(const Json& answer) {
    // A missing code counts as a refusal, like any code but 0. The callers run inside orFail(),
    // which turns the exception into the dialog. The result refers into the answer and must not
    // outlive it.
    if (!answer["code"].present() || answer["code"].as<int>() != 0) throw stage::Error("the backend refuses it");
    return answer["data"];
}

} // namespace

MirelPlayGameManager::MirelPlayGameManager() : EnteringState(kHostShellPlayState) {
    follow<SandboxEventDownloadGameSuccess>(
        [this](const PlayEvent&) { currentGameState = eLoadingGameState::kLoadingGame; });
    // The room may be known already or still be missing. In the latter case playWhenReady() does
    // nothing now and is called again when the assignment arrives.
    follow<SandboxEventLoadGameSuccess>([this](const PlayEvent&) {
        m_gameLoaded = true;
        playWhenReady();
    });
    follow<SandboxEventPlayGameSuccess>([this](const PlayEvent&) {
        const auto running = std::make_shared<RunningEvent>();
        running->smapMode = eSandboxSmapMode::kMultiPlayer;
        transit(kRunningState, running);
    });
    follow<SandboxEventDownloadGameFailed, SandboxEventPreloadFailed, SandboxEventLoadGameFailed,
           SandboxEventPlayGameFailed, SandboxEventQuitGame>(
        [this](const PlayEvent& event) { fail(nameOf(event), UtilErrorCode::CODE_LOADGAME_FAIL); });
    follow<SandboxEventNetworkClose>(
        [this](const PlayEvent& event) { fail(nameOf(event), UtilErrorCode::CODE_NETWORK_ERROR); });
}

stage::Ref<MirelPlayGameManager> MirelPlayGameManager::Instance() { return stage::ofApp<Current>().manager; }

void MirelPlayGameManager::onWake() { stage::ofApp<Current>().manager = this; }

void MirelPlayGameManager::entered(const PlayEvent& event) {
    // An event of another type throws std::bad_cast, so this state can only be entered with a
    // HostShellPlayEvent.
    const auto& play = dynamic_cast<const HostShellPlayEvent&>(*event);
    currentGameState = eLoadingGameState::kDownLoadingGame;
    matchingState = eMatchingState::kNone;
    m_gameLoaded = false;
    m_roomInfo.reset();
    failuresInARow = 0;
    // Holds only during the stay in this state: left() sets it back to true.
    SandboxManager::instance()->waitsForStarted = false;
    // Has to come before setRoom(), which copies the game's name, version and places into the
    // room.
    stateMachine->setGameInfo(play.gameInfo);
    stateMachine->startPlayTime = stage::platform().clock.realTime();
    PlayerHubManager::Instance()->gameMode = eSandboxSmapMode::kMultiPlayer;
    PlayerHubManager::Instance()->onShowEngine(true);

    if (!play.fromEngine)
        return HttpRequestMgr::Instance()->CreateGameDetailRequest(play.gameInfo.id.value_or(""),
                                                                   then(&MirelPlayGameManager::OnGameDetailResult));
    SandboxSDK::Instance()->EngineMessageToNativeByFlatBuffer(eEngineMessage::msg_game_start);
    orFail([&] {
        if (!play.room) throw stage::Error("the engine names no room");
        setRoom(*play.room);
        startPreparation(false);
    });
}

void MirelPlayGameManager::left(const PlayEvent& event) {
    EnteringState::left(event);
    currentGameState = eLoadingGameState::kIdle;
    SandboxManager::instance()->waitsForStarted = true;
}

// The host shell tells the player, whose answer makes the engine leave.
void MirelPlayGameManager::fail(const std::string& reason, const char* dialog) {
    Log::w(Log::DefautChannel, "MirelPlayGameManager : the game cannot be played: {0}", reason);
    stopWaiting();
    // With this isWanted() turns false, since it asks for a state beyond kFailed. The state itself
    // is not left here.
    currentGameState = eLoadingGameState::kFailed;
    setting().EatEscapeByWeb = false;
    SandboxManager::ShowNativeDialog(dialog);
}

// Takes whatever derives from std::exception, so a step can simply throw, and so can the JSON
// access or an empty optional's value() within it.
void MirelPlayGameManager::orFail(const std::function<void()>& step) {
    try {
        step();
    } catch (const std::exception& failure) { fail(failure.what(), UtilErrorCode::CODE_LOADGAME_FAIL); }
}

// A team game: its places, the engine's preparation, and meanwhile a match, which ends in a room

void MirelPlayGameManager::BeginPlayTeamGame(const PlayTeamGameEvent& event) {
    // fromEngine keeps its default, false, which sends entered() to the game's details and the
    // matchmaking.
    const auto play = std::make_shared<HostShellPlayEvent>();
    play->gameInfo = event.gameInfo.value();
    stateMachine->receiveEvent(play);
}

// Makes a request's callback out of a method that expects parsed JSON. A transport error is thrown
// as well, so that it takes the same way to fail() as a body that cannot be parsed or a refusal
// found by the method itself.
MirelPlayGameManager::Answer MirelPlayGameManager::then(void (MirelPlayGameManager::*next)(const Json& answer)) {
    return here([this, next](const OptText& error, const std::string& body) {
        orFail([&] {
            if (error) throw stage::Error(*error);
            Log::i(Log::DefautChannel, "MirelPlayGameManager : result is {0}", body);
            (this->*next)(Json::parse(body));
        });
    });
}

void MirelPlayGameManager::OnGameDetailResult(const Json& answer) {
    const Json& detail = dataOf(answer)["game"];
    // A copy, because the state machine hands out its game as const. It goes back as a whole once
    // the places are filled in.
    GameInfo game = stateMachine->gameInfo().value();
    game.gamePlaces.emplace();
    for (const Json& place : detail["game_package_version_info"]["game_places"].items())
        game.gamePlaces->push_back({textOf(place["place_name"]), textOf(place["asset_id"])});
    stateMachine->setGameInfo(game);
    startPreparation(false);
    // detail is a reference into a parsed answer that is gone after this callback, so the lambda
    // captures it by value.
    takeSeat([this, game, detail] {
        HttpRequestMgr::Instance()->CreateMatchPlayRequest(game.id.value_or(""), textOf(detail["game_package_id"]),
                                                           textOf(detail["game_package_version"]),
                                                           then(&MirelPlayGameManager::OnMatchPlayCallback));
    });
}

void MirelPlayGameManager::OnMatchPlayCallback(const Json& answer) {
    m_currentMatchTicketId = textOf(dataOf(answer)["match_ticket_id"]);
    requestAssignment();
}

void MirelPlayGameManager::requestAssignment() {
    // Ordinary answers and the last failure go to the same callback, which continues the match or
    // ends the play.
    const auto goOn = then(&MirelPlayGameManager::OnMatchAssignmentCallback);
    HttpRequestMgr::Instance()->CreateMatchAssignmentRequest(
        m_currentMatchTicketId, here([this, goOn](const OptText& error, const std::string& body) {
            // Only failures in a row count: two failures, an answer and two more failures still go
            // on, whereas a third without an answer in between reaches goOn() with its error and
            // ends the play.
            failuresInARow = error ? failuresInARow + 1 : 0;
            if (!error || failuresInARow == mostFailuresInARow) return goOn(error, body);
            after(secondsBetweenPolls, [this] { requestAssignment(); });
        }));
}

void MirelPlayGameManager::OnMatchAssignmentCallback(const Json& answer) {
    const Json& data = answer["data"];
    const std::string state = data["match_state"].as<std::string>();
    Log::i(Log::DefautChannel, "OnMatchAssignmentCallback current state is {0}", state);

    if (state == "MATCHSTATE_ASSIGN_SANDBOX") {
        matchingState = eMatchingState::kASSIGN_SANDBOX;
        const Json& ticket = data["connect_ticket"];
        setRoom({ticket["room_host"].as<std::string>(), textOf(ticket["room_id"]), textOf(ticket["token"])});
        // Returning here ends the polling, as the next request is made only at the bottom of this
        // method.
        return playWhenReady();
    }
    // Also allows a new confirmation: when a match falls back from waiting to matching, the next
    // waiting state passes the check below again.
    if (state == "MATCHSTATE_MATCHING") matchingState = eMatchingState::kMATCHING;
    // The backend may report this state in several polls, but readiness is sent only on the change
    // into it.
    if (state == "MATCHSTATE_WAITING_READY" && matchingState != eMatchingState::kWAITING_READY)
        beReady(textOf(data["assignment_detail_info"]["assign_id"]));
    after(secondsBetweenPolls, [this] { requestAssignment(); });
}

void MirelPlayGameManager::beReady(const std::string& assignment) {
    if (assignment.empty()) throw stage::Error("there is nothing to be ready for");
    // Set before the request goes out, so that a poll answered in the meantime does not send a
    // second one. An error takes it back.
    matchingState = eMatchingState::kWAITING_READY;
    HttpRequestMgr::Instance()->CreatePlayerReadyRequest(
        assignment, here([this](const OptText& error, const std::string&) {
            if (error) matchingState = eMatchingState::kMATCHING; // the next poll says it again
        }));
}

// What the engine wants to be played: a game with its room, or the wardrobe

void MirelPlayGameManager::OnFlatBufferPlayGameEvent(const protocol::sPlayGameEvent& event) {
    if (const auto* map = event.playGameData_as_sPlayLocalSmap()) {
        const OptText name = protocol::readText(map->mapName());
        Log::i(Log::DefautChannel, "begin play local game {0}", name);
        // Other local maps are logged and otherwise ignored.
        if (name != "avatar_setting") return;
        // Without an event the idle state only clears the room: it neither cancels a preparation
        // nor closes the view.
        transit(kIdleState, nullptr);
        PlayerHubManager::Instance()->onShowEngine(true);
        return AvatarPlayerHub::ShowAvatarSetting();
    }
    const auto* online = protocol::onlineGame(event);
    if (!online) return;
    const auto play = std::make_shared<HostShellPlayEvent>();
    // Missing game info becomes an empty GameInfo here. A missing room stays empty, and entered()
    // then answers with the failure dialog.
    play->gameInfo = protocol::FlatBufferApi::Create(online->onlineGameInfo()).value_or(GameInfo());
    play->fromEngine = true;
    if (const auto* room = online->roomInfo())
        play->room = {protocol::readText(room->roomHost()).value_or(""), protocol::readText(room->roomId()),
                      protocol::readText(room->roomToken())};
    stateMachine->receiveEvent(play);
}

// Into the room

void MirelPlayGameManager::setRoom(const HostShellPlayEvent::Room& room) {
    // "host:7000" gives "host" and 7000. A text without a colon, or with more than one, is
    // rejected before m_roomInfo is touched, so playWhenReady() cannot take it for a room.
    const auto parts = stage::split(room.host, ':');
    if (parts.size() != 2) throw stage::FormatError("a room lies at an address and a port, not at " + room.host);
    const GameInfo game = stateMachine->gameInfo().value();
    m_roomInfo.emplace();
    m_roomInfo->roomAddr = std::string(parts[0]);
    m_roomInfo->roomPort = stage::parse<std::int32_t>(parts[1]);
    m_roomInfo->roomID = room.id;
    m_roomInfo->roomToken = room.token;
    // For whoever comes back to it.
    m_roomInfo->gameName = game.name;
    m_roomInfo->gameVersion = game.version;
    m_roomInfo->placeInfo = PlaceInfo{game.id, {}, game.assetID, game.commonGamePlaces};
    m_roomInfo->gamePlaces = game.gamePlaces;
}

void MirelPlayGameManager::playWhenReady() {
    // Called from both tracks in either order: the first call finds the other half missing, the
    // second starts the game. kSyncWorld keeps a repeated call from posting the same game twice.
    if (!m_gameLoaded || !m_roomInfo || currentGameState == eLoadingGameState::kSyncWorld) return;
    currentGameState = eLoadingGameState::kSyncWorld;
    stateMachine->setRoomInfo(m_roomInfo);
    SandboxManager::instance()->PostPlayGame(stateMachine->gameInfo().value(), *m_roomInfo);
}

// Out again

void MirelPlayGameManager::OnPlayHubLeaveGame() {
    const PlayGameStateBehaviour& played = *stateMachine->currentState; // the answer is for no other
    const auto leaveIt = PlayerHubRequest::onceLeft(played.here([this](const auto*) { OnNativeLeaveGame(); }));
    // The answer's content is ignored, so the player gets out even if the backend reports an
    // error.
    HttpRequestMgr::Instance()->CreateLeaveGameRequest(m_currentMatchTicketId,
                                                       [leaveIt](const auto&...) { leaveIt(nullptr); });
}

void MirelPlayGameManager::OnNativeLeaveGame() {
    Log::i(Log::DefautChannel, "OnNativeLeaveGame");
    prepareGame().quit();
    // Goes to whatever state is current, since by the time the game runs the flow has moved on
    // from this one.
    stateMachine->currentState->leave();
}

} // namespace app
