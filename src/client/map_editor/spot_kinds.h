// What one builds with in the map editor: ground, walls, roofs, and things that stand on and at them.
#pragma once
#include "voxel/map/spot_definitions.h"

namespace client {

// With their pieces, as assets in folders, and pictures of them for buttons.
voxel::SpotDefinitions::List spotKinds();

} // namespace client
