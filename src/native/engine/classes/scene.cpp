// Tells exports.h to use the scene list; order matters here.
#define ENGINE_LIST "engine_api/classes/scene.def"
#include "native/engine/exports.h"
