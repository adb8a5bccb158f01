// The plain entries of the libraries that host an editor around the client: `editor`, and `ide` on a desktop.
#pragma once
#include "bridge/wrapper.h"

namespace engine::EditorObject {
inline constinit bridge::NativeLibrary library("editor");
#include "bridge/plain_entries.h"
#include "engine_api/editor.def"
} // namespace engine::EditorObject

namespace engine::Ide {
inline constinit bridge::NativeLibrary library("ide");
#include "bridge/plain_entries.h"
#include "engine_api/ide.def"
} // namespace engine::Ide
