/*
 * Listens for the end of the login before it asks for the page, so that even an answer during the
 * broadcast is heard.
 */
#include "app/start_up/web_login_flow.h"

namespace app {

using foundation::EventUtil::EventType;
namespace EventUtil = foundation::EventUtil;

void WebLoginFlow::Start() {
    if (settings::setting().IsElectronEditor) return End();
    EventUtil::Register(EventType::kSetLoginFlowEnd, {this, &WebLoginFlow::OnLoginFlowEnd});
    EventUtil::Broadcast(EventType::kLoginUiPage);
}
WebLoginFlow::~WebLoginFlow() { EventUtil::Remove(EventType::kSetLoginFlowEnd, {this, &WebLoginFlow::OnLoginFlowEnd}); }

} // namespace app
