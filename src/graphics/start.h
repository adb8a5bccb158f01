// All that stands on the stage's renderer: each folder of this room has its lines there.
#pragma once

namespace stage {
class App;
}

namespace graphics {

void startPresentation(stage::App& app);

} // namespace graphics
