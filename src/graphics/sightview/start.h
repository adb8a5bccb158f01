// Connects the fog of what nobody sees with the engine.
#pragma once

namespace graphics {

void startSightView();

} // namespace graphics
