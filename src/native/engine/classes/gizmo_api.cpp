// Selects the gizmo_api list for exports.h, ahead of the include.
#define ENGINE_LIST "engine_api/classes/gizmo_api.def"
#include "native/engine/exports.h"
