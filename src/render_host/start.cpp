/*
 * Connects the renderer to the engine: it serves the API classes, declares singletons and the
 * types of bound objects, and registers two prefabs under their asset paths. The prefabs are built
 * in code, each by a function that makes a root and adds its one component.
 */
#include "render_host/start.h"
#include "bindings/render_api/classes.h"
#include "render_host/cameras/camera_callbacks.h"
#include "render_host/objects/presenters.h"
#include "render_host/s_mirel_render_api.h"
#include "render_host/textures/render_texture_manager.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/lod_group.h"
#include "stage/scene/resources.h"
// Stands before the include of serve.h, as a macro reaches only what is included after it.
#define ENGINE_LIST "engine_api/classes/render_api.def"
#include "bindings/serve.h"

namespace render_host {

void startRenderHost(stage::App&) {
    engine::serve<sMirelRenderApi>();
    engine::serve<CameraCallbacks>();
    foundation::SingletonCreator::declare<BindingObjectFactory, RenderTextureManager>();
    using namespace SanboxTypeFactory;
    BindingObjectFactory::declare<cMeshObject, cLightObject, cReflectionProbe, cCamera>();
    // What the levels of detail of a mesh are put below.
    stage::addAsset(typeid(stage::Template), "Prefabs/Mesh/MeshObjectPrefab", [] {
        const auto root = stage::newTemplate("MeshObject");
        root->add<stage::LodGroup>();
        return std::make_shared<stage::Template>(root);
    });
    // The camera is added without settings, so whoever uses the prefab has to set them.
    stage::addAsset(typeid(stage::Template), "Prefabs/Camera/MainCamera", [] {
        const auto root = stage::newTemplate("MainCamera");
        root->tag = "MainCamera";
        root->add<stage::Camera>();
        return std::make_shared<stage::Template>(root);
    });
}

} // namespace render_host
