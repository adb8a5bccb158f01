/*
 * Sets ENGINE_LIST to the physics classes before the shared sweep is included.
 */
#include "bindings/physics/classes.h"
#define ENGINE_LIST "engine_api/classes/physics.def"
#include "support/sweep.h"
