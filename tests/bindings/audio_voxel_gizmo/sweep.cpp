/*
 * Gives the shared sweep one class list, named by ENGINE_LIST.
 */
#include "bindings/audio_voxel_gizmo/classes.h"
#define ENGINE_LIST "engine_api/classes/audio_voxel_gizmo.def"
#include "support/sweep.h"
