// Materials for avatars that are imported from glTF files. Such a file says in the extras of a material what it is to
// be:
//
//     {"shader": "Vorko/Character/V4_1/Body", "parameters": {"_MainColor": [1, 1, 1, 0.5], "_BaseMap": "skin"}}
//
// with "material" for the name of a material asset. A text among the parameters names a texture of the file.
#pragma once
#include "stage/core/json.h"
#include "stage/graphics/material.h"
#include "stage/graphics/texture.h"
#include <functional>

namespace graphics {

class AvatarMaterialGenerator {
public:
    using Material = stage::Asset<stage::Material>;
    using FindTexture =
        std::function<stage::Asset<stage::Texture>(const std::string& assetid, stage::ColorSpace space)>;

    Material GetDefaultMaterial() const;
    static Material GetMaterialByShader(const std::string& shaderName); // none when there is no such shader
    Material GenerateMaterial(const std::string& name, const stage::Json& extras, const FindTexture& find) const;
};

} // namespace graphics
