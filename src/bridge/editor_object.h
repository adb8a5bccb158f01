// The plain entries of the libraries that host an editor around the client: `editor`, and `ide` on a desktop.
#pragma once
#include "bridge/wrapper.h"

#define ENGINE_FLAT(R, name, params, args)                                                                             \
    inline Host<R> name params {                                                                                       \
        static constinit bridge::Entry entry_{library, #name};                                                         \
        return call<R, Host<R>> ENGINE_JOIN((entry_), args);                                                           \
    }

#define ENGINE_MANY_LISTS
namespace engine::EditorObject {
inline constinit bridge::NativeLibrary library("editor");
#include "engine_api/editor.def"
} // namespace engine::EditorObject

#undef ENGINE_MANY_LISTS
namespace engine::Ide {
inline constinit bridge::NativeLibrary library("ide");
#include "engine_api/ide.def"
} // namespace engine::Ide
