/*
 * Lists players who can be invited into the current game or home, and sends invitations and friend
 * requests from their rows. Opening the dialog, a tab or the refresh button leads to
 * RefreshLayout, which empties the sheet, asks the backend for friends or recommendations and
 * hands the answer to fill. One flag, m_isRefreshing, keeps a second request from starting before
 * the first is answered. The rows are copies of a hidden template and keep their own state of what
 * was pressed. Answers hold a Ref to the dialog or row and test it, since either can be gone by
 * then.
 */
#include "app/social/friend_invitation_dialog.h"
#include "app/backend/graphql_helper.h"
#include "app/play/player_hub_manager.h"
#include "app/play/player_hub_request.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/text_localization.h"
#include "app/shell/native_dialog_helper.h"
#include "app/social/faces.h"
#include "app/social/invite_errors.h"
#include "app/texts/localization_keys.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"

namespace app {

using namespace records;
using stage::Ref;

namespace {

stage::OptText currentGame() {
    const auto game = PlayerHubManager::Instance()->currentGame();
    return game ? game->id : std::nullopt;
}
// Nothing when he plays no game, or when his game has no ID.
stage::OptText gameOf(const RelationUserInfo& user) {
    return user.playingGame ? user.playingGame->gameID : std::nullopt;
}
stage::OptText homeOf(const RelationUserInfo& user) {
    return user.homestead && user.homestead->prod ? user.homestead->prod->gameID : std::nullopt;
}
// Empty for who is free, which he is at home, too.
std::string nameOfGame(const RelationUserInfo& user) {
    // Two missing IDs are equal as well, so a player with neither home nor game ends here. With
    // home "7" and game "7" he counts as free; with home "7" and game "9" the name of game "9" is
    // looked up.
    if (homeOf(user) == gameOf(user) || !user.playingGame || !user.playingGame->game) return "";
    const auto& detail = user.playingGame->game->detail;
    return detail ? detail->name.value_or("") : "";
}

void paint(const Ref<stage::Button>& button, const stage::Color& ground, const stage::Color& text) {
    button->object()->component<stage::Image>()->setColor(ground);
    look::labelOf(button)->setColor(text);
}

} // namespace

const DialogViewInfo& FriendInvitationDialog::view() const { return DialogViewConst::FriendInvitationDialog; }

void FriendInvitationDialog::onWake() {
    SheetDialog::onWake();
    m_refreshButton->clicked.add({this, &FriendInvitationDialog::OnRefreshButtonClicked});
    m_friendListButton->clicked.add({this, &FriendInvitationDialog::OnFriendListButtonClicked});
    m_recommendButton->clicked.add({this, &FriendInvitationDialog::OnRecommendButtonClicked});
}
// The title is chosen at each opening, because the player may own the homestead now and not the
// next time. An answer still awaited from an earlier opening keeps RefreshLayout from asking
// again.
void FriendInvitationDialog::onEnable() {
    SheetDialog::onEnable();
    m_title->object()->component<TextLocalization>()->setKey(PlayerHubManager::Instance()->isHomesteadOwner
                                                                 ? AppLocalizationKey::KEY_INVITE_TO_ROOM
                                                                 : AppLocalizationKey::KEY_INVITE_TO_GAME);
    RefreshLayout();
}

void FriendInvitationDialog::show(bool friends) {
    // Tested before isFriend changes: fill reads isFriend when the answer comes, and a switch in
    // between would filter one list by the rule of the other.
    if (m_isRefreshing) return;
    isFriend = friends;
    RefreshLayout();
}

// Empties the sheet, paints the tabs by isFriend and sends one request. The flag set here is
// cleared in arrived, so each way an answer can go has to end there.
void FriendInvitationDialog::RefreshLayout() {
    if (std::exchange(m_isRefreshing, true)) return;
    // Goes together with the rows: a player left in the map would be taken for a duplicate in fill
    // and get no new row.
    m_currentItems.clear();
    clearRows();
    paint(m_friendListButton, isFriend ? selectedBGColor : unselectedBGColor,
          isFriend ? selectedTextColor : unselectedTextColor);
    paint(m_recommendButton, isFriend ? unselectedBGColor : selectedBGColor,
          isFriend ? unselectedTextColor : selectedTextColor);

    // Both requests end here. The flag falls before the rows are made, and an empty list is enough
    // to free the tabs again.
    const auto arrived = [dialog = Ref(this)](const Users& users) {
        if (!dialog) return;
        dialog->m_isRefreshing = false;
        dialog->fill(users);
    };
    if (isFriend)
        GraphQuery::SendRequest<Users>(GraphQuery::CreateIMFriendsQuery(GraphQuery::FriendshipState::FRIEND, 0, 50),
                                       [arrived](const GraphQLResult<Users>* result) {
                                           // A failed request counts as an empty list, so that
                                           // arrived still runs; without it the tabs and the
                                           // refresh button would stay dead.
                                           arrived(result && result->data ? *result->data : Users());
                                       });
    else
        GraphQuery::SendRequest<UserListRecommendReply>(
            GraphQuery::CreateUserListRecommendQuery(), [arrived](const GraphQLResult<UserListRecommendReply>* result) {
                // Recommendations wrap the user in an item that may lack one; they are unpacked so
                // that fill gets the same type from both requests.
                Users users;
                if (result && result->data && result->data->list)
                    for (const UserListRecommendItem& item : *result->data->list)
                        if (item.user) users.push_back(*item.user);
                arrived(users);
            });
}

// Makes a row for each player who can be asked: he needs an ID and must not be offline, in a squad
// or already in this game. Among recommendations, friends are left out too, as they have their own
// tab.
void FriendInvitationDialog::fill(const Users& users) {
    for (const RelationUserInfo& user : users) {
        // Without the second test two missing games would be equal, and while the player is in no
        // game, everybody who plays nothing would be dropped.
        const bool isHere = gameOf(user) == currentGame() && currentGame();
        const bool isKnown = !isFriend && user.friendship && user.friendship->status == "FRIEND";
        const bool hasSquad = user.inSquadIDs && !user.inSquadIDs->empty();
        // The ID is tested first because it is dereferenced below. A missing status is not
        // "OFFLINE", so such a player is listed.
        if (!stage::hasText(user.userID) || user.status == "OFFLINE" || hasSquad || isHere || isKnown) continue;
        // The lookup puts in an empty Ref for a new player; one that is filled already means that
        // he came twice in the answer, and the first row stays.
        auto& item = m_currentItems[*user.userID];
        if (item) continue;
        item = stage::copy(m_friendInvitationItem->object(), m_content)->component<FriendInvitationItem>();
        // Friends need no friend request.
        item->m_addButton->object()->setActive(!isFriend);
        item->Initialize(user, nameOfGame(user));
    }
    fitToRows();
}

// One of them

void FriendInvitationItem::onWake() {
    m_inviteButton->clicked.add([this] { OnInviteClicked(trackOf(m_inviteButton)); });
    m_addButton->clicked.add([this] { OnAddClicked(m_addButton->object()); });
    m_avatarButton->clicked.add({this, &FriendInvitationItem::OnAvatarClicked});
}

void FriendInvitationItem::Initialize(const RelationUserInfo& user, const std::string& playGame) {
    m_userID = user.userID.value_or("");
    m_nameText->setText(fitted(user.name.value_or(""), 36, 400));
    // The name is captured by copy, so the function can still run after Initialize has returned.
    localize(m_statusText, [playGame] {
        return playGame.empty() ? localized(AppLocalizationKey::KEY_FREE)
                                : stage::format(localized(AppLocalizationKey::KEY_PLAYING_GAME), playGame);
    });
    m_statusText->setColor(playGame.empty() ? freeTextColor : playingTextColor);
    showPicture(m_avatar, user.iconURL);
}

// The flag is set before the request goes out, so a quick second click sends nothing. It is taken
// back when no result came or the result is lost; a refusal by the backend leaves the button
// spent.
void FriendInvitationItem::OnInviteClicked(const Ref<UiTrack>& track) {
    if (std::exchange(m_hasInvited, true)) return;
    paintButtons();
    const auto answered = [item = Ref(this)](const auto* result) {
        // Stands before the test of the row, so that errors are told even when the dialog has been
        // closed meanwhile.
        broadcastInviteErrors(result);
        if (item && (!result || result->isLost())) item->m_hasInvited = false, item->paintButtons();
    };
    const std::vector<std::string> invited{GraphQLHelper::quoted(m_userID)};
    const auto hub = PlayerHubManager::Instance();
    // The owner of a homestead invites to his home through the hub's request; otherwise the
    // invitation is for the room of the current game and carries the click's track.
    if (hub->isHomesteadOwner)
        hub->m_playerHubRequest->RequestInviteToMyHomestead(invited, answered);
    else
        GraphQuery::InviteMembersQuery(uiStackOf(track), currentGame(), InviteType::ROOM_INVITATION, invited, answered);
}

// Works like OnInviteClicked with its own flag, so inviting and adding do not block each other.
// Errors are not broadcast here.
void FriendInvitationItem::OnAddClicked(const Ref<stage::SceneObject>& button) {
    if (std::exchange(m_hasAdded, true)) return;
    paintButtons();
    std::vector<BaseUiStack> entries = UiTrack::getAllUiStatcks(button);
    // Appended last, after the entries found from the button: game "12" adds the page
    // "in_game/12".
    if (const auto game = currentGame()) entries.push_back(PageStack("in_game/" + *game));
    // Without entries no track is passed, rather than an empty list as JSON.
    PlayerHubManager::Instance()->m_playerHubRequest->SendFriendRequestInGame(
        GraphQLHelper::quoted(m_userID),
        [item = Ref(this)](const auto* result) {
            if (item && (!result || result->isLost())) item->m_hasAdded = false, item->paintButtons();
        },
        entries.empty() ? OptText() : UiAction::ToJson(entries));
}

// Derives both buttons from the two flags alone, so it has to be called after every change of
// either.
void FriendInvitationItem::paintButtons() const {
    paint(m_inviteButton, m_hasInvited ? invitedBtnColor : look::accent, look::paper);
    paint(m_addButton, m_hasAdded ? invitedBtnColor : look::quiet, m_hasAdded ? look::paper : look::ink);
}

void FriendInvitationItem::OnAvatarClicked() { NativeDialogHelper::showPlayerDialog(m_userID); }

// How it looks

namespace {

// Builds the template row in the depot; fill copies it, with all the Refs set here, for each
// player.
Ref<FriendInvitationItem> addItem(const Ref<stage::SceneObject>& depot) {
    const auto row = addRow("Player", depot);
    const auto item = row->add<FriendInvitationItem>();
    item->m_avatar = addFace("Avatar", row, 96);
    // addFace answers the player's picture, which lies inside the round face. The parent is taken
    // so that the whole face is placed and can be pressed.
    const auto face = item->m_avatar->object()->parent();
    putPicture(face);
    item->m_avatarButton = look::pressable(face);
    item->m_nameText = addRowText("Name", row, RowText::upper);
    item->m_statusText = addRowText("Status", row, RowText::lower);
    item->m_inviteButton = addRowButton("InviteButton", row, 0, look::Emphasis::high);
    item->m_addButton = addRowButton("AddButton", row, 1, look::Emphasis::low);
    localize(look::labelOf(item->m_inviteButton), AppLocalizationKey::KEY_INVITE);
    localize(look::labelOf(item->m_addButton), "key_add_friend");
    return item;
}

} // namespace

// Registers how the screen is built under the dialog's path. The title set here is a first value;
// onEnable chooses it anew.
void addFriendInvitationDialog() {
    look::addScreen(DialogViewConst::FriendInvitationDialog.PrefabPath, [](const auto& root) {
        const auto dialog = root->template add<FriendInvitationDialog>();
        const Sheet sheet = addSheet(root, dialog, true);
        dialog->m_title = sheet.title;
        localize(sheet.title, AppLocalizationKey::KEY_INVITE_TO_GAME);
        dialog->m_friendInvitationItem = addItem(sheet.depot);

        const auto row = sheet.bar->template add<stage::HorizontalLayout>();
        row->set(&stage::LineLayoutValues::spacing, 16);
        // Without forced expansion the spare width goes by flexibleWidth: the two tabs share it
        // equally, and the refresh button keeps its 88 units.
        row->set(&stage::LineLayoutValues::childForceExpandWidth, false);
        const auto tab = [&](const char* name, const char* key) {
            const auto button = look::button(name, sheet.bar, look::Emphasis::low);
            button->object()->template component<stage::LayoutElement>()->set(
                &stage::LayoutElementValues::flexibleWidth, 1);
            localize(look::labelOf(button), key);
            return button;
        };
        dialog->m_friendListButton = tab("Friends", "key_friends");
        dialog->m_recommendButton = tab("Recommended", "key_recommended");
        dialog->m_refreshButton = look::iconButton("Refresh", sheet.bar, "Textures/Ui/Refresh", 88);
    });
}

} // namespace app
