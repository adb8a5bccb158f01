/*
 * Feeds the sandbox_ui class list to the shared sweep in support/sweep.h.
 */
#include "bindings/sandbox_ui/classes.h"
#define ENGINE_LIST "engine_api/classes/sandbox_ui.def"
#include "support/sweep.h"
