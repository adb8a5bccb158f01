// A material as those see it who merge many into one: its shader, its switches, and values by name.
#pragma once
#include "stage/graphics/shader.h"

namespace stage {
class Material;
}

namespace render_host {

enum class ShaderVariantType { eColor, eVector, eFloat, eInt, eTexture };

struct MaterialParam {
    std::string name; // of the shader's property
    ShaderVariantType shaderVariantType{};
    // The one that the type names.
    float floatValue = 0;
    int intValue = 0;
    stage::Color colorValue{0, 0, 0, 0}; // linear
    stage::Vector4 vectorValue;
    stage::Asset<stage::Texture> textureValue;
};

struct MaterialParamSet {
    std::string materialName, shaderName;
    std::vector<MaterialParam> parameters;
    std::vector<std::string> keywords;
    int m_cullMode = 0, m_srcBlend = 0, m_dstBlend = 0;
    int renderQueue = 0;
    std::int64_t keyValue = 0; // 0: not computed yet

    static MaterialParamSet FromMirelMaterial(const stage::Material& material);
    static ShaderVariantType Convert(stage::PropertyKind kind);

    // The same for all sets that agree in shader, keywords, culling, blending and queue.
    std::int64_t GetMaterialKey();
};

} // namespace render_host
