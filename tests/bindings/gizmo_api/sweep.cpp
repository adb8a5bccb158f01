/*
 * Sets ENGINE_LIST to the gizmo_api classes before the shared sweep is included.
 */
#include "bindings/gizmo_api/classes.h"
#define ENGINE_LIST "engine_api/classes/gizmo_api.def"
#include "support/sweep.h"
