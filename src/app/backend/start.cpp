#include "app/backend/start.h"
#include "app/backend/login_manager.h"
#include "protocol/conversions.h"
#include "protocol/flat_buffer_api.h"

namespace app {

void startBackend(stage::App&) {
    using namespace protocol;
    using namespace protocol::FlatBufferApi;
    RegisterAsync(sAsyncContent::sLoginInfo, [](const sAsyncProtocol& message) {
        const auto& login = contentOf<sLoginInfo>(message);
        LoginManager::Instance()->loginBase->OnLoginReply(Create(login), readText(login.account()));
    });
    RegisterAsync(sAsyncContent::sLogout, [](const sAsyncProtocol&) { LoginManager::Instance()->DoLogoutFinish(); });
}

} // namespace app
