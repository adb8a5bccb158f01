// Enumerations of the gizmo callbacks.
#pragma once
#include "engine_api/records/values.h"

namespace kestrevan::sandbox::binding {

enum class eGizmoPriority : std::int32_t { kOutline, kWireFrame, kBounding, kBoundingGroup, kCollision, kMax };

} // namespace kestrevan::sandbox::binding
