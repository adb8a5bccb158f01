// Puts graphics into an app.
#pragma once

namespace stage {

class App;

// Draws each frame, and lets resources find materials, textures, kernels and the built-in meshes
// ("Models/Primitive_Box").
void startGraphics(App& app);

} // namespace stage
