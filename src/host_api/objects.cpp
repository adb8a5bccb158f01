/*
 * Finds the scene object for an engine entity by way of the platform id of its render component.
 */
#include "bindings/render/classes.h"
#include "host_api/ss_mirel_api.h"
#include "render_host/objects/rendering_object.h"

namespace host_api {

stage::Ref<stage::SceneObject> ssMirelApi::IntPtrtoGameObject(void* pointer) {
    const int id = engine::cGameEntity(pointer)._sRenderComponent().platformId();
    return render_host::tryGetRenderGameObject(id);
}

} // namespace host_api
