// Every plain entry answers what a test has put under its name. A file of the engine that does more defines the entry
// again: this one is weak.
#include "engine_api/records/profiling.h"
#include "native/engine/object.h"

using namespace native;
#define ENGINE_FLAT(R, name, params, args)                                                                             \
    extern "C" __attribute__((weak)) EXPORT R name params {                                                            \
        return standin::answer<R> ENGINE_JOIN((nullptr, #name), args);                                                 \
    }
#include "engine_api/flat.def"
