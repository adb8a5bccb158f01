// What the client knows of the current play. Requests from elsewhere become events of the play-game flow here.
#pragma once
#include "app/backend/graphql_result.h"
#include "app/play/play_game.h"
#include "foundation/singleton.h"
#include "stage/core/event.h"

namespace app {

class AvatarPlayerHub;
class IPlayerHubWeb;
class PlayerHubRequest;
class RoomInfoTicker;

using TeamInfoData = Data<records::TeamInfoQL>;

class PlayerHubManager : public foundation::BehaviourSingleton<PlayerHubManager> {
public:
    // The start-up steps are over: the handshake with the host shell begins, which may ask for games from here on.
    void EndFlowEvent();
    stage::Event<> onEndFlowEvent;

    // The current play.
    records::eSandboxSmapMode gameMode{};
    bool isOfflineGame() const { return gameMode == records::eSandboxSmapMode::kSinglePlayer; }
    bool isGameMode() const { return gameMode == records::eSandboxSmapMode::kMultiPlayer || isOfflineGame(); }
    bool isSmapLocalMode() const { return gameMode == records::eSandboxSmapMode::kSmapLocal; }
    bool isHomesteadGame = false, isHomesteadOwner = false, isPrivateRoom = false;
    void setHomestead(const OptText& ownerID); // none for all other games

    // The play-game flow in its two roles; null until it starts.
    ISandboxPlayGameListener* playerHubPlayGameMgr = nullptr;
    IPlayGameStateMachine* playGameSM = nullptr;
    std::optional<records::GameInfo> currentGame() const;
    std::optional<records::PlayerHubRoomInfo> currentRoomInfo() const;

    // The player's squad, if he has one. It may play without him.
    bool isInSquad() const { return m_squad && stage::hasText(m_squad->squadID); }
    const std::optional<records::SquadInfo>& currentSquadInfo() const { return m_squad; }
    bool isSquadIn(const OptText& roomID) const {
        return m_squad && m_squad->playingGame && m_squad->playingGame->roomID == roomID;
    }
    void setSquadInfo(const std::optional<records::SquadInfo>& squad);
    bool isInSquadPlay() const { return playGameSM && playGameSM->isSquadPlayGame(); }
    // He plays with it, and it is in that room now: he goes there, too.
    bool followsSquadTo(const OptText& roomID) const { return isInSquadPlay() && isSquadIn(roomID); }
    using SquadInfoEvent = stage::Event<const std::optional<records::SquadInfo>&>;
    using SquadInfoListener = SquadInfoEvent::Listener;
    void RegisterSquadInfoListener(const SquadInfoListener& listener) { onSquadInfoEvent.add(listener); }
    void UnregisterSquadInfoListener(const SquadInfoListener& listener) { onSquadInfoEvent.remove(listener); }

    // The squads that want him.
    using SquadInvitationEvent = stage::Event<const records::SquadMyInviteInfoReply&>;
    using SquadInvitationListener = SquadInvitationEvent::Listener;
    void setSquadInvitations(const records::SquadMyInviteInfoReply& news) { onSquadInvitationEvent(news); }
    void RegisterSquadInvitationListener(const SquadInvitationListener& listener) {
        onSquadInvitationEvent.add(listener);
    }
    void UnregisterSquadInvitationListener(const SquadInvitationListener& listener) {
        onSquadInvitationEvent.remove(listener);
    }

    // Whose routines end with the login.
    stage::Ref<PlayerHubRequest> m_playerHubRequest;
    stage::Ref<AvatarPlayerHub> avatarPlayerHub;
    stage::Ref<RoomInfoTicker> m_roomInfoTicker;

    // The player wants to be in another game from here on, whatever he wanted before.
    stage::Event<> onGameChosen;

    // Maps of newer formats cannot be played.
    static bool isCompatible(const records::GameInfo& game);
    static void OnPlayIncompatibleGame(const records::GameInfo& game);

    static void reEnterGame();
    void triggerQuickTeleport(const OptText& gameId, const OptText& assetId, const OptText& commonAssetId,
                              const OptText& homeSteadOwnerId, const OptText& businessToken);
    void OnAcceptInvite(const records::InviteMsg& inviteList, const OptText& uiStack);
    void OnLeaveGame(const OptText& uiStacks);

    // What the backend says of the player's team: its game, or that it has none.
    void onTeamInfo(const TeamInfoData& reply);
    bool checkTeamInfo = true; // nothing was said yet
    stage::Event<const records::PlayGameInfo&> onReplaceGame;
    std::function<void(bool)> playerHubWebEvent;
    IPlayerHubWeb* playerHubWebWrapper = nullptr;  // null where the hub is no web page
    stage::Event<bool /*landscape*/> onShowEngine; // a game of the host shell shows: the hub makes room

protected:
    void OnInitialize() override;

private:
    void OnLogoutFinish();

    std::optional<records::SquadInfo> m_squad;
    SquadInfoEvent onSquadInfoEvent;
    SquadInvitationEvent onSquadInvitationEvent;
};

} // namespace app
