// Feeds the particles list to exports.h through a macro set beforehand.
#define ENGINE_LIST "engine_api/classes/particles.def"
#include "native/engine/exports.h"
