/*
 * Reads meshes made by hand through readMesh() and compares the result with what went in.
 * triangle() makes one level, and skinned joins two of them with two bones. The tests read this
 * mesh as it is, or change a copy or a single answer of the engine, to show which streams may be
 * missing, which counts and indices are refused with a FormatError, and when a mesh counts as a
 * placeholder.
 */
#include "bindings/convert.h"
#include "bindings/resources/classes.h"
#include "bindings/resources/mesh_data.h"
#include "native/engine/builders/mesh.h"
#include "stage/core/error.h"
#include "support/print_maths.h"
#include "support/test_engine.h"
#include <gtest/gtest.h>

using namespace native;
using standin::Bytes, standin::createMesh;

namespace {

// The size shows in the positions and in the last uv, which tells the levels apart. The normals
// have the lengths 1, 2 and 3, so reordering or normalizing them would be noticed. Channel 1 of
// the uvs is empty between two full ones. The skin has eight numbers for each vertex: four bones,
// then their four weights.
standin::MeshLevel triangle(float size) {
    return {.positions = {0, 0, 0, size, 0, 0, 0, size, 0},
            .indices = {0, 2, 1},
            .normals = {0, 0, 1, 0, 0, 2, 0, 0, 3},
            .uvs = {{{0, 0, 1, 0, 0, 1}, {}, {2, 2, 2, 2, 2, size}}},
            .colors = {0x10, 0x20, 0x30, 0x40, 1, 2, 3, 4, 5, 6, 7, 8},
            .skin = {1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, .75, .25, 0, 0},
            .tangents = {1, 0, 0, 1, 1, 0, 0, 1, 1, 0, 0, -1}};
}
const standin::Mesh skinned{{triangle(1), triangle(8)},
                            {{"root", -1, {}}, {"arm", 0, engine::convert(stage::Matrix4::trs({5, 6, 7}, {}))}}};

// Makes streams of different element types comparable, such as plain floats and Vector3. Padding
// in an element would show as a difference.
template <class T> Bytes bytesOf(const std::vector<T>& stream) {
    const auto first = reinterpret_cast<const unsigned char*>(stream.data());
    return Bytes(first, first + stream.size() * sizeof(T));
}

} // namespace

TEST(MeshData, HoldsEachStreamByteForByte) {
    const TestEngine engine;
    void* const resource = createMesh(engine, skinned);
    // One more than the mesh holds. The third level must then be there, but empty.
    engine->set(resource, "lodCountMeta", 3);
    engine->set(resource, "extent", sVector3{1, 2, 3});
    const engine::MeshData mesh = engine::readMesh(engine::sMeshResource(resource));

    ASSERT_EQ(mesh.levels.size(), 3u);
    for (int level = 0; level < 2; ++level) {
        // The colours are left out of this loop because reading changes their byte order; they are
        // checked further down.
        const standin::MeshLevel& held = skinned.levels[level];
        const engine::MeshLevel& read = mesh.levels[level];
        EXPECT_EQ(bytesOf(read.positions), bytesOf(held.positions));
        EXPECT_EQ(bytesOf(read.indices), bytesOf(held.indices));
        EXPECT_EQ(bytesOf(read.normals), bytesOf(held.normals));
        for (int channel = 0; channel < 3; ++channel) EXPECT_EQ(bytesOf(read.uvs[channel]), bytesOf(held.uvs[channel]));
        EXPECT_EQ(bytesOf(read.skin), bytesOf(held.skin));
        EXPECT_EQ(bytesOf(read.tangents), bytesOf(held.tangents));
    }
    EXPECT_TRUE(mesh.levels[2].positions.empty());
    EXPECT_FALSE(mesh.placeholder);
    EXPECT_EQ(mesh.extent, stage::Vector3(1, 2, 3));

    const engine::MeshLevel& coarse = mesh.levels[1];
    EXPECT_EQ(coarse.positions[2], stage::Vector3(0, 8, 0));
    EXPECT_EQ(coarse.uvs[2][2], stage::Vector2(2, 8));
    // The first and third byte change places: 0x10 0x20 0x30 0x40 becomes 0x30 0x20 0x10 0x40.
    EXPECT_EQ(coarse.colors, (std::vector<stage::ByteColor>{{0x30, 0x20, 0x10, 0x40}, {3, 2, 1, 4}, {7, 6, 5, 8}}));
    EXPECT_EQ(coarse.skin[2].bones[1], 1);
    EXPECT_EQ(coarse.skin[2].weights[0], .75f);

    ASSERT_EQ(mesh.bones.size(), 2u);
    EXPECT_EQ(mesh.bones[0].parent, -1);
    EXPECT_EQ(mesh.bones[1].name, "arm");
    // The last column holds the translation given to trs().
    EXPECT_EQ(mesh.bones[1].bindPose.column(3), stage::Vector4(5, 6, 7, 1));
}

