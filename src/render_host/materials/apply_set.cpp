// From a material set of the engine to the renderer of one object.
#include "bindings/render/classes.h"
#include "render_host/materials/material_block_component.h"
#include "render_host/materials/material_manager.h"
#include "render_host/materials/particle_materials.h"
#include "render_host/materials/render_manager.h"
#include "render_host/materials/texture_lists.h"
#include "render_host/materials/write_value.h"
#include "render_host/objects/deferred_decal_projector.h"
#include "render_host/s_mirel_render_api.h"
#include "render_host/textures/texture_manager.h"
#include "stage/core/log.h"
#include "stage/device/platform.h"
#include "stage/effects/particle_renderer.h"
#include "stage/effects/strip_renderers.h"
#include "stage/graphics/texture.h"

namespace render_host {
namespace {

// Where one object's values go: into the block of its renderer, or into its own material.
struct Look {
    stage::Material& material;
    // Names the same object as material when no block is used, since a material can stand in for a
    // block. Neither of the two is owned.
    stage::PropertyBlock& values;

    // In place of one that is missing stands what is registered for the shader, else the material's own or, as none,
    // what the shader declares.
    void setTexture(const std::string& name, engine::TextureId id) const {
        auto texture = textureOf(id);
        // The registered defaults are kept by shader name, so a material without a shader goes
        // straight to its own texture.
        if (!texture && material.shader())
            texture = TextureManager::Instance().GetShaderDefaultMirelTexture(name, material.shader()->name);
        // Where nothing was found but the material knows the name, its own texture is written, so
        // that a block filled earlier doesn't go on showing the former one. A name that the
        // material doesn't know is skipped.
        if (texture || material.has(name)) values.set(name, texture ? texture : material.texture(name));
    }

    // "_MainTex_Tiling" and "_MainTex_Offset" are halves of "_MainTex_ST".
    bool setPlacement(std::string_view name, const stage::Vector4& half) const {
        for (const std::string_view ending : {"_Tiling", "_Offset"}) {
            const auto at = name.find(ending);
            // A name that is nothing but the ending belongs to no texture and is left to be
            // written as a plain vector.
            if (at == name.npos || name == ending) continue;
            // Cuts the ending out and keeps what follows it: "_Detail_Tiling2" becomes
            // "_Detail2_ST".
            const stage::PropertyId id =
                std::string(name.substr(0, at)).append(name.substr(at + ending.size())) + "_ST";
            const auto own = values.own(id).slots;
            // One parameter brings one half, so the other is kept from earlier writes, or else
            // starts as tiling 1, 1 and offset 0, 0. An offset of 0.5, 0.25 on a fresh value gives
            // 1, 1, 0.5, 0.25.
            stage::Vector4 whole = own.empty() ? stage::Vector4{1, 1, 0, 0} : own[0];
            (ending == "_Tiling" ? std::tie(whole.x, whole.y) : std::tie(whole.z, whole.w)) = std::tie(half.x, half.y);
            values.set(id, whole);
            return true;
        }
        return false;
    }
};

// Visits the value of one parameter. The base takes the plain kinds; textures, curves and
// gradients are handled here, and without the using line these operators would hide those of the
// base. It holds references, one of them to a temporary, so it must not outlive the expression
// that makes it.
struct Write : WriteValue {
    const Look& look;
    const std::string& name;
    // Particles whose material changes with age; none takes the constants.
    const Object& aging;
    const std::string& material;

