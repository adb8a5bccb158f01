/*
 * Checks the values and records that pass between the game and the native library: transforms,
 * directions, memory blocks, log lines and the list of spot definitions. A LogRecorder keeps each
 * logged line as a severity number and a text, and is set up before the calls whose lines a test
 * reads. The definitions are written as JSON first and then sorted into categories, which takes an
 * update call of its own.
 */
#include "support/log_recorder.h"
#include "support/print_maths.h"
#include "voxel/map/native.h"
#include "voxel/map/spot_definitions.h"
#include "voxel/map/voxel_core.h"
#include <gmock/gmock.h>

using namespace voxel;
using testing::ElementsAre;

TEST(VoxelValues, TurnMirrorAndKeepTheirRange) {
    const VoxelTransform turned{{10, 0, 0}, {VoxelAxis::Z, VoxelAxis::Y, VoxelAxis::NX}};
    // Each entry names the source of one resulting axis: x takes z, 10 + 3 = 13, y stays 2, and z
    // takes minus x, -1.
    EXPECT_EQ(turned.toMatrix().point({1, 2, 3}), stage::Vector3({13, 2, -1}));
    EXPECT_EQ(FFiVector3_short::from({-32768, 7, 32767}).ToVector3Int(), (stage::Int3{-32768, 7, 32767}));
    EXPECT_THROW(FFiVector3_short::from({40000, 0, 0}), stage::OverflowError);
    // 1009 * 9176 + 1 = 9258585: the first number times the second, plus the item.
    EXPECT_EQ(HashCodeUtil::CustomHash(1009, 9176, {1}), 9258585);
}

TEST(VoxelValues, DirectionsLookAwayFromTheirOpposites) {
    using enum SpotDirection;
    const struct {
        SpotDirection direction, opposite;
        stage::Int3 normal;
    } cases[] = {{NORTH, SOUTH, {0, 0, 1}}, {EAST, WEST, {1, 0, 0}},    {SOUTH, NORTH, {0, 0, -1}},
                 {WEST, EAST, {-1, 0, 0}},  {UNDEFINED, UNDEFINED, {}}, {NUM_OF_DIRECTIONS, UNDEFINED, {}}};
    for (const auto& [direction, opposite, normal] : cases) {
        EXPECT_EQ(VoxelCore::GetOppositeSpotDirection(direction), opposite) << int(direction);
        EXPECT_EQ(VoxelCore::GetImpactSurfaceNormalBySpotDirection(direction), normal) << int(direction);
    }
}

TEST(VoxelValues, BlocksGiveWholeRecordsAlone) {
    std::uint8_t bytes[25] = {7};
    FfiMemory block{bytes, 25};
    struct Lent : FfiMemoryHandle {
        using FfiMemoryHandle::FfiMemoryHandle;
        // The block lives on the stack. This body runs before the base destructor, which then
        // finds no object to give back.
        ~Lent() override { m_object = nullptr; } // not the library's
    };
    const Lent handle(&block);
    ASSERT_EQ(handle.ToList<MeshInfo>().size(), 1u);
    EXPECT_EQ(handle.ToList<MeshInfo>()[0].spotType, 7);
    EXPECT_EQ(handle.ToValue<std::int32_t>(), 7);
    // The handle points at block and keeps no copy of its size, so the change is seen at once.
    block.memory_size = 0;
    EXPECT_TRUE(handle.ToByteArray().empty());
    EXPECT_THROW(FfiMemoryHandle().GetMemoryData(), stage::NullReference);
    EXPECT_THROW(Native::get_voxel_map_width(nullptr), stage::ArgumentError);
}

TEST(VoxelValues, TheLibraryWritesToOurLog) {
    LogRecorder log;
    const auto context = Native::new_context();
    const Logger logger(context);
    Native::new_voxel_map(0, 4, {1, 1, 1}, nullptr, 0);
    ASSERT_EQ(log.lines.size(), 1u);
    EXPECT_THAT(log.lines[0], testing::HasSubstr("[RUST] ERROR: "));
    log.lines.clear();
    // Seven levels give five lines, so two of them stay silent. The braces come through as plain
    // text, not as a place to fill in.
    for (int level = 0; level <= 6; ++level) Logger::CallbackLog({LevelFilter(level), "{0}"});
    EXPECT_THAT(log.lines, ElementsAre("0 [RUST] ERROR: {0}", "2 [RUST] WARN: {0}", "3 [RUST] INFO: {0}",
                                       "3 [RUST] DEBUG: {0}", "3 [RUST] TRACE: {0}"));
}

TEST(SpotDefinitions, AreWrittenInOrderAndSortedByTheirFolders) {
    SpotDefinitions all;
    const auto add = [&](const char* name, const char* folder) -> SpotDefinition& {
        all.AddSpotDefinition();
        SpotDefinition& added = *all.spotDefinitions.back();
        added.spotDefinitionName = name;
        added.resourceFolder = folder;
        return added;
    };
    all.spotDefinitions.push_back(nullptr); // an empty line in the scene's list
    EXPECT_EQ(all.SerializeAsJson(), "[]");
    // The empty entry takes no place in the JSON: Grass1 is second in the list but first in the
    // text.
    add("Grass1", "Building/Terrain").simpleCorner = true;
    add("Water", "Building/b");
    SpotDefinition& stairs = add("Stairs", "x");
    stairs.spotDefinitionType = SpotDefinitionType::CENTER;
    stairs.centerType = CenterType::STAIRS;
    EXPECT_EQ(all.SerializeAsJson(), R"([{"name":"Grass1","spot_definition_type":{"Corner":"Simple20"}},)"
                                     R"({"name":"Water","spot_definition_type":{"Corner":"Complex53"}},)"
                                     R"({"name":"Stairs","spot_definition_type":{"Center":"Stairs"}}])");

    LogRecorder log;
    EXPECT_EQ(all.GetSpotDefinitionsBySpotTypeCategory(SpotTypeCategory::Building), nullptr);
    all.UpdateSpotTypeCategoryToSpotDefinitionDictionary();
    const auto first = [&](SpotTypeCategory category) {
        return all.GetSpotDefinitionsBySpotTypeCategory(category)->at(0)->GetName();
    };
    // Building/Terrain counts as Terrain although Building is in the path too, and a folder that
    // names no category, such as x, ends up under Ornament.
    EXPECT_EQ(first(SpotTypeCategory::Terrain), "Grass1");
    EXPECT_EQ(first(SpotTypeCategory::Building), "Water");
    EXPECT_EQ(first(SpotTypeCategory::Ornament), "Stairs");
    EXPECT_TRUE(all.IsSightBlocking("Grass1"));
    EXPECT_FALSE(all.IsSightBlocking("Water"));
    EXPECT_FALSE(all.IsSightBlocking("Stairs"));
    EXPECT_FALSE(all.IsSpotTypeValid("Rock1"));
    EXPECT_EQ(log.lines.back(), "3 Type:Rock1 does not exist!");
}
