// Points exports.h at the audio_voxel_gizmo list; it must precede the include.
#define ENGINE_LIST "engine_api/classes/audio_voxel_gizmo.def"
#include "native/engine/exports.h"
