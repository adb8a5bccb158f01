/*
 * Registers a callback on the event bus for each type that ListEvent names, and removes those same
 * callbacks when the script is destroyed.
 */
#include "app/screens/ui_view_ctrl.h"

namespace app {

void UiViewCtrl::onWake() {
    for (const EventType type : ListEvent()) {
        const auto hear = [this, type](Arguments arguments) { OnEvent(type, arguments); };
        foundation::EventUtil::Register(type, m_Events.emplace_back(type, hear).second);
    }
    Initialize();
}

void UiViewCtrl::onDestroy() {
    for (const auto& [type, callback] : m_Events) foundation::EventUtil::Remove(type, callback);
    Dispose();
}

} // namespace app
