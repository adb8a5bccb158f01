// Textures that stand in for missing ones, by shader and property.
#pragma once
#include "foundation/singleton.h"
#include "stage/graphics/texture.h"
#include <map>

namespace graphics {

// A lookup table that is filled once per shader and property and then asked when a material lacks
// a texture.
class TextureManager : public foundation::Singleton<TextureManager> {
public:
    // The first one stays.
    void AddDefaultMirelTexture(const stage::Asset<stage::Texture>& texture, const std::string& property,
                                const std::string& shader) {
        // The key has the shader first, though the parameters begin with the property. Both are
        // strings, so a swapped pair would compile and simply not be found.
        shaderDefaultMirelTexture.emplace(std::pair(shader, property), texture);
    }
    // Null if nothing was added for the pair.
    stage::Asset<stage::Texture> GetShaderDefaultMirelTexture(const std::string& property,
                                                              const std::string& shader) const {
        const auto found = shaderDefaultMirelTexture.find({shader, property});
        return found == shaderDefaultMirelTexture.end() ? nullptr : found->second;
    }

private:
    std::map<std::pair<std::string, std::string>, stage::Asset<stage::Texture>> shaderDefaultMirelTexture;
};

} // namespace graphics
