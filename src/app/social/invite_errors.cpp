/*
 * Turns a backend reply into at most one `kInviteErrors` broadcast.
 */
#include "app/social/invite_errors.h"
#include "app/texts/localization_keys.h"
#include "app/texts/localization_manager.h"
#include "foundation/event_bus.h"
#include "settings/runtime_value.h"

namespace app {

// The backend's own error text comes first; a null or lost reply counts as a network error only
// while running. Any other reply leaves the text empty, and nothing is sent.
void broadcastInviteErrors(const GraphQLReply* result) {
    std::string text;
    if (result && result->hasError())
        text = result->error()->text();
    else if ((!result || result->isLost()) && settings::runtimeValue().isRunning()) // else he may have signed out
        text = localized(AppLocalizationKey::KEY_NETWORK_ERROR);
    if (!text.empty()) foundation::EventUtil::Broadcast(foundation::EventUtil::EventType::kInviteErrors, {text});
}

} // namespace app
