// The textures that the engine has sent, by its own ids. Flat ones and cubes share the ids.
#pragma once
#include "graphics/presentation/vrp_texture.h"
#include <unordered_map>

namespace render_host {

class PlatformTextureContainer {
public:
    using Texture = stage::Asset<stage::Texture>;

    static PlatformTextureContainer& Instance();

    // None for an id that is not there.
    Texture findTexture(int id) const;
    graphics::VRPTexture* findAvatarTexture(int id);
    Texture findCubemap(int id) const;

private:
    std::unordered_map<int, graphics::VRPTexture> m_textures;
    std::unordered_map<int, Texture> m_cubemaps;
};

} // namespace render_host
