// Enumerations of the game logic.
#pragma once
#include "engine_api/records/values.h"

namespace kestrevan::sandbox::binding {

enum class eScriptType : std::int32_t {
    kNormalScript,
    kStartFunction,
    kTickFunction,
    kCustomFunction,
    kRemoteMessage,
    kModuleScript,
    kAutorunScript,
    kScriptComponent
};

} // namespace kestrevan::sandbox::binding
