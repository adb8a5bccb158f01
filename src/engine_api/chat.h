// What the chat service calls: with a code that says what has happened, and JSON. On a thread of its own.
#pragma once
#include "engine_api/records.h"

namespace kestrevan::sandbox::binding {

using ChatCallback = void (*)(void* context, std::uint32_t type, const char* json);

} // namespace kestrevan::sandbox::binding
