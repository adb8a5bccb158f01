/*
 * Checks what the entity wrappers answer about components, parents and guids, and what remains of
 * these answers once the engine has destroyed something. Entities and components are made in a
 * TestEngine and then looked at through cGameEntity. After a destruction the same wrappers and
 * guids are asked again and must come out empty.
 */
#include "bindings/environment/classes.h"
#include "bindings/scene/find_object.h"
#include "bridge/sandbox_dll.h"
#include "native/engine/builders/entity.h"
#include "support/test_engine.h"
#include <gtest/gtest.h>

using standin::addComponent;
using standin::createEntity;

namespace engine {
namespace {

TEST(Entities, AnswerTheirComponentsUnderEveryClassThatTheyHave) {
    const TestEngine engine;
    // The name is not plain ASCII, so the comparison below also covers how text crosses from the
    // engine.
    void* const room = createEntity(engine, kType_cFolderObject, "Räume");
    const cGameEntity lamp(createEntity(engine, kType_cPointLightObject, "lamp", room));
    const auto light = addComponent(engine, lamp.__Instance(), kType_sLightComponent);
    const auto wind = addComponent(engine, lamp.__Instance(), kType_sAreaWindComponent);
    engine->set(light, "_brightness", 2.5f);

    EXPECT_EQ(lamp.type(), kType_cPointLightObject);
    EXPECT_EQ(lamp._sTransform().parentObject().name(), "Räume");
    EXPECT_FALSE(cGameEntity(room)._sTransform().parentObject());
    EXPECT_EQ(lamp._sLightComponent()._brightness(), 2.5f);
    EXPECT_EQ(lamp._sAreaWindComponent().__Instance(), wind);
    // One component answers under its own class and under its base class, and both wrappers are
    // equal because they hold the same object.
    EXPECT_EQ(lamp._sWindBaseComponent(), lamp._sAreaWindComponent());
    EXPECT_EQ(lamp._sRegularTransform(), lamp._sTransform());
    // A component that was not added gives an empty wrapper and no error.
    EXPECT_FALSE(lamp._sCameraComponent());
}

TEST(Entities, AreFoundByTheirGuidWhileTheyLive) {
    const TestEngine engine;
    const cGameEntity first(createEntity(engine, kType_cCamera, "first"));
    const cGameEntity second(createEntity(engine, kType_cCamera, "second"));
    // Kept in a variable, because the entity can no longer be asked once it is destroyed.
    const sGuid guid = second.guid();
    EXPECT_NE(guid, first.guid());
    EXPECT_NE(guid, sGuid{});
    EXPECT_EQ(findObject(guid), second);
    EXPECT_FALSE(findObject({}));
    engine->destroy(second.__Instance());
    EXPECT_FALSE(findObject(guid));
    EXPECT_TRUE(findObject(first.guid()));

    // The lookup may still be used after the sandbox has quit, and then finds nothing.
    SandboxDLL::quitPlayerSandbox();
    EXPECT_FALSE(findObject(guid));
}

TEST(Entities, TakeTheirComponentsAlongAndAreNamedNoMore) {
    const TestEngine engine;
    const int before = engine->liveBlocks();
    void* const room = createEntity(engine, kType_cFolderObject, "room");
    const cGameEntity lamp(createEntity(engine, kType_cPointLightObject, "lamp", room));
    const sLightComponent light(addComponent(engine, lamp.__Instance(), kType_sLightComponent));
    // A component can end before its entity, which must then stop answering with it.
    engine->destroy(light.__Instance());
    EXPECT_FALSE(lamp._sLightComponent());
    // The parent goes first while the lamp lives on, so the lamp has to forget its parent.
    engine->destroy(room);
    EXPECT_FALSE(lamp._sTransform().parentObject());
    engine->destroy(lamp.__Instance());
    // Equal counts show that the components ended with their entities, as only the light was
    // destroyed by hand.
    EXPECT_EQ(engine->liveBlocks(), before);
}

} // namespace
} // namespace engine
