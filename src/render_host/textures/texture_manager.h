// The texture arrays, and which property of which shader reads which. Also textures that stand in for missing ones.
#pragma once
#include "foundation/singleton.h"
#include "render_host/textures/texture_array.h"
#include <deque>
#include <map>
#include <unordered_map>

namespace stage {
class Material;
}

namespace render_host {

class TextureManager : public foundation::Singleton<TextureManager> {
public:
    using Texture = stage::Asset<stage::Texture>;
    using Key = const TextureArrayKey*;
    using Array = std::shared_ptr<VRPTextureArray>;

    static constexpr int TextureMinimumSize = 16;

    // The one that agrees in everything, as large as it was made first.
    Key RegisterTextureKey(const TextureArrayKey& key, int maxSlice);
    // The first shared one into which such textures fit.
    Key GetTextureArrayKey(const TextureArrayKey& wanted) const;
    Key GetTextureArrayKey(const std::string& shader, const std::string& property) const;
    void RegisterShaderTextureArrayKey(const std::string& shader, const std::string& property, Key key);
    // And the shader finds the key's array by the property's name with "Array" behind it.
    void RegisterShaderTextureArrayKey(stage::Material& material, const std::string& property, Key key,
                                       bool globalTexture);
    Texture GetTextureArray(Key key) const;

    // The slice, or -1. A texture that only waited for this is gone afterwards, but for the copy.
    int AddTexture(VRPTexture& texture, Key key);
    int AddTexture(VRPTexture& texture, const std::string& shader, const std::string& property) {
        return AddTexture(texture, GetTextureArrayKey(shader, property));
    }
    // One that lies in no array is added. False for one that lies elsewhere then.
    bool EnsureInArray(VRPTexture& texture, Key key);
    bool CanAddTexture(const VRPTexture& texture, Key key) const;
    // True as well where there is no array to add it to.
    bool CanAddTexture(const VRPTexture& texture, const std::string& shader, const std::string& property) const;
    // All at once. Those that lie in an array already are taken out of the list.
    bool CanAddTextures(std::vector<const VRPTexture*>& textures, const std::string& shader,
                        const std::string& property) const;
    void RemoveTexture(VRPTexture& texture); // nobody shows it any more
    // Gives one that is gone back its pixels.
    void CopyTextureFromTextureArray(VRPTexture& texture) const;

    // The first one stays.
    void AddDefaultMirelTexture(const Texture& texture, const std::string& property, const std::string& shader) {
        shaderDefaultMirelTexture.emplace(std::pair(shader, property), texture);
    }
    Texture GetShaderDefaultMirelTexture(const std::string& property, const std::string& shader) const;
    // The same in the array of shader and property. None where there is no array.
    VRPTexture* AddDefaultTextureToArray(const Texture& texture, const std::string& property,
                                         const std::string& shader);
    VRPTexture* GetShaderDefaultTexture(const std::string& property, const std::string& shader) const;

    // Arrays of one owner, by its id. A new one when there is none so large.
    Array CreateNonSharedTextureArray(int id, Key key, int maxSlices);
    Array GetNonSharedTextureArray(int id, Key key) const;
    std::vector<Array> GetAllNonSharedTextureArray(int id) const;
    VRPTextureArray::Place AddTextureToNonShared(int id, VRPTexture& texture, const std::string& shader,
                                                 const std::string& property);
    void ReleaseNonSharedTextureArray(int id);
    void ClearTextureArraySlices(int id);

    // Of what the engine does not know. The first texture of an id stays.
    VRPTexture& GenerateVRPTexture(int id, const Texture& texture, bool autoDelete);
    void Release();

private:
    using Pair = std::pair<std::string, std::string>; // shader and property

    Array arrayOf(Key key) const;

    std::deque<TextureArrayKey> m_textureArrayKeys;
    std::map<Pair, Key> shaderTextureArrayKey;
    std::unordered_map<Key, Array> textureArrays;
    std::map<std::pair<int, Key>, Array> m_nonSharedTextureArrays;
    std::map<Pair, Texture> shaderDefaultMirelTexture;
    std::map<Pair, VRPTexture*> shaderDefaultTextures;
    std::map<std::pair<std::size_t, Key>, VRPTexture> shaderDefaultKeyTextures; // by the texture's number
    std::unordered_map<int, VRPTexture> m_textures;
};

} // namespace render_host
