/*
 * Follows render objects from createObject to releaseObject: an entity's type selects a presenter,
 * which makes an object or prepares one from a pool, and the object is then found by its id.
 * Releasing takes the id out of the tables and either hands the object back to the pool or
 * destroys it. Since a pooled object serves several entities in turn, the tests look for traces of
 * its earlier use. Failures inside the calls end up in the log, where the tests read them.
 */
#include "host/host_callbacks.h"
#include "native/engine/builders/entity.h"
#include "render_host/lights/light_manager.h"
#include "render_host/objects/binding_object_factory.h"
#include "render_host/objects/utils.h"
#include "render_host_test.h"

namespace {

using namespace render_host;
using engine::eSandboxType;
using stage::Vector3;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Presents event objects, of which no other factory knows.
struct TestPresenter : iSanboxTypeFactoryInterface {
    std::vector<eSandboxType> SanboxTypes() const override { return {engine::kType_cCustomEventObject}; }
    bool IsUseDefaultPool() const override { return true; }
    // Gives just the name. Placement belongs in OnWillBeUsed, because an object from the pool
    // comes back without passing through here.
    stage::Ref<stage::SceneObject> OnCreate(const Presented& wanted) override {
        return stage::newObject("made for " + std::to_string(wanted.id));
    }
    void OnWillBeUsed(const stage::Ref<stage::SceneObject>& object, const Presented& wanted) override {
        // Thrown when the object is already in hand, so a negative height tests how a
        // half-finished creation is undone.
        if (wanted.position.y < 0) throw stage::ArgumentError("below the ground");
        object->setPlacement(wanted.position, wanted.rotation);
    }
    void OnWillBeUnused(const stage::Ref<stage::SceneObject>& object, int) override {
        // Fails a release on request: a child under the object is enough.
        if (object->childCount()) throw stage::Error("somebody lives there");
    }
};

// Hides render_host::RenderObjects within this namespace, which is why the table of that name is
// written in full below.
class RenderObjects : public RenderHostTest {
protected:
    RenderObjects() { BindingObjectFactory::declare<TestPresenter>(); }

