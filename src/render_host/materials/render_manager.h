// Knows the renderers that show the engine's objects, measures frames, and gives objects the look that a material set
// of the engine describes.
#pragma once
#include "foundation/singleton.h"
#include "render_host/objects/rendering_object.h"
#include "stage/graphics/renderer.h"
#include <unordered_set>

namespace render_host {

enum class RenderObjectType { Mesh, Others }; // others: particles, trails, lines, decals

class RenderManager : public foundation::BehaviourSingleton<RenderManager> {
public:
    struct RenderItem {
        stage::Ref<stage::Renderer> render;
        stage::Asset<stage::Mesh> mesh; // as it was when the renderer became known

        bool operator==(const RenderItem& other) const { return render == other.render; }
    };
    struct HashItem {
        std::size_t operator()(const RenderItem& item) const { return std::hash<decltype(item.render)>()(item.render); }
    };

    // Of the last tenth of a second.
    float FPS = 0;

    const std::unordered_set<RenderItem, HashItem>& AllRenderer() const { return m_allRenderers; }
    // Without a mesh it stays unknown.
    void RegisterRenderer(const stage::Ref<stage::Renderer>& renderer);
    void UpdateRenderMesh(const stage::Ref<stage::SceneObject>& object);
    void UnregisterRenderer(const stage::Ref<stage::Renderer>& renderer);
    stage::Event<const stage::Ref<stage::SceneObject>&> unregistered; // the object of one
    static stage::Asset<stage::Mesh> GetRenderMesh(const stage::Ref<stage::Renderer>& renderer);

    const std::vector<stage::Ref<stage::SceneObject>>& Terrains() const { return m_terrainObjs; }
    int TerrainBlockCount() const { return int(m_terrainObjs.size()); }
    void RegisterTerrainRender(const stage::Ref<stage::SceneObject>& object) { m_terrainObjs.push_back(object); }
    void UnregisterTerrainRender() { m_terrainObjs.clear(); }
    void UnregisterTerrainRender(const stage::Ref<stage::SceneObject>& object) { std::erase(m_terrainObjs, object); }

    // Of an object with levels of detail, each gets the look.
    static void updateRootObjectByMaterialParamSet(const RenderingObject& entry, const engine::sMaterialParamSet& set,
                                                   RenderObjectType type);
    static void updateByMaterialParamSet(const stage::Ref<stage::SceneObject>& object,
                                         const engine::sMaterialParamSet& set, RenderObjectType type,
                                         const RenderingObject& entry);

    // The name under which `MaterialManager` has the set's material, with or without soft particles.
    static std::string GetSoftParticleMatName(const std::string& name, const engine::sMaterialParamSet& set);

    void onStart() override;
    void onUpdate() override;

protected:
    void OnFinalize() override;

private:
    std::unordered_set<RenderItem, HashItem> m_allRenderers;
    std::vector<stage::Ref<stage::SceneObject>> m_terrainObjs;
    double m_lastTime = 0, m_curTime = 0; // seconds
    int m_frameCount = 0;
};

} // namespace render_host
