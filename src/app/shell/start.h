// Takes what the engine gives back of the host shell's messages.
#pragma once

namespace stage {
class App;
}

namespace app {

void startShell(stage::App& app);

} // namespace app
