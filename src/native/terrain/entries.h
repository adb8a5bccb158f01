// What the library gives to the client and the engine. Handles pass between them, as both have the same loaded copy.
#pragma once
#include "engine_api/records.h"
#include "engine_api/records/terrain.h"

namespace kestrevan::sandbox::binding {
#define ENGINE_FLAT(R, name, params, args) extern "C" R name params;
#include "engine_api/terrain.def"
} // namespace kestrevan::sandbox::binding
