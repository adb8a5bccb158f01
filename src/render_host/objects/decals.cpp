// Pictures that lie on other things.
#include "bindings/convert.h"
#include "bindings/render/classes.h"
#include "render_host/materials/material_block_component.h"
#include "render_host/materials/material_manager.h"
#include "render_host/objects/deferred_decal_projector.h"
#include "render_host/objects/utils.h"
#include "render_host/s_mirel_render_api.h"
#include "stage/graphics/renderer.h"

namespace render_host {

void sMirelRenderApi::createDeferredDecalObject(engine::cGameEntity entity, int id) {
    // Comes first, so that a taken id stops the call before an object is made.
    requireFreeId(id);
    const engine::sGuid guid = entity.guid();
    const Object object = stage::newObject(entity.name().value_or(""));
    object->add<DeferredDecalProjector>()->Setup(MaterialManager::Instance().DeferredDecalMaterial());
    object->add<MaterialBlockComponent>();
    object->add<SandboxObjectManager>()->objectGuid = guid;
    addRenderObject({.sandboxId = id, .gameObject = object});
}

// The projector's box is the unit cube of its object, so the scale alone sets how far the decal
// reaches. An id without an object is passed over.
void sMirelRenderApi::updateDeferredDecalSize(int decalID) {
    if (const Object object = tryGetRenderGameObject(decalID))
        object->setLocalScale(engine::convert(Utils::getObject(object)._sDeferredDecalComponent()._size()));
}

void sMirelRenderApi::updateDeferredDecalSortingOrder(int decalID) {
    // The renderer is the one that the projector's Setup put on the same object.
    if (const Object object = tryGetRenderGameObject(decalID))
        object->component<stage::Renderer>()->setSortingOrder(
            Utils::getObject(object)._sDeferredDecalComponent()._sortingOrder());
}

void sMirelRenderApi::destroyDeferredDecal(int decalPlatformID) { releaseObject({}, decalPlatformID); }

// Takes the filter out first and puts it back only when decals are unwanted, so repeated calls
// never pile it up. With false, both {skin} and {skin, filter} become {skin, filter}; with true,
// both become {skin}. The list is a copy and has to be written back to the renderer.
void sMirelRenderApi::toggleReceiveDecalOnObject(const Object& object, bool toggle) {
    const auto& filter = MaterialManager::Instance().DeferredDecalFilterMaterial();
    for (const auto& renderer : object->componentsBelow<stage::MeshRenderer>(true)) {
        auto materials = renderer->sharedMaterials();
        std::erase(materials, filter);
        if (!toggle) materials.push_back(filter);
        renderer->setSharedMaterials(std::move(materials));
    }
}

// An id without an object changes nothing.
void sMirelRenderApi::toggleReceiveDecal(int objId, bool toggle) {
    if (const Object object = tryGetRenderGameObject(objId)) toggleReceiveDecalOnObject(object, toggle);
}

} // namespace render_host
