/*
 * Connects the rest of the client with the play-game flow. Callers come with plain wishes such as
 * entering again, teleporting, accepting an invitation or leaving; these are turned into events
 * for the machine or its manager, and dropped if that is not there yet. It also keeps the squad
 * and homestead facts that others read, and tells the host shell about games that cannot be
 * played.
 */
#include "app/play/player_hub_manager.h"
#include "app/backend/login_manager.h"
#include "app/play/avatar_player_hub.h"
#include "app/play/native_play_game_message.h"
#include "app/play/player_hub_request.h"
#include "app/play/room_info_ticker.h"
#include "app/shell/sandbox_sdk.h"
#include "app/shell/session.h"
#include "app/shell/ui_track.h"
#include "host/sandbox_manager.h"

namespace app {

using namespace records;

namespace {

// Archive version 94 still counts as compatible, 95 and above do not.
constexpr std::int32_t firstIncompatibleArchive = 95;

struct IncompatibleGameMessage {
    GameInfo game;
    DESCRIBE(IncompatibleGameMessage, game)
};

// Opens the handshake with the host shell, which ends in `SandboxManager::OnSandboxInited`.
void StartSandbox() {
    if (host::SandboxManager::instance())
        SandboxSDK::Instance()->EngineMessageToNativeByFlatBuffer(eEngineMessage::msg_pre_ready);
}

} // namespace

void PlayerHubManager::OnInitialize() {
    m_roomInfoTicker = object()->add<RoomInfoTicker>();
    LoginManager::Instance()->onLogoutFinishEvent.add({this, &PlayerHubManager::OnLogoutFinish});
}

void PlayerHubManager::OnLogoutFinish() {
    // Open requests are stopped before the machine hears of the logout, so that their routines do
    // not go on beside its reaction.
    if (m_playerHubRequest) m_playerHubRequest->stopAll();
    if (playGameSM) playGameSM->receiveEvent(std::make_shared<LogoutEvent>());
}

void PlayerHubManager::EndFlowEvent() {
    // The message component is in place before the handshake opens, and the listeners hear of the
    // end of the flow after both.
    SandboxSDK::Instance()->object()->add<NativePlayGameMessage>();
    StartSandbox();
    onEndFlowEvent();
}

// The play-game flow

std::optional<GameInfo> PlayerHubManager::currentGame() const {
    return playGameSM ? playGameSM->gameInfo() : std::nullopt;
}
std::optional<PlayerHubRoomInfo> PlayerHubManager::currentRoomInfo() const {
    return playGameSM ? playGameSM->roomInfo() : std::nullopt;
}

void PlayerHubManager::setSquadInfo(const std::optional<SquadInfo>& squad) {
    // The value is stored before the listeners are called, so one that reads it back finds the new
    // squad.
    m_squad = squad;
    onSquadInfoEvent(squad);
}

void PlayerHubManager::setHomestead(const OptText& ownerID) {
    isHomesteadGame = stage::hasText(ownerID);
    const auto& user = session().userInfo();
    // A missing or empty owner makes both flags false; without the first test, an empty user ID
    // would equal an empty owner.
    isHomesteadOwner = isHomesteadGame && user && user->userID == ownerID;
}

// A game that does not tell its format is left to the engine to judge.
bool PlayerHubManager::isCompatible(const GameInfo& game) {
    return !game.assetInfo || game.assetInfo->archiveVersion < firstIncompatibleArchive;
}

void PlayerHubManager::OnPlayIncompatibleGame(const GameInfo& game) {
    SandboxSDK::Instance()->EngineMessageToNative(eEngineMessage::msg_game_incompatible,
                                                  stage::toJson(IncompatibleGameMessage{game}).write());
}

void PlayerHubManager::reEnterGame() {
    // HasInstance is asked first, so a call without a manager does nothing.
    const auto hub = HasInstance() ? Instance() : nullptr;
    if (!hub || !hub->playerHubPlayGameMgr) return;
    const auto event = std::make_shared<ReEnterGameEvent>();
    // The game is taken along now, since PlayGameRunningState starts it again from the event after
    // the engine has left.
    event->gameInfo = hub->currentGame();
    event->uiStack = UiAction::CreatePageStack(UiAction::RE_ENTER);
    hub->playerHubPlayGameMgr->receiveEvent(event);
}

void PlayerHubManager::triggerQuickTeleport(const OptText& gameId, const OptText& assetId, const OptText& commonAssetId,
                                            const OptText& homeSteadOwnerId, const OptText& businessToken) {
    if (!playGameSM) return;
    PlayerHubRoomInfo room;
    room.homesteadOwnerID = homeSteadOwnerId;
    room.placeInfo = PlaceInfo{gameId, {}, assetId, {{{{}, commonAssetId}}}};

    const auto event = std::make_shared<QuickTeleportEvent>();
    event->businessToken = businessToken;
    // The game is derived from the room before the room is moved into the event below. The places
    // come from the current game, as the room built here is not given them. No uiStack is set;
    // PlayGameRunningState puts in its own.
    event->gameInfo = GameInfo(room);
    if (const auto game = currentGame()) event->gameInfo->gamePlaces = game->gamePlaces;
    event->roomInfo = std::move(room);
    playGameSM->receiveEvent(event);
}

void PlayerHubManager::OnAcceptInvite(const InviteMsg& inviteList, const OptText& uiStack) {
    if (avatarPlayerHub) avatarPlayerHub->OnAcceptInvite();
    if (!playerHubPlayGameMgr) return;
    // A homestead invitation without a room leads to the inviter's home, under a page stack of its
    // own. With a room it is treated like the other invitations and keeps the caller's uiStack.
    if (!stage::hasText(inviteList.roomID) && inviteList.getInviteType() == InviteType::HOMESTEAD_INVITATION) {
        const auto event = std::make_shared<TeleportToHomeEvent>();
        event->hostID = inviteList.inviterID;
        event->uiStack = UiAction::CreatePageStack(UiAction::TELEPORT);
        playerHubPlayGameMgr->receiveEvent(event);
    } else {
        playerHubPlayGameMgr->OnAcceptGameInvitation(inviteList, uiStack);
    }
}

void PlayerHubManager::OnLeaveGame(const OptText& uiStacks) {
    if (!playerHubPlayGameMgr) return;
    const auto event = std::make_shared<LeaveGameEvent>();
    event->uiStack = uiStacks;
    playerHubPlayGameMgr->receiveEvent(event);
}

void PlayerHubManager::onTeamInfo(const TeamInfoData& reply) {
    // The mark is cleared whatever the reply says. A team in it leads to onReplaceGame; without
    // one the web event is raised, provided that somebody has set it.
    checkTeamInfo = false;
    if (reply.data && reply.data->teamInfo)
        onReplaceGame(*reply.data->teamInfo);
    else if (playerHubWebEvent)
        playerHubWebEvent(true);
}

} // namespace app
