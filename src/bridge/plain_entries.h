// Makes a function of each row of the list that is included next, inside a namespace below `engine` that says which
// `library` has them:
//
//     inline constinit bridge::NativeLibrary library("editor");
//     #include "bridge/plain_entries.h"
//     #include "engine_api/editor.def"
//
// A list ends what this defines: so it is included anew before each.
#ifndef ENGINE_FLAT
#define ENGINE_FLAT(R, name, params, args)                                                                             \
    inline Host<R> name params {                                                                                       \
        static constinit bridge::Entry entry_{library, #name};                                                         \
        return call<R, Host<R>> ENGINE_JOIN((entry_), args);                                                           \
    }
#endif
