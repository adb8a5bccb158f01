/*
 * Feeds the resources class list to the shared sweep in support/sweep.h.
 */
#include "bindings/resources/classes.h"
#include "bindings/scene/classes.h"
#define ENGINE_LIST "engine_api/classes/resources.def"
#include "support/sweep.h"
