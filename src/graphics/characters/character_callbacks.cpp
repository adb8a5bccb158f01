/*
 * Carries out the engine's calls about avatars and things with skeletons, which it finds by the id
 * of their object. Calls that update an object do nothing when it, or the component they need, is
 * not there. updateCharacterMesh notes the mesh id in the component, and the calls for bounds and
 * level of detail later look up the mesh by that id.
 */
#include "graphics/characters/character_callbacks.h"
#include "bindings/convert.h"
#include "bindings/resources/classes.h"
#include "graphics/characters/animated_object_component.h"
#include "graphics/characters/character_mesh_component.h"
#include "graphics/characters/character_pre_skinning_manager.h"
#include "graphics/presentation/mesh_object.h"
#include "quality/device_quality_mgr.h"
#include "render_host/objects/utils.h"
#include "render_host/s_mirel_render_api.h"
#include "stage/core/log.h"
#include <algorithm>

namespace graphics {

using render_host::tryGetRenderGameObject;
using render_host::Utils::getComponent;

void CharacterCallbacks::createAvatarInstance(int id, bool, engine::cGameEntity, int, engine::sVector3 pos,
                                              engine::sQuaternion rot, float scale) {
    render_host::requireFreeId(id);
    const auto avatar = stage::newObject("Avatar" + std::to_string(id));
    avatar->setPlacement(engine::convert(pos), engine::convert(rot));
    avatar->setLocalScale(stage::Vector3::one * scale);
    render_host::addRenderObject({.sandboxId = id, .gameObject = avatar});
}

void CharacterCallbacks::updateCharacterMesh(int objId, int meshId) {
    const auto object = tryGetRenderGameObject(objId);
    if (!object) return;
    render_host::sMirelRenderApi::updateMeshObjectMesh(object, meshId);
    const auto character = object->component<CharacterMeshComponent>();
    if (!character) return;
    // A new mesh starts at level 0, so that updateCharacterMeshLod compares with this mesh and not
    // with the level of the one before.
    character->LOD = 0;
    character->MeshId = meshId;
    const auto mesh = character->mesh();
    if (character->isBoneMatricesInited() || !mesh || mesh->bindPoses.empty()) return;
    character->InitBoneMatrices(int(mesh->bindPoses.size()));
    character->UpdatePropeties();
}

void CharacterCallbacks::updateCharacterMeshAnimation(int objId, unsigned avatarID) {
    const auto character = getComponent<CharacterMeshComponent>(objId);
    if (!character) return;
    // The avatar's id must be stored first, since UpdatePropeties hands the shader the bones of
    // the stored id.
    character->setBoneMatrices(avatarID);
    character->UpdatePropeties();
}

void CharacterCallbacks::updateCharacterMeshBound(int objId, float* mbounds) {
    const auto character = getComponent<CharacterMeshComponent>(objId);
    const auto known = character ? render_host::findMesh(character->MeshId) : nullptr;
    if (!known) return;
    constexpr float room = 1.2f; // for raised arms and jumps
    // Centre and size grow by the same factor, so a box that stands on the ground stays there:
    // centre 1 and height 2 become 1.2 and 2.4, which reaches from 0 to 2.4.
    const stage::Vector3 center{mbounds[0], mbounds[1] * room, mbounds[2]};
    const stage::Bounds bounds{center, stage::Vector3{mbounds[3], mbounds[4] * room, mbounds[5]} / 2};
    // The levels share one box, because a change of level swaps the mesh without setting bounds.
    for (const auto& [level, mesh] : known->m_lodMeshes)
        if (mesh->bounds() != bounds) mesh->setBounds(bounds);
}

void CharacterCallbacks::updateCharacterMeshLod(int objId, int LODQuality) {
    const auto character = getComponent<CharacterMeshComponent>(objId);
    // A negative level is ignored, and so is the one already set, which saves a new layout of the
    // pre-skinned vertices.
    if (!character || LODQuality < 0 || character->LOD == LODQuality) return;
    character->LOD = LODQuality;
    const auto known = render_host::findMesh(character->MeshId);
    if (!known || known->m_lodMeshes.empty()) return;
    // Quality shifts the choice towards the lower levels: if it gives 1, a wanted 2 shows level 1,
    // and a wanted 0 stays 0 instead of turning negative.
    const int level = std::max(LODQuality - quality::MipLevelForCurrentQuality(), 0);
    const auto shown = known->m_lodMeshes.find(level);
    const bool isThere = shown != known->m_lodMeshes.end();
    if (!isThere) stage::log("not contain lod: {0}", level);
    // When the level is missing the holder is emptied, so the mesh of the former level does not
    // stay in view.
    character->object()->component<stage::MeshHolder>()->setSharedMesh(isThere ? shown->second : nullptr);
    // The layout of pre-skinned vertices depends on the mesh that is shown, so it has to be made
    // anew after the swap.
    if (CharacterPreSkinningManager::EnablePreSkinning())
        CharacterPreSkinningManager::Instance()->UpdateInstance(*character);
}

void CharacterCallbacks::initAnimation(int objId, engine::sMeshResource resource, int meshId) {
    const render_host::RenderingObject* const entry = render_host::tryGetRenderObject(objId);
    if (!resource || !entry || !entry->gameObject) return;
    if (entry->renderingClass == render_host::eRenderingClass::kLodMesh) // bones move one mesh alone
        render_host::sMirelRenderApi::enableObjectLOD(objId, false);
    const auto object = entry->gameObject;
    MeshObjectApi::UpdateSkinnedMeshObject(object, resource, meshId);
    if (const auto animated = object->component<AnimatedObjectComponent>()) animated->initAnimation(resource);
}

void CharacterCallbacks::updateObjectBones(int objId, int boneCount, float* positions, int stridePositions,
                                           float* rotations, int strideRotations, float* scales, int strideScales) {
    if (const auto animated = getComponent<AnimatedObjectComponent>(objId))
        animated->updateBones(boneCount, positions, stridePositions, rotations, strideRotations, scales, strideScales);
}

} // namespace graphics
