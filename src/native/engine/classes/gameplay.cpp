// Hands the gameplay list to exports.h, which needs it before inclusion.
#define ENGINE_LIST "engine_api/classes/gameplay.def"
#include "native/engine/exports.h"
