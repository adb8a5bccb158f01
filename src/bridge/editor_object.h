// The plain entries of the library `editor`, which hosts an editor around the client.
#pragma once
#include "bridge/wrapper.h"

namespace engine::EditorObject {

inline constinit bridge::NativeLibrary library("editor");

#define ENGINE_FLAT(R, name, params, args)                                                                             \
    inline Host<R> name params {                                                                                       \
        static constinit bridge::Entry entry_{library, #name};                                                         \
        return call<R, Host<R>> ENGINE_JOIN((entry_), args);                                                           \
    }
#include "engine_api/editor.def"

} // namespace engine::EditorObject
