/*
 * Follows mesh objects from creation to release and reuse. A test builds an engine entity and a
 * mesh resource, joins them under an id with create, and then reads the scene object behind that
 * id. An object is either plain or has one child for each level of detail, and changing the form
 * can put another scene object behind the same id, so object(id) has to be asked again after such
 * a call. Released objects wait in a pool and must come back without traces of their former use.
 * The rest covers level heights, skeletons and calls that fail.
 */
#include "native/engine/builders/entity.h"
#include "native/engine/builders/material.h"
#include "native/engine/builders/mesh.h"
#include "render_host/materials/material_block_component.h"
#include "render_host/objects/render_util.h"
#include "render_host/objects/sandbox_object_manager.h"
#include "render_host_test.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/lod_group.h"
#include "stage/graphics/start.h"
#include "stage/scene/scenes.h"
#include <deque>

namespace {

using namespace render_host;
using stage::Vector3;
using testing::ElementsAre;
using testing::HasSubstr;

class MeshObjects : public RenderHostTest {
protected:
    // Both switches must be on before an object is created, or it gets no levels even when they
    // are asked for.
    MeshObjects() {
        void* const resources = engine->get(nullptr, "sResourceSystem.instance").as<void*>();
        engine->set(resources, "isAutoLODEnabled", true);
        engine->set(resources, "isLODEnabledForCurrentMap", true);
    }

    // With one mesh a level, each named after the level.
    static int mesh(int levels) {
        auto resource = std::make_shared<MeshResource>();
        for (int i = 0; i < levels; ++i) {
            const auto mesh = resource->m_lodMeshes[i] = stage::makeAsset<stage::Mesh>();
            mesh->name = std::to_string(i);
            mesh->setPositions(std::vector<Vector3>{{-0.5f, -0.5f, 0}, {0, 0.5f, 0}, {0.5f, -0.5f, 0}});
            mesh->setTriangles(std::vector<std::uint32_t>{0, 1, 2});
        }
        return meshResources().Add(resource);
    }
    // Without sizes the entity has no level component at all, which is a different case from
    // having one with too few sizes.
    void* entity(std::vector<float> screenSizes = {}) {
        void* const entity = standin::createEntity(engine, engine::kType_cMeshObject, "hut");
        if (screenSizes.empty()) return entity;
        void* const levels = standin::addComponent(engine, entity, engine::kType_sLODControlComponent);
        m_sizes.push_back(std::move(screenSizes));
        engine->set(levels, "lODRangeScreenSizeCount", int(m_sizes.back().size()));
        // The engine receives a bare pointer to these floats, so they have to live in m_sizes as
        // long as the entity may be read.
        engine->set(levels, "lODRangeScreenSizes", static_cast<void*>(m_sizes.back().data()));
        return entity;
    }
    void create(void* entity, int id, int meshId, bool levels = false, Vector3 at = {}) {
        call.createMeshInstance(api, engine->get(entity, "guid").as<engine::sGuid>(), meshId, id, levels, true,
                                {at.x, at.y, at.z}, {0, 0, 0, 1}, {1, 1, 1});
    }
    static Object object(int id) { return assertiveGetRenderGameObject(id); }
    // A plain object counts as its own single level, so one check fits both forms. A holder
    // without a mesh gives "none".
    static std::vector<std::string> meshes(int id) {
        std::vector<std::string> names;
        for (const Object& shown : sMirelRenderApi::getLodMeshObjectsWithSelf(object(id))) {
            const auto mesh = shown->component<stage::MeshHolder>()->sharedMesh();
            names.push_back(mesh ? mesh->name : "none");
        }
        return names;
    }
    // Of an object that has some.
    static std::vector<Object> levels(int id) {
        const auto levels = sMirelRenderApi::getLodMeshObjects(object(id));
        // Callers loop over the result; an empty list would let their checks pass without testing
        // anything.
        EXPECT_FALSE(levels.empty());
        return levels;
    }
    static std::vector<float> heights(int id) {
        std::vector<float> heights;
        for (const auto& level : object(id)->component<stage::LodGroup>()->levels()) heights.push_back(level.height);
        return heights;
    }

