// Targets that cameras of the engine draw into, and that its pictures show.
#pragma once
#include "foundation/singleton.h"
#include "stage/graphics/render_target.h"
#include <map>

namespace engine {
class sRenderTextureResource;
}

namespace render_host {

// For what is shown before anything is drawn into it: new storage holds whatever the device left there.
void makeEmpty(const stage::Asset<stage::RenderTarget>& target);

class RenderTextureManager : public foundation::BehaviourSingleton<RenderTextureManager>,
                             foundation::SignletonInitOnLoadAttribute {
public:
    static constexpr int InvalidRenderTextureId = -1;
    // The engine's name for the blurred screen.
    int BlurRenderTextureId();

    // The id is a new one each time, or that of the blurred screen.
    int createRenderTexture(const engine::sRenderTextureResource& resource);
    void updateRenderTexture(int id, const engine::sRenderTextureResource& resource);
    void releaseRenderTexture(int id);
    stage::Asset<stage::RenderTarget> getRenderTexture(int id);

private:
    bool isBlurTexture(const engine::sRenderTextureResource& resource);

    int m_avaiableId = 0; // the last one that was given
    std::map<int, stage::Asset<stage::RenderTarget>> m_renderTextures;
    int m_blurRenderTextureId = InvalidRenderTextureId;
};

} // namespace render_host
