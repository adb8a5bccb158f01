/*
 * Checks the rays of the acceleration structure against a plain search through all triangles, and
 * the device's answers against the same. The fixture holds one mesh, the places of its instances
 * and the structure. scatter() asks for attributes, adds the instances and builds, in that order,
 * after which rays may be traced. nearest() works on the same placements without the tree, so both
 * must find the same distance.
 */
#include "graphics/path_tracing/acceleration_structure.h"
#include "stage/core/random.h"
#include "stage/graphics/start.h"
#include "stage/scene/resources.h"
#include "support/app.h"
#include "support/print_maths.h"
#include <gmock/gmock.h>

using namespace PathTracing;
using namespace stage;

namespace {

// A unit cube round the origin with four vertices to a side, 24 in all, so that each side has its
// own normal, and with 12 triangles.
Asset<Mesh> cube() {
    std::vector<Vector3> positions, normals;
    std::vector<std::uint32_t> indices;
    for (int side = 0; side < 6; ++side) {
        // Half of side picks the axis, its lowest bit the direction. Side 3 has its normal along
        // +y, right along z and up along x. The indexing counts on x, y and z lying next to each
        // other.
        Vector3 n, right, up;
        (&n.x)[side / 2] = side % 2 ? 1 : -1;
        (&right.x)[(side / 2 + 1) % 3] = 0.5f;
        (&up.x)[(side / 2 + 2) % 3] = 0.5f;
        const auto first = std::uint32_t(positions.size());
        for (const Vector3& corner : {-right - up, -right + up, right + up, right - up}) {
            positions.push_back(n / 2 + corner);
            normals.push_back(n);
        }
        for (const unsigned i : {0, 1, 2, 0, 2, 3}) indices.push_back(first + i);
    }
    const auto mesh = makeAsset<Mesh>();
    mesh->setPositions(positions);
    mesh->setNormals(normals);
    mesh->setTriangles(indices);
    return mesh;
}

ExtractedMaterial plain() {
    ExtractedMaterial material;
    material.albedoTex = std::make_shared<ExtractedTexture>(ExtractedTexture{.texture = Texture::white()});
    return material;
}

class AccelerationStructures : public AppTest {
protected:
    // Members are made before this body runs, so the mesh and the structure exist before graphics
    // have started.
    AccelerationStructures() { startGraphics(app); }

    AccelerationStructure scene{true};
    std::vector<Matrix4> placements;
    const Asset<Mesh> mesh = cube();

    void scatter(int count) {
        scene.RequestAttribute(VertexAttributeType::NORMAL);
        // The cube has no colours: an attribute that is asked for and missing must not keep a mesh
        // out.
        scene.RequestAttribute(VertexAttributeType::COLOR);
        // A fixed seed, so that a failure comes back at the next run.
        Random chance(3);
        const auto place = [&] { return chance.between(-5.f, 5.f); };
        const auto size = [&] { return chance.between(0.2f, 2.f); };
        for (int i = 0; i < count; ++i) {
            placements.push_back(Matrix4::trs({place(), place(), place()},
                                              Quaternion::euler(place() * 30, place() * 30, 0),
                                              {size(), size(), size()}));
            ASSERT_TRUE(scene.AddInstance(plain(), mesh, "cube", placements.back(), {}));
        }
        scene.BuildAccelerationStructure({});
    }
    // Against all triangles, one by one.
    float nearest(const Intersection::Ray& ray) const {
        // Handed on from triangle to triangle, so that it ends as the distance of the nearest one.
        float away = infinity;
        const auto positions = mesh->positions();
        const auto indices = mesh->indices();
        Vector2 place;
        for (const Matrix4& placement : placements)
            for (std::size_t i = 0; i < indices.size(); i += 3)
                IntersectTriangle(ray, placement.point(positions[indices[i]]),
                                  placement.point(positions[indices[i + 1]]),
                                  placement.point(positions[indices[i + 2]]), place, away);
        // A miss is -1, as in the results it is compared with.
        return away < infinity ? away : -1;
    }
};

} // namespace

