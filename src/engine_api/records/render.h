// Enumerations of cameras, materials and animation.
#pragma once
#include "engine_api/records/values.h"

namespace kestrevan::sandbox::binding {

enum class eCurveWrapMode : std::int32_t { kClamp, kRepeat, kPingPong };

} // namespace kestrevan::sandbox::binding
