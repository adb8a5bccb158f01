// Hears of logins and logouts, which the host shell tells the engine.
#pragma once

namespace stage {
class App;
}

namespace app {

void startBackend(stage::App& app);

} // namespace app
