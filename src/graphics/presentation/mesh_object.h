// Shown meshes: with bones to move them, and on other layers for a while.
#pragma once
#include "stage/scene/scene_object.h"

namespace engine {
class sMeshResource;
}

namespace graphics {

namespace MeshObjectApi {

// Gives an object the mesh of that id on a skeleton of scene objects, as the engine's mesh describes it. One that has
// the skeleton of that mesh keeps it.
void UpdateSkinnedMeshObject(const stage::Ref<stage::SceneObject>& object, const engine::sMeshResource& meshAgent,
                             int meshId);
// Shows the coarsest level of the mesh, without a skeleton.
void UpdateStaticMeshObject(const stage::Ref<stage::SceneObject>& object, int meshId);
// Takes all that away again, with everything below the object.
void clearMeshObject(const stage::Ref<stage::SceneObject>& object);

} // namespace MeshObjectApi

// A mesh object and what stands right below it, to be put on another layer for one camera and back.
class MeshTarget {
public:
    explicit MeshTarget(const stage::Ref<stage::SceneObject>& mesh);
    void setLayers(int layer);
    void restoreLayers() const;

private:
    std::vector<std::pair<stage::Ref<stage::SceneObject>, int>> m_previousGameObjectToLayers;
};

} // namespace graphics
