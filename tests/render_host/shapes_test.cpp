#include "native/engine/builders/entity.h"
#include "render_host/materials/material_block_component.h"
#include "render_host/materials/material_manager.h"
#include "render_host/materials/render_manager.h"
#include "render_host/objects/sandbox_object_manager.h"
#include "render_host_test.h"
#include "stage/graphics/renderer.h"
#include "stage/graphics/start.h"

namespace {

using namespace render_host;
using enum engine::ePrimitiveShape;
using stage::ShadowCasting;
using stage::Vector3;
using testing::ElementsAre;

// The base constructor has started the render host and the presentation before this one starts the
// stage's graphics.
class Shapes : public RenderHostTest {
protected:
    Shapes() { stage::startGraphics(app); }

    Object create(int id, engine::ePrimitiveShape shape = kShapeBox) {
        void* const entity = standin::createEntity(engine, engine::kType_cPrimitiveObject, "shape");
        call.createBasicPrimitive(api, engine->get(entity, "guid").as<engine::sGuid>(), id, shape, {}, {0, 0, 0, 1},
                                  {1, 1, 1});
        return assertiveGetRenderGameObject(id);
    }
    static stage::Asset<stage::Mesh> mesh(const Object& object) {
        return object->component<stage::MeshHolder>()->sharedMesh();
    }
    // Reads the size from the renderer's property block. It stays a default vector until a size
    // that differs from the present one is sent, which the tests use to see whether anything was
    // written.
    static Vector3 shaderScale(const Object& object) {
        return object->component<stage::MeshRenderer>()->block().vector("_ObjectScale").xyz();
    }
};

TEST_F(Shapes, TheEngineReadsTheirMeshes) {
    int vertices = 0, indices = 0;
    call.getMeshInfoFromPrimitive(api, kShapeCapsule, &vertices, &indices);
    // This has to be an assertion: the buffers below hold just 650 and 3600 elements and the
    // callback takes no sizes, so a larger mesh would be written past their ends.
    ASSERT_EQ(std::pair(vertices, indices), std::pair(650, 3600));
    std::vector<Vector3> positions(650), normals(650);
    std::vector<stage::Vector2> uvs(650);
    std::vector<int> triangles(3600);
    call.getMeshDataFromPrimitive(api, kShapeCapsule, positions.data(), normals.data(), uvs.data(), triangles.data());
    EXPECT_EQ(positions.front(), Vector3(0, 0.5f, 0));
    EXPECT_EQ(positions.back(), Vector3(0, -0.5f, 0));
    EXPECT_EQ(uvs.front(), stage::Vector2(1, 1));
    EXPECT_EQ(uvs.back(), stage::Vector2(0, 0));
    // The counts agree with 26 rows of 25 vertices, as 25 gaps * 24 quads * 6 indices make 3600.
    // The first quad joins vertices 0 and 1 to 25 and 26 in the next row.
    EXPECT_THAT(std::vector(triangles.begin(), triangles.begin() + 6), ElementsAre(0, 25, 26, 1, 0, 26));
    // Away from the two ends, the sideways part of a normal must point the same way as the vertex
    // lies from the axis, so their dot product is positive.
    for (int i = 0; i < 650; ++i) // outwards
        if (std::abs(positions[i].y) < 0.49f)
            EXPECT_GT(positions[i].x * normals[i].x + positions[i].z * normals[i].z, 0);

    // The counts go in as the capsule's, and asking for an unknown shape must not change the
    // number of vertices.
    call.getMeshInfoFromPrimitive(api, engine::ePrimitiveShape(77), &vertices, &indices);
    EXPECT_EQ(vertices, 650);
}

TEST_F(Shapes, WearPicturesAsTheBoxBesideThem) {
    using stage::Vector2;
    // The box is the measure for the other shapes. It keeps id 1, and the loop below counts up
    // from there.
    const auto box = mesh(create(1));
    // How the box's side that looks there shows them.
    const auto onBox = [&](const Vector3& normal, const Vector3& position) {
        Vector2 uv{0.5f, 0.5f};
        // Each corner of the side pulls the result from the middle towards its own uv, weighted by
        // how far the position lies in its direction. With four corners half a unit out, a point
        // at x = 0.25 on a side whose u grows with x gets 4 * 0.5 * 0.5 * 0.25 = 0.25, so u is
        // 0.75.
        for (int i = 0; i < box->vertexCount(); ++i)
            if (box->normals()[i] == normal)
                uv += (box->uv(0)[i] - Vector2{0.5f, 0.5f}) * dot(box->positions()[i], position);
        return uv;
    };
    int id = 1, flat = 0;
    for (const auto shape : {kShapeBox, kShapeWedge, kShapeCornerWedge, kShapeCylinder, kShapeCone}) {
        const auto worn = mesh(create(++id, shape));
        for (int i = 0; i < worn->vertexCount(); ++i) {
            const Vector3 position = worn->positions()[i], normal = worn->normals()[i];
            const Vector2 uv = worn->uv(0)[i];
            // A normal along no axis belongs to a slope, where v is the height alone: y = -0.5
            // gives 0 and y = 0.5 gives 1. The round side of a cylinder has some normals along an
            // axis too, so only its lids are compared with the box.
            if (std::max({std::abs(normal.x), std::abs(normal.y), std::abs(normal.z)}) < 0.99f) {
                EXPECT_NEAR(uv.y, position.y + 0.5f, 1e-4f) << "upright on a slope";
            } else if (shape != kShapeCylinder || normal.y != 0) {
                EXPECT_LT(length(uv - onBox(normal, position)), 1e-4f) << int(shape) << ", " << i;
                ++flat;
            }
        }
    }
    // Without this count the loop would also pass if no vertex had been compared with the box.
    EXPECT_GT(flat, 200);
}

TEST_F(Shapes, OneMeshForAllOfAShape) {
    const Object ball = create(1, kShapeSphere), box = create(2), other = create(3, engine::ePrimitiveShape(77));
    EXPECT_NE(mesh(ball), mesh(box));
    EXPECT_FALSE(mesh(other));
    call.updatePrimitiveShape(api, 2, kShapeEllipsoid);
    EXPECT_EQ(mesh(box), mesh(ball));
    EXPECT_EQ(box->component<SandboxObjectManager>()->Shape, kShapeEllipsoid);
    // An unknown shape leaves the object with the mesh it has, whereas one created with an unknown
    // shape has none.
    call.updatePrimitiveShape(api, 2, engine::ePrimitiveShape(77));
    EXPECT_EQ(mesh(box), mesh(ball));

    // A size equal to the present one is not written to the property block, so the shader's scale
    // is still the default.
    call.updatePrimitiveSize(api, 2, {1, 1, 1}); // as it was
    EXPECT_EQ(shaderScale(box), Vector3());
    call.updatePrimitiveSize(api, 2, {1, 2, 3});
    EXPECT_EQ(shaderScale(box), Vector3(1, 2, 3));

    for (int id : {1, 2, 3}) call.releaseObject(api, {}, id);
    EXPECT_FALSE(ball || box || other);
    EXPECT_TRUE(RenderManager::Instance()->AllRenderer().empty());
    // A released id can be used again.
    create(1);
}

TEST_F(Shapes, MoveTogether) {
    const Object first = create(1), second = create(2), gone = create(3);
    stage::destroy(gone);
    // Id 3 was destroyed without the host being told and id 7 never existed. Both stand before
    // live objects, so a batch that stopped at the first missing one would leave objects 1 and 2
    // unmoved.
    int ids[] = {3, 1, 7, 2};
    float positions[] = {0, 0, 0, 1, 2, 3, 0, 0, 0, 4, 5, 6};
    // Four numbers for each id, with w last. Object 1 gets (0, 1, 0, 0), half a turn about y,
    // which makes it look along -z.
    float rotations[] = {0, 0, 0, 1, 0, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 1};
    // A change of 0.0009 is too small to be taken over, so object 1 keeps a scale of one and its
    // shader hears nothing. A change of 0.0011 on one axis is enough for object 2.
    float scales[] = {1, 1, 1, 1.0009f, 1.0009f, 1.0009f, 1, 1, 1, 1, 1, 1.0011f};
    call.batchUpdateTransforms(api, 4, ids, positions, rotations, scales);
    EXPECT_EQ(first->position(), Vector3(1, 2, 3));
    EXPECT_EQ(first->forward(), Vector3(0, 0, -1));
    EXPECT_EQ(first->localScale(), Vector3::one);
    EXPECT_EQ(second->position(), Vector3(4, 5, 6));
    EXPECT_EQ(second->localScale(), Vector3(1, 1, 1.0011f));
    EXPECT_EQ(shaderScale(first), Vector3());
    EXPECT_EQ(shaderScale(second), Vector3(1, 1, 1.0011f));
}

TEST_F(Shapes, CastShadowsAsTheEngineSays) {
    const auto renderer = create(1)->component<stage::MeshRenderer>();
    const auto after = [&](auto callback, auto... arguments) {
        callback(api, 1, arguments...);
        return renderer->shadowCasting();
    };
    // With the first flag false the object is left as a shadow alone. Once it is true, the second
    // flag decides between no shadow and an ordinary one.
    EXPECT_EQ(after(call.updateObjectCulled, false, false), ShadowCasting::only);
    EXPECT_EQ(after(call.updateObjectCulled, true, false), ShadowCasting::off);
    EXPECT_EQ(after(call.updateObjectCulled, true, true), ShadowCasting::on);
    EXPECT_EQ(after(call.setObjectCastShadows, engine::eShadowMode::TwoSided, true), ShadowCasting::twoSided);
    EXPECT_EQ(after(call.setObjectCastShadows, engine::eShadowMode(7), true), ShadowCasting::on);
    call.updateObjectCulled(api, 7, true, true);
    // The one line comes from the unknown id, so the calls before it must have logged nothing.
    EXPECT_THAT(log.lines, ElementsAre("0 CullingManager:7is not found!"));
}

TEST_F(Shapes, DecalsAreKeptOffOnce) {
    const Object box = create(1);
    // A reference to the renderer's own list, so the sizes below follow each toggle without asking
    // again.
    const auto& materials = box->component<stage::MeshRenderer>()->sharedMaterials();
    const auto filter = MaterialManager::Instance().DeferredDecalFilterMaterial();
    for (int i = 0; i < 2; ++i) sMirelRenderApi::toggleReceiveDecalOnObject(box, false);
    ASSERT_EQ(materials.size(), 2u);
    EXPECT_EQ(materials[1], filter);
    sMirelRenderApi::toggleReceiveDecalOnObject(box, true);
    EXPECT_EQ(materials.size(), 1u);
}

} // namespace
