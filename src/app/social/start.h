// Registers what the client shows of other players.
#pragma once

namespace stage {
class App;
}

namespace app {

void startSocial(stage::App& app);
// The objects of the first scene.
void addSocial();

} // namespace app
