// The player's login. The host shell signs the player in and out; the engine hands on what it says.
#pragma once
#include "app/backend/graph_query.h"
#include "foundation/singleton.h"
#include "stage/core/event.h"

namespace app {

ENUMERATION(eLoginState, eNotLogin, eLogging, eLoggedIn, eLoggingOut, eLoggedOut, eLogInFailed)

// A way to sign in.
class LoginBase : public stage::Script {
public:
    stage::Event<> onPostLogin; // the player is signed in

    virtual void StartLogout(const OptText& uiStack) = 0;
    // Without a reply nothing happens.
    virtual void OnLoginReply(const std::optional<records::LoginReply>& loginReply, const OptText& account);

    const OptText& token() const { return m_token; }
    const OptText& account() const { return m_account; }

private:
    OptText m_token = "", m_account = "";
};

class LoginManager : public foundation::BehaviourSingleton<LoginManager> {
public:
    eLoginState state = eLoginState::eNotLogin;
    bool isLoggedIn() const { return state == eLoginState::eLoggedIn; }
    bool isLogging() const { return state == eLoginState::eLogging; }
    stage::Ref<LoginBase> loginBase;

    // The player is signed out. Both are raised then, in this order.
    stage::Event<> onLogoutFinishEvent;
    stage::Event<> onPostLogoutFinishEvent;

    void StartLogout(const OptText& uiStack) { loginBase->StartLogout(uiStack); }
    void DoLogoutFinish();
    // Signs out without the host shell, where the backend alone knows of the login.
    void StartLogoutAvatar(GraphQuery::MessageArriveDeletegate logoutCallback, const OptText& uiStack);
    OptText firebase; // token of the push messages, for that

protected:
    void OnInitialize() override;
};

} // namespace app
