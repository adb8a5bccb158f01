/*
 * Gives an object the box on which a decal is drawn, and counts the projectors that are enabled.
 * The count switches the filter material's pass for the whole app.
 */
#include "render_host/objects/deferred_decal_projector.h"
#include "render_host/materials/material_manager.h"
#include "stage/graphics/renderer.h"
#include "stage/scene/of_app.h"
#include "stage/scene/resources.h"

namespace render_host {
namespace {

// Only where there are decals do things mark their pixels that keep them off.
void count(int more) {
    struct Shown {
        int projectors = 0;
    };
    // With two decals enabled, disabling one leaves 1 and the pass on; disabling the other gives 0
    // and turns it off. The count is kept even when there is no filter material.
    const int shown = stage::ofApp<Shown>().projectors += more;
    if (const auto& filter = render_host::MaterialManager::Instance().DeferredDecalFilterMaterial())
        filter->setPassOn("filter", shown > 0);
}

} // namespace

void DeferredDecalProjector::Setup(const stage::Asset<stage::Material>& decalMaterial) {
    // The renderer added below tells that the setup was done.
    if (object()->component<stage::MeshRenderer>()) return;
    object()->add<stage::MeshHolder>()->setSharedMesh(stage::loadAsset<stage::Mesh>("Models/Primitive_Box"));
    object()->add<stage::MeshRenderer>()->setSharedMaterial(decalMaterial);
}

void DeferredDecalProjector::onEnable() { count(1); }
void DeferredDecalProjector::onDisable() { count(-1); }

} // namespace render_host
