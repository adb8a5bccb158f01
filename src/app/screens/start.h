// Registers the templates of the app's own screens, and clears them when a game stops.
#pragma once

namespace stage {
class App;
}

namespace app {

void startScreens(stage::App& app);

} // namespace app
