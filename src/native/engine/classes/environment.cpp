// Has exports.h work from the environment list, so the define comes first.
#define ENGINE_LIST "engine_api/classes/environment.def"
#include "native/engine/exports.h"
