#include "app/backend/native_login.h"
#include "app/shell/sandbox_sdk.h"
#include "host/app_log.h"

namespace app {

void NativeLogin::StartLogout(const OptText&) {
    host::Log::i(host::Log::DefautChannel, "NativeLogin : StartLogout.");
    SandboxSDK::Instance()->EngineMessageToNativeByFlatBuffer(eEngineMessage::msg_logout);
}

void NativeLogin::OnLoginReply(const std::optional<records::LoginReply>& loginReply, const OptText& account) {
    if (!loginReply) return;
    LoginBase::OnLoginReply(loginReply, account);
    OnPostLogin();
}

} // namespace app
