// How an invitation comes up over the running game, and the player's answer to it.
#pragma once
#include "app/screens/dialog.h"
#include "app/shell/ui_track.h"
#include "records/social_records.h"
#include "stage/core/json.h"
#include "stage/ui/image.h"

namespace app {

// Takes the answers.
class IInvitationMsgOperations {
public:
    virtual ~IInvitationMsgOperations() = default;
    virtual void Accept(const records::InviteMsg& invitation, const OptText& uiStack) = 0;
    virtual void Reject(const records::InviteMsg& invitation, const OptText& uiStack) = 0;
};

// Shows the picture of the game. Pictures are kept by key while the app runs.
class NotificationBase : public stage::Script {
public:
    stage::Ref<stage::Image> m_iconImg;
    records::InviteMsg inviteMsg;
    stage::Ref<IInvitationMsgOperations> operations;

    void SetIconImage(const std::string& key, const OptText& url);

    void onWake() override { OnInitilize(); }

protected:
    virtual void OnInitilize() {}

    DESCRIBE(NotificationBase, m_iconImg)
};

// Asks whether the player joins. It stays until he answers.
class NotificationDialog : public BackDialog {
public:
    static constexpr const char* path = "Invitation/Prefabs/NotificationDialogPrefab";

    stage::Ref<stage::Text> m_title, m_inviteType, m_content;
    stage::Ref<stage::Image> m_iconImg;
    stage::Ref<stage::Button> m_join, m_nope;
    stage::Ref<IInvitationMsgOperations> operations;

    // Grows from there. None without a template.
    static stage::Ref<NotificationDialog> show(const stage::Ref<stage::SceneObject>& parent, stage::Vector2 place);
    void SetTitle(const std::string& text) { m_title->setText(text); }
    void SetContent(const std::string& text) { m_content->setText(text); }
    void SetIconImage(const stage::Asset<stage::Sprite>& icon); // none is see-through
    void SetInviteInfo(const records::InviteMsg& invitation) { m_inviteInfo = invitation; }
    const records::InviteMsg& invitation() const { return m_inviteInfo; }

    void OnJoinGame(const stage::Ref<UiTrack>& track);
    void OnNopeGame(const stage::Ref<UiTrack>& track);
    bool OnBackEvent() override;

    void onWake() override;

private:
    records::InviteMsg m_inviteInfo;

    DESCRIBE(NotificationDialog, m_title, m_inviteType, m_content, m_iconImg, m_join, m_nope)
};

// A line that asks for nothing. Touched, it becomes the dialog; in time it goes, and that is a no.
class NotificationBg : public NotificationBase {
public:
    static constexpr const char* path = "Invitation/Prefabs/NotificationBg";

    stage::Ref<stage::Text> m_content;
    stage::Ref<stage::Button> m_ground, m_close;
    std::function<void(const stage::Json&)> m_bgClickedHandler; // in the dialog's place

    void SetContent(const std::string& text) { m_content->setText(text); }
    void SetJsonNode(stage::Json invitation) { m_jsonNode = std::move(invitation); }
    void SetDuration(float seconds); // 0: it stays

    void OnBgImgClicked();
    void OnCloseClicked(const stage::Ref<UiTrack>& track);

private:
    void OnInitilize() override;
    void Tick();

    stage::Json m_jsonNode;
    stage::Running m_timer;

    DESCRIBE(NotificationBg, base(NotificationBase), m_content, m_ground, m_close)
};

class NotificationBgError : public stage::Script {
public:
    static constexpr const char* path = "Invitation/Prefabs/NotificationBgError";
    static constexpr double DURATION = 3;

    stage::Ref<stage::Text> content;
    stage::Ref<stage::Button> m_close;
    void SetContent(const std::string& text) { content->setText(text); }
    void OnCloseButtonClicked() { stage::destroy(object()); }

    void onWake() override { m_close->clicked.add({this, &NotificationBgError::OnCloseButtonClicked}); }
    void onStart() override {
        after(DURATION, [this] { OnCloseButtonClicked(); });
    }

private:
    DESCRIBE(NotificationBgError, content, m_close)
};

// The squad goes to another room. The player follows when the seconds are over, unless he has left the squad's game or
// the squad has gone on.
class SquadInviteNotification : public NotificationBase, public BackAction {
public:
    static constexpr const char* path = "Invitation/Prefabs/SquadInviteNotification";
    static constexpr int DURATION = 3;

    stage::Ref<stage::Text> m_content;
    stage::Ref<stage::Image> m_ring; // what is left of the time

    void AcceptInvite();
    bool OnBackEvent() override { return true; }

    void onEnable() override;
    void onDisable() override;
    void onUpdate() override;

private:
    void OnInitilize() override;
    void OnLanguageChange();
    void showCountdown() const;

    int countdown = DURATION;
    double startTime = 0;
    std::string contentStr;

    DESCRIBE(SquadInviteNotification, base(NotificationBase), m_content, m_ring)
};

void addNotifications();

} // namespace app
