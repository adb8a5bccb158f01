// The screen as it lies behind a menu: out of focus. The engine shows it like one of its textures.
#pragma once
#include "stage/graphics/render_target.h"

namespace render_host::ScreenBlur {

// As large as the screen, and the same for as long as the app runs.
stage::Asset<stage::RenderTarget> blurTex();
// Takes the picture anew. The higher the intensity, the softer it becomes.
void Update(float intensity);

} // namespace render_host::ScreenBlur
