// Enumerations of sound, voxels and gizmos.
#pragma once
#include "engine_api/records/values.h"

namespace kestrevan::sandbox::binding {

// As definitions carry it. The engine's own list of the names has them the other way round.
enum class eVoxelSpotDefinitionType : std::int32_t { CORNER, CENTER };

} // namespace kestrevan::sandbox::binding
