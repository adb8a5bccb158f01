/*
 * Gives the shared sweep the environment classes, named by ENGINE_LIST.
 */
#include "bindings/environment/classes.h"
#define ENGINE_LIST "engine_api/classes/environment.def"
#include "support/sweep.h"
