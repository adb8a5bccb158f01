// Makes materials from the engine's material sets and keeps them. Renderers whose sets differ only in the values of
// their parameters share one material and keep the values in blocks of their own. Shaders that declare
// `_SRPBatchEnable` want the values in the material: then each object gets its own.
#pragma once
#include "engine_api/records.h"
#include "foundation/singleton.h"
#include "render_host/materials/material_key.h"
#include "render_host/materials/material_param_set.h"
#include "stage/graphics/material.h"
#include <functional>
#include <unordered_map>

namespace stage {
class Renderer;
class RenderTarget;
} // namespace stage

namespace render_host {

class MaterialManager : public foundation::Singleton<MaterialManager> {
public:
    using Material = stage::Asset<stage::Material>;
    using Set = engine::sMaterialParamSet;

    static constexpr int SightViewQueue = 1900, GeometryQueue = 2000, TransparentQueue = 3000;
    static constexpr const char *SoftParticleOn = "_SOFT_PARTICLE_ON", *SoftParticleOff = "_SOFT_PARTICLE_OFF";
    enum class MaterialSurfaceType { Opaque, TransparentCutout, Transparent, Max };

    const Material& defaultMaterial();
    const stage::Asset<stage::Texture>& fallbackTexture();
    const Material& DecalMaterial() const { return m_decalMaterial; }
    const Material& DeferredDecalMaterial() const { return m_deferredDecalMaterial; }
    // Stands last among the materials of what no decal is to touch.
    const Material& DeferredDecalFilterMaterial() const { return m_deferredDecalFilterMaterial; }
    const Material& DeferredDecalTexArrayMaterial() const { return m_deferredDecalTexArrayMaterial; }

    // Shared by all whose keys are equal.
    Material GetMaterial(MaterialKey key);
    Material GetMaterialByShader(const Set& set) { return GetMaterial(MaterialKey::FromMaterialParamSet(set)); }
    // Not kept. A shader that is missing gives a copy of the default material.
    Material CreateMaterial(const MaterialKey& key);
    static void UpdateMaterialStatus(stage::Material& material, const MaterialKey& key);
    // From then on, keys like theirs give the default material and the assets for plants, voxels and mere shadows.
    void CreateSceneMaterials();
    // Of a material that is kept. False when there is none with this value.
    bool IsKeywordEnable(std::int64_t keyValue, const std::string& keyword) const;
    // A copy of the material asset of that name, shared by all who ask for it; none when it is missing. The name may
    // end with `SoftParticleOn` or `SoftParticleOff`.
    Material GetMaterial(const std::string& name, MaterialSurfaceType surface);

    // One object's own, by the number of its scene object, brought up to date with the key.
    Material GetEntityMaterial(std::int32_t instanceId, const MaterialKey& key);
    Material GetEntityMaterial(std::int32_t instanceId, const Set& set) {
        return GetEntityMaterial(instanceId, MaterialKey::FromMaterialParamSet(set));
    }
    void RemoveEntityMaterial(std::int32_t instanceId);
    // Another scene object presents the entity from now on.
    void MoveEntityMaterial(std::int32_t from, std::int32_t to);

    // Whether the set's values go to the renderer's block.
    static bool useMaterialPropertyBlock(const Set& set);
    // Whether a material has values of its own for one object.
    static bool IsSRPBatchMaterial(const Material& material);

    // Whether the pictures of its objects may lie in texture arrays.
    static bool CanUseTextureArray(native::eMaterialType type);

    static void SetTransparent(stage::Material& material);
    static void SetTransparentCutout(stage::Material& material);

    // A shader may have a function of its own in place of the general way of applying a set.
    using UpdateMaterialParam = std::function<void(const Set&, stage::Renderer&, stage::PropertyBlock&)>;
    void RegisterMaterialUpdateFunc(const std::string& shader, UpdateMaterialParam function);
    bool ExistMaterialFunc(const std::string& shader) const { return dicMaterialUpdateFuncs.contains(shader); }
    bool ExecuteMaterialFunc(const std::string& shader, const Set& set, stage::Renderer& renderer,
                             stage::PropertyBlock& block) const;

    // Sets with all their values, for users without a renderer: see conversions.cpp.
    // The shared material itself takes the values. None when the shader is missing.
    Material GetMaterialFromParameterSet_BuildIn(const Set& set);
    // A new one for each call.
    Material convertMaterial(const Set& set);
    static MaterialParamSet ConvertToVRPMaterialParam(const Set& set);

    // A square picture with sides of `size` pixels.
    static stage::Asset<stage::RenderTarget> ReduceSize(const stage::Asset<stage::Texture>& texture, int size);
    // Into a level of the target's size.
    static void CopyRTtoTex(const stage::Asset<stage::RenderTarget>& target, stage::Texture& texture, int level);

protected:
    void OnInitialize() override;

private:
    struct HashKey {
        std::size_t operator()(const MaterialKey& key) const { return std::size_t(key.keyValue); }
    };
    struct NamedMaterial {
        Material opaque, transparent;
    };

    Material m_DefaultMaterial;
    stage::Asset<stage::Texture> m_FallbackTexture;
    Material m_deferredDecalMaterial, m_deferredDecalFilterMaterial, m_deferredDecalTexArrayMaterial, m_decalMaterial;
    std::unordered_map<std::string, UpdateMaterialParam> dicMaterialUpdateFuncs;
    std::unordered_map<std::string, NamedMaterial> m_materialAssets;
    std::unordered_map<MaterialKey, Material, HashKey> vorkoMaterials;
    std::unordered_map<std::int32_t, Material> m_entitiesMaterials;
};

} // namespace render_host
