// Runs exports.h over the render_api list, apart from render.
#define ENGINE_LIST "engine_api/classes/render_api.def"
#include "native/engine/exports.h"
