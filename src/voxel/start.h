// Games made of cells: their maps as the scene shows them, and an editor for such maps.
#pragma once

namespace stage {
class App;
}

namespace voxel {

void startVoxel(stage::App& app);

// "VoxelLevel", for the first scene: whatever map the engine attaches is held there. Needs "Art", under which it shows.
void addVoxelLevel();

} // namespace voxel
