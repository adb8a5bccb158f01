// What one presented object adds to the materials that it shares with others.
#pragma once
#include "engine_api/records.h"
#include "stage/graphics/material.h"
#include "stage/scene/script.h"
#include <optional>

namespace render_host {

class MaterialBlockComponent : public stage::Script {
public:
    enum class UVSpaceType { useMeshUV, localSpace, worldSpace }; // as the engine's `eUVSpreadType`
    enum class PrimitiveScaleType { primitive, torus, capsule };

    struct MaterialParameterSet {
        stage::Color m_color = stage::Color::white;
        float m_emissionIntensity = 1;
        float m_smoothness = 0;
        float m_metallic = 0;
        native::eMaterialType m_materialType{};
        stage::Vector4 m_uvParams{1, 1, 0, 1}; // how often the texture repeats; sine and cosine of its turn
        stage::Vector4 m_uvOffsets;
        float vertexColorScalar = 0;
        bool isMesh = false; // shows a mesh of the engine, not a basic shape
        int meshTextureId = -1, normalTextureId = -1;
        bool m_useSrpBatch = false; // the values stand in a material of its own, not in the block
        bool isVisible = false;     // to any camera, in the last frame
        UVSpaceType uvSpaceType = UVSpaceType::useMeshUV;
        PrimitiveScaleType scaleType = PrimitiveScaleType::primitive;
    };

    MaterialParameterSet matParamSet;
    bool areParticles = false; // of an effect whose material may change with their age
    // Reaches the renderer when it is applied to it (`setBlock`).
    stage::PropertyBlock materialPropertyBlock;

    // Of lines and trails, whatever their material says: how often the texture repeats, and where it starts.
    std::optional<stage::Vector4> texturePlacement;
    void placeTexture(const stage::Material& material, stage::PropertyBlock& values) const {
        if (texturePlacement)
            values.set(material.has("_MainTex") ? "_MainTex_ST" : "_MainTexture_ST", *texturePlacement);
    }

    void onSeen(bool seen) override { matParamSet.isVisible = seen; }
    void onDisable() override { matParamSet.isVisible = false; }
};

} // namespace render_host
