// The plain entries of the chat service.
#pragma once
#include "bridge/wrapper.h"
#include "engine_api/chat.h"

namespace engine::ChatService {
using native::ChatCallback;
inline constinit bridge::NativeLibrary library("zevuzezodo");
#include "bridge/plain_entries.h"
#include "engine_api/chat.def"
} // namespace engine::ChatService
