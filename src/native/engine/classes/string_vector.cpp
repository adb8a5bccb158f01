// Passes exports.h the string_vector list, which lies outside the classes folder.
#define ENGINE_LIST "engine_api/string_vector.def"
#include "native/engine/exports.h"
