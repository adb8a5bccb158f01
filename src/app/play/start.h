// Takes the requests to play that the engine gives back of the host shell's messages, and the engine's own.
#pragma once

namespace stage {
class App;
}

namespace app {

void startPlay(stage::App& app);

} // namespace app
