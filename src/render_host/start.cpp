#include "render_host/start.h"
#include "bindings/render_api/classes.h"
#include "render_host/s_mirel_render_api.h"
#define ENGINE_LIST "engine_api/classes/render_api.def"
#include "bindings/serve.h"

namespace render_host {

void startRenderHost(stage::App&) { engine::serve<sMirelRenderApi>(); }

} // namespace render_host
