/*
 * Checks the counting of vertices and triangles, first for a mesh by itself and then for
 * renderers. The counts are added to what the two variables already hold, so the expectations
 * build on one another from start to end.
 */
#include "diagnostics/profiler/profiler_util.h"
#include "stage/effects/particle_renderer.h"
#include "support/app.h"

namespace diagnostics {
namespace {

using ProfilerUtilTest = AppTest;

TEST_F(ProfilerUtilTest, CountsWhatMeshesHave) {
    const stage::Asset<stage::Mesh> mesh(std::make_shared<stage::Mesh>());
    mesh->setPositions(std::vector<stage::Vector3>(7));
    mesh->setSubMeshCount(3);
    // The parts have 4, 5 and 6 indices, which make 1 + 1 + 2 = 4 triangles; all 15 taken together
    // would make 5. That they are points makes no difference.
    for (int part = 0; part < 3; ++part)
        mesh->setIndices(std::vector<std::uint32_t>(4 + part), stage::Topology::points, part);

    std::uint32_t vertices = 10, triangles = 20;
    ProfilerUtil::CollectRendererVertexTriangleCount(mesh, vertices, triangles);
    EXPECT_EQ(vertices, 17u);
    EXPECT_EQ(triangles, 24u) << "each part is rounded down by itself";

    const auto object = stage::newObject("thing");
    const auto renderer = object->add<stage::MeshRenderer>();
    // A null renderer, one without a mesh and one for particles must all leave the counts alone.
    const stage::Ref<stage::Renderer> others[] = {{}, renderer, object->add<stage::ParticleRenderer>()};
    for (const auto& other : others) ProfilerUtil::CollectRendererVertexTriangleCount(other, vertices, triangles);
    EXPECT_EQ(vertices, 17u) << "none of them has a mesh";
    // Once its object holds the mesh, the same renderer adds 7 vertices: 17 + 7 = 24.
    object->add<stage::MeshHolder>()->setSharedMesh(mesh);
    ProfilerUtil::CollectRendererVertexTriangleCount(renderer, vertices, triangles);
    EXPECT_EQ(vertices, 24u);
}

} // namespace
} // namespace diagnostics
