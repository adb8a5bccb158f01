/*
 * Passes gameplay.def to declare.h once the audio_voxel_gizmo and scene classes are included.
 */
#pragma once
#include "bindings/audio_voxel_gizmo/classes.h"
#include "bindings/scene/classes.h"

#define ENGINE_LIST "engine_api/classes/gameplay.def"
#include "bindings/declare.h"
