/*
 * Drives MeshObjectApi with meshes described to a test engine, and looks at the objects, bones and
 * renderers that come out. An update turns the mesh's bone list, where each bone names its parent
 * by index and brings an inverse rest matrix, into child objects under the target.
 * AnimatedObjectComponent then finds those children by name and can tell the engine their present
 * pose. Other tests cover static meshes without bones and the layers that MeshTarget changes for a
 * while.
 */
#include "bindings/convert.h"
#include "bindings/resources/classes.h"
#include "graphics/characters/animated_object_component.h"
#include "graphics/presentation/mesh_object.h"
#include "native/engine/builders/mesh.h"
#include "render_host/materials/material_manager.h"
#include "render_host/meshes/mesh_resource_container.h"
#include "stage/core/stopwatch.h"
#include "stage/graphics/renderer.h"
#include "stage/graphics/start.h"
#include "support/app.h"
#include "support/log_recorder.h"
#include "support/print_maths.h"
#include "support/test_engine.h"

using namespace stage;

namespace {

class MeshObjects : public AppTest {
protected:
    // The members are built before this body runs, so the engine and the log are already there
    // when graphics starts.
    MeshObjects() { startGraphics(app); }

    TestEngine engine;
    LogRecorder log;
};

void expectNear(const Vector3& seen, const Vector3& expected) {
    EXPECT_LT(length(seen - expected), 1e-4f) << testing::PrintToString(seen);
}

TEST_F(MeshObjects, GetASkeletonAsTheMeshDescribesIt) {
    const auto object = newObject("arm");
    object->setPosition({10, 0, 0});
    object->setLocalScale({2, 2, 2});
    object->add<MeshHolder>();
    const auto look = makeAsset<Material>(Shader::find("Vorko/Scene/Base"));
    look->set("_MainColor", Color{1, 0, 0});
    // The decal filter material has to stay the very same asset through the update, while the
    // other material is replaced by a copy with the same colour.
    const auto& untouched = render_host::MaterialManager::Instance().DeferredDecalFilterMaterial();
    PropertyBlock block;
    block.set("_MainColor", Color{0, 1, 0});
    const auto former = object->add<MeshRenderer>();
    former->setSharedMaterials({look, untouched});
    former->setBlock(block);
    former->setShadowCasting(ShadowCasting::off);
    former->setLightingLayer(3);

    // Gives the inverse of a bone's place in the mesh, which leads from mesh space to bone space.
    // The quarter turn about y makes the bone's forward point right.
    const auto standingAt = [](const Vector3& place) {
        return engine::convert(Matrix4::trs(place, Quaternion::euler(0, 90, 0)).inverse());
    };
    // Three bones, so parent 7 does not exist. That bone must still be made, and it hangs directly
    // under the object, where it is found as "odd" further down.
    const engine::sMeshResource mesh(standin::createMesh(
        engine, {{}, {{"shoulder", -1, standingAt({0, 1, 0})}, {"hand", 0, standingAt({0, 3, 0})}, {"odd", 7, {}}}}));
    graphics::MeshObjectApi::UpdateSkinnedMeshObject(object, mesh, 99);

    const auto renderer = object->component<SkinnedRenderer>();
    ASSERT_TRUE(renderer);
    EXPECT_FALSE(object->component<MeshHolder>());
    EXPECT_EQ(object->components<MeshRenderer>().size(), 1u);
    EXPECT_NE(renderer->sharedMaterial(), look);
    EXPECT_EQ(renderer->sharedMaterial()->color("_MainColor"), (Color{1, 0, 0, 1}));
    EXPECT_EQ(renderer->sharedMaterials()[1], untouched) << "no decal touches it";
    EXPECT_EQ(renderer->block().color("_MainColor"), (Color{0, 1, 0, 1}));
    EXPECT_EQ(renderer->shadowCasting(), ShadowCasting::off);
    EXPECT_EQ(renderer->lightingLayer(), 3);

    ASSERT_EQ(renderer->bones().size(), 3u);
    const auto& shoulder = renderer->bones()[0];
    const auto& hand = renderer->bones()[1];
    EXPECT_EQ(renderer->rootBone, shoulder);
    EXPECT_EQ(object->find("shoulder/hand"), hand);
    // The hand rests at height 3 in the mesh. The object doubles that and stands at x = 10, which
    // gives (10, 6, 0). The scale of 2 comes from the object alone, so the bone's own scale stays
    // 1.
    expectNear(hand->position(), {10, 6, 0});
    expectNear(hand->forward(), Vector3::right);
    expectNear(hand->scale(), {2, 2, 2});
    expectNear(hand->localScale(), Vector3::one);

    // The same mesh again must keep the bones that are there, as others may hold on to them.
    graphics::MeshObjectApi::UpdateSkinnedMeshObject(object, mesh, 99);
    EXPECT_EQ(renderer->bones()[1], hand);

    // Whoever has moved the bones can make that the pose in which they rest.
    std::map<int, std::pair<Matrix4, Matrix4>> told;
    engine->set(mesh.__Instance(), "updateBoneBindPose", [&](const standin::Arguments& arguments) -> standin::Value {
        told[arguments[0].as<int>()] = {engine::convert(arguments[1].as<native::sMatrix4x4>()),
                                        engine::convert(arguments[2].as<native::sMatrix4x4>())};
        return {};
    });
    // The update has added this component itself; the test never does.
    const auto animated = object->component<graphics::AnimatedObjectComponent>();
    animated->initAnimation(mesh);
    EXPECT_TRUE(told.empty());
    // Moved after the first call, which sends no pose. Only the call with true reports, and it
    // must report the new place, not the one from the mesh.
    hand->setPosition({10, 8, 0});
    destroy(object->find("odd"));
    animated->initAnimation(mesh, true);
    ASSERT_EQ(told.size(), 3u);
    // The first matrix leads from the object's space to the bone's. The hand at world height 8 is
    // at 8 / 2 = 4 under the doubled object, so that point becomes the bone's origin.
    expectNear(told[1].first.point({0, 4, 0}), {});
    // The second matrix places the bone relative to its parent, so its origin is the hand as the
    // shoulder sees it.
    expectNear(told[1].second.point({}), shoulder->worldToLocal().point({10, 8, 0}));
    // A destroyed bone is still reported under its index, with two default matrices, so that the
    // count stays at three.
    EXPECT_EQ(told[2], std::pair(Matrix4(), Matrix4())) << "it is gone";

    graphics::MeshObjectApi::clearMeshObject(object);
    EXPECT_FALSE(object->component<MeshRenderer>());
    EXPECT_TRUE(object->children().empty());
}

TEST_F(MeshObjects, StandWithBonesAsTheyStoodBefore) {
    const Matrix4 low = Matrix4::trs({0, 1, 0}, Quaternion::euler(0, 0, 40)),
                  high = Matrix4::trs({1, 3, 0}, Quaternion::euler(30, 0, 70)),
                  other = Matrix4::trs({-1, 3, 0}, Quaternion::euler(0, 50, 0), {-1, 1, 2}); // a mirrored arm
    // "high" and "other" both hang under "low", so their places must be worked out relative to a
    // parent that is itself turned.
    const engine::sMeshResource mesh(standin::createMesh(engine, {{},
                                                                  {{"low", -1, engine::convert(low.inverse())},
                                                                   {"high", 0, engine::convert(high.inverse())},
                                                                   {"other", 0, engine::convert(other.inverse())}}}));
    // Plain, mirrored, stretched unevenly, and mirrored on two axes with uneven stretch.
    for (const Vector3& size : {Vector3{1, 1, 1}, {-1, 1, 1}, {1, 3, 0.5f}, {-2, 1, -3}}) {
        const auto holder = newObject("holder"), object = newObject("arm", holder);
        // Stretching a parent above a turned child shears whatever hangs below, which is harder to
        // get right than a plain scale.
        holder->setLocalScale({1, 2, 1});
        object->setLocalRotation(Quaternion::euler(0, 0, 30));
        object->setLocalScale(size);
        graphics::MeshObjectApi::UpdateSkinnedMeshObject(object, mesh, 99);
        const auto& bones = object->component<SkinnedRenderer>()->bones();
        ASSERT_EQ(bones.size(), 3u);
        // In the rest pose skinning must change nothing: going into bone space by the inverse rest
        // matrix and out by the bone's world matrix has to end where the object's own matrix puts
        // the point. The origin and the three axis tips together settle the whole matrix.
        for (int i = 0; i < 3; ++i)
            for (const Vector3& point : {Vector3{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}})
                expectNear(bones[i]->localToWorld().point((i == 0   ? low
                                                           : i == 1 ? high
                                                                    : other)
                                                              .inverse()
                                                              .point(point)),
                           object->localToWorld().point(point));
    }
}

TEST_F(MeshObjects, GetOtherBonesWithAnotherMesh) {
    const auto meshOf = [this](std::vector<standin::MeshBone> bones) {
        return engine::sMeshResource(standin::createMesh(engine, {{}, std::move(bones)}));
    };
    const engine::sMatrix4x4 still = engine::convert(Matrix4());
    const auto arm = meshOf({{"shoulder", -1, still}, {"hand", 0, still}}), flag = meshOf({{"pole", -1, still}}),
               stone = meshOf({});
    // The sign is an ordinary child and no bone, so it has to survive each change of skeleton.
    const auto object = newObject("thing"), sign = newObject("sign", object);
    const auto names = [&](const engine::sMeshResource& mesh) {
        graphics::MeshObjectApi::UpdateSkinnedMeshObject(object, mesh, 99);
        std::string names;
        for (const auto& bone : object->component<SkinnedRenderer>()->bones()) names += bone->name + " ";
        // With bones there are two children, the sign and the root bone, as the hand hangs under
        // the shoulder. The stone has no bones and leaves the sign alone.
        EXPECT_EQ(object->childCount(), names.empty() ? 1 : 2) << "the former ones have gone";
        return names;
    };
    EXPECT_EQ(names(arm), "shoulder hand ");
    EXPECT_EQ(names(flag), "pole ");
    EXPECT_EQ(names(stone), "");
    EXPECT_EQ(names(arm), "shoulder hand ");
    EXPECT_TRUE(sign);
}

TEST_F(MeshObjects, FindManyBonesAtOnce) {
    standin::Mesh crowded;
    for (int i = 0; i < 10'000; ++i) crowded.bones.push_back({"bone " + std::to_string(i), -1, {}});
    // The last bone takes the name "bone 7", so a search by name has two candidates and must
    // settle on the first.
    crowded.bones.back().name = crowded.bones[7].name;
    const engine::sMeshResource mesh(standin::createMesh(engine, crowded));
    const auto object = newObject("centipede");
    const auto timeOf = [](auto action) {
        const Stopwatch stopwatch;
        action();
        return stopwatch.seconds();
    };
    const double making = timeOf([&] { graphics::MeshObjectApi::UpdateSkinnedMeshObject(object, mesh, 99); });
    const auto animated = object->component<graphics::AnimatedObjectComponent>();
    // Comparing each of 10,000 names with the others would take tens of millions of steps. The
    // limit is a multiple of the time for making the bones, so it does not hang on how fast the
    // machine is.
    EXPECT_LT(timeOf([&] { animated->initAnimation(mesh); }), 3 * making) << "none is searched for among all";
    ASSERT_EQ(animated->m_bones.size(), 10'000u);
    EXPECT_EQ(animated->m_bones[5000]->name, "bone 5000");
    EXPECT_EQ(animated->m_bones.back(), animated->m_bones[7]) << "the first of two with one name";
}

TEST_F(MeshObjects, ShowTheCoarsestLevelWithoutASkeleton) {
    const auto object = newObject("far away");
    const auto fine = makeAsset<Mesh>(), coarse = makeAsset<Mesh>();
    // Level 0 is the fine mesh and level 1 the coarse one; the static object must take the last.
    const int id = render_host::meshResources().Add(
        std::make_shared<render_host::MeshResource>(render_host::MeshResource{{{0, fine}, {1, coarse}}, {}, {}}));
    // Nothing was added under 99, so the second turn must clear the mesh that the first left on
    // the same object, yet keep one renderer with a material.
    for (const auto& [mesh, shown] : {std::pair(id, coarse), {99, Asset<Mesh>()}}) {
        graphics::MeshObjectApi::UpdateStaticMeshObject(object, mesh);
        EXPECT_EQ(object->component<MeshHolder>()->sharedMesh(), shown);
        EXPECT_EQ(object->components<MeshRenderer>().size(), 1u);
        EXPECT_TRUE(object->component<MeshRenderer>()->sharedMaterial());
    }
}

TEST_F(MeshObjects, ReturnToTheirLayers) {
    const auto object = newObject("hat"), child = newObject("feather", object), gone = newObject("pin", object);
    child->layer = 3;
    graphics::MeshTarget target(object);
    // Destroyed after the target was made, so setting and restoring the layers must both get past
    // an object that is gone.
    destroy(gone);
    target.setLayers(9);
    EXPECT_EQ(child->layer, 9);
    target.restoreLayers();
    // Each object returns to its own layer, 0 for the hat and 3 for the feather, not to one common
    // layer.
    EXPECT_EQ(object->layer, 0);
    EXPECT_EQ(child->layer, 3);
}

} // namespace