    // A deque does not move its elements when it grows, so adding sizes for another entity leaves
    // those of earlier ones in place.
    std::deque<std::vector<float>> m_sizes;
};

TEST_F(MeshObjects, ReleasedOnesAreUsedAgainAsIfTheyWereNew) {
    create(entity(), 1, mesh(3), false, {1, 2, 3});
    const Object first = object(1);
    EXPECT_EQ(first->name, "hut");
    EXPECT_EQ(first->position(), Vector3(1, 2, 3));
    // Three meshes are there but no levels were asked for, so the first is shown alone.
    EXPECT_THAT(meshes(1), ElementsAre("0"));
    const auto fresh = first->component<stage::MeshRenderer>()->sharedMaterials();

    // Shadow, layer, visibility, block and material are all changed before the release, so that
    // each reset can be seen on the next use.
    call.setObjectCastShadows(api, 1, engine::eShadowMode::ShadowsOnly, true);
    call.setObjectSpace(api, 1, int(eSpace::GizmoSpace));
    call.setObjectVisible(api, 1, false);
    first->component<MaterialBlockComponent>()->materialPropertyBlock.set("_Smoothness", 1);
    first->component<stage::MeshRenderer>()->setSharedMaterial(nullptr);
    call.releaseObject(api, {}, 1);

    create(entity(), 2, 99); // of which nobody knows
    // The same scene object comes out of the pool, which makes the following checks meaningful:
    // place, layer, material and shadow are as new, and no mesh of the former use shows although
    // id 99 is unknown.
    ASSERT_EQ(object(2), first);
    EXPECT_TRUE(first->active());
    EXPECT_EQ(first->position(), Vector3());
    EXPECT_EQ(first->layer, 0);
    EXPECT_THAT(meshes(2), ElementsAre("none"));
    const auto renderer = first->component<stage::MeshRenderer>();
    EXPECT_EQ(renderer->sharedMaterials(), fresh);
    EXPECT_EQ(renderer->shadowCasting(), stage::ShadowCasting::on);
    EXPECT_EQ(renderer->block().number("_Smoothness"), 0);

    // An object that lacks its mesh holder no longer fits the pool, so releasing it destroys it.
    stage::destroy(first->component<stage::MeshHolder>()); // as for a skeleton
    call.releaseObject(api, {}, 2);
    EXPECT_FALSE(first);
}

TEST_F(MeshObjects, LevelsFollowMeshAndEngine) {
    create(entity({0.6f, 0.3f, 0.1f}), 1, mesh(3), true);
    EXPECT_THAT(meshes(1), ElementsAre("0", "1", "2"));
    EXPECT_THAT(heights(1), ElementsAre(0.6f, 0.3f, 0.1f));

    create(entity({0.5f, 0.2f}), 2, mesh(4), true); // too few
    // Four meshes meet two sizes. The missing heights are put in front, 0.01 apart, above the
    // largest: 0.5 leads to 0.51 and 0.52. Heights must fall from level to level, so they cannot
    // be repeated.
    EXPECT_THAT(heights(2), ElementsAre(0.52f, 0.51f, 0.5f, 0.2f));
    EXPECT_THAT(log.lines, ElementsAre(HasSubstr("lod count and screen size count doesn't match")));

    create(entity({9, 8, 7, 6, 5, 4, 3, 2, 1, .5f, .4f, .3f}), 3, mesh(12), true); // too many
    // Eight levels are the limit. The first eight meshes stay, but of the sizes it is the last
    // eight, from 5 down to 0.3.
    EXPECT_THAT(meshes(3), ElementsAre("0", "1", "2", "3", "4", "5", "6", "7"));
    const auto last = ElementsAre(5, 4, 3, 2, 1, 0.5f, 0.4f, 0.3f);
    EXPECT_THAT(heights(3), last);
    // Reading the sizes again later has to cut them in the same way.
    call.updateMeshLODRangeScreenSizes(api, 3);
    EXPECT_THAT(heights(3), last);

    engine->set(engine->get(nullptr, "sResourceSystem.instance").as<void*>(), "isAutoLODEnabled", false);
    create(entity({0.6f, 0.3f, 0.1f}), 4, mesh(3), true);
    // With the engine's switch off the request for levels is ignored, though entity and mesh would
    // both allow them.
    EXPECT_EQ(tryGetRenderObject(4)->renderingClass, eRenderingClass::kSimpleMesh);
}

TEST_F(MeshObjects, HaveTheSameLevelsHoweverTheyCameToTheirPlace) {
    const auto camera = stage::newObject("camera")->add<stage::Camera>();
    camera->object()->setPosition({0, 0, -3});
    const int hut = mesh(3);
    // A turn of one radian about z; a quaternion holds sine and cosine of half the angle.
    const engine::sQuaternion straight{0, 0, 0, 1}, turned{0, 0, std::sin(0.5f), std::cos(0.5f)};
    const engine::sVector3 none{}, full{2, 2, 2};
    int id = 0;
    // Objects are made at full or at zero size, straight or turned, and then moved to one of two
    // turns at size 2. All eight ways must end with the same bounds, also when nothing could be
    // measured at size zero.
    for (const auto& [size, turn] : {std::pair(full, straight), {none, straight}, {full, turned}, {none, turned}})
        for (engine::sQuaternion later : {straight, turned}) {
            void* const made = entity({0.6f, 0.3f, 0.1f});
            call.createMeshInstance(api, engine->get(made, "guid").as<engine::sGuid>(), hut, ++id, true, true, {}, turn,
                                    size);
            float place[3] = {}, grown[] = {2, 2, 2};
            call.batchUpdateTransforms(api, 1, &id, place, &later.x, grown);
            const auto group = object(id)->component<stage::LodGroup>();
            // The mesh is 1 high and grown to 2, seen from 3 away. With a view angle of 60 degrees
            // that is 2 / (2 * 3 * tan 30°) = 0.577 of the picture. The turn must not make it
            // larger, and calibrating must not change it.
            EXPECT_NEAR(group->relativeHeight(*camera), 0.577f, 0.001f) << id;
            call.calibrateMeshLODBounds(api, id);
            EXPECT_NEAR(group->relativeHeight(*camera), 0.577f, 0.001f) << id;
        }
}

TEST_F(MeshObjects, AllLevelsHearOfSizeAndLamps) {
    create(entity({0.6f, 0.3f, 0.1f}), 1, mesh(3), true);
    call.updatePrimitiveSize(api, 1, {2, 3, 4});
    call.updateLightingGroup(api, 1, 5);
    // The calls name the object's id, while the renderers sit on its levels, so both values have
    // to be passed on to them.
    for (const Object& level : levels(1)) {
        const auto renderer = level->component<stage::Renderer>();
        EXPECT_EQ(renderer->block().vector("_ObjectScale"), stage::Vector4(2, 3, 4, 0));
        EXPECT_EQ(renderer->lightingLayer(), 5);
    }
}

TEST_F(MeshObjects, ChangingTheFormKeepsPlaceNameAndLook) {
    create(entity(), 1, mesh(3), false, {1, 2, 3});
    const Object plain = object(1);
    const auto material = stage::makeAsset<stage::Material>();
    plain->component<stage::MeshRenderer>()->setSharedMaterial(material);
    stage::PropertyBlock block;
    block.set("_Smoothness", 1);
    plain->component<stage::MeshRenderer>()->setBlock(block);
    call.setObjectSpace(api, 1, int(eSpace::GizmoSpace));
    // The layer is copied when the lambda is made, after the change of space and before the form
    // changes, because plain itself goes to the pool in between.
    const auto expectTheSameEntity = [&, layer = plain->layer] {
        EXPECT_EQ(object(1)->name, "hut");
        EXPECT_EQ(object(1)->position(), Vector3(1, 2, 3));
        EXPECT_EQ(object(1)->layer, layer);
        EXPECT_EQ(object(1)->component<SandboxObjectManager>()->ObjectType, engine::kType_cMeshObject);
    };

    // The plain object has been seen, but that says nothing about the new renderers, which must
    // start unseen.
    plain->component<MaterialBlockComponent>()->onSeen(true);
    call.enableObjectLOD(api, 1, true); // the engine has no sizes for it
    EXPECT_NE(object(1), plain);
    for (const Object& level : levels(1))
        EXPECT_FALSE(level->component<MaterialBlockComponent>()->matParamSet.isVisible) << "no camera has seen it yet";
    EXPECT_FALSE(plain->active());
    EXPECT_THAT(meshes(1), ElementsAre("0", "1", "2"));
    const auto sizes = heights(1);
    ASSERT_EQ(sizes.size(), 3u);
    // Without sizes from the engine the heights are made up: below 1, falling, and ending at
    // 0.025.
    EXPECT_TRUE(1 > sizes[0] && sizes[0] > sizes[1] && sizes[1] > sizes[2]);
    EXPECT_FLOAT_EQ(sizes[2], 0.025f);
    expectTheSameEntity();

    call.enableObjectLOD(api, 1, false);
    EXPECT_EQ(object(1), plain); // out of the pool
    expectTheSameEntity();
    // Material and block were set on the plain form. A pooled object is reset, so both must have
    // been carried over to the levels and back.
    EXPECT_EQ(plain->component<stage::MeshRenderer>()->sharedMaterial(), material);
    EXPECT_EQ(plain->component<stage::MeshRenderer>()->block().number("_Smoothness"), 1);
}

TEST_F(MeshObjects, AMaterialOfTheirOwnStaysTheirs) {
    // The fixture does not start graphics by itself; this test sends material sets and needs it.
    stage::startGraphics(app);
    create(entity(), 1, mesh(2));
    const auto look = [&](std::vector<standin::MaterialParameter> parameters) {
        return standin::createMaterial(engine, {.shader = "Not/There", .parameters = std::move(parameters)});
    };
    call.updateMaterialParamSetForMesh(
        api, 1, look({{"_MainColor", engine::eMaterialParamType::kColor, engine::sColor{1, 0, 0, 1}}}));
    call.enableObjectLOD(api, 1, true);
    // This set brings no colour, so the red checked below can only come from the material the
    // object already owned. It has to survive both the change of form and the fade.
    call.updateMeshTransparency(api, 1, look({}), 0.5f);
    for (const Object& level : levels(1)) {
        const auto material = level->component<stage::MeshRenderer>()->sharedMaterial();
        EXPECT_EQ(material->color("_MainColor"), stage::Color(1, 0, 0));
        EXPECT_EQ(material->number("_Transparency"), 0.5f);
    }
}

TEST_F(MeshObjects, WithBonesHaveNoLevels) {
    const int hut = mesh(2);
    create(entity({0.6f, 0.3f}), 1, hut, true, {1, 2, 3});
    const Object levels = object(1);
    // Gaining a skeleton replaces the levelled form by one skinned mesh, taken from level 0, at
    // the same place.
    call.initAnimation(api, 1, standin::createMesh(engine, {{}, {{"door", -1, {}}}}), hut);
    const auto expectOneMesh = [&] {
        EXPECT_FALSE(object(1)->component<stage::LodGroup>());
        EXPECT_EQ(object(1)->component<stage::SkinnedRenderer>()->sharedMesh()->name, "0");
        EXPECT_EQ(object(1)->position(), Vector3(1, 2, 3));
    };
    expectOneMesh();
    // Neither asking for levels nor a new mesh with two of them may bring the group back while the
    // object has bones.
    call.enableObjectLOD(api, 1, true);
    call.setObjectMesh(api, 1, mesh(2));
    expectOneMesh();
    call.releaseObject(api, {}, 1);

    create(entity({0.6f, 0.3f}), 2, hut, true);
    // The scene object from before the skeleton is used again for id 2, so it must not have kept a
    // skinned renderer.
    EXPECT_EQ(object(2), levels);
    EXPECT_FALSE(levels->component<stage::SkinnedRenderer>()) << "the next one knows nothing of it";
}

TEST_F(MeshObjects, TheMeshMayComeLater) {
    create(entity({0.6f, 0.3f}), 1, -1, true, {1, 2, 3});
    EXPECT_THAT(meshes(1), ElementsAre("none"));
    // With no mesh there is no level to name, and the answer is -1.
    EXPECT_EQ(call.getMeshObjectCurrentLODLevel(api, 1), -1);
    call.setObjectMesh(api, 1, mesh(2));
    EXPECT_THAT(meshes(1), ElementsAre("0", "1"));
    EXPECT_EQ(object(1)->position(), Vector3(1, 2, 3));

    const Object camera = stage::newObject("camera");
    camera->add<stage::Camera>();
    // The camera is marked as the main one because the call for the current level is not told
    // which camera to use.
    camera->tag = "MainCamera";
    camera->setPosition({1, 2, 1});
    // The camera is 2 away from a mesh 1 high. With a view angle of 60 degrees that is 1 / (2 * 2
    // * tan 30°), about 0.43 of the picture: under 0.6 and above 0.3, so level 1 is shown.
    EXPECT_EQ(call.getMeshObjectCurrentLODLevel(api, 1), 1);
    call.setObjectMesh(api, 1, mesh(1)); // the engine has sizes for two
    // Sizes without a mesh give no empty levels, and the second level of the former mesh must not
    // linger.
    EXPECT_THAT(meshes(1), ElementsAre("0"));
    call.setObjectMesh(api, 1, 99);
    EXPECT_THAT(meshes(1), ElementsAre("none"));
}

TEST_F(MeshObjects, MayEndWhereTheyAreTooSmall) {
    create(entity(), 1, mesh(1));
    const Object box = object(1), gone = stage::newObject("gone"), runner = stage::newObject("runner");
    const auto later = runner->add<stage::Script>();
    RenderUtil::addLOD(gone);
    EXPECT_FALSE(gone->component<stage::LodGroup>()) << "it shows nothing";
    // Both runs wait for a later frame. The first object is destroyed meanwhile, and its run must
    // end without touching it or stopping the other.
    later->run(RenderUtil::addLODNextFrame(gone, {}));
    later->run(RenderUtil::addLODNextFrame(box, {box->component<stage::Renderer>()}));
    EXPECT_FALSE(box->component<stage::LodGroup>());
    stage::destroy(gone);
    step(2);
    ASSERT_TRUE(box->component<stage::LodGroup>());
    // A single level that ends at 0.025: below that share of the picture the box is no longer
    // drawn.
    EXPECT_EQ(box->component<stage::LodGroup>()->levels().at(0).height, 0.025f);
    RenderUtil::removeLOD(box);
    EXPECT_FALSE(box->component<stage::LodGroup>());
}

TEST_F(MeshObjects, WhatFailsLeavesNothingBehind) {
    create(entity(), 1, mesh(1));
    const auto count = [] { return stage::findComponents<stage::MeshRenderer>(true).size(); };
    // Counted after the one good object, so any renderer left by a failed call shows up as a
    // difference.
    const std::size_t before = count();
    // Five calls fail in turn: an id in use, two guids that name nothing, an id in use for a
    // decal, and a decal without an entity. Each leaves one log line and neither a renderer nor an
    // entry among the render objects.
    create(entity(), 1, mesh(1));
    call.createMeshInstance(api, {}, mesh(1), 2, false, true, {}, {}, {});
    call.createBasicPrimitive(api, {}, 3, engine::ePrimitiveShape::kShapeBox, {}, {}, {});
    call.createDeferredDecalObject(api, entity(), 1);
    call.createDeferredDecalObject(api, nullptr, 4);
    EXPECT_EQ(log.lines.size(), 5u);
    EXPECT_EQ(count(), before);
    EXPECT_EQ(RenderObjects().size(), 1u);
}

} // namespace
