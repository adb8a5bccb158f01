/*
 * Joins terrain to the engine when the app starts. It serves the engine's terrain callbacks,
 * declares the factory that makes and releases terrain objects through TerrainManager, and adds
 * the PlaneLock template that the manager later loads by name.
 */
#include "terrain/start.h"
#include "bindings/audio_voxel_gizmo/classes.h"
#include "bindings/host_api/classes.h"
#include "render_host/objects/binding_object_factory.h"
#include "stage/scene/resources.h"
#include "terrain/terrain_callbacks.h"
#include "terrain/terrain_manager.h"
#define ENGINE_LIST "engine_api/classes/host_api.def"
#include "bindings/serve.h"

namespace terrain {
namespace {

struct cTerrainObject : render_host::iSanboxTypeFactoryInterface {
    std::vector<engine::eSandboxType> SanboxTypes() const override { return {engine::kType_cTerrainObject}; }
    bool IsUseDefaultPool() const override { return false; }
    render_host::Object OnCreate(const render_host::Presented& wanted) override {
        const auto terrain = wanted.entity._sTerrainComponent();
        return TerrainManager::Instance()->CreateTerrain(wanted.entity, terrain.size(), terrain.height(),
                                                         terrain.depth());
    }
    // The manager hears of the release while the object still exists, and the object is destroyed
    // after that. At this point the manager may already be gone, so it is tested, unlike in
    // OnCreate.
    void OnWillBeUnused(const render_host::Object& object, int) override {
        if (const auto manager = TerrainManager::Instance()) manager->onReleaseObject(object);
        stage::destroy(object);
    }
};

} // namespace

void startTerrain(stage::App&) {
    engine::serve<TerrainCallbacks>();
    render_host::BindingObjectFactory::declare<cTerrainObject>();
    // The name must stay the one that makePlaneLock loads. The line is a child of the root and
    // serves as the pattern that PlaneLock copies for its grid, then hides.
    stage::addAsset(typeid(stage::Template), "PlaneLock", [] {
        const auto root = stage::newTemplate("PlaneLock");
        const auto line = stage::newObject("Line", root.get())->add<stage::LineRenderer>();
        line->setSharedMaterial(stage::loadAsset<stage::Material>("FX/Materials/Blended"));
        root->add<PlaneLock>()->m_lineRenderPrefab = line;
        return std::make_shared<stage::Template>(root);
    });
}

} // namespace terrain
