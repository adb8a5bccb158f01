// What others want of the player: their invitations, and the state of his squad. It shows them, and sends his answers.
#pragma once
#include "app/social/invitation_presentations.h"
#include "app/social/message_manager.h"
#include <set>

namespace app {

class TeamInvitationMessage : public MessageBase, public IInvitationMsgOperations {
public:
    enum class eInternalState { kIdle, kActive };

    void BeginRequest() override;
    void EndRequest() override;
    eInternalState state = eInternalState::kIdle;

    // Of the platform. Rooms of the squad are always shown by the first.
    stage::Ref<TeamInvitationStandaloneImp> m_standaloneImp;
    stage::Ref<TeamInvitationAndroidImp> m_androidImp;
    TeamInvitationBase& imp() const;

    // {"data": {"squadInfoVersion", "inviteMsg": {"version", "inviteList"}, "squadMyInviteInfo"}}, each of them if
    // there is news. As long as the invitations have the same version, those of squads are not looked at either.
    void ProcessJsonData(const OptText& data);

    std::optional<records::SquadMyInviteInfoReply> m_squadMyInviteInfoReply; // the squads that want him

    // Accepted, the invitation leads into its game, unless the player wants to be elsewhere when the backend agrees. If
    // the line is dead, it comes up again.
    // Each is rejected once until the next news.
    void Accept(const records::InviteMsg& invitation, const OptText& uiStack) override;
    void Reject(const records::InviteMsg& invitation, const OptText& uiStack) override;
    // Where he has answered: the host shell has no place for messages.
    void AddErrorMessage(const std::string& text) const { m_standaloneImp->AddErrorMessage(text); }

    void onWake() override;

private:
    void OnReceive(GraphQuery::Status status, const std::string& text) const;
    void readSquad(const stage::Json& data);
    bool readInvitations(const stage::Json& data); // false: these are known
    void readSquadInvitations(const stage::Json& data);
    void receive(const records::InviteMsg& invitation, const std::string& json);
    void tellVersions() const;
    void forgetAccepted() { GraphQuery::CancelRequest(m_accepting); }
    void OnAccepted(const records::InviteMsg& invitation, const OptText& uiStack,
                    const GraphQLResult<records::CodeMessage>* result) const;

    std::string inviteMsgVersion = "0", squadInfoVersion;
    std::set<std::string> m_shown; // invitations, by id
    stage::Running m_accepting;
    std::map<std::string, std::shared_ptr<bool>> rejectMap; // by invitation: whether the backend has answered
};

} // namespace app
