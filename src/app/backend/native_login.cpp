/*
 * Sends the wish to log out to the host shell as a message, and completes a login when a reply
 * comes.
 */
#include "app/backend/native_login.h"
#include "app/shell/sandbox_sdk.h"
#include "settings/app_log.h"

namespace app {

void NativeLogin::StartLogout(const OptText&) {
    settings::Log::i(settings::Log::DefautChannel, "NativeLogin : StartLogout.");
    SandboxSDK::Instance()->EngineMessageToNativeByFlatBuffer(eEngineMessage::msg_logout);
}

void NativeLogin::OnLoginReply(const std::optional<records::LoginReply>& loginReply, const OptText& account) {
    // Checked here too, else OnPostLogin would run although the base had done nothing.
    if (!loginReply) return;
    LoginBase::OnLoginReply(loginReply, account);
    OnPostLogin();
}

} // namespace app
