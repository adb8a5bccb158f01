/*
 * Ties one mesh of an avatar to that avatar's bones. setBoneMatrices keeps the avatar's id and
 * passes the matrices to the pre-skinning manager if that is on; UpdatePropeties then writes
 * bones, id and level where the shader reads them. onSeen enters the component with the manager or
 * takes it out, and the manager answers through UpdatePreSkinnedOffset.
 */
#include "graphics/characters/character_mesh_component.h"
#include "graphics/characters/avatar_bones.h"
#include "graphics/characters/character_pre_skinning_manager.h"
#include "render_host/materials/material_block_component.h"
#include "render_host/materials/material_manager.h"
#include "stage/core/log.h"

namespace graphics {

void CharacterMeshComponent::InitBoneMatrices(int boneCount) {
    constexpr int most = AvatarAnimationBonesData::shaderMaxSupportBoneCount;
    if (boneCount > most)
        stage::logError("character init bones count is more than shader support: {0}, max is: {1}", boneCount, most);
    // The count is the shaders' own whatever the mesh has, because getBoneMatrices gives nothing
    // for another: a mesh with 60 bones gets 200 here.
    m_BoneCount = most;
}

// Depends on whether the avatar's bones are known, not on m_BoneCount.
bool CharacterMeshComponent::isBoneMatricesInited() const { return getAvatarBonesData(m_avatarId); }

stage::Asset<stage::Mesh> CharacterMeshComponent::mesh() const {
    const auto holder = object()->component<stage::MeshHolder>();
    return holder ? holder->sharedMesh() : nullptr;
}

stage::PropertyBlock& CharacterMeshComponent::MaterialPropBlock() const {
    return object()->component<render_host::MaterialBlockComponent>()->materialPropertyBlock;
}

void CharacterMeshComponent::setBoneMatrices(unsigned avatarID) {
    if (!mesh()) return;
    // The id is kept even while the avatar has no bones yet, so a later UpdatePropeties can find
    // them.
    m_avatarId = avatarID;
    const auto* bones = getAvatarBonesData(avatarID);
    if (bones && CharacterPreSkinningManager::EnablePreSkinning())
        CharacterPreSkinningManager::Instance()->UpdateInstanceBoneMatrices(*this, bones->getBoneMatrices(m_BoneCount));
}

void CharacterMeshComponent::UpdatePropeties() {
    if (!mesh()) return;
    const auto renderer = object()->component<stage::MeshRenderer>();
    const auto material = renderer->sharedMaterial();
    const bool inMaterial = render_host::MaterialManager::IsSRPBatchMaterial(material);
    stage::PropertyBlock& values = inMaterial ? *material : MaterialPropBlock();
    values.set("_LodLevel", float(LOD));
    setMaterialAvatarBonesData(m_avatarId, values);
    values.set("_avatarId", int(m_avatarId));
    // A block has to be handed to the renderer again after a change; values written into the
    // material itself need no such step.
    if (!inMaterial) renderer->setBlock(values);
}

void CharacterMeshComponent::UpdateCustomMaterial(stage::PropertyBlock& values) const {
    if (CharacterPreSkinningManager::EnablePreSkinning())
        values.set("_VertexOffset", m_VertexOffset);
    else
        setMaterialAvatarBonesData(m_avatarId, values);
}

// An offset of -1 says that the vertices were not bent beforehand.
void CharacterMeshComponent::UpdatePreSkinnedOffset(int vertOffset) {
    m_VertexOffset = vertOffset;
    stage::PropertyBlock& values = MaterialPropBlock();
    values.set("_LodLevel", float(LOD));
    values.set("_VertexOffset", vertOffset);
    object()->component<stage::MeshRenderer>()->setBlock(values);
}

void CharacterMeshComponent::onSeen(bool seen) {
    if (!CharacterPreSkinningManager::EnablePreSkinning()) return;
    if (seen)
        CharacterPreSkinningManager::Instance()->AddInstance(*this);
    else
        CharacterPreSkinningManager::Instance()->RemoveInstance(*this);
}

} // namespace graphics
