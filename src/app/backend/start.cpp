/*
 * Connects the session's signals and two pushed messages of the protocol to the singletons that
 * talk to the backend. A login can come in two ways, as a reply record or as a message, and both
 * end in the same OnLoginReply; the message brings an account along, while the record passes an
 * empty one.
 */
#include "app/backend/start.h"
#include "app/backend/http_request_mgr.h"
#include "app/backend/login_manager.h"
#include "app/shell/session.h"
#include "protocol/conversions.h"
#include "protocol/flat_buffer_api.h"

namespace app {

void startBackend(stage::App&) {
    session().onServer.add([](const std::string& address) {
        GraphQuery::setApiSvr(address);
        HttpRequestMgr::SetApiSvr(address);
    });
    session().onCommonHeaders.add(GraphQuery::SetHttpHeader);
    session().onLogin.add(
        [](const records::LoginReply& reply) { LoginManager::Instance()->loginBase->OnLoginReply(reply, ""); });

    using namespace protocol;
    using namespace protocol::FlatBufferApi;
    RegisterAsync(sAsyncContent::sLoginInfo, [](const sAsyncProtocol& message) {
        const auto& login = contentOf<sLoginInfo>(message);
        LoginManager::Instance()->loginBase->OnLoginReply(Create(login), readText(login.account()));
    });
    RegisterAsync(sAsyncContent::sLogout, [](const sAsyncProtocol&) { LoginManager::Instance()->DoLogoutFinish(); });
}

} // namespace app
