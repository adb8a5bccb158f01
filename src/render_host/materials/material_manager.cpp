/*
 * Makes materials, or finds those made before, and sets how they blend, cull, sort and write
 * depth. Three caches serve different needs: by key for materials shared between objects, by name
 * for assets kept as an opaque and a transparent copy, and by instance id for a material that one
 * object has to itself. What is made for a key or an object gets its settings through
 * UpdateMaterialStatus. A material from the first two caches goes to whoever asks next, so a value
 * written into it reaches all its users.
 */
#include "render_host/materials/material_manager.h"
#include "bindings/render/classes.h"
#include "render_host/textures/character_textures.h"
#include "render_host/textures/texture_manager.h"
#include "stage/core/log.h"
#include "stage/graphics/pipeline_settings.h"
#include "stage/scene/resources.h"
#include <algorithm>

namespace render_host {
namespace {

stage::Asset<stage::Material> load(const char* path) { return stage::loadAsset<stage::Material>(path); }

} // namespace

void MaterialManager::OnInitialize() {
    m_deferredDecalMaterial = load("Materials/Decal/DeferredDecal");
    m_deferredDecalFilterMaterial = load("Materials/Decal/DeferredDecalFilter");
    if (m_deferredDecalFilterMaterial) m_deferredDecalFilterMaterial->setPassOn("filter", false); // until there are any
    m_deferredDecalTexArrayMaterial = load("Materials/Decal/DeferredDecalTexArray");
    m_decalMaterial = load("Materials/Decal/ProjectorDecal");
    if (m_decalMaterial) {
        m_decalMaterial->set("_DecalOffsetTiling", stage::Vector4{1, 1, 0, 0});
        m_decalMaterial->setQueue(2900);
    }
    // GetMaterialFromParameterSet_BuildIn asks for such a default when a set comes without a
    // usable texture.
    TextureManager::Instance().AddDefaultMirelTexture(stage::loadAsset<stage::Texture>("Textures/Skybox/SkyFallback"),
                                                      "_Tex", "Skybox/Cubemap");
    RegisterCharacterTextureArrays40();
}

// Loaded at the first call and kept; a failed load is tried again at the next. The result is
// shared, so code that means to change it takes a copy first, as CreateMaterial does.
const MaterialManager::Material& MaterialManager::defaultMaterial() {
    if (!m_DefaultMaterial) m_DefaultMaterial = load("Materials/Scene/Base");
    return m_DefaultMaterial;
}
const stage::Asset<stage::Texture>& MaterialManager::fallbackTexture() {
    if (!m_FallbackTexture) m_FallbackTexture = stage::loadAsset<stage::Texture>("Textures/fallback");
    return m_FallbackTexture;
}

// The key is a copy, so its sum can be filled in before the search and the key moved into the
// cache afterwards. Equal keys get the very same material.
MaterialManager::Material MaterialManager::GetMaterial(MaterialKey key) {
    MaterialKey::GenerateMaterialKey(key);
    const auto cached = vorkoMaterials.find(key);
    if (cached != vorkoMaterials.end()) return cached->second;
    const Material made = CreateMaterial(key);
    return vorkoMaterials.emplace(std::move(key), made).first->second;
}

bool MaterialManager::IsKeywordEnable(std::int64_t keyValue, const std::string& keyword) const {
    // With just the sum to go by, this walks the cache entry by entry. An unknown sum, an absent
    // keyword and one that is off all give false.
    const auto cached =
        std::ranges::find(vorkoMaterials, keyValue, [](const auto& material) { return material.first.keyValue; });
    if (cached == vorkoMaterials.end()) return false;
    const auto found = cached->first.keyWords.find(keyword);
    return found != cached->first.keyWords.end() && found->second;
}

MaterialManager::Material MaterialManager::CreateMaterial(const MaterialKey& key) {
    const auto shader = stage::Shader::find(key.shaderName);
    // An unknown shader gets a copy of the default material; without the copy, the settings below
    // would be written into the one that others wear.
    const Material material = shader ? stage::makeAsset<stage::Material>(shader) : defaultMaterial()->copy();
    UpdateMaterialStatus(*material, key);
    return material;
}

void MaterialManager::CreateSceneMaterials() {
    const auto keep = [this](const Material& material) {
        // An entry that is already there stays, so of two assets with equal keys the first wins.
        // GetMaterial then answers such a key with the loaded asset and makes nothing new.
        if (material) vorkoMaterials.emplace(MaterialKey::FromMirelMaterial(*material), material);
    };
    keep(defaultMaterial());
    for (const char* name :
         {"Bush", "Grass", "ShadowOnly", "Tree", "Voxel/GrassGround", "Voxel/VoxelBase", "Voxel/VoxelWater"})
        keep(load((std::string("Materials/Scene/") + name).c_str()));
}

// Whatever an earlier key has set and this one leaves to the shader is the shader's again.
void MaterialManager::UpdateMaterialStatus(stage::Material& material, const MaterialKey& key) {
    for (const auto& [keyword, enable] : key.keyWords) material.setKeyword(keyword, enable);
    material.set("_Cull", key.cullMode);
    material.set("_DstBlend", key.dstBlend);
    material.set("_SrcBlend", key.srcBlend);
    if (!material.shader()) return;
    const stage::Shader& shader = *material.shader();
    // FromMaterialParamSet chooses this pair for a transparency from 0 to below 1.
    const bool seenThrough = key.srcBlend == 5 && key.dstBlend == 10;

    int queue = key.renderQueue > 0 ? key.renderQueue : shader.queue;
    // What is blended has to be drawn after the opaque objects: a queue in the opaque range, or
    // one of 5001, becomes TransparentQueue, and one in between stays.
    if (seenThrough && (queue <= stage::lastOpaqueQueue || queue > 5000)) queue = TransparentQueue;
    material.setQueue(queue);
    material.setTag("RenderType", seenThrough                   ? "Transparent"
                                  : key.renderType != "Unknown" ? key.renderType
                                                                : shader.tag("RenderType"));
    // Passes that the key does not name are switched on again, which undoes an earlier key when an
    // object's material is reused.
    for (const stage::ShaderPass& pass : shader.passes)
        material.setPassOn(pass.name, std::ranges::find(key.disablePasses, pass.name) == key.disablePasses.end());
    // The key's zwrite counts for blended materials alone; others return to the default that the
    // shader declares.
    if (const auto* depthWrite = shader.property("_ZWrite"))
        material.set("_ZWrite", seenThrough ? float(key.zwrite) : depthWrite->standard[0].x);
}

MaterialManager::Material MaterialManager::GetMaterial(const std::string& name, MaterialSurfaceType surface) {
    auto found = m_materialAssets.find(name);
    if (found == m_materialAssets.end()) {
        // A marker in the name chooses soft particles and is cut out to get the path. The cache
        // uses the full name, so the variants of one asset have copies of their own.
        const bool softOn = name.find(SoftParticleOn) != name.npos;
        const bool softOff = !softOn && name.find(SoftParticleOff) != name.npos;
        const auto path = softOn    ? stage::replaced(name, SoftParticleOn, "")
                          : softOff ? stage::replaced(name, SoftParticleOff, "")
                                    : name;
        // A failed load is not cached: the next request tries and warns again.
        const Material asset = load(path.c_str());
        if (!asset) {
            stage::logWarning("Material {0} not exist!", name);
            return {};
        }
        const NamedMaterial made{asset->copy(), asset->copy()};
        SetTransparent(*made.transparent);
        if (stage::toLower(made.transparent->name).find("character") != name.npos) {
            made.transparent->setKeyword("_TILE_BASED_LIGHTCULLING", false);
            made.transparent->set("_ZWrite_ex", 1);
        }
        // Without a marker the keyword stays as the asset has it.
        if (softOn || softOff)
            for (const Material& each : {made.opaque, made.transparent}) each->setKeyword("SOFTPARTICLES_ON", softOn);
        found = m_materialAssets.emplace(name, made).first;
    }
    return surface == MaterialSurfaceType::Transparent ? found->second.transparent : found->second.opaque;
}

MaterialManager::Material MaterialManager::GetEntityMaterial(std::int32_t instanceId, const MaterialKey& key) {
    const auto shader = stage::Shader::find(key.shaderName);
    // A new id gets an empty entry here, filled just below. Later calls reuse the material, so a
    // renderer that wears it gets the new key's settings without being given another.
    Material& own = m_entitiesMaterials[instanceId];
    if (!own) {
        own = shader ? stage::makeAsset<stage::Material>(shader) : defaultMaterial()->copy();
        own->name = stage::format("{0}_{1}", instanceId, key.shaderName);
    } else if (shader && own->shader() != shader) {
        stage::logError("Existing material shader name {0} is not same with materialParamSet.shaderName {1}!",
                        own->shader() ? own->shader()->name : "", key.shaderName);
        own->setShader(shader);
    }
    UpdateMaterialStatus(*own, key);
    return own;
}

void MaterialManager::RemoveEntityMaterial(std::int32_t instanceId) {
    if (m_entitiesMaterials.erase(instanceId)) stage::log("RemoveEntityMaterial entity.name = {0}", instanceId);
}

// Moves the entry itself, so the material survives the change of id. If the new id already has
// one, that one stays and the moved one is dropped.
void MaterialManager::MoveEntityMaterial(std::int32_t from, std::int32_t to) {
    auto own = m_entitiesMaterials.extract(from);
    if (!own) return;
    own.key() = to;
    m_entitiesMaterials.insert(std::move(own));
}

// With the batcher on, a shader that cannot be found gives false, so the values then go to a
// material and not to the block.
bool MaterialManager::useMaterialPropertyBlock(const Set& set) {
    if (!stage::PipelineSettings::inForce().srpBatcher) return true;
    const auto shader = stage::Shader::find(set.shaderName().value_or(""));
    return shader && !shader->property("_SRPBatchEnable");
}

bool MaterialManager::IsSRPBatchMaterial(const Material& material) {
    return material && material->has("_SRPBatchEnable") && stage::PipelineSettings::inForce().srpBatcher;
}

// A type counts as fit for a texture array unless it is listed here: kWater gives false, and a
// type new to the engine gives true until it is entered.
bool MaterialManager::CanUseTextureArray(native::eMaterialType type) {
    using enum engine::eMaterialType;
    static constexpr engine::eMaterialType own[] = {kLuminous,     kWater,       kCartoonWater, kRealGlass,
                                                    kFrostedGlass, kBrokenGlass, kRoughCutout,  kSmoothCutout,
                                                    kVertexColor,  kCustom,      KWaterfall};
    return std::ranges::find(own, type) == std::end(own);
}

// The alpha keywords are set as opposites here and in SetTransparentCutout, so a material that
// changes from one kind to the other does not keep both on.
void MaterialManager::SetTransparent(stage::Material& material) {
    material.setTag("RenderType", "Transparent");
    material.set("_SrcBlend", 5);
    material.set("_DstBlend", 10);
    material.set("_ZWrite", 0);
    material.setKeyword("_ALPHABLEND_ON", true);
    material.setKeyword("_ALPHATEST_ON", false);
    material.setQueue(TransparentQueue);
}

void MaterialManager::SetTransparentCutout(stage::Material& material) {
    material.setTag("RenderType", "TransparentCutout");
    material.setKeyword("_ALPHATEST_ON", true);
    material.setKeyword("_ALPHABLEND_ON", false);
    material.setQueue(2450);
}

void MaterialManager::RegisterMaterialUpdateFunc(const std::string& shader, UpdateMaterialParam function) {
    dicMaterialUpdateFuncs[shader] = std::move(function);
}

// False tells the caller that no function is registered for the shader and that the renderer and
// the block are untouched.
bool MaterialManager::ExecuteMaterialFunc(const std::string& shader, const Set& set, stage::Renderer& renderer,
                                          stage::PropertyBlock& block) const {
    const auto found = dicMaterialUpdateFuncs.find(shader);
    if (found == dicMaterialUpdateFuncs.end()) return false;
    found->second(set, renderer, block);
    return true;
}

} // namespace render_host
