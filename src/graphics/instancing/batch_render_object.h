// Scenery that the engine has merged itself, shown in place of its sources.
#pragma once
#include "stage/graphics/renderer.h"
#include "stage/scene/scene_object.h"

namespace graphics {

class BatchRenderObject {
public:
    // Hides the objects that are shown now. Each level of detail gets an object of its own below the first.
    BatchRenderObject(int id, const std::vector<int>& objectIds, int lodsNum);
    BatchRenderObject(const BatchRenderObject&) = delete;
    // Shows them again. This is its end.
    void Release();

    const int batchId;
    // Fails for a level that there is not.
    stage::Ref<stage::MeshRenderer> GetRenderer(int lod) const { return m_levels.at(std::size_t(lod)).renderer; }
    // Shows after `Apply`.
    stage::PropertyBlock& GetMaterialPropertyBlock(int lod) { return m_levels.at(std::size_t(lod)).block; }
    void Apply(int lod) const;
    void ApplyLODMesh(const stage::Asset<stage::Mesh>& mesh, int lod, bool castsShadow);
    // Hidden, it still casts its shadow.
    void SetActive(bool active);
    std::string& Name() const { return renderObject->name; }

private:
    struct Level {
        stage::Ref<stage::MeshRenderer> renderer;
        stage::PropertyBlock block;
    };

    stage::Ref<stage::SceneObject> renderObject;
    std::vector<int> batchRenderObjectIds;
    std::vector<Level> m_levels;
    bool castShadow = true, activeSelf = true;
};

} // namespace graphics
