#pragma once

namespace stage {
class App;
}

namespace ui {

// What games put on the screen and into the world.
void startSandboxUi(stage::App& app);

} // namespace ui
