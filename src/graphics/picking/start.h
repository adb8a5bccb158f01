// Lets the engine ask what lies under a finger.
#pragma once

namespace graphics {

void startPicking();

} // namespace graphics
