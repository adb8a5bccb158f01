#include "app/backend/native_login.h"
#include "app/shell/sandbox_sdk.h"
#include "foundation/data_info.h"
#include "host/app_log.h"
#include "host/setting.h"

namespace app {

void NativeLogin::StartLogout(const OptText&) {
    host::Log::i(host::Log::DefautChannel, "NativeLogin : StartLogout.");
    SandboxSDK::Instance()->EngineMessageToNativeByFlatBuffer(eEngineMessage::msg_logout);
}

void NativeLogin::OnLoginReply(const std::optional<records::LoginReply>& loginReply, const OptText& account) {
    if (!loginReply) return;
    LoginBase::OnLoginReply(loginReply, account);
    OnPostLogin();
    onPostLogin();
}

// While the stores examine the app, it shows the player's gold itself.
void NativeLogin::OnPostLogin() {
    if (!host::setting().IsApproval()) return;
    GraphQuery::SendRequest<records::MyAccountInfo>(
        GraphQuery::CreateQueryMyself(), "queryMyself", [](const GraphQLResult<records::MyAccountInfo>* result) {
            if (result && result->data)
                foundation::CurrencyDataInfo::Instance().RefreshCurrencyData(foundation::ECurrencyType::Glod,
                                                                             result->data->goldCash);
        });
}

} // namespace app
