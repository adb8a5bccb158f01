// Shows the video of its object in the raw image of the same object.
#pragma once
#include "render_host/textures/render_texture_manager.h"
#include "stage/effects/video_player.h"
#include "stage/scene/scene_object.h"
#include "stage/ui/image.h"

namespace ui {

class VideoPlayerRenderTexture : public stage::Script {
public:
    void onEnable() override {
        texture =
            stage::makeAsset<stage::RenderTarget>(stage::RenderTarget::affordable({.width = 1920, .height = 1080}));
        render_host::makeEmpty(texture);
        object()->component<stage::VideoPlayer>()->targetTexture = texture;
        show();
    }
    void onDisable() override {
        if (texture) texture->destroy();
    }

    void show() const { object()->component<stage::RawImage>()->setTexture(texture); }

private:
    stage::Asset<stage::RenderTarget> texture;
};

} // namespace ui
