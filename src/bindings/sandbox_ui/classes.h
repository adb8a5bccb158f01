/*
 * Passes sandbox_ui.def to declare.h once the audio_voxel_gizmo, gameplay, render and scene
 * classes are included.
 */
#pragma once
#include "bindings/audio_voxel_gizmo/classes.h"
#include "bindings/gameplay/classes.h"
#include "bindings/render/classes.h"
#include "bindings/scene/classes.h"

#define ENGINE_LIST "engine_api/classes/sandbox_ui.def"
#include "bindings/declare.h"
