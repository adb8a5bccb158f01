// What developers lay over a game goes with it, or it would cover the page of games and take its taps. In the editor it
// stays.
#pragma once
#include "host/sandbox_manager.h"
#include "settings/setting.h"

namespace diagnostics {

template <class Tool> void closeWithGame(Tool& tool, std::type_identity_t<void (*)(Tool&)> close) {
    const auto host = host::SandboxManager::instance();
    if (!host) return;
    host->sandboxQuitHandler.add([tool = stage::Ref(&tool), close](const auto&) {
        if (tool && settings::setting().OnlyPlayer) close(*tool);
    });
}

} // namespace diagnostics
