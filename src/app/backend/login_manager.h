// The player's login. The host shell signs the player in and out, or a web page does (web_login.h); the engine hands on
// what they say.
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
    virtual void DeleteCookie() {} // what the phone keeps of the login

    const OptText& token() const { return m_token; }
    const OptText& account() const { return m_account; }

protected:
    void OnPostLogin();

    OptText m_token = "", m_account = "";

private:
    stage::Running m_goldRequest;
};

class LoginManager : public foundation::BehaviourSingleton<LoginManager> {
public:
    eLoginState state = eLoginState::eNotLogin;
    bool isLoggedIn() const { return state == eLoginState::eLoggedIn; }
    bool isLogging() const { return state == eLoginState::eLogging; }
    static bool IsLoginByWeb();      // else by the host shell
    stage::Ref<LoginBase> loginBase; // that of the web puts itself here when it wakes

    // The player is signed out. Both are raised then, in this order. The state is `eLogging` meanwhile if another
    // player takes his place, which nobody has asked for.
    stage::Event<> onLogoutFinishEvent;
    stage::Event<> onPostLogoutFinishEvent;

    void StartLogout(const OptText& uiStack) { loginBase->StartLogout(uiStack); }
    void DoLogoutFinish(eLoginState next = eLoginState::eLoggedOut);
    // Signs out without the host shell, where the backend alone knows of the login. A network may lose the request:
    // asked once more, it sends another in its place.
    void StartLogoutAvatar(GraphQuery::MessageArriveDeletegate logoutCallback, const OptText& uiStack);
    OptText firebase; // token of the push messages, for that

protected:
    void OnInitialize() override;

private:
    stage::Running m_logoutRequest;
};

} // namespace app
