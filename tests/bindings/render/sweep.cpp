/*
 * Sets ENGINE_LIST to the render classes before the shared sweep is included.
 */
#include "bindings/render/classes.h"
#define ENGINE_LIST "engine_api/classes/render.def"
#include "support/sweep.h"
