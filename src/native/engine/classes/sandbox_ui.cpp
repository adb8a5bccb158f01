// Binds exports.h to the sandbox_ui list for this translation unit.
#define ENGINE_LIST "engine_api/classes/sandbox_ui.def"
#include "native/engine/exports.h"