TEST_F(AccelerationStructures, AnswersARayAsAllTrianglesDoOnEitherSide) {
    scatter(60);
    TracingShader query(loadAsset<ComputeShader>("shaders/query_ray"));
    query.InitSetter("QueryRay");
    scene.UpdateAccelerationStructure(query);
    // 21 floats of 4 bytes. Those read here are the distance, at 20, and the first corner of the
    // triangle, at 6 to 8.
    const auto told = makeAsset<GpuBuffer>(21, 4);
    query.Set("_QueryResult", told);
    Random chance(4);
    const auto place = [&] { return chance.between(-8.f, 8.f); };
    int hits = 0;
    for (int i = 0; i < 60; ++i) {
        // Starts anywhere within 8 of the middle but aims at most 8 / 3 from it, so that many rays
        // meet something. Some start among the cubes and may see a side from behind.
        const Vector3 from{place(), place(), place()}, to{place() / 3, place() / 3, 0};
        const Intersection::Ray ray{from, 0, normalized(to - from), 100};
        const float expected = nearest(ray);
        const Intersection::HitResult hit = scene.Trace(ray, Intersection::RAY_FLAG_NONE);
        EXPECT_NEAR(hit.hitT, expected, 1e-3f) << i;
        query.Set("_RayOrigin", MathUtil::ToVector4(ray.origin, 0));
        query.Set("_RayDirection", MathUtil::ToVector4(ray.direction, 0));
        query.Set("_RayMax", ray.tmax);
        query.Dispatch(1);
        const std::vector<float> answer = told->get<float>(0, 21);
        EXPECT_NEAR(answer[20], expected, 1e-3f) << i;
        // A miss has no triangle to fetch, and its distance has been compared already.
        if (!hit.IsHit()) continue;
        ++hits;
        const auto triangle = scene.FetchTriangle(hit.primitiveID, hit.instanceID);
        EXPECT_NEAR(distance(triangle.v1.position, {answer[6], answer[7], answer[8]}), 0, 1e-3f) << i;
    }
    // Guards against a test that passes because nearly all rays miss.
    EXPECT_GT(hits, 20);
}

TEST_F(AccelerationStructures, SharesAMeshAndLeavesOutWhatRaysCannotUse) {
    scatter(2);
    const auto lines = makeAsset<Mesh>(), dropped = cube();
    lines->setPositions(std::vector<Vector3>(4));
    lines->setIndices(std::vector<std::uint32_t>{0, 1, 2, 3}, Topology::lines);
    // A mesh that keeps no copy to read from has no triangles to offer, though it can still be a
    // mesh that is drawn.
    dropped->dropCopy();
    AccelerationStructure other(true);
    EXPECT_FALSE(other.AddInstance(plain(), lines, "", {}, {}));
    EXPECT_FALSE(other.AddInstance(plain(), dropped, "", {}, {}));
    EXPECT_FALSE(other.AddInstance(plain(), nullptr, "", {}, {}));
    other.BuildAccelerationStructure({});
    // A structure whose every instance was refused still builds, and answers with a miss.
    EXPECT_FALSE(other.Trace({{}, 0, Vector3::up, 10}, 0).IsHit());
    EXPECT_NO_THROW(scene.FetchPrimitive(11));
    // Two cubes were added, but they share one mesh: 0 to 11 exist. A copy for each would make 24.
    EXPECT_THROW(scene.FetchPrimitive(12), std::out_of_range) << "the twelve triangles are there once";
}

TEST_F(AccelerationStructures, MayIgnoreBacksAndWhatLiesBehindTheFirstHit) {
    scene.RequestAttribute(VertexAttributeType::NORMAL);
    scene.AddInstance(plain(), mesh, "cube", {}, {});
    mesh->clear(); // what was added stays
    scene.BuildAccelerationStructure({});
    const Intersection::Ray inside{{0.1f, 0, 0}, 0, Vector3::right, 10};
    // From x = 0.1 to the side at 0.5, which the ray meets from within.
    EXPECT_NEAR(scene.Trace(inside, 0).hitT, 0.4f, 1e-5f);
    // With backs ignored the ray leaves the cube, and nothing lies beyond.
    EXPECT_FALSE(scene.Trace(inside, Intersection::RAY_FLAG_CULL_BACK_FACING_TRIANGLES).IsHit());
}
