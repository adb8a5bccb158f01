// The screen as it lies behind a menu: out of focus. The engine shows it like one of its textures.
#pragma once
#include "stage/graphics/render_target.h"

namespace render_host::ScreenBlur {

// The same for as long as the app runs, and as large as the screen was when it was last taken.
stage::Asset<stage::RenderTarget> blurTex();
// Takes the picture anew. The higher the intensity, the softer it becomes.
void Update(float intensity);

} // namespace render_host::ScreenBlur
