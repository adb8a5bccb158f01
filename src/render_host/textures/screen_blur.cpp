/*
 * Keeps a single target for the blurred screen. It is made and cleared when first asked for, so it
 * can be shown before any Update; each Update fits it to the screen and blurs into it.
 */
#include "render_host/textures/screen_blur.h"
#include "render_host/textures/render_texture_manager.h"
#include "stage/device/platform.h"
#include "stage/graphics/blur.h"
#include "stage/graphics/pipeline.h"
#include "stage/scene/of_app.h"

namespace render_host {

stage::Asset<stage::RenderTarget> ScreenBlur::blurTex() {
    struct Kept {
        stage::Asset<stage::RenderTarget> picture;
    };
    auto& picture = stage::ofApp<Kept>().picture;
    const stage::Int2 size = stage::platform().screen.size();
    if (!picture) {
        picture = stage::makeAsset<stage::RenderTarget>(size.x, size.y);
        makeEmpty(picture);
    }
    return picture;
}

void ScreenBlur::Update(float intensity) {
    // With no target active, the screen itself is the source.
    const auto active = stage::RenderTarget::active();
    const stage::Int2 size = stage::platform().screen.size();
    blurTex()->setSize(size.x, size.y);
    stage::blur(active ? active : stage::screenTarget(), blurTex(), intensity);
}

} // namespace render_host
