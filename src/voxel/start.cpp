/*
 * Connects the cell game to the engine and sets up the object that holds its map. The generator,
 * the core, the definitions and the mesh stores share one object, because the core and its maps
 * look there for the generator and the definitions.
 */
#include "voxel/start.h"
#include "bindings/render_api/classes.h"
#include "voxel/map/level_generator.h"
#include "voxel/map/mesh_stores.h"
#include "voxel/map/s_voxel_render_delegate.h"
#include "voxel/map/spot_definitions.h"
#include "voxel/map/voxel_core.h"
#define ENGINE_LIST "engine_api/classes/render_api.def"
#include "bindings/serve.h"

namespace voxel {

void startVoxel(stage::App&) { engine::serve<sVoxelRenderDelegate>(); }

void addVoxelLevel() {
    const auto level = stage::newObject("VoxelLevel");
    // Keeps the core from making a map of its own when it starts, as the map is to come from the
    // engine.
    level->add<levelGenerator>()->loadVoxelMapOnStartUp = false;
    level->add<VoxelCore>();
    level->add<SpotDefinitions>();
    level->add<CenterMeshes>();
    level->add<cornerMeshes>();
}

} // namespace voxel
