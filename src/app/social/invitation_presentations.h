// Where invitations come up: in the client's own UI, or, while no game runs, in the host shell's.
#pragma once
#include "app/social/notifications.h"

namespace app {

class ITeamInvitatation {
public:
    virtual ~ITeamInvitatation() = default;
    virtual void AddInvitation(const records::InviteMsg& invitation, const std::string& json) = 0;
    virtual void AddErrorMessage(const std::string& text) = 0;
    virtual void DestroyInvitationMessage(const std::string& inviteID) = 0;
    virtual void DestroyErrorMessage() = 0;
};

class TeamInvitationBase : public stage::Script, public ITeamInvitatation {
public:
    stage::Ref<IInvitationMsgOperations> operations; // get the player's answers
    virtual void DestroyAll();                       // all that is shown here

protected:
    // Asks for an answer. The game's picture is kept under the key.
    void showDialog(const records::InviteMsg& invitation, const OptText& iconKey) const;
};

class TeamInvitationStandaloneImp : public TeamInvitationBase {
public:
    void AddInvitation(const records::InviteMsg& invitation, const std::string& json) override;
    void AddErrorMessage(const std::string& text) override;
    void DestroyInvitationMessage(const std::string& inviteID) override;
    void DestroyErrorMessage() override;
};

class TeamInvitationAndroidImp : public TeamInvitationBase {
public:
    void AddInvitation(const records::InviteMsg& invitation, const std::string& json) override;
    void AddErrorMessage(const std::string& text) override;
    void DestroyInvitationMessage(const std::string& inviteID) override;
    void DestroyErrorMessage() override;
    void DestroyAll() override;

    // What the player does with an invitation that the host shell shows; each gets it as JSON.
    void joinInvitation(const std::string& invitation);
    void rejectInvitation(const std::string& invitation);
    void closeInvitation(const std::string& invitation);
    void backgroundClick(const std::string& invitation);
    void addAutoDestroy(const std::string& invitation); // {"inviteID", "duration"}: rejects it after these seconds
    std::function<void(const stage::Json&)> onBgClick;

    void onWake() override;

private:
    OptText uiStack(const char* button, const char* page) const;
    void reject(const std::string& invitation, const OptText& uiStack);
    void keepFromExpiring(const std::string& inviteID);

    std::map<std::string, stage::Ref<stage::SceneObject>> m_delayTaskObjDictionary; // each ends one invitation

    DESCRIBE(TeamInvitationAndroidImp, operation(joinInvitation), operation(rejectInvitation),
             operation(closeInvitation), operation(backgroundClick), operation(addAutoDestroy))
};

// To the host shell, which has no place for invitations yet: they are noted.
namespace TeamInvitationAndroidBridge {

inline constexpr const char* TAG = "TeamInvitationAndroidBridge";
void AddInvitation(const std::string& invitation, bool autoDestroy, int duration);
void AddErrorMessage(const std::string& text);
void DestroyInvitation(const std::string& inviteID);
void DestroyErrorMessage();

} // namespace TeamInvitationAndroidBridge
} // namespace app