TEST(MeshData, NeedsPositionsAndTrianglesOnly) {
    const TestEngine engine;
    const engine::sMeshResource resource(createMesh(engine, skinned));
    for (const std::string member : {"getNormals", "getUVs", "getColors", "getVerticesBoneWeights", "getTangents"})
        engine->set(resource.__Instance(), member, false);
    const engine::MeshLevel level = engine::readMesh(resource).levels[0];
    // Three positions and three indices.
    EXPECT_EQ(level.positions.size() + level.indices.size(), 6u);
    // Sizes cannot be negative, so a sum of 0 means that each stream is empty.
    EXPECT_EQ(level.normals.size() + level.uvs[0].size() + level.colors.size() + level.skin.size() +
                  level.tangents.size(),
              0u);

    for (const std::string member : {"getVertices", "getIndices"}) {
        // A fresh mesh for each round, so that one member alone is at fault.
        void* const broken = createMesh(engine, skinned);
        engine->set(broken, member, false);
        EXPECT_THROW(engine::readMesh(engine::sMeshResource(broken)), stage::FormatError) << member;
    }
    // A negative count is refused, and so is 1, which is less than the two levels that the mesh
    // has.
    for (const int kept : {-1, 1}) {
        void* const broken = createMesh(engine, skinned);
        engine->set(broken, "lodCountMeta", kept);
        EXPECT_THROW(engine::readMesh(engine::sMeshResource(broken)), stage::FormatError) << kept;
    }
    for (const std::string member : {"lodCountMeta", "boneCount", "vertexCount", "triangleCount"}) {
        void* const boasting = createMesh(engine, skinned);
        // Far more than the mesh holds. Such a count must end in a FormatError, not in a huge
        // allocation that fails in its own way.
        engine->set(boasting, member, 20'000'000);
        EXPECT_THROW(engine::readMesh(engine::sMeshResource(boasting)), stage::FormatError) << member;
    }
    // The three vertices have the indices 0 to 2, so these are the nearest wrong ones on either
    // side. They sit in level 1, which shows that the first level is not the only one checked.
    for (const int index : {-1, 3}) {
        standin::Mesh beyond = skinned;
        beyond.levels[1].indices[2] = index;
        EXPECT_THROW(engine::readMesh(engine::sMeshResource(createMesh(engine, beyond))), stage::FormatError);
    }
}

TEST(MeshData, IsAPlaceholderWithoutTriangles) {
    const TestEngine engine;
    standin::Mesh points = skinned;
    points.levels[0].indices.clear();
    const engine::sMeshResource resource(createMesh(engine, points));
    // Drops the calls made so far, so that the last one below comes from readMesh().
    engine->forgetCalls();
    const engine::MeshData mesh = engine::readMesh(resource);
    EXPECT_TRUE(mesh.placeholder);
    EXPECT_EQ(mesh.levels.size(), 2u);
    // The count of triangles in level 0 is the last thing asked. Being 0, it ends the reading
    // before any stream is fetched, though level 1 still has a triangle.
    EXPECT_EQ(engine.lastCall(), "triangleCount 0");
}
