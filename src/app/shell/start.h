// Takes what the engine has for the host shell, and what it gives back of the shell's messages.
#pragma once

namespace stage {
class App;
}

namespace app {

void startShell(stage::App& app);

} // namespace app
