/*
 * Sets ENGINE_LIST to the particle classes before the shared sweep is included.
 */
#include "bindings/particles/classes.h"
#define ENGINE_LIST "engine_api/classes/particles.def"
#include "support/sweep.h"
