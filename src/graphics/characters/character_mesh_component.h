// On each object that shows a part of an avatar: lets it stand as the avatar stands.
#pragma once
#include "stage/graphics/renderer.h"
#include "stage/scene/script.h"

namespace graphics {

class CharacterMeshComponent : public stage::Script {
public:
    int LOD = 0;
    int MeshId = -1; // among the engine's meshes

    void InitBoneMatrices(int boneCount);
    int boneCount() const { return m_BoneCount; } // 0 before that
    bool isBoneMatricesInited() const;

    // Those of an avatar, from now on.
    void setBoneMatrices(unsigned avatarID);
    // Tells the shader of them.
    void UpdatePropeties();
    // For whoever draws the mesh with a material of his own, such as an outline.
    void UpdateCustomMaterial(stage::PropertyBlock& values) const;
    // Where its vertices begin among those that were bent before they are drawn.
    void UpdatePreSkinnedOffset(int vertOffset);

    stage::Asset<stage::Mesh> mesh() const;

    void onSeen(bool seen) override;

private:
    stage::PropertyBlock& MaterialPropBlock() const;

    int m_BoneCount = 0;
    int m_VertexOffset = 0;
    unsigned m_avatarId = 0;
};

} // namespace graphics
