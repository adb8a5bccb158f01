// The names of the engine's types, as its own lists have them: "kType_cUiImageObject".
#pragma once
#include "engine_api/records.h"
#include <string_view>

namespace engine {

// "" for a number without type.
constexpr std::string_view nameOf(native::eSandboxType type) {
    constexpr std::string_view names[] = {
#define ENGINE_TYPE(Name) "kType_" #Name,
#define ENGINE_CLASS_TYPE(Name) "kType_" #Name,
#include "engine_api/types.def"
    };
    return type >= 0 && std::size_t(type) < std::size(names) ? names[type] : std::string_view();
}

} // namespace engine
