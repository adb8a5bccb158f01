// What the library offers to those that are linked with it: a definition with other types than the list's does not
// compile.
#pragma once
#include "engine_api/records/voxel_core.h"

namespace voxel_core {

using namespace kestrevan::sandbox::binding;

using Context = VoxelCoreContext*;
using Map = VoxelCoreMap*;
using Block = FfiMemory*; // null when empty

#define ENGINE_FLAT(R, name, params, args) extern "C" R name params;
#include "engine_api/voxel_core.def"

} // namespace voxel_core
