// Gives exports.h the host_api list; the define must come first.
#define ENGINE_LIST "engine_api/classes/host_api.def"
#include "native/engine/exports.h"
