#include "render_host/textures/platform_texture_container.h"
#include "stage/scene/of_app.h"

namespace render_host {

PlatformTextureContainer& PlatformTextureContainer::Instance() { return stage::ofApp<PlatformTextureContainer>(); }

PlatformTextureContainer::Texture PlatformTextureContainer::findTexture(int id) const {
    const auto found = m_textures.find(id);
    return found == m_textures.end() ? nullptr : found->second.texture;
}

graphics::VRPTexture* PlatformTextureContainer::findAvatarTexture(int id) {
    const auto found = m_textures.find(id);
    return found == m_textures.end() ? nullptr : &found->second;
}

PlatformTextureContainer::Texture PlatformTextureContainer::findCubemap(int id) const {
    const auto found = m_cubemaps.find(id);
    return found == m_cubemaps.end() ? nullptr : found->second;
}

} // namespace render_host
