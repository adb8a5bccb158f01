// Supplies the resources list to exports.h, set before it is included.
#define ENGINE_LIST "engine_api/classes/resources.def"
#include "native/engine/exports.h"
