// From what the engine names to what is shown of it, and back.
#pragma once
#include "bindings/scene/classes.h"
#include "render_host/objects/rendering_object.h"
#include "render_host/objects/sandbox_object_manager.h"

namespace render_host::Utils {

// None where nothing is shown under the id.
template <class T> stage::Ref<T> getComponent(int platformId) {
    const Object object = tryGetRenderGameObject(platformId);
    return object ? object->component<T>() : nullptr;
}
// The entity that an object presents. One that presents none is an error.
inline engine::cGameEntity getObject(const Object& object) {
    return object->component<SandboxObjectManager>()->getBindingObject();
}

} // namespace render_host::Utils
