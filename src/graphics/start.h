// What the engine asks of cameras, sky, baked light and quality levels.
#pragma once

namespace stage {
class App;
}

namespace graphics {

void startPresentation(stage::App& app);

} // namespace graphics
