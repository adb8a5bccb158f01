// How the engine sets the look of what is shown.
#include "bindings/render/classes.h"
#include "render_host/materials/material_block_component.h"
#include "render_host/materials/material_manager.h"
#include "render_host/materials/render_manager.h"
#include "render_host/materials/write_value.h"
#include "render_host/objects/sandbox_object_manager.h"
#include "render_host/s_mirel_render_api.h"
#include "stage/graphics/texture.h"

namespace render_host {
using engine::convert;

namespace {

// With its renderer and its own values.
void eachLevel(int objId, auto visit) {
    // An id without a game object ends quietly here. A level that lacks the renderer or the
    // component is passed over, and the others are still visited.
    const auto root = tryGetRenderGameObject(objId);
    if (!root) return;
    for (const auto& object : sMirelRenderApi::getLodMeshObjectsWithSelf(root)) {
        const auto renderer = object->component<stage::MeshRenderer>();
        const auto component = object->component<MaterialBlockComponent>();
        if (renderer && component) visit(*renderer, *component);
    }
}

stage::Vector4 scaleOf(const stage::Component& component) {
    const stage::Vector3 scale = component.object()->scale();
    return {scale.x, scale.y, scale.z};
}

// Stores the transparency in one of two places: in the material made for this game object's id,
// which its levels share, or in the property block of each level.
void setTransparency(int objId, const engine::sMaterialParamSet& set, MaterialKey key, float transparency) {
    RenderingObject* const entry = tryGetRenderObject(objId);
    if (!entry || !entry->gameObject) return;
    // Kept in the entry as well as used here. It is true when the SRP batcher is off, or when a
    // known shader has no _SRPBatchEnable.
    const bool useBlock = entry->useMaterialPropertyBlock = MaterialManager::useMaterialPropertyBlock(set);
    takeSwitches(key, parametersOf(set));
    const auto material = MaterialManager::Instance().GetEntityMaterial(entry->gameObject->id(), key);
    eachLevel(objId, [&](stage::MeshRenderer& renderer, MaterialBlockComponent& component) {
        stage::PropertyBlock& block = component.materialPropertyBlock;
        // What blends anyway, such as water, keeps its material: that says what a lake looks like.
        const auto worn = renderer.sharedMaterial();
        const bool keepsIt = worn && worn->has("_Transparency") && !worn->has("_SrcBlend");
        // A kept material may be worn by other objects too. Written into it, the transparency
        // would show on them all, so it goes to the block even when useBlock is false.
        const bool toBlock = useBlock || keepsIt;
        if (!keepsIt) renderer.setSharedMaterial(material);
        component.matParamSet.m_useSrpBatch = !toBlock;
        (toBlock ? block : *material).set("_Transparency", transparency);
        // With the value in the material, an empty block is applied instead of the component's,
        // whose contents stay as they are. With the value in the block, this call is what brings
        // it to the renderer.
        renderer.setBlock(toBlock ? block : stage::PropertyBlock());
    });
}

} // namespace

void sMirelRenderApi::updateMaterialParamSetForMesh(int objId, engine::sMaterialParamSet set) {
    if (const RenderingObject* entry = tryGetRenderObject(objId))
        RenderManager::updateRootObjectByMaterialParamSet(*entry, set, RenderObjectType::Mesh);
}
void sMirelRenderApi::updateMaterialParamSetForOthers(int objId, engine::sMaterialParamSet set) {
    if (const RenderingObject* entry = tryGetRenderObject(objId))
        RenderManager::updateRootObjectByMaterialParamSet(*entry, set, RenderObjectType::Others);
}

// Puts the look into the block and into the component's record, so that objects set this way can
// all wear the one default material. Nothing is written to that material, because it would change
// the others as well.
void sMirelRenderApi::updateMaterialLegacy(int objId, engine::eMaterialType mat, float scaleX, float scaleY,
                                           float rotation, engine::sColor color, float emissionIntensity,
                                           float uvOffsetX, float uvOffsetY, float smoothness, float metallic,
                                           int texId, engine::eUVSpreadType uvSpaceType) {
    const float angle = rotation * stage::degree;
    eachLevel(objId, [&](stage::MeshRenderer& renderer, MaterialBlockComponent& component) {
        auto& own = component.matParamSet;
        own.m_materialType = mat;
        own.m_color = convert(color);
        own.m_emissionIntensity = emissionIntensity;
        // The turn arrives in degrees and goes out as sine and cosine: 90 gives about {scaleX,
        // scaleY, 1, 0}, and 0 gives {scaleX, scaleY, 0, 1}.
        own.m_uvParams = {scaleX, scaleY, std::sin(angle), std::cos(angle)};
        own.m_uvOffsets = {uvOffsetX, uvOffsetY, 0, 0};
        // Cast by number, so both enums must list their values in the same order.
        own.uvSpaceType = MaterialBlockComponent::UVSpaceType(uvSpaceType);
        own.meshTextureId = texId;
        own.m_smoothness = smoothness;
        own.m_metallic = metallic;
        own.m_useSrpBatch = false;

        stage::PropertyBlock& block = component.materialPropertyBlock;
        block.set("_MainColor", own.m_color);
        block.set("_EmissionIntensity", emissionIntensity);
        block.set("_UVParams", own.m_uvParams);
        block.set("_UVOffsets", own.m_uvOffsets);
        block.set("_ObjectScale", scaleOf(renderer));
        block.set("_UVSpaceType", int(own.uvSpaceType));
        // The scale type is no argument here. It comes from the record, where setMaterialShape may
        // have left it, and is primitive by default.
        block.set("_PrimitiveScaleType", int(own.scaleType));
        block.set("_Smoothness", smoothness);
        block.set("_Metallic", metallic);
        block.set("_MainTex", textureOf({texId}));
        renderer.setSharedMaterial(MaterialManager::Instance().defaultMaterial());
        renderer.setBlock(block);
    });
}

// Just the capsule gets a scale type of its own; whatever else comes is written as primitive. The
// type also goes to the record, so a later updateMaterialLegacy writes the same one.
void sMirelRenderApi::setMaterialShape(int objId, engine::ePrimitiveShape shape) {
    using enum MaterialBlockComponent::PrimitiveScaleType;
    eachLevel(objId, [&](stage::MeshRenderer& renderer, MaterialBlockComponent& component) {
        if (const auto mark = renderer.object()->component<SandboxObjectManager>()) mark->Shape = shape;
        component.matParamSet.scaleType = shape == engine::ePrimitiveShape::kShapeCapsule ? capsule : primitive;
        // Shows when the block is next applied.
        component.materialPropertyBlock.set("_PrimitiveScaleType", int(component.matParamSet.scaleType));
    });
}

// The transparency given here also decides the key: 0.4 selects blending 5 and 10 even when the
// set itself says 1. For a mesh the set's own transparency decides the key, and the argument is
// just the value of _Transparency.
void sMirelRenderApi::updateCharacterTransparency(int objId, engine::sMaterialParamSet set, float transparency) {
    setTransparency(objId, set, MaterialKey::FromMaterialParamSet(set, transparency), transparency);
}
void sMirelRenderApi::updateMeshTransparency(int objId, engine::sMaterialParamSet set, float transparency) {
    setTransparency(objId, set, MaterialKey::FromMaterialParamSet(set), transparency);
}

void sMirelRenderApi::updateWaterMaterial(int objId, engine::sColor shallow, engine::sColor foam, float fadeStrength,
                                          float maxDepth, engine::sColor deep, float shoreDistance, float shoreCutoff,
                                          bool isUnderWater) {
    const auto root = tryGetRenderGameObject(objId);
    if (!root) return;
    for (const auto& object : getLodMeshObjectsWithSelf(root)) {
        const auto renderer = object->component<stage::MeshRenderer>();
        // The values go into the renderer's own material, so neither a block nor a
        // MaterialBlockComponent is needed. A level without a renderer or material is skipped, and
        // the rest still get theirs.
        const auto water = renderer ? renderer->ownMaterial() : nullptr;
        if (!water) continue;
        water->set("_DepthGradientShallow", convert(shallow));
        water->set("_FoamColor", convert(foam));
        water->set("_DepthGradientDeep", convert(deep));
        water->set("_FadeStrength", fadeStrength);
        water->set("_DepthMaxDistance", maxDepth);
        water->set("_ShoreMaxDistance", shoreDistance);
        water->set("_ShoreCutoff", shoreCutoff);
        water->set("_Cull", isUnderWater ? 1 : 2);
        water->setKeyword("UNDERWATER", isUnderWater);
    }
}

// One object alone gets no texture arrays.
bool sMirelRenderApi::checkMaterialParamSetTextureArrayAvailable(engine::sMaterialParamSet) { return false; }

// Asks the opaque copy, which the first successful request for a name loads and caches. A null
// name or property is looked up as an empty text, and a material that cannot be loaded gives
// false.
bool sMirelRenderApi::hasMaterialProperties(engine::Text materialName, engine::Text, engine::Text property) {
    const auto material = MaterialManager::Instance().GetMaterial(materialName.value_or(""),
                                                                  MaterialManager::MaterialSurfaceType::Opaque);
    return material && material->has(property.value_or(""));
}

} // namespace render_host
