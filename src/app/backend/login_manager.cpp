/*
 * Keeps the state of the login and gives the player's token to both clients of the backend. A
 * login reply passes through LoginBase::OnLoginReply, which decides whether the player is still
 * the same, then stores token, account and user; OnPostLogin tells the listeners. Each logout ends
 * in DoLogoutFinish, which also runs when another player's reply arrives while someone is signed
 * in.
 */
#include "app/backend/login_manager.h"
#include "app/backend/http_request_mgr.h"
#include "app/backend/native_login.h"
#include "app/shell/session.h"
#include "foundation/data_info.h"
#include "settings/setting.h"
#include "stage/device/platform.h"
#include "stage/scene/scenes.h"

namespace app {

namespace {

// Each client holds its own copy, so both must change together. An empty token means signed out.
void useToken(const std::string& token) {
    GraphQuery::state().s_userToken = token;
    HttpRequestMgr::state().s_userToken = token;
}

} // namespace

bool LoginManager::IsLoginByWeb() { return !settings::setting().NativePlayerHub; }

void LoginManager::OnInitialize() {
    if (IsLoginByWeb()) return;
    loginBase = stage::findComponent<NativeLogin>();
    if (!loginBase) loginBase = object()->add<NativeLogin>();
}

// State and token change before the events are raised, so listeners already find the player gone.
void LoginManager::DoLogoutFinish(eLoginState next) {
    state = next;
    useToken("");
    ++GraphQuery::state().signOuts;
    GraphQuery::CancelRequest(m_logoutRequest); // its answer would sign out the next one
    onLogoutFinishEvent();
    onPostLogoutFinishEvent();
}

void LoginManager::StartLogoutAvatar(GraphQuery::MessageArriveDeletegate logoutCallback, const OptText& uiStack) {
    if (state == eLoginState::eLoggingOut && !m_logoutRequest) return; // it was answered: the player is as good as out
    state = eLoginState::eLoggingOut;
    // Asked again while a request is still running, it drops that one, so that only the newest
    // answer counts.
    GraphQuery::CancelRequest(m_logoutRequest);
    m_logoutRequest = GraphQuery::BeginRequest(GraphQuery::MessageType::eLogout,
                                               GraphQuery::CreateLogout(firebase, uiStack), std::move(logoutCallback));
}

void LoginBase::OnLoginReply(const std::optional<records::LoginReply>& loginReply, const OptText& account) {
    if (!loginReply) return;
    const auto& former = session().userInfo();
    auto user = loginReply->userInfo;
    const auto manager = LoginManager::Instance();
    // With player 7 signed in, a reply without a user ID keeps 7's data and just renews the token.
    // A reply for player 9 first finishes 7's logout, then goes on as 9's login.
    if (manager->isLoggedIn() && former) {
        if (!user || !stage::hasText(user->userID))
            user = former; // he has a new key, no more
        else if (former->userID != user->userID)
            manager->DoLogoutFinish(eLoginState::eLogging);
    }
    // This must follow DoLogoutFinish, which leaves the state at eLogging and empties the token.
    manager->state = eLoginState::eLoggedIn;
    m_token = loginReply->token;
    m_account = account;
    useToken(loginReply->token.value_or(""));

    session().setUserInfo(std::move(user));
    // Server time and the device's clock are stored as a pair, taken at one moment. A timestamp
    // below 1 leaves the former pair untouched.
    if (loginReply->svrInfo && loginReply->svrInfo->unixTimestamp >= 1) {
        session().ServerTimeInLogin = loginReply->svrInfo->unixTimestamp;
        session().GameTimePassedInLogin = stage::platform().clock.realTime();
    }
}

void LoginBase::OnPostLogin() {
    GraphQuery::CancelRequest(m_goldRequest); // of who was here before
    // While the stores examine the app, it shows the player's gold itself.
    if (settings::setting().IsApproval())
        m_goldRequest = GraphQuery::SendRequest<records::MyAccountInfo>(
            GraphQuery::CreateQueryMyself(), "queryMyself", [](const GraphQLResult<records::MyAccountInfo>* result) {
                if (result && result->data)
                    foundation::CurrencyDataInfo::Instance().RefreshCurrencyData(foundation::ECurrencyType::Glod,
                                                                                 result->data->goldCash);
            });
    // Raised at once, without waiting for the gold.
    onPostLogin();
}

} // namespace app
