/*
 * Sets ENGINE_LIST to the gameplay classes before the shared sweep is included.
 */
#include "bindings/gameplay/classes.h"
#define ENGINE_LIST "engine_api/classes/gameplay.def"
#include "support/sweep.h"
