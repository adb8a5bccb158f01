/*
 * Passes vorko_ui.def to collect.h, with addVorkoUiCallbacks as the callbacks' name.
 */
#include "bindings/vorko_ui/classes.h"

#define ENGINE_LIST "engine_api/classes/vorko_ui.def"
#define ENGINE_CALLBACKS addVorkoUiCallbacks
#include "bindings/collect.h"
