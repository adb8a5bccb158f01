// Bends all characters at once on the device, before anything is drawn, so that each pass need not do it again. It is
// off, and nothing switches it on: shaders bend characters themselves.
#pragma once
#include "foundation/singleton.h"
#include "graphics/characters/character_mesh_component.h"
#include "stage/graphics/compute.h"
#include <unordered_map>

namespace graphics {

class CharacterPreSkinningManager : public foundation::BehaviourSingleton<CharacterPreSkinningManager> {
public:
    static constexpr int PRESKINNED_TEXTURE_DIM = 1024; // a pixel for each vertex
    static constexpr int MAX_INSTANCE_COUNT = 81;       // as many as there are bones for
    static constexpr int TILE_SIZE = 16;                // characters begin at multiples of it

    static bool EnablePreSkinning();
    static void EnablePreSkinning(bool enable); // for meshes and characters that come from then on
    // The pixels of neighbouring vertices lie in tiles, not in lines.
    static bool EnableTiled();
    static void EnableTiled(bool enable);

    // Seen ones. Who finds no room, or has no bones or no mesh that is known, is bent by the shaders until he does.
    void AddInstance(CharacterMeshComponent& comp);
    void RemoveInstance(CharacterMeshComponent& comp);
    void UpdateInstance(CharacterMeshComponent& comp); // it shows another mesh
    void UpdateInstanceBoneMatrices(CharacterMeshComponent& comp, std::span<const stage::Vector4> matrices);

    void onLateUpdate() override;

protected:
    void OnInitialize() override;

private:
    struct InstanceInfo {
        int vertexOffset, vertexCount, boneOffset, instanceVertexOffset;
    };
    struct Character {
        stage::Ref<CharacterMeshComponent> comp;
        std::vector<stage::Vector4> matrices{}; // of its bones, once they are known
        bool isBent = false;
    };

    Character* find(const CharacterMeshComponent& comp);
    void setBuffer(const char* name, const stage::Asset<stage::GpuBuffer>& buffer);
    void PrepareGeometry();
    void UpdateInstanceBuffer();
    void PreSkinning();

    std::unordered_map<stage::Asset<stage::Mesh>, int> m_VertexOffsets; // where they begin in the buffer
    std::vector<Character> m_Instances;
    std::vector<InstanceInfo> m_InstanceData; // of those that are bent
    int m_MaxVertexCountPerInstance = 0;
    bool m_IsInstanceDirty = false;

    stage::Asset<stage::ComputeShader> m_PreSkinningShader;
};

} // namespace graphics
