/*
 * Passes host_api.def to collect.h, with addHostApiCallbacks as the callbacks' name.
 */
#include "bindings/audio_voxel_gizmo/classes.h"
#include "bindings/host_api/classes.h"
#include "bindings/scene/classes.h"

#define ENGINE_LIST "engine_api/classes/host_api.def"
#define ENGINE_CALLBACKS addHostApiCallbacks
#include "bindings/collect.h"
