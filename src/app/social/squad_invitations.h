// Squads that want the player: the latest one as a card in the game's menu, all of them in a dialog.
#pragma once
#include "app/backend/graphql_result.h"
#include "app/shell/ui_track.h"
#include "app/social/sheet.h"
#include "foundation/singleton.h"
#include "records/social_records.h"
#include <set>

namespace app {

class GameQuitMenu;

// Knows which of them the player has answered since the backend's last word.
class SquadInvitationHelper : public foundation::BehaviourSingleton<SquadInvitationHelper>,
                              public foundation::SignletonInitOnLoadAttribute {
public:
    using SquadInvitationUpdateEvent = stage::Event<const records::MyInviteInfoItem*>; // the latest; null for none
    // Raised by tellLatest, also when nothing has changed, so listeners must bear hearing of the
    // same invitation twice.
    SquadInvitationUpdateEvent squadInvitationUpdateEvent;

    // Named like a field, but it asks MessageManager on each call. Empty as long as no reply has
    // come.
    static const std::optional<records::SquadMyInviteInfoReply>& m_squadMyInviteInfoReply();

    std::vector<records::MyInviteInfoItem> pending() const; // the latest comes first
    std::optional<records::MyInviteInfoItem> GetLatestPendingInvitation() const;
    const std::set<std::string>& GetDeclinedInvitations() const { return m_declinedInvitations; }
    // Also called after a successful acceptance: it means answered, not only refused. A second
    // call for the same squad adds nothing to the set but tells the listeners again.
    void DeclineInvitation(const OptText& squadID);
    void tellLatest(); // to whoever shows it

    void onStart() override;

private:
    void OnSquadInvitationUpdated(const records::SquadMyInviteInfoReply& reply);
    void OnSquadInfoUpdated(const std::optional<records::SquadInfo>& squad);

    // Speaks only of the current list, since a new one from the backend empties it.
    std::set<std::string> m_declinedInvitations; // by squad
};

// What the player sees of such an invitation.
struct SquadInvitationInfo {
    // The id is what an answer is sent with and what tells one invitation from another; the name
    // only goes into the text.
    OptText squadID, leaderName;
    std::vector<std::string> avatarUrls;
};

// The card.
class InvitationModule : public stage::Script {
public:
    stage::Ref<GameQuitMenu> m_gameQuitMenu;
    stage::Ref<stage::Text> m_slogan;
    stage::Ref<stage::SceneObject> m_snapShot, m_snapshotAvatarPrefab;
    stage::Ref<stage::Button> m_viewAllInvitations, m_acceptButton, m_declineButton;

    void SetSquadInvitationInfo(const OptText& squadID, const OptText& leaderName, std::vector<std::string> avatarUrls);
    void OnAcceptClicked(const stage::Ref<UiTrack>& track);
    void OnRejectClicked(const stage::Ref<UiTrack>& track);
    static void OnViewInvitationClicked();

    void onWake() override;
    void onEnable() override;
    void onDisable() override;

private:
    void OnLanguageChange();

    // Without an id until the first invitation is set. Both answers take the squad from here, so
    // they concern what the card shows.
    SquadInvitationInfo m_currentInvitation;

    DESCRIBE(InvitationModule, m_gameQuitMenu, m_slogan, m_snapShot, m_snapshotAvatarPrefab, m_viewAllInvitations,
             m_acceptButton, m_declineButton)
};

// Dialog and item refer to each other, so one has to be named in advance.
class SquadInvitationItem;

class SquadInvitationDialog : public SheetDialog {
public:
    // Stands in the switched-off depot, out of the list, so clearRows does not destroy it.
    stage::Ref<SquadInvitationItem> m_squadInvitationItem; // copied for each

    // Opens the protected fitToRows to the items, which call it after removing themselves.
    void RebuildContentLayout() const { fitToRows(); }

    void onEnable() override;

private:
    const DialogViewInfo& view() const override;

    DESCRIBE(SquadInvitationDialog, base(SheetDialog), m_squadInvitationItem)
};

class SquadInvitationItem : public stage::Script {
public:
    // Set by the dialog after copying. Declining uses it without a check, so a row must not be
    // clickable before that.
    stage::Ref<SquadInvitationDialog> m_squadInvitationDialog;
    stage::Ref<stage::SceneObject> m_snapshot, m_snapshotAvatarPrefab;
    stage::Ref<stage::Text> m_teamName;
    stage::Ref<stage::Button> m_acceptButton, m_declineButton;

    void Initialize(const SquadInvitationInfo& invitation);
    void OnAcceptButtonClicked(const stage::Ref<UiTrack>& track);
    void OnDeclineButtonClicked(const stage::Ref<UiTrack>& track);

    void onWake() override;

private:
    // A copy of its own, since the click comes long after Initialize has returned.
    SquadInvitationInfo m_invitation;

    DESCRIBE(SquadInvitationItem, m_squadInvitationDialog, m_snapshot, m_snapshotAvatarPrefab, m_teamName,
             m_acceptButton, m_declineButton)
};

// Sets up the screen under the path that belongs to the view which the card's button pushes.
void addSquadInvitationDialog();

} // namespace app
