// What of the scene takes part in a bake, and under which names shaders keep the looks of things.
#pragma once
#include "graphics/path_tracing/extracted_material.h"
#include "stage/graphics/additional_data.h"
#include "stage/graphics/compute.h"
#include "stage/graphics/light.h"
#include "stage/graphics/renderer.h"

namespace PathTracing {

enum class LightBakeType { Directional, Point, Spot, Rect, Area, IES, Environment };

// A light as kernels have it. What is no lamp has no `sourceRadius`.
struct LightData {
    stage::Vector3 position;
    float attenuation = 0; // the range
    stage::Vector3 direction;
    float falloffExponent = 0;
    stage::Vector3 color; // linear, with its strength
    std::int32_t flag = 0;
    stage::Vector3 dimension; // scale and offset of a cone's edge, size of the source
    float sourceRadius = 0;
    stage::Vector3 dPdu; // the sides of an area
    float padding1 = 0;
    stage::Vector3 dPdv;
    float padding2 = 0;

    LightBakeType type() const { return LightBakeType(flag & 15); }
    void setType(LightBakeType type) { flag = (flag & ~15) | int(type); }
    bool isMixed() const { return flag & 16; } // drawn as well
    void setMixed(bool mixed) { flag = mixed ? flag | 16 : flag & ~16; }
    bool customFalloff() const { return flag & 32; } // by the exponent
    void setCustomFalloff(bool custom) { flag = custom ? flag | 32 : flag & ~32; }
};
static_assert(sizeof(LightData) == 96);

class SceneExtractor : public stage::SharedAsset {
public:
    using Names = std::vector<std::string>;

    stage::Asset<stage::ComputeShader> customTracingCS; // in place of the usual one
    std::uint32_t layerMask = 1;
    Names albedoTextureNames{"_MainTex", "_BaseMap"}, metallicGlossTextureNames{"_MetallicGlossMap"},
        normalTextureNames{"_BumpMap"}, emissionTextureNames{"_EmissionMap"}, albedoNames{"_BaseColor", "_Color"},
        emissionNames{"_EmissionColor"}, emissionIntensityNames{"_EmissionIntensity"},
        albedoEmissionStrengthNames{"_EmissionStrength"}, metallicNames{"_Metallic"}, glossnessNames{"_Glossiness"};

    // None for a renderer without a material.
    virtual std::optional<ExtractedMaterial> ExtractMaterial(const stage::MeshRenderer& renderer) const;
    // False for a light that is only drawn.
    virtual bool ExtractLight(const stage::Light& light, LightData& data, float defaultLightSource) const;
    // False for one that no ray shall meet.
    virtual bool ExtractRenderer(const stage::Ref<stage::MeshRenderer>& renderer, stage::Ref<stage::MeshRenderer>& out,
                                 stage::Asset<stage::Mesh>& mesh, std::string& meshName) const;

    // The value under the first name that the material has, or else the default.
    static const std::string* FindProperty(const stage::Material& material, const Names& names);
    // A renderer whose block holds anything is asked for that alone: there, the first value that is not zero counts.
    static stage::Asset<stage::Texture> GetTexture(const stage::MeshRenderer& renderer, const Names& names,
                                                   const stage::Asset<stage::Texture>& standard);
    static float GetFloat(const stage::MeshRenderer& renderer, const Names& names, float standard);
    static stage::Color GetColor(const stage::MeshRenderer& renderer, const Names& names, const stage::Color& standard);
};

// "Settings/SceneExtractor", which knows the shaders of games.
void addSceneExtractor();

} // namespace PathTracing
