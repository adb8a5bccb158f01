/*
 * Passes render_api.def to collect.h, with addRenderApiCallbacks as the callbacks' name, once the
 * headers of the other class groups are included.
 */
#include "bindings/audio_voxel_gizmo/classes.h"
#include "bindings/environment/classes.h"
#include "bindings/render/classes.h"
#include "bindings/render_api/classes.h"
#include "bindings/resources/classes.h"
#include "bindings/scene/classes.h"

#define ENGINE_LIST "engine_api/classes/render_api.def"
#define ENGINE_CALLBACKS addRenderApiCallbacks
#include "bindings/collect.h"
