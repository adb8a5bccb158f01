// What the tracer knows of a surface.
#pragma once
#include "graphics/path_tracing/math_util.h"
#include "stage/graphics/texture.h"
#include <memory>

namespace PathTracing {

struct ExtractedTexture {
    stage::Asset<stage::Texture> texture;
    int slice = 0; // of an array
    stage::Vector2 offset{0, 0}, scale{1, 1};

    bool operator==(const ExtractedTexture&) const = default;
};

// See path_tracing.glsl.
enum ShaderID {
    WornAsInGames = 1, // how textures lie on it
    TwoSided = 2,      // its backs are lit, too
    Untinted = 4,      // the colours of its vertices mean something else
    Unseen = 8,        // it only casts shadows
};

struct ExtractedMaterial {
    using Texture = std::shared_ptr<const ExtractedTexture>; // or none

    Texture albedoTex, normalTex, metallicGlossTex, emissionTex;
    stage::Vector3 albedo{1, 1, 1}, emission; // linear
    float metallic = 0, glossness = 0.5f;
    stage::Vector4 uvTileOffset{1, 1, 0, 0}, uvCustomParam, customData;
    int shaderID = 0; // bits of ShaderID

    bool isValid() const { return albedoTex && albedoTex->texture; }
    bool isEmission() const { return !MathUtil::Equal(emission, {}, 0.001f); }

    // Values may differ by what nobody sees; textures must be the same records.
    bool operator==(const ExtractedMaterial& other) const {
        const auto equal = [](const auto& a, const auto& b) { return MathUtil::Equal(a, b, 0.001f); };
        return albedoTex == other.albedoTex && normalTex == other.normalTex &&
               metallicGlossTex == other.metallicGlossTex && emissionTex == other.emissionTex &&
               equal(albedo, other.albedo) && equal(emission, other.emission) && equal(metallic, other.metallic) &&
               equal(glossness, other.glossness) && equal(uvTileOffset, other.uvTileOffset) &&
               equal(uvCustomParam, other.uvCustomParam) && equal(customData, other.customData) &&
               shaderID == other.shaderID;
    }
};

} // namespace PathTracing

// Of what equal ones share exactly.
template <> struct std::hash<PathTracing::ExtractedTexture> {
    std::size_t operator()(const PathTracing::ExtractedTexture& value) const {
        return value.texture.hash() ^ std::size_t(value.slice);
    }
};
template <> struct std::hash<PathTracing::ExtractedMaterial> {
    std::size_t operator()(const PathTracing::ExtractedMaterial& value) const {
        std::int64_t seed = value.shaderID;
        for (const auto& texture : {value.albedoTex, value.normalTex, value.metallicGlossTex, value.emissionTex})
            if (texture)
                PathTracing::MathUtil::HashCombine(seed, int(reinterpret_cast<std::intptr_t>(texture.get()) >> 4));
        return std::size_t(seed);
    }
};
