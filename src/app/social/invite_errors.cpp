#include "app/social/invite_errors.h"
#include "app/texts/localization_keys.h"
#include "app/texts/localization_manager.h"
#include "foundation/event_bus.h"

namespace app {

void broadcastInviteError(std::int32_t code) {
    foundation::EventUtil::Broadcast(foundation::EventUtil::EventType::kInviteErrors,
                                     {localized(AppLocalizationKey::getErrorCodeKey(code).c_str())});
}

void broadcastInviteErrors(GraphQuery::Status status, const std::string& answer) {
    if (status != GraphQuery::Status::Complete) return;
    std::optional<std::int32_t> code;
    stage::guard("an answer to an invitation", [&] {
        const stage::Json error = stage::Json::parse(answer)["errors"][0];
        if (error.present()) code = error["extensions"]["errcode"].as<std::int32_t>();
    });
    if (code) broadcastInviteError(*code);
}

} // namespace app