    using WriteValue::operator();
    void operator()(engine::TextureId id) const { look.setTexture(name, id); }
    void operator()(const stage::MinMaxCurve& curve) const {
        if (!aging) return to.set(property, curve.constantMax);
        // Without a ParticleMaterials the curve is dropped; its constant is not written in its
        // place.
        if (const auto materials = ParticleMaterials::Instance())
            materials->UpdateCustomDataFloatCurve(aging, material, name, curve);
    }
    void operator()(const stage::MinMaxGradient& gradient) const {
        if (!aging) return to.set(property, gradient.colorMax);
        if (const auto materials = ParticleMaterials::Instance())
            materials->UpdateCustomDataColorCurve(aging, material, name, gradient);
    }
};

// Holding a curve or gradient is not enough, since the same types carry constants too: the mode
// decides.
bool changesWithAge(const engine::MaterialParameter& parameter) {
    const auto* curve = std::get_if<stage::MinMaxCurve>(&parameter.value);
    const auto* gradient = std::get_if<stage::MinMaxGradient>(&parameter.value);
    return (curve && curve->mode == stage::MinMaxCurve::Mode::curve) ||
           (gradient && gradient->mode == stage::MinMaxGradient::Mode::gradient);
}

} // namespace

// Turns parameters into keywords of the key, so it must run before a material is asked for by that
// key. A keyword is on at exactly 1 and off at another number, such as 0.5. Without its parameter
// it stays as the key has it.
void takeSwitches(MaterialKey& key, const std::vector<engine::MaterialParameter>& parameters) {
    struct Switch {
        engine::eMaterialParamType type;
        std::string_view name;
        const char* keyword;
    };
    using enum engine::eMaterialParamType;
    // Type and name must both match. Values of both types are read as float, so a row for a type
    // that holds something else would throw.
    static constexpr Switch switches[] = {
        {kFloat, "_CHARACTER_BORN_EFFECT", "_CHARACTER_BORN_EFFECT"},
        {kFloat, "_CHARACTER_BORN_EFFECT_FULL", "_CHARACTER_BORN_EFFECT_FULL"},
        {kFloat, "_UseBatch", "_TEXTUREMODE_TEXTUREARRAY"},
        {kBool, "SOFTPARTICLES_ON", "SOFTPARTICLES_ON"},
    };
    for (const auto& parameter : parameters)
        for (const auto& [type, name, keyword] : switches)
            if (type == parameter.type && name == parameter.name)
                key.SetKeywordEnable(keyword, std::get<float>(parameter.value) == 1);
}

// The first switch found in the set decides the ending; a set without one leaves the name as it
// is.
std::string RenderManager::GetSoftParticleMatName(const std::string& name, const engine::sMaterialParamSet& set) {
    for (const auto& parameter : parametersOf(set))
        if (parameter.type == engine::eMaterialParamType::kBool && parameter.name == "SOFTPARTICLES_ON")
            return name + (std::get<float>(parameter.value) == 1 ? MaterialManager::SoftParticleOn
                                                                 : MaterialManager::SoftParticleOff);
    return name;
}

// Each LOD mesh takes the set for itself but with the same entry, so they all ask for an entity
// material under one id.
void RenderManager::updateRootObjectByMaterialParamSet(const RenderingObject& entry,
                                                       const engine::sMaterialParamSet& set, RenderObjectType type) {
    if (!set || !entry.gameObject) return;
    for (const auto& object : sMirelRenderApi::getLodMeshObjectsWithSelf(entry.gameObject))
        updateByMaterialParamSet(object, set, type, entry);
}

// Chooses a material by the set's key and puts it on the renderer, then writes the values into the
// block or the material, and hands over the block last.
void RenderManager::updateByMaterialParamSet(const stage::Ref<stage::SceneObject>& object,
                                             const engine::sMaterialParamSet& set, RenderObjectType type,
                                             const RenderingObject& entry) {
    // Particles, lines and trails may stand below the object that the engine knows.
    const auto renderer = type == RenderObjectType::Mesh ? object->component<stage::Renderer>()
                                                         : object->componentBelow<stage::Renderer>(true);
    const auto component = object->component<MaterialBlockComponent>();
    // The block lives in the component between calls, so an object without one can't be served.
    // The material named here is left alone altogether.
    if (!renderer || !component || set.materialName() == "Character3.0/Materials/Character_Batch") return;
    auto& own = component->matParamSet;
    auto& block = component->materialPropertyBlock;
    MaterialManager& materials = MaterialManager::Instance();
    const std::string shader = set.shaderName().value_or("");
    // A shader that has a function of its own is finished here, and none of the steps below touch
    // it.
    if (materials.ExecuteMaterialFunc(shader, set, *renderer, block)) return;

    const bool isDecal = object->component<DeferredDecalProjector>() != nullptr;
    // Decals get their material without a key or an id, so their values have to go into a block:
    // written into the material, they would show on other decals too.
    const bool useBlock = isDecal || MaterialManager::useMaterialPropertyBlock(set);
    const auto parameters = parametersOf(set);
    auto key = MaterialKey::FromMaterialParamSet(set);
    takeSwitches(key, parameters);
    const auto material = isDecal    ? materials.DeferredDecalMaterial()
                          : useBlock ? materials.GetMaterial(key)
                                     : materials.GetEntityMaterial(entry.gameObject->id(), key);
    // The renderer keeps its former material and block in this case.
    if (!material) return stage::logError("material {0} shader {1} do not find!", set.materialName(), shader);
    renderer->setSharedMaterial(material);
    own.m_materialType = engine::eMaterialType(set.materialType());
    own.m_useSrpBatch = !useBlock;

    const auto particleRenderer = renderer.as<stage::ParticleRenderer>();
    const auto isVertexData = [](const auto& parameter) {
        return ParticleMaterials::IsCustomVertexData(parameter.name);
    };
    // A particle renderer on the object itself keeps its streams, and so does one whose set
    // carries custom vertex data.
    if (particleRenderer && particleRenderer->object() != object && std::ranges::none_of(parameters, isVertexData))
        particleRenderer->activeVertexStreams = {0, 1, 2, 3, 4};
    const bool ages = !renderer.as<stage::StripRenderer>() && std::ranges::any_of(parameters, changesWithAge);
    if (type == RenderObjectType::Others) block.set("_CustomDataEnable", int(ages));
    const std::string materialName = set.materialName().value_or("");

    const Look look{*material, useBlock ? block : *material};
    // An avatar is born once, however often its look changes meanwhile.
    const bool isBorn = material->has("_BornAt") && (material->keyword("_CHARACTER_BORN_EFFECT") ||
                                                     material->keyword("_CHARACTER_BORN_EFFECT_FULL"));
    // The time is written only when the state changes: born at 12.5, it stays 12.5 through later
    // updates. Once both keywords are off it returns to 0, so that the next birth takes a new
    // time.
    if (isBorn != (look.values.number("_BornAt") > 0))
        look.values.set("_BornAt", isBorn ? float(stage::platform().clock.time) : 0);
    const auto aging = component->areParticles ? ParticleMaterials::Instance() : nullptr;
    for (const auto& [name, type, value] : parameters) {
        // Drops what an earlier set left for this parameter; the visit below enters it again if it
        // still belongs there.
        if (aging) aging->forget(object, materialName, name);
        if (const auto* color = std::get_if<stage::Color>(&value); color && type == engine::eMaterialParamType::kColor)
            own.m_color = *color;
        if (const auto* texture = std::get_if<engine::TextureId>(&value)) own.meshTextureId = texture->value;
        // A tiling or offset is done once it is in its "_ST" value; other vectors go on to the
        // visit.
        if (type == engine::eMaterialParamType::kVector2 && look.setPlacement(name, std::get<stage::Vector4>(value)))
            continue;
        // What each particle takes to the shader goes there also while it is the same for all.
        const bool isTaken = ages || (aging && ParticleMaterials::IsCustomVertexData(name));
        // Null sends curves and gradients to their constants. Once one parameter of a set ages,
        // its constant curves and gradients go to ParticleMaterials as well.
        std::visit(Write{{look.values, name}, look, name, isTaken ? object : nullptr, materialName}, value);
    }
    const auto arrays = arraysOf(set);
    // Made from all arrays together before the loop, then asked for one at a time. Where it can't
    // write an array of textures, the first texture stands for the whole.
    const TextureLists textureLists(entry.sandboxId, shader, arrays);
    for (const auto& array : arrays) {
        // The ending is added to the name, so "_Colors" is written as "_ColorsArray".
        if (!array.numbers.empty()) look.values.set(array.name + "Array", array.numbers);
        if (!array.vectors.empty()) look.values.set(array.name + "Array", array.vectors);
        if (!array.textures.empty() && !textureLists.write(array, look.values))
            look.setTexture(array.name, array.textures[0]);
    }
    if (material->has("_ObjectScale")) {
        // The scale is that of the object with the renderer, which for particles may stand below
        // the given one.
        const stage::Vector3 scale = renderer->object()->scale();
        look.values.set("_ObjectScale", stage::Vector4{scale.x, scale.y, scale.z});
    }
    component->placeTexture(*material, look.values);
    // A renderer without a block gets an empty one, so that values from an earlier block no longer
    // cover those of the material.
    renderer->setBlock(useBlock ? block : stage::PropertyBlock());
}

} // namespace render_host
