#include "bindings/binding_delegates_container.h"
#include "bindings/host_api/classes.h"
#include "bindings/render_api/classes.h"
#include "bindings/resources/classes.h"
#include "bindings/scene/classes.h"
#include "support/log_recorder.h"
#include "support/test_engine.h"
#include <gtest/gtest.h>

using namespace native;
using Lines = std::vector<std::string>;

TEST(Callbacks, AreRegisteredAndUnregisteredInTheOrderOfTheLists) {
    const TestEngine engine;
    const auto namesOf = [&](const std::string& prefix) {
        Lines names;
        for (const auto& call : engine->calls())
            if (const auto at = call.name.find(prefix); at != call.name.npos)
                names.push_back(call.name.substr(0, at) + '.' + call.name.substr(at + prefix.size()));
        return names;
    };
    engine::BindingDelegatesContainer::initBindingDelegates();
    const Lines registered = namesOf(".registerBindingDelegate_");
    engine::BindingDelegatesContainer::disposeBindingDelegates();
    EXPECT_EQ(registered, namesOf(".unregisterBindingDelegate_"));
    EXPECT_EQ(engine->callbacks().ssMirelApi.playConstant.function, nullptr);

    ASSERT_EQ(registered.size(), 646u);
    EXPECT_EQ(registered[0], "sVorkoUIToggleComponent.mirel_set_graphic");
    EXPECT_EQ(registered[224], "sVorkoUITMPTextComponent.mirel_set_fontStyles"); // between settings of the face
    EXPECT_EQ(registered[269], "sVorkoUIDropdownComponent.mirel_set_captionImage");
    EXPECT_EQ(registered[277], "sMirelRenderApi.getDesktopHeight");
    EXPECT_EQ(registered[556], "sMirelGizmoRenderApi.drawGizmoLine");
    EXPECT_EQ(registered[566], "ssMirelApi.mirelUpdate");
    EXPECT_EQ(registered[645], "ssMirelApi.playConstant");
}

TEST(Callbacks, ReachTheFunctionThatServesThem) {
    const TestEngine engine;
    const auto& render = engine->callbacks().sMirelRenderApi;
    void* const api = engine::sMirelRenderApi::instance().__Instance();
    static std::string seen;

    engine::sMirelRenderApi::createMesh = [](engine::sMeshResource mesh) { return mesh.vertexCount(0); };
    void* const mesh = engine->create(kType_sMeshResource);
    engine->set(mesh, "vertexCount", 3);
    EXPECT_EQ(render.createMesh(api, mesh), 3);

    engine::sMirelRenderApi::createObject = [](engine::cGameEntity entity, int, sVector3, sQuaternion, sVector3 size) {
        seen = entity.name().value_or("none") + std::to_string(int(size.z));
    };
    void* const box = engine->create(kType_cFolderObject);
    engine->set(box, "name", "box");
    render.createObject(api, box, 1, {1, 2, 3}, {0, 0, 0, 1}, {4, 5, 6});
    EXPECT_EQ(seen, "box6");

    engine::sMirelRenderApi::hasMaterialProperties = [](engine::Text a, engine::Text b, engine::Text c) {
        return a == "wood" && b == "" && !c;
    };
    EXPECT_TRUE(render.hasMaterialProperties(api, "wood", "", nullptr));
}

TEST(Callbacks, AFailureGivesTheAnswerOfItsRowAndALineInTheLog) {
    const TestEngine engine;
    const LogRecorder log;
    const auto& render = engine->callbacks().sMirelRenderApi;
    void* const api = engine::sMirelRenderApi::instance().__Instance();

    EXPECT_EQ(render.createMesh(api, nullptr), -1);
    EXPECT_EQ(render.createMesh(api, nullptr), -1);
    EXPECT_EQ(log.lines, Lines{"2 The engine called sMirelRenderApi.createMesh, which nobody serves."});

    engine::sMirelRenderApi::createMesh = [](engine::sMeshResource mesh) { return mesh.vertexCount(0); };
    EXPECT_EQ(render.createMesh(api, nullptr), -1);
    ASSERT_EQ(log.lines.size(), 2u);
    EXPECT_EQ(log.lines[1], "sMirelRenderApi.createMesh: stage::NullReference: There is no engine object.");
}

TEST(Callbacks, TheCallingObjectIsKnownFromItsFirstCallOn) {
    const TestEngine engine;
    void* const api = engine->create(kType_sMirelRenderApi);
    const auto bound = engine::boundObjects();
    engine->callbacks().sMirelRenderApi.createPlace(api, 1);
    engine->callbacks().sMirelRenderApi.createPlace(api, 2);
    EXPECT_EQ(engine::boundObjects(), bound + 1);
    engine->destroy(api);
    EXPECT_EQ(engine::boundObjects(), bound);
}
