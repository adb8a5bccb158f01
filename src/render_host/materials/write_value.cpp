/*
 * Looks an id up among the cube maps first and turns to the ordinary textures only when none is
 * there.
 */
#include "render_host/materials/write_value.h"
#include "render_host/textures/platform_texture_container.h"

namespace render_host {

stage::Asset<stage::Texture> textureOf(engine::TextureId id) {
    auto& textures = PlatformTextureContainer::Instance();
    const auto cube = textures.findCubemap(id.value);
    return cube ? cube : textures.findTexture(id.value);
}

} // namespace render_host
