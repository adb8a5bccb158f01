/*
 * Feeds the scene class list to the shared sweep in support/sweep.h.
 */
#include "bindings/scene/classes.h"
#define ENGINE_LIST "engine_api/classes/scene.def"
#include "support/sweep.h"
