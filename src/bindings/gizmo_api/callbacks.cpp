/*
 * Passes gizmo_api.def to collect.h, with addGizmoApiCallbacks as the callbacks' name.
 */
#include "bindings/gizmo_api/classes.h"

#define ENGINE_LIST "engine_api/classes/gizmo_api.def"
#define ENGINE_CALLBACKS addGizmoApiCallbacks
#include "bindings/collect.h"
