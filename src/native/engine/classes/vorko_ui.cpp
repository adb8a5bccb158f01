// Chooses the vorko_ui list for exports.h before including it.
#define ENGINE_LIST "engine_api/classes/vorko_ui.def"
#include "native/engine/exports.h"
