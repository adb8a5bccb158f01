#include "bindings/audio_voxel_gizmo/classes.h"
#include "native/engine/builders/voxels.h"
#include "support/test_engine.h"
#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(Voxels, ASpotDefinitionGivesTheMeshesAndMaterialsOfEachConfiguration) {
    const TestEngine engine;
    void* const stone = engine->create(kType_sMaterialParamSet);
    const sVoxelSpotDefinition definition(standin::createVoxelSpotDefinition(
        engine, 5, eVoxelSpotDefinitionType::CENTER, {{"wall_12", {3, 4}, {stone}}, {"wall_3_b", {}, {}}}));
    EXPECT_EQ(definition.spotTypeId(), 5);
    EXPECT_EQ(int(definition.spotDefinitionType()), 1);
    ASSERT_EQ(definition.meshConfigCount(), 2);

    const sVoxelMeshConfig wall = definition.getMeshConfig(0);
    EXPECT_EQ(wall.spotMeshName(), "wall_12");
    ASSERT_EQ(wall.meshesCount(), 2);
    EXPECT_EQ(wall.getMesh(1), 4);
    ASSERT_EQ(wall.materialsCount(), 1);
    EXPECT_EQ(wall.getMaterial(0), sMaterialParamSet(stone));
    // Built from two empty lists, the second configuration must count 0 materials.
    EXPECT_EQ(definition.getMeshConfig(1).materialsCount(), 0);
}

TEST(Voxels, ATerrainKeepsItsMemoryInPlaceAndWhatWeWrite) {
    const TestEngine engine;
    const cGameEntity entity(standin::createEntity(engine, kType_cTerrainObject, "hills"));
    standin::addTerrain(engine, entity.__Instance(), 64, 32, 8, {4096, 100}, {1024});
    const sTerrainComponent terrain = entity._sTerrainComponent();

    const auto ground = static_cast<unsigned char*>(terrain.memoryDataBase());
    // 4095 is the last of the 4096 bytes given to addTerrain. It is read again after both setters,
    // so neither may move or refill the block.
    ground[4095] = 7;
    terrain.setSize(128);
    terrain.setSyncCollisionAfterCreation(true);
    EXPECT_EQ(static_cast<unsigned char*>(terrain.memoryDataBase())[4095], 7);
    EXPECT_NE(terrain.waterMemoryDataBase(), ground);
    // 100 is the second number of the first pair; the water block, given only 1024, reports 0.
    EXPECT_EQ(terrain.memoryDataSize(), 100);
    EXPECT_EQ(terrain.waterMemoryDataSize(), 0);
    EXPECT_EQ(terrain.size(), 128);
    EXPECT_EQ(terrain.height(), 32);
    EXPECT_EQ(terrain.depth(), 8);
    EXPECT_TRUE(terrain.syncCollisionAfterCreation());
}

} // namespace
} // namespace engine
