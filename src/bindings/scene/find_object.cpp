/*
 * Looks up an entity by its guid through the API instance and its sandbox, testing each before the
 * next step.
 */
#include "bindings/scene/find_object.h"
#include "bindings/scene/classes.h"

namespace engine {

cGameEntity findObject(const sGuid& guid) {
    const sBindingApi api = sBindingApi::instance();
    const sSandbox sandbox = api ? api.bindingSandbox() : sSandbox();
    return sandbox ? sandbox.findObject(guid) : cGameEntity();
}

} // namespace engine
