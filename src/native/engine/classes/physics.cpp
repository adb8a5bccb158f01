// Makes physics the list for exports.h, named before the include.
#define ENGINE_LIST "engine_api/classes/physics.def"
#include "native/engine/exports.h"
