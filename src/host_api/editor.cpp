#include "host/runtime_value.h"
#include "host_api/ss_mirel_api.h"
#include "stage/scene/app.h"

namespace host_api {

void ssMirelApi::uiEditorEndDragResource() { host::runtimeValue().isUiDraggingResource = false; }

void ssMirelApi::ssIdeClosed(bool closed) {
    if (closed) stage::App::current().quit();
}

} // namespace host_api
