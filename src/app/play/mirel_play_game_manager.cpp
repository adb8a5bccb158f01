#include "app/play/mirel_play_game_manager.h"
#include "app/backend/http_request_mgr.h"
#include "app/play/avatar_player_hub.h"
#include "app/play/play_codes.h"
#include "app/play/player_hub_manager.h"
#include "app/play/player_hub_play_game.h"
#include "app/shell/sandbox_sdk.h"
#include "host/app_log.h"
#include "host/sandbox_manager.h"
#include "host/setting.h"
#include "protocol/conversions.h"

namespace app {

using namespace records;
using host::SandboxManager;
using stage::Json;
namespace Log = host::Log;

namespace {

constexpr double secondsBetweenPolls = 1, secondsToLeave = 5;

// The backend writes some of its texts as numbers.
std::string textOf(const Json& value) {
    return value.kind() == Json::Kind::String ? value.as<std::string>() : value.present() ? value.write() : "";
}

// What an answer brings, when all went well.
const Json& dataOf(const Json& answer) {
    if (!answer["code"].present() || answer["code"].as<int>() != 0) throw stage::Error("the backend refuses it");
    return answer["data"];
}

void tellShell(eEngineMessage message) { SandboxSDK::Instance()->EngineMessageToNativeByFlatBuffer(message); }

} // namespace

void MirelPlayGameManager::OnInitialize() {
    const auto host = SandboxManager::instance();
    host->downloadGameSuccessHandler.add({this, &MirelPlayGameManager::OnDownloadGameSuccess});
    host->loadGameSuccessHandler.add({this, &MirelPlayGameManager::OnLoadGameSuccess});
    host->networkCloseHandler.add({this, &MirelPlayGameManager::OnNetWorkClose});
    const auto failed = [driver = stage::Ref(this)](const host::SandboxEvent& event) {
        if (driver) driver->OnFailed(event);
    };
    host->downloadGameFailedHandler.add(failed);
    host->preloadFailedHandler.add(failed);
    host->loadGameFailedHandler.add(failed);
    host->playGameFailedHandler.add(failed);
}

bool MirelPlayGameManager::isOurs(const host::SandboxEvent& event) const {
    return currentGameState > eLoadingGameState::kFailed && event.isOf(m_gameInfo);
}

void MirelPlayGameManager::OnDownloadGameSuccess(const host::SandboxEventDownloadGameSuccess& event) {
    if (!isOurs(event)) return;
    currentGameState = eLoadingGameState::kLoadingGame;
    SandboxManager::instance()->PostLoadGame(m_gameInfo, false);
}

void MirelPlayGameManager::OnLoadGameSuccess(const host::SandboxEventLoadGameSuccess& event) {
    if (!isOurs(event)) return;
    m_gameLoaded = true;
    playWhenReady();
}

void MirelPlayGameManager::OnFailed(const host::SandboxEvent& event) {
    if (isOurs(event)) fail(stage::typeName(typeid(event)), UtilErrorCode::CODE_LOADGAME_FAIL);
}
void MirelPlayGameManager::OnNetWorkClose(const host::SandboxEventNetworkClose& event) {
    if (isOurs(event)) fail(std::string(nameOf(event.reason)), UtilErrorCode::CODE_NETWORK_ERROR);
}

void MirelPlayGameManager::CleanGameState() {
    stopAll();
    m_play.end();
    m_gameLoaded = false;
    m_roomInfo.reset();
    matchingState = eMatchingState::kNone;
    currentGameState = eLoadingGameState::kIdle;
}

void MirelPlayGameManager::begin(GameInfo game) {
    CleanGameState();
    m_gameInfo = std::move(game);
    object()->component<PlayerHubPlayGame>()->beginElsewhere(m_gameInfo);
    if (const auto host = SandboxManager::instance(); host->roomInfo) host->QuitToPlayerHub(); // one game at a time
    m_play.begin();
    currentGameState = eLoadingGameState::kDownLoadingGame;
}

// The host shell tells the player, whose answer makes the engine leave.
void MirelPlayGameManager::fail(const std::string& reason, const char* dialog) {
    Log::w(Log::DefautChannel, "MirelPlayGameManager : the game cannot be played: {0}", reason);
    CleanGameState();
    currentGameState = eLoadingGameState::kFailed;
    host::setting().EatEscapeByWeb = false;
    SandboxManager::ShowNativeDialog(dialog);
}

void MirelPlayGameManager::orFail(const std::function<void()>& step) {
    try {
        step();
    } catch (const std::exception& failure) { fail(failure.what(), UtilErrorCode::CODE_LOADGAME_FAIL); }
}

// A team game: its places, the engine's preparation, and meanwhile a match, which ends in a room

void MirelPlayGameManager::BeginPlayTeamGame(const PlayTeamGameEvent& event) {
    begin(event.gameInfo.value());
    HttpRequestMgr::Instance()->CreateGameDetailRequest(m_gameInfo.id.value_or(""),
                                                        then(&MirelPlayGameManager::OnGameDetailResult));
}

MirelPlayGameManager::Answer MirelPlayGameManager::then(void (MirelPlayGameManager::*next)(const Json& answer)) {
    return m_play.within([this, next](const OptText& error, const std::string& body) {
        orFail([&] {
            if (error) throw stage::Error(*error);
            Log::i(Log::DefautChannel, "MirelPlayGameManager : result is {0}", body);
            (this->*next)(Json::parse(body));
        });
    });
}

void MirelPlayGameManager::OnGameDetailResult(const Json& answer) {
    const Json& game = dataOf(answer)["game"];
    m_gameInfo.gamePlaces.emplace();
    for (const Json& place : game["game_package_version_info"]["game_places"].items())
        m_gameInfo.gamePlaces->push_back({textOf(place["place_name"]), textOf(place["asset_id"])});

    SandboxManager::instance()->PostPrepareGame(m_gameInfo);
    HttpRequestMgr::Instance()->CreateMatchPlayRequest(m_gameInfo.id.value_or(""), textOf(game["game_package_id"]),
                                                       textOf(game["game_package_version"]),
                                                       then(&MirelPlayGameManager::OnMatchPlayCallback));
}

void MirelPlayGameManager::OnMatchPlayCallback(const Json& answer) {
    m_currentMatchTicketId = textOf(dataOf(answer)["match_ticket_id"]);
    requestAssignment();
}

void MirelPlayGameManager::requestAssignment() {
    HttpRequestMgr::Instance()->CreateMatchAssignmentRequest(m_currentMatchTicketId,
                                                             then(&MirelPlayGameManager::OnMatchAssignmentCallback));
}

void MirelPlayGameManager::OnMatchAssignmentCallback(const Json& answer) {
    const Json& data = answer["data"];
    const std::string state = data["match_state"].as<std::string>();
    Log::i(Log::DefautChannel, "OnMatchAssignmentCallback current state is {0}", state);

    if (state == "MATCHSTATE_ASSIGN_SANDBOX") {
        matchingState = eMatchingState::kASSIGN_SANDBOX;
        const Json& ticket = data["connect_ticket"];
        setRoom(ticket["room_host"].as<std::string>(), textOf(ticket["room_id"]), textOf(ticket["token"]));
        return playWhenReady();
    }
    if (state == "MATCHSTATE_MATCHING") matchingState = eMatchingState::kMATCHING;
    if (state == "MATCHSTATE_WAITING_READY" && matchingState != eMatchingState::kWAITING_READY) {
        matchingState = eMatchingState::kWAITING_READY;
        const std::string assignment = textOf(data["assignment_detail_info"]["assign_id"]);
        if (assignment.empty()) throw stage::Error("there is nothing to be ready for");
        HttpRequestMgr::Instance()->CreatePlayerReadyRequest(assignment, {});
    }
    after(secondsBetweenPolls, [this] { requestAssignment(); });
}

// What the engine wants to be played: a game with its room, or the wardrobe

void MirelPlayGameManager::OnFlatBufferPlayGameEvent(const protocol::sPlayGameEvent& event) {
    if (const auto* map = event.playGameData_as_sPlayLocalSmap()) {
        if (protocol::readText(map->mapName()) != "avatar_setting") return;
        CleanGameState();
        object()->component<PlayerHubPlayGame>()->beginElsewhere({});
        return AvatarPlayerHub::ShowAvatarSetting();
    }
    const auto* online = protocol::onlineGame(event);
    if (!online) return;
    begin(protocol::FlatBufferApi::Create(online->onlineGameInfo()).value_or(GameInfo()));
    tellShell(eEngineMessage::msg_game_start);
    orFail([&] {
        const auto* room = online->roomInfo();
        protocol::needed(room, "roomInfo");
        setRoom(protocol::readText(room->roomHost()).value_or(""), protocol::readText(room->roomId()),
                protocol::readText(room->roomToken()));
        SandboxManager::instance()->PostPrepareGame(m_gameInfo);
    });
}

// Into the room

void MirelPlayGameManager::setRoom(const std::string& host, const OptText& id, const OptText& token) {
    const auto parts = stage::split(host, ':');
    if (parts.size() != 2) throw stage::FormatError("a room lies at an address and a port, not at " + host);
    m_roomInfo.emplace();
    m_roomInfo->roomAddr = std::string(parts[0]);
    m_roomInfo->roomPort = stage::parse<std::int32_t>(parts[1]);
    m_roomInfo->roomID = id;
    m_roomInfo->roomToken = token;
    // For whoever comes back to it.
    m_roomInfo->gameName = m_gameInfo.name;
    m_roomInfo->gameVersion = m_gameInfo.version;
    m_roomInfo->placeInfo = PlaceInfo{m_gameInfo.id, {}, m_gameInfo.assetID, m_gameInfo.commonGamePlaces};
    m_roomInfo->gamePlaces = m_gameInfo.gamePlaces;
}

void MirelPlayGameManager::playWhenReady() {
    if (!m_gameLoaded || !m_roomInfo || currentGameState == eLoadingGameState::kSyncWorld) return;
    currentGameState = eLoadingGameState::kSyncWorld;
    const auto machine = object()->component<PlayerHubPlayGame>();
    machine->setGameInfo(m_gameInfo);
    machine->setRoomInfo(m_roomInfo);
    SandboxManager::instance()->PostPlayGame(m_gameInfo, *m_roomInfo);
}

// Out again

void MirelPlayGameManager::OnPlayHubLeaveGame() {
    stopAll();
    m_play.begin();
    const auto leave = m_play.within([this] { OnNativeLeaveGame(); }); // once: it ends the period
    after(secondsToLeave, leave);
    HttpRequestMgr::Instance()->CreateLeaveGameRequest(m_currentMatchTicketId, [leave](const auto&...) { leave(); });
}

// When the game has run, the machine tells the host shell of its end.
void MirelPlayGameManager::OnNativeLeaveGame() {
    Log::i(Log::DefautChannel, "OnNativeLeaveGame");
    if (currentGameState != eLoadingGameState::kIdle) tellShell(eEngineMessage::msg_game_stop);
    CleanGameState();
    SandboxManager::instance()->QuitToPlayerHub();
}

} // namespace app
