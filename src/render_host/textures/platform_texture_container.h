// The textures that the engine has sent, by its own ids. Flat ones and cubes share the ids.
#pragma once
#include "render_host/textures/texture_array.h"
#include <unordered_map>

namespace engine {
class sBaseTextureResource;
}

namespace render_host {

class PlatformTextureContainer {
public:
    using Texture = stage::Asset<stage::Texture>;

    static PlatformTextureContainer& Instance();

    // None for an id that is not there. One that was left in a texture array alone is copied out of it, and stays.
    Texture findTexture(int id);
    // As it is.
    VRPTexture* findAvatarTexture(int id);
    VRPTexture* findAvatarTextureByMirelTex(const Texture& texture);
    Texture findCubemap(int id) const;

    // Gives the id, or -1 for a texture that cannot be shown. Whoever shows the texture of the id sees the new picture;
    // a cube stays as it is. Widgets of the sandbox UI have to be told by `updateUiImage` if its size is another one.
    int internalCreateTexture(const engine::sBaseTextureResource& resource, int id);
    // One of our own making, for an id of the engine.
    void setTexture(int id, const Texture& texture);
    // Nobody shows it any more.
    void releaseTexture(int id);
    // Gives a texture that is there the picture of another.
    void refillTexture(int id, const stage::Texture& picture);

private:
    static void filled(VRPTexture& entry, const Texture& texture);

    std::unordered_map<int, VRPTexture> m_textures;
    std::unordered_map<int, Texture> m_cubemaps;
};

} // namespace render_host
