#include "bindings/render/classes.h"
#include "host_api/ss_mirel_api.h"
#include "render_host/s_mirel_render_api.h"

namespace host_api {

stage::Ref<stage::SceneObject> ssMirelApi::IntPtrtoGameObject(void* pointer) {
    const int id = engine::cGameEntity(pointer)._sRenderComponent().platformId();
    return render_host::sMirelRenderApi::tryGetRenderGameObject(id);
}

} // namespace host_api
