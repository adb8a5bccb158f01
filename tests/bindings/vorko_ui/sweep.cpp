/*
 * Feeds the vorko_ui class list to the shared sweep in support/sweep.h.
 */
#include "bindings/vorko_ui/classes.h"
#define ENGINE_LIST "engine_api/classes/vorko_ui.def"
#include "support/sweep.h"
