// Scenery that the engine has merged itself, shown in place of its sources.
#pragma once
#include "graphics/instancing/merged_pictures.h"
#include "stage/scene/scene_object.h"

namespace graphics {

class BatchRenderObject {
public:
    // In place of the objects that are shown now. Each level of detail gets an object of its own below the first.
    BatchRenderObject(int id, const std::vector<int>& objectIds, int lodsNum);
    BatchRenderObject(const BatchRenderObject&) = delete;
    // Shows them again. This is its end.
    void Release();

    const int batchId;
    struct Level {
        stage::Ref<stage::MeshRenderer> renderer;
        stage::Asset<stage::Material> material;
        stage::PropertyBlock block{}; // reaches the renderer when it is applied to it
        MergedPictures pictures{};    // as does the material with them
        bool castsShadow = true;
    };
    // Fails for one that there is not.
    Level& level(int lod) { return m_levels.at(std::size_t(lod)); }
    const stage::Ref<stage::MeshRenderer>& GetRenderer(int lod) { return level(lod).renderer; }
    void ApplyLODMesh(const stage::Asset<stage::Mesh>& mesh, int lod, bool castsShadow);
    // Hidden, it still casts its shadow, if it has one.
    void SetActive(bool active);
    std::string& Name() const { return renderObject->name; }

private:
    void addLevel(const stage::Ref<stage::SceneObject>& object);
    void refresh(const Level& level) const; // whether it is seen, or its shadow

    stage::Ref<stage::SceneObject> renderObject;
    std::vector<int> batchRenderObjectIds;
    std::vector<Level> m_levels;
    bool activeSelf = true;
};

} // namespace graphics
