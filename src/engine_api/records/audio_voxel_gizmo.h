// Enumerations of sound, voxels and gizmos.
#pragma once
#include "engine_api/records/values.h"

namespace kestrevan::sandbox::binding {} // namespace kestrevan::sandbox::binding
