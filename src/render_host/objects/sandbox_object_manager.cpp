/*
 * Finds the entity anew from its guid at each call and keeps no handle to it, so an entity that
 * the engine has dropped comes back empty.
 */
#include "render_host/objects/sandbox_object_manager.h"
#include "bindings/render/classes.h"
#include "render_host/objects/rendering_object.h"

namespace render_host {

engine::cGameEntity SandboxObjectManager::getBindingObject() const { return engine::findObject(objectGuid); }

int SandboxObjectManager::getBindingObjectIdFromGuid(const engine::sGuid& guid) {
    const engine::cGameEntity entity = engine::findObject(guid);
    return entity ? entity._sRenderComponent().platformId() : 0;
}

// Each step may come up empty, and the result is then null. But a parent with a render component
// whose id has no object here is an error, not null.
Object SandboxObjectManager::getParentGameObject() const {
    const engine::cGameEntity entity = getBindingObject();
    const engine::cGameEntity parent = entity ? entity._sTransform().parentObject() : engine::cGameEntity();
    const engine::sRenderComponent shown = parent ? parent._sRenderComponent() : engine::sRenderComponent();
    return shown ? assertiveGetRenderGameObject(shown.platformId()) : nullptr;
}

} // namespace render_host
