// Whom the player can invite into his game: his friends, and players whom he may like.
#pragma once
#include "app/backend/graphql_result.h"
#include "app/shell/ui_track.h"
#include "app/social/sheet.h"
#include "records/social_records.h"
#include <map>

namespace app {

class FriendInvitationItem;

class FriendInvitationDialog : public SheetDialog {
public:
    static constexpr stage::Color selectedBGColor{1, 0.4627451f, 0, 1}, unselectedBGColor{1, 1, 1, 1},
        selectedTextColor{1, 1, 1, 1}, unselectedTextColor{0.39607844f, 0.46666667f, 0.5254902f, 1};

    bool isFriend = true;                                    // these are shown, not the others
    stage::Ref<FriendInvitationItem> m_friendInvitationItem; // copied for each
    stage::Ref<stage::Text> m_title;
    stage::Ref<stage::Button> m_friendListButton, m_recommendButton, m_refreshButton;

    void OnRefreshButtonClicked() { RefreshLayout(); }
    void OnFriendListButtonClicked() { show(true); }
    void OnRecommendButtonClicked() { show(false); }

    void onWake() override;
    void onEnable() override;

private:
    using Users = std::vector<records::RelationUserInfo>;

    const DialogViewInfo& view() const override;
    void show(bool friends);
    void RefreshLayout(); // not while an answer is awaited
    void fill(const Users& users);

    bool m_isRefreshing = false;
    std::map<std::string, stage::Ref<FriendInvitationItem>> m_currentItems; // by player

    DESCRIBE(FriendInvitationDialog, base(SheetDialog), m_friendInvitationItem, m_title, m_friendListButton,
             m_recommendButton, m_refreshButton)
};

// Each of its buttons works once, unless the line was dead.
class FriendInvitationItem : public stage::Script {
public:
    static constexpr stage::Color invitedBtnColor{0.80784315f, 0.8235294f, 0.8509804f, 1},
        playingTextColor{1, 0.5411765f, 0, 1}, freeTextColor{0, 0.6666667f, 1, 1};

    stage::Ref<stage::Image> m_avatar;
    stage::Ref<stage::Text> m_nameText, m_statusText;
    stage::Ref<stage::Button> m_inviteButton, m_addButton, m_avatarButton;

    // The game is the one that he plays; empty when he is free.
    void Initialize(const records::RelationUserInfo& user, const std::string& playGame);
    void OnInviteClicked(const stage::Ref<UiTrack>& track);
    void OnAddClicked(const stage::Ref<stage::SceneObject>& button);
    void OnAvatarClicked();

    void onWake() override;

private:
    void paintButtons() const;

    std::string m_userID;
    bool m_hasInvited = false, m_hasAdded = false;

    DESCRIBE(FriendInvitationItem, m_avatar, m_nameText, m_statusText, m_inviteButton, m_addButton, m_avatarButton)
};

void addFriendInvitationDialog();

} // namespace app
