// Runs exports.h over the render list, apart from render_api.
#define ENGINE_LIST "engine_api/classes/render.def"
#include "native/engine/exports.h"
