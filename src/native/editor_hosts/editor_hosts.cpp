// Stands in for the libraries of the two editors, `editor` and `ide`. It answers 0 and notes the calls for tests.
#include "native/noted_calls.h"

using namespace native;

#define ENGINE_FLAT(R, name, params, args)                                                                             \
    extern "C" R name params {                                                                                         \
        note ENGINE_JOIN((#name), args);                                                                               \
        return R();                                                                                                    \
    }
#define ENGINE_MANY_LISTS
#include "engine_api/editor.def"
#include "engine_api/ide.def"
