// Textures made by code.
#pragma once

namespace stage {

// Lets resources find "Textures/Skybox/SkyFallback": the sky's own faces as a cube.
void addBuiltinTextures();

} // namespace stage
