#pragma once

namespace stage {
class App;
}

namespace ui {

// What games put on the screen and into the world: the sandbox's own widgets, and the pages that they lay out
// themselves.
void startWidgets(stage::App& app);

} // namespace ui