    void* entity(eSandboxType type = engine::kType_cCustomEventObject) {
        return standin::createEntity(engine, type, "thing");
    }
    // The three unequal scales show whether a presenter takes over the scale of the engine: a
    // plain object does, a light stays at one.
    void create(void* entity, int id, Vector3 at = {}) {
        call.createObject(api, entity, id, {at.x, at.y, at.z}, {0, 0, 0, 1}, {1, 2, 3});
    }
    static std::size_t objectCount() { return stage::findComponents<SandboxObjectManager>(true).size(); }
};

TEST_F(RenderObjects, AnObjectIsFoundUntilItIsReleased) {
    void* const thing = entity();
    create(thing, 5, {1, 2, 3});
    const auto object = assertiveGetRenderGameObject(5);
    EXPECT_EQ(object->position(), Vector3(1, 2, 3));

    EXPECT_EQ(Utils::getObject(object).__Instance(), thing);
    EXPECT_TRUE(Utils::getComponent<SandboxObjectManager>(5));
    EXPECT_FALSE(Utils::getComponent<SandboxObjectManager>(6));
    // The way from an entity to its object leads through the platformId of its render component,
    // which createObject is not asked to fill here.
    engine->set(standin::addComponent(engine, thing, engine::kType_sRenderComponent), "platformId", 5);
    EXPECT_EQ(host::HostCallbacks::IntPtrtoGameObject(thing), object);

    call.updateObjectName(api, 5, "hut");
    call.updateObjectSelectionState(api, 5, true);
    EXPECT_EQ(object->name, "hut");
    EXPECT_THAT(log.lines, ElementsAre("3 **** render object selected : 5"));
    EXPECT_THAT(SelectedRenderObjIds(), ElementsAre(5));

    // The second round releases an id that is already gone and must change nothing.
    for (int i = 0; i < 2; ++i) call.releaseObject(api, {}, 5);
    EXPECT_FALSE(tryGetRenderObject(5));
    // The handle still works because the object waits in the pool, switched off. Its selection is
    // dropped without a call to deselect it.
    EXPECT_FALSE(object->active());
    EXPECT_THAT(SelectedRenderObjIds(), IsEmpty());
    EXPECT_THROW(assertiveGetRenderGameObject(5), stage::KeyMissing);
}

TEST_F(RenderObjects, TheNewestReleasedComesBackFirst) {
    for (int id : {1, 2}) create(entity(), id);
    const auto first = tryGetRenderGameObject(1), second = tryGetRenderGameObject(2);
    // The pool is a stack: 1 and then 2 go in, so id 3 gets the object of 2, and id 4 that of 1.
    for (int id : {1, 2}) call.releaseObject(api, {}, id);
    for (int id : {3, 4}) create(entity(), id);
    EXPECT_EQ(tryGetRenderGameObject(3), second);
    EXPECT_EQ(tryGetRenderGameObject(4), first);
    EXPECT_TRUE(first->active());
}

TEST_F(RenderObjects, APoolHoldsOneMoreThanItsLimit) {
    GameObjectPool pool(1);
    const Object objects[] = {stage::newObject("a"), stage::newObject("b"), stage::newObject("c")};
    // With a limit of 1 the pool takes a and b and refuses c, which stays active and remains the
    // caller's.
    EXPECT_TRUE(pool.TryRelease(objects[0]) && pool.TryRelease(objects[1]));
    EXPECT_FALSE(pool.TryRelease(objects[2]));
    EXPECT_TRUE(objects[2]->active());
    stage::destroy(objects[1]); // by someone else
    // b went in last but has been destroyed, so the pool passes over it and gives a. After that it
    // is empty and has room for two again.
    EXPECT_EQ(pool.TryGet(), objects[0]);
    EXPECT_EQ(pool.TryGet(), nullptr);
    EXPECT_TRUE(pool.TryRelease(objects[0]) && pool.TryRelease(objects[2]));
    pool.ReleaseAll();
    EXPECT_EQ(pool.TryGet(), nullptr);
    step();
    EXPECT_FALSE(objects[0] || objects[2]);
}

TEST_F(RenderObjects, ALightStartsAnewForEachEntity) {
    // The brightness equals the id, so the intensity shows whose values a light has. The kind is
    // set apart from the entity's type: the second light below is a spot in a point light entity.
    const auto light = [&](eSandboxType type, int id, engine::eLightType kind) {
        void* const lamp = entity(type);
        void* const part = standin::addComponent(engine, lamp, engine::kType_sLightComponent);
        engine->set(part, "_lightType", kind);
        engine->set(part, "_brightness", float(id));
        engine->set(part, "_enabled", true);
        create(lamp, id, {0, 5, 0});
        return Utils::getComponent<stage::Light>(id);
    };
    const auto first = light(engine::kType_cPointLightObject, 1, engine::eLightType::kPoint);
    const Object object = first->object();
    EXPECT_EQ(object->name, "PointLight");
    EXPECT_EQ(first->intensity, 1);
    call.updateLightCullingMask(api, 1, int(eSpace::GizmoSpace));
    EXPECT_EQ(first->cullingMask, sMirelRenderApi::cullingMaskFromSpace(eSpace::GizmoSpace));
    // Scale, space and culling mask are changed by hand before the release. The next light gets
    // the same object and must show none of the three.
    object->setLocalScale({3, 3, 3});
    call.setObjectSpace(api, 1, int(eSpace::GizmoSpace));
    call.releaseObject(api, {}, 1);
    EXPECT_THAT(render_host::LightManager::Instance()->Lights(), IsEmpty());

    const auto second = light(engine::kType_cPointLightObject, 2, engine::eLightType::kSpot);
    EXPECT_EQ(second->object(), object);
    EXPECT_EQ(second->type, stage::LightType::spot);
    // All bits set: a light that is used again reaches every layer until it is told otherwise.
    EXPECT_EQ(second->cullingMask, ~0u);
    EXPECT_EQ(object->position(), Vector3(0, 5, 0));
    EXPECT_EQ(object->localScale(), Vector3::one);
    EXPECT_EQ(object->layer, 0) << "or it lights nothing in the views of widgets";
    EXPECT_EQ(render_host::LightManager::Instance()->Lights().at(2), second);
}

TEST_F(RenderObjects, ATypeWithoutPresenterGetsAPlainObject) {
    create(entity(engine::kType_cFolderObject), 1, {1, 2, 3});
    const auto object = tryGetRenderGameObject(1);
    EXPECT_EQ(object->position(), Vector3(1, 2, 3));
    EXPECT_EQ(object->localScale(), Vector3(1, 2, 3));
    call.releaseObject(api, {}, 1);
    // Without a presenter there is no pool: the object is gone with the release.
    EXPECT_FALSE(object);
}

TEST_F(RenderObjects, WhatFailsLeavesNothingBehind) {
    create(entity(), 1);
    const std::size_t before = objectCount();
    // Three failures at different depths: an id in use, a null entity, and a presenter that throws
    // after it got its object. Each writes one line, and id 1 stays the only entry.
    create(entity(), 1);
    create(nullptr, 2);
    create(entity(), 3, {0, -1, 0});
    EXPECT_THAT(log.lines, ElementsAre(HasSubstr("there is a render object 1 already"), HasSubstr("NullReference"),
                                       HasSubstr("below the ground")));
    EXPECT_EQ(render_host::RenderObjects().size(), 1u);
    create(entity(), 4); // what the last failure gave back
    // Ids 3 and 4 together cost one object, because the one that failed for 3 serves 4.
    EXPECT_EQ(objectCount(), before + 1);

    const Object inhabited = assertiveGetRenderGameObject(4);
    stage::newObject("inhabitant", inhabited);
    call.releaseObject(api, {}, 4);
    EXPECT_THAT(log.lines.back(), HasSubstr("somebody lives there"));
    // An object whose presenter throws while it is being put away is destroyed instead of pooled,
    // for its state is unknown.
    EXPECT_FALSE(inhabited);
}

} // namespace
