/*
 * Runs the menu inside a game: who plays, the squad or an invitation to one, a private room's
 * settings, and the ways out. Opening it adds listeners for squad, invitations and room, then asks
 * the backend; closing it removes them. Answers and events end in SwitchDisplayMode, which shows
 * the parts that belong to one mode. A private room goes before a squad, and a squad before an
 * invitation. Avatars are kept in pools by player ID, so a new list changes just the differences.
 */
#include "app/social/game_quit_menu.h"
#include "app/play/player_hub_manager.h"
#include "app/play/player_hub_request.h"
#include "app/play/room_info_ticker.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/toast_msg_mgr.h"
#include "app/shell/native_dialog_helper.h"
#include "app/shell/session.h"
#include "app/social/faces.h"
#include "app/social/invite_errors.h"
#include "app/social/player_lists.h"
#include "app/social/squad_invitations.h"
#include "app/social/update_remind_dialog.h"
#include "host/sandbox_manager.h"
#include "settings/setting.h"
#include "stage/scene/copy.h"
#include "stage/scene/scenes.h"

namespace app {

using namespace records;
using stage::Json;
using stage::Ref;
using enum GameQuitMenu::DisplayMode;
using foundation::EventUtil::EventType;

namespace {

// Reaches through the hub, so it must not be used once the hub is gone; onDisable tests for that
// before askForRoom.
RoomInfoTicker& ticker() { return *PlayerHubManager::Instance()->m_roomInfoTicker; }

// Empty while there is no user, and callers have to treat that as nobody.
std::string ownId() {
    const auto& user = session().userInfo();
    return user ? user->userID.value_or("") : "";
}

// Missing fields become empty texts; a player without an ID is then turned away by add.
GameQuitMenu::PlayerInfo playerIn(const Json& data) {
    const auto user = data.as<DisplayUserInfo>();
    return {user.userID.value_or(""), user.numberID.value_or(""), user.name.value_or(""), user.iconURL.value_or("")};
}

void setAlert(bool alert) {
    if (const auto menu = UIMenu::instance()) menu->SetMenuButtonStatus(alert);
}

} // namespace

Ref<GameQuitMenu> GameQuitMenu::instance() { return stage::findComponent<GameQuitMenu>(); }

// Belongs to the app and not to the menu, so an invitation is remembered while no menu exists.
bool& GameQuitMenu::m_isInvited() {
    struct Invited {
        bool now = false;
    };
    return stage::ofApp<Invited>().now;
}

void GameQuitMenu::onWake() {
    m_closeButton->clicked.add({this, &GameQuitMenu::OnClose});
    m_settingButton->clicked.add([] { OnSettingClicked(); });
    m_quitButton->clicked.add({this, &GameQuitMenu::OnQuit});
    m_inviteButton->clicked.add({this, &GameQuitMenu::OnFriends});
    privateRoomSettingButton->clicked.add([] { OnPrivateRoomSettingClicked(); });
}

void GameQuitMenu::onEnable() {
    BackDialog::onEnable();
    const auto hub = PlayerHubManager::Instance();
    hub->RegisterSquadInfoListener({this, &GameQuitMenu::OnSquadInfoReceived});
    SquadInvitationHelper::Instance()->squadInvitationUpdateEvent.add({this, &GameQuitMenu::OnSquadInvitationReceived});
    askForRoom(true);

    const auto game = hub->currentGame();
    m_gameTitle->setText(game ? game->name.value_or("") : "");
    // In a homestead only its owner may invite. Elsewhere the setting alone decides whether the
    // button is there.
    m_inviteButton->object()->setActive(settings::setting().OnlyPlayer &&
                                        (!hub->isHomesteadGame || hub->isHomesteadOwner));
    // In local and offline games the button can be seen but not pressed.
    m_inviteButton->setInteractable(!hub->isSmapLocalMode() && !hub->isOfflineGame());
    // A local game goes straight to the plain list of players and sends none of the requests in
    // RefreshModulesLayout.
    if (hub->isSmapLocalMode())
        SwitchDisplayMode(eNoTeam);
    else
        RefreshModulesLayout();
}

void GameQuitMenu::onDisable() {
    // Leaves the last mode, so that the next opening is a change again; SwitchDisplayMode ignores
    // a mode that is already set.
    SwitchDisplayMode(eNoModule);
    m_currentPrivacyInfo = {}; // the next game has a room of its own
    isHost = false;
    BackDialog::onDisable();
    // Either helper may be gone before the menu, and asking for its instance is avoided then.
    // Without the hub there is no ticker to stop either.
    if (SquadInvitationHelper::HasInstance())
        SquadInvitationHelper::Instance()->squadInvitationUpdateEvent.remove(
            {this, &GameQuitMenu::OnSquadInvitationReceived});
    if (!PlayerHubManager::HasInstance()) return;
    PlayerHubManager::Instance()->UnregisterSquadInfoListener({this, &GameQuitMenu::OnSquadInfoReceived});
    askForRoom(false);
}

// What it shows

void GameQuitMenu::SwitchDisplayMode(DisplayMode mode) {
    // The same mode again does nothing, not even for the settings button; whoever changes isHost
    // within a mode has to set that button himself.
    if (std::exchange(m_currentDisplayMode, mode) == mode) return;
    m_extendPlayerListModule->setActive(mode == eNoTeam);
    m_compressPlayerListModule->setActive(mode != eNoTeam && mode != eNoModule);
    m_teamListModule->object()->setActive(mode == eTeamList);
    m_InvitationModule->object()->setActive(mode == eNoTeamInvited);
    m_privateRoomModule->setActive(mode == ePrivateRoom);
    privateRoomSettingButton->object()->setActive(mode == ePrivateRoom && isHost);
    const auto players = m_compressPlayerListModule->component<stage::RectTransform>();
    const bool isPrivate = mode == ePrivateRoom;
    // Both pairs add up to 581 (229 + 352 and 355 + 226): in a private room the list begins 126
    // higher and is 126 taller, so its lower edge stays where it is if the position is that of the
    // upper one.
    players->setAnchoredPosition({0, isPrivate ? -229.f : -355.f});
    players->setSizeDelta({850, isPrivate ? 352.f : 226.f});
}

// Asks for the players, then picks the mode. The requests are not waited for: avatars come in
// later, while the mode is set from what is known now.
void GameQuitMenu::RefreshModulesLayout() {
    if (settings::setting().isLocalTest) return;
    const auto hub = PlayerHubManager::Instance();
    // The player himself is asked for separately and just until he is in the pool, so he appears
    // even if the list of the game lacks him.
    if (!ownId().empty() && !m_currentPlayersPool.contains(ownId()))
        GraphQuery::QueryUserInfo(ownId(), whenComplete("queryUserInfo", [this](const Json& user) {
                                      add(m_currentPlayersPool, playerIn(user));
                                  }));
    if (const auto host = host::SandboxManager::instance(); host && !hub->isOfflineGame())
        GraphQuery::UserListInGameQuery(host->GameID(), host->roomID(), 0, 100,
                                        whenComplete("userListInGame", [this](const Json& users) {
                                            std::vector<PlayerInfo> players;
                                            for (const Json& user : users.items()) players.push_back(playerIn(user));
                                            SetCurrentPlayers(players);
                                        }));

    if (m_currentPrivacyInfo.privacyType != PrivacyType::NONE) return SwitchDisplayMode(ePrivateRoom);
    if (!hub->isInSquad()) return showWithoutSquad();
    // Has to come before the new request, because OnSquadInfoReceived cancels the one in
    // m_askingForSquad and would otherwise cancel this one.
    OnSquadInfoReceived(hub->currentSquadInfo()); // as it was when last heard of
    m_askingForSquad = GraphQuery::SendRequest<SquadInfoReply>(
        GraphQuery::CreateSquadInfoQuery(SquadTypes::GAMEREADY), [menu = Ref(this)](const auto* result) {
            // A failed or empty answer changes nothing, so the squad known before stays on show.
            if (menu && result && result->data && result->data->list && !result->data->list->empty())
                menu->OnSquadInfoReceived(result->data->list->front());
        });
}

// Falls back to the plain list, or to the latest invitation if one is remembered. When none is
// pending any more, the null passed on clears the memory of it.
void GameQuitMenu::showWithoutSquad() {
    if (!m_isInvited()) return SwitchDisplayMode(eNoTeam);
    const auto latest = SquadInvitationHelper::Instance()->GetLatestPendingInvitation();
    // Points into the local copy, so it is valid just during this call.
    OnSquadInvitationReceived(latest ? &*latest : nullptr);
}

// Wraps a reader of one member of the answer: for "userListInGame" it gets the value at
// data.userListInGame. Other states than Complete and missing members are dropped. The readers
// capture the bare menu, which holds because the Ref is tested before they run.
std::function<void(GraphQuery::Status, const std::string&)> GameQuitMenu::whenComplete(const char* member, Reply read) {
    return [menu = Ref(this), member, read = std::move(read)](GraphQuery::Status status, const std::string& text) {
        if (!menu || status != GraphQuery::Status::Complete) return;
        stage::guard("an answer for the game's menu", [&] {
            const Json answer = Json::parse(text);
            if (const Json& value = answer["data"][member]; value.present()) read(value);
        });
    };
}

// Who plays

void GameQuitMenu::add(Pool& pool, const PlayerInfo& player) {
    if (player.pid.empty()) return;
    auto& item = pool[player.pid];
    if (item) return;
    item = stage::copy(m_playerAvatarItemPrefab->object(), m_avatarItemDepot)->component<PlayerAvatarItem>();
    item->Initialize(player);
}

// Carries over the avatars of those who stay, makes the new ones and destroys the rest. From A, B,
// C with the list B, D and A kept: B and A move over, D is made, C goes. An ID that is listed
// twice is found in the pool the second time, and an empty one for kept matches nothing.
void GameQuitMenu::refill(Pool& pool, const std::vector<PlayerInfo>& players, const std::string& kept) {
    Pool before = std::exchange(pool, {});
    for (const PlayerInfo& player : players)
        if (auto known = before.extract(player.pid)) pool.insert(std::move(known));
    if (auto known = before.extract(kept)) pool.insert(std::move(known));
    for (const PlayerInfo& player : players) add(pool, player);
    clear(before);
}

void GameQuitMenu::clear(Pool& pool) {
    // The pool is emptied before the objects are destroyed, so it never holds avatars that are
    // gone.
    for (const auto& [pid, item] : std::exchange(pool, {}))
        if (item) stage::destroy(item->object());
}

void GameQuitMenu::SetCurrentPlayers(const std::vector<PlayerInfo>& players) {
    // The player's own avatar stays even when the answer does not name him; it came from a request
    // of its own.
    refill(m_currentPlayersPool, players, ownId());
}

void PlayerAvatarItem::onWake() { m_button->clicked.add({this, &PlayerAvatarItem::OnAvatarClicked}); }
void PlayerAvatarItem::Initialize(const GameQuitMenu::PlayerInfo& player) {
    m_player = player;
    m_name->setText(fitted(player.name, 22, 112)); // the next one begins after 124
    showPicture(m_avatarImage, player.avatarUrl);
}
void PlayerAvatarItem::OnAvatarClicked() { NativeDialogHelper::showPlayerDialog(m_player.pid); }

// The squad, and who wants the player in his

void GameQuitMenu::OnSquadInfoReceived(const std::optional<SquadInfo>& squad) {
    GraphQuery::CancelRequest(m_askingForSquad); // an answer that is still on its way is older
    if (m_currentPrivacyInfo.privacyType != PrivacyType::NONE) return SwitchDisplayMode(ePrivateRoom);
    if (!squad) {
        ClearSquadMembersPool();
        return showWithoutSquad();
    }
    m_teamListModule->UpdateSquadName(squad->squadName.value_or(""));
    std::vector<PlayerInfo> members;
    for (const SquadMemberItem& member : squad->members.value_or(std::vector<SquadMemberItem>()))
        members.push_back({member.userID.value_or(""), member.numberID.value_or(""), member.userName.value_or(""),
                           member.iconURL.value_or("")});
    refill(m_squadMembersPool, members, {});
    // Being in a squad settles an open invitation, so its memory and the alert are cleared.
    m_isInvited() = false;
    SwitchDisplayMode(eTeamList);
    setAlert(false);
}

// Null means that no invitation is left. One that comes while the player is in a squad is ignored
// and not remembered.
void GameQuitMenu::OnSquadInvitationReceived(const MyInviteInfoItem* invitation) {
    if (!invitation) return ClearSquadInvitation();
    if (PlayerHubManager::Instance()->isInSquad()) return;
    m_isInvited() = true;
    m_InvitationModule->SetSquadInvitationInfo(invitation->squadID, invitation->leaderUserName,
                                               picturesOf(invitation->members));
    SwitchDisplayMode(eNoTeamInvited);
}

void GameQuitMenu::ClearSquadInvitation() {
    m_isInvited() = false;
    // Invitations can be cleared while no menu exists; the flag and the alert are then reset all
    // the same. An existing menu goes to the first that fits: private room, squad, plain list.
    if (const auto menu = instance())
        menu->SwitchDisplayMode(menu->m_currentPrivacyInfo.privacyType != PrivacyType::NONE ? ePrivateRoom
                                : PlayerHubManager::Instance()->isInSquad()                 ? eTeamList
                                                                                            : eNoTeam);
    setAlert(false);
}

void GameQuitMenu::OnInviteErrors(foundation::EventUtil::Arguments arguments) {
    ToastMsgMgr::Instance()->ShowMsg(ToastTextTipData(arguments[0].toText(), EToastTipLevel::Warning));
}

// The room

// While a game runs, nobody else asks for its room; on the way to one, its state does.
void GameQuitMenu::askForRoom(bool open) {
    if (!open) {
        ticker().onRoomInfoHandler.remove({this, &GameQuitMenu::OnRoomInfoReceived});
        // A businessToken in the input means that somebody else is using the ticker, which must go
        // on after the menu closes.
        if (!stage::hasText(ticker().roomInfoInput.businessToken)) ticker().setTicking(false);
        return;
    }
    ticker().onRoomInfoHandler.add({this, &GameQuitMenu::OnRoomInfoReceived});
    const auto room = PlayerHubManager::Instance()->currentRoomInfo();
    // A ticker that is running already keeps its input; the menu then just listens along.
    if (!room || ticker().isTicking()) return;
    // The input is set before the ticking starts, so that no question goes out for an earlier
    // room.
    ticker().roomInfoInput = {.roomID = room->roomID, .version = {}, .businessToken = {}};
    ticker().setTicking(true);
}

// Comes with every tick, so it compares with what is known and asks the backend again when the
// type or the host has changed, or when no mode is shown yet. A room without privacy counts as
// "NONE".
void GameQuitMenu::OnRoomInfoReceived(const RoomInfo& room) {
    const RoomPrivacyInfo privacy = room.privacy.value_or(RoomPrivacyInfo{"NONE", {}, {}});
    const auto type = stage::parseEnum<PrivacyType>(privacy.type.value_or("NONE"));
    const std::string name = privacy.roomName.value_or("");
    if (std::exchange(privacyRoomName, name) != name) m_privateRoomName->setText(name);
    const bool otherType = std::exchange(m_currentPrivacyInfo.privacyType, type) != type;
    // The text is tested first, since without a user ownId is empty and would equal an empty host.
    const bool host = stage::hasText(privacy.hostUserID) && privacy.hostUserID == ownId();
    // If the player becomes host while ePrivateRoom is on, the mode does not change and
    // SwitchDisplayMode would skip the button; so it is set here, from the new value of isHost.
    if (std::exchange(isHost, host) != host)
        privateRoomSettingButton->object()->setActive(m_currentDisplayMode == ePrivateRoom && isHost);
    else if (!otherType && m_currentDisplayMode != eNoModule)
        return;
    RefreshModulesLayout();
}

// Ways out

bool GameQuitMenu::OnBackEvent() {
    if (closeable) OnClose();
    // The event counts as handled even when the menu may not be closed, so nothing behind it
    // reacts to the same key.
    return true;
}
// Hiding the object comes before the quit event, so the menu is out of sight when listeners begin
// to leave the game.
void GameQuitMenu::OnQuit() {
    foundation::EventUtil::Broadcast(EventType::kRemoveTeleportImage);
    object()->setActive(false);
    m_onQuitGameEvent();
}
void GameQuitMenu::OnSettingClicked() { DialogStack::Instance().Push(DialogViewConst::SettingDialog); }
void GameQuitMenu::OnPrivateRoomSettingClicked() {
    DialogStack::Instance().Push(DialogViewConst::PrivateRoomSettingDialog);
}

// Asks for the latest state of the game before anybody is invited to it. While m_inviting is set,
// further clicks send nothing.
void GameQuitMenu::OnFriends() {
    const auto game = PlayerHubManager::Instance()->currentGame();
    if (!game || m_inviting) return;
    m_inviting = PlayerHubRequest::QueryGame(game->id, [menu = Ref(this)](const auto* result) {
        if (menu) menu->OnGameReceived(result);
    });
}

void GameQuitMenu::OnGameReceived(const GraphQLResult<GameInfo>* result) {
    // Read anew, because the game may have ended while the answer was on its way.
    const auto game = PlayerHubManager::Instance()->currentGame();
    if (!game) return;
    if (!result || !result->data) return broadcastInviteErrors(result);
    // With no version known there is nothing to compare, and inviting is allowed. Running "1.2"
    // while the answer says "1.3" leads to the reminder below instead.
    if (!stage::hasText(game->version) || game->version == result->data->version) {
        DialogStack::Instance().Push(DialogViewConst::FriendInvitationDialog);
        return;
    }
    m_onCloseEvent(); // from here on there is no menu
    DialogStack::Instance()
        .Push<UpdateRemindDialog>(DialogViewConst::UpdateRemindDialog)
        ->setLatestGameInfo(*result->data);
}

} // namespace app
