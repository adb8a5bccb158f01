/*
 * Declares the wrapper classes of one list, on top of three other families.
 */
#pragma once
#include "bindings/render/classes.h"
#include "bindings/resources/classes.h"
#include "bindings/scene/classes.h"

/* declare.h undefines this at its end, so each family sets its own. */
#define ENGINE_LIST "engine_api/classes/audio_voxel_gizmo.def"
#include "bindings/declare.h"
