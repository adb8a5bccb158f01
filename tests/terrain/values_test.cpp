/*
 * Checks how packed terrain data becomes meshes and how voxel volumes keep their values. The first
 * tests need no engine: they convert a single vertex or poke at small value types, and compare the
 * results with numbers worked out by hand. The later ones run on the terrain fixture, where volume
 * data that names a file ends up without a handle, and where a planet is written into a volume and
 * read back voxel by voxel.
 */
#include "support/log_recorder.h"
#include "terrain/volumes/mesh_conversion.h"
#include "terrain/volumes/terrain_volume_generator.h"
#include "terrain_test.h"

namespace {

using namespace terrain;
using stage::Vector2;
using stage::Vector3;

TEST(TerrainMeshes, VerticesAreUnpacked) {
    // Where it lies, and its normal.
    const struct {
        std::uint16_t x, normal;
        int height;
        Vector3 unpacked;
        float place;
    } rows[] = {
        {32 * 256, 0x80FF, 0, {0, 0.996f, -0.004f}, 0}, // up: folded over, as half a step of a byte is lost
        {33 * 256 + 128, 0xFF80, 0, {0.996f, 0, -0.004f}, 1.5f},
        {33 * 256, 0x8080, 3, {0.004f, 0.004f, 0.992f}, 8},
        {31 * 256, 0x0000, 1, {0, 0, -1}, -2},
    };
    for (const auto& row : rows) {
        // Positions are in steps of 1/256 with 32 as their zero: 33 * 256 + 128 stands for 1.5.
        const native::TerrainVertex vertex{row.x, 32 * 256,   34 * 256, 32 * 256, 33 * 256,
                                           row.x, row.normal, 0x2A,     0,        {1, 2, 3, 4, 51, 102, 153, 255}};
        // One vertex used three times is the smallest mesh that has a whole triangle.
        const std::uint16_t indices[] = {0, 0, 0};
        stage::Mesh mesh;
        MeshConversion::convert({&vertex, 1, indices}, eVolumeType::kTerrainVolume, row.height, mesh);
        // A height doubles the size with each step: at 3 the scale is 8, so 33 * 256 lands on 1 *
        // 8 = 8.
        const float scale = std::ldexp(1.f, row.height);
        EXPECT_EQ(mesh.positions()[0], Vector3(row.place, 0, 2 * scale));
        // A normal has just two bytes, so it comes back with an error of about 0.004, which the
        // limit lets pass.
        EXPECT_LT(distance(mesh.normals()[0], row.unpacked), 0.006f) << row.normal;
        // The last four bytes are fractions of 255: 51 gives 0.2, 102 gives 0.4, 153 gives 0.6 and
        // 255 gives 1.
        EXPECT_EQ(mesh.uv(0)[0], Vector2(0.2f, 0.4f));
        EXPECT_EQ(mesh.uv(1)[0], Vector2(0.6f, 1));
        EXPECT_EQ(mesh.uv(3)[0], Vector2(0, scale));
        // The integer travels in the bits of a float, so the bits are compared; as a number it
        // would be a tiny fraction.
        EXPECT_EQ(std::bit_cast<std::uint32_t>(mesh.uv(4)[0].y), 0x2Au);
        EXPECT_EQ(mesh.colors()[0], stage::Color(1 / 255.f, 2 / 255.f, 3 / 255.f, 4 / 255.f));
    }
}

TEST(TerrainMeshes, CubesHaveColours) {
    const ColoredCubesVertex vertex{3, 0, 1, 0, QuantizedColor(255, 128, 0, 255)};
    const std::uint16_t indices[] = {0, 0, 0};
    stage::Mesh mesh;
    MeshConversion::convert({&vertex, 1, indices}, eVolumeType::kColoredCubesVolume, 0, mesh);
    // Cubes are moved by half a voxel on each axis: 3, 0, 1 becomes 2.5, -0.5, 0.5.
    EXPECT_EQ(mesh.positions()[0], Vector3(2.5f, -0.5f, 0.5f));
    // Red falls from 255 to 248, which is 31 * 8, while 128 is a multiple of eight and stays.
    EXPECT_EQ(mesh.colors()[0], stage::Color(248 / 255.f, 128 / 255.f, 0, 1));
    EXPECT_TRUE(mesh.normals().empty());
}

TEST(TerrainValues, ABytesNeighboursStay) {
    ByteArray bytes{~std::uint64_t(0)};
    bytes.set(2, 7);
    // Bytes are counted from the lowest, so index 2 is bits 16 to 23.
    EXPECT_EQ(bytes.data, 0xFFFFFFFFFF07FFFF);
    EXPECT_EQ(bytes[2], 7);
    EXPECT_THROW(bytes[8], stage::IndexError);
    Vector3i voxel{1, 2, 3};
    EXPECT_EQ(voxel[2], 3);
    EXPECT_THROW(voxel[3], stage::IndexError);
    // Fractions are cut towards zero, not rounded down, and NaN becomes 0.
    EXPECT_EQ(Vector3i(Vector3(-1.9f, 1.9f, NAN)), Vector3i(-1, 1, 0));
}

// The library that comes with the client has no such volumes.
TEST_F(TerrainTest, CubesAndVolumesFromFilesFailAsTold) {
    const auto cubes = stage::makeAsset<ColoredCubesVolumeData>();
    cubes->relativePathToVoxelDatabase = "cubes.vdb";
    EXPECT_THROW(cubes->InitializeTerrafelVolumeFromMemory({}, nullptr), stage::NotSupported);
    // Unlike the call above, this one does not throw: it logs the failure and leaves the handle
    // null, and reads then give 0.
    cubes->InitializeEmptyTerrafelVolume({{0, 0, 0}, {4, 4, 4}});
    EXPECT_TRUE(cubes->IsVolumeHandleNull());
    EXPECT_THAT(log.lines.back(), testing::HasSubstr("Failed to open voxel database '"));
    EXPECT_EQ(cubes->GetVoxel(1, 1, 1).color, 0u);
    cubes->SetVoxel(1, 1, 1, {}); // nothing happens

    const auto stored = stage::makeAsset<TerrainVolumeData>();
    // The full path cannot be had before the relative one is set.
    EXPECT_THROW(stored->fullPathToVoxelDatabase(), stage::ArgumentError);
    stored->relativePathToVoxelDatabase = "hills.vdb";
    stored->InitializeExistingTerrafelVolume();
    EXPECT_TRUE(stored->IsVolumeHandleNull());
}

TEST_F(TerrainTest, APlanetHasShells) {
    const auto data = stage::makeAsset<TerrainVolumeData>();
    data->relativePathToVoxelDatabase = "planet";
    data->setWritePermissions(WritePermissions::ReadWrite);
    data->InitializeEmptyTerrafelVolume({{0, -1, 0}, {14, 1, 1}});
    TerrainVolumeGenerator::GeneratePlanet(*data, 10, 9, 6, 3);
    // The weight is 127 at the radius of 10 and changes by 50 a voxel, kept within 0 and 255: x =
    // 8 gives 127 + 100 = 227, x = 12 gives 27 and x = 13 gives 0. Each material has its own byte,
    // so 227 of material 1 is 227 << 8.
    for (const auto& [x, material, weight] :
         {std::tuple{0, 3u, 255}, {5, 2u, 255}, {8, 1u, 227}, {10, 0u, 127}, {12, 0u, 27}, {13, 0u, 0}})
        EXPECT_EQ(data->GetVoxel(x, 0, 0).weights.data, std::uint64_t(weight) << material * 8) << x;
    // The region ends at x = 14, so this write has no effect and the voxel reads as 0.
    data->SetVoxel(15, 0, 0, {});
    EXPECT_EQ(data->GetVoxel(15, 0, 0).weights.data, 0u);
}

} // namespace
