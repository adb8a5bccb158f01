/*
 * Checks the table of functions through which the engine calls our side. The tests call entries of
 * engine->callbacks() as the engine would, and these pass the call on to static members such as
 * sMirelRenderApi::createMesh, with raw pointers turned into wrappers. Where nobody serves an
 * entry, or the serving function throws, the caller gets a fixed answer and the log a line.
 */
#include "bindings/binding_delegates_container.h"
#include "bindings/host_api/classes.h"
#include "bindings/render_api/classes.h"
#include "bindings/resources/classes.h"
#include "bindings/scene/classes.h"
#include "support/log_recorder.h"
#include "support/test_engine.h"
#include <gmock/gmock.h>
#define ENGINE_LIST "engine_api/classes/render_api.def"
#include "bindings/serve.h"

using namespace native;
using Lines = std::vector<std::string>;

TEST(Callbacks, AreRegisteredAndUnregisteredInTheOrderOfTheLists) {
    const TestEngine engine;
    // Turns "X.registerBindingDelegate_y" into "X.y", so that the lists of both directions can be
    // compared. Calls without the prefix are skipped.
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

    // Including the list with this macro leaves one +1 for each row, so the sum is the number of
    // callbacks.
    constexpr std::size_t all = 0
#define ENGINE_CALLBACK(R, name, params, answer) +1
#include "engine_api/with_callbacks.def"
        ;
    EXPECT_EQ(registered.size(), all);
    auto at = registered.begin();
    for (const char* const next :
         {"sVorkoUIToggleComponent.mirel_set_graphic", "sVorkoUITMPTextComponent.mirel_set_fontStyles",
          "sVorkoUIDropdownComponent.mirel_set_captionImage", "sMirelRenderApi.getDesktopHeight",
          "sMirelGizmoRenderApi.drawGizmoLine", "ssMirelApi.mirelUpdate", "ssMirelApi.playConstant"}) {
        // Each search starts where the last one ended, so a name passes only if it does not come
        // before its predecessor. One miss leaves the iterator at the end and fails the rest too.
        at = std::find(at, registered.end(), next);
        EXPECT_NE(at, registered.end()) << next << " comes too early, or not at all";
    }
}

TEST(Callbacks, ReachTheFunctionThatServesThem) {
    const TestEngine engine;
    const auto& render = engine->callbacks().sMirelRenderApi;
    void* const api = engine::sMirelRenderApi::instance().__Instance();
    // Static, because the lambda below captures nothing and can still reach it.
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
        // An empty text and a null one must arrive as different things: b is "" and c is absent.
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
    // The second identical call gives -1 again but adds no second line.
    EXPECT_EQ(render.createMesh(api, nullptr), -1);
    EXPECT_EQ(log.lines, Lines{"2 The engine called sMirelRenderApi.createMesh, which nobody serves."});

    engine::sMirelRenderApi::createMesh = [](engine::sMeshResource mesh) { return mesh.vertexCount(0); };
    EXPECT_EQ(render.createMesh(api, nullptr), -1);
    ASSERT_EQ(log.lines.size(), 2u);
    // With a function in place, the null mesh ends in a NullReference, which turns into -1 and a
    // log line instead of reaching the caller.
    EXPECT_EQ(log.lines[1], "sMirelRenderApi.createMesh: stage::NullReference: There is no engine object.");
}

struct Ours {
    static int createMesh(engine::sMeshResource) { return 1; }
    static constexpr engine::Ignored createPlace{};
};
struct Others {
    static int createMesh(engine::sMeshResource) { return 2; }
};

TEST(Callbacks, TwoClassesThatServeTheSameAreAnError) {
    const TestEngine engine;
    const LogRecorder log;
    // Serving twice with the same class logs nothing; Others brings a different createMesh, and
    // that is the error.
    engine::serve<Ours>();
    engine::serve<Ours>();
    EXPECT_THAT(log.lines, testing::IsEmpty());
    engine::serve<Others>();
    EXPECT_THAT(log.lines, testing::ElementsAre("0 sMirelRenderApi.createMesh is served twice."));
}

TEST(Callbacks, TheCallingObjectIsKnownFromItsFirstCallOn) {
    const TestEngine engine;
    void* const api = engine->create(kType_sMirelRenderApi);
    const auto bound = engine::boundObjects();
    engine->callbacks().sMirelRenderApi.createPlace(api, 1);
    engine->callbacks().sMirelRenderApi.createPlace(api, 2);
    // Two calls from one object add one bound object, and destroying it takes that one away again.
    EXPECT_EQ(engine::boundObjects(), bound + 1);
    engine->destroy(api);
    EXPECT_EQ(engine::boundObjects(), bound);
}
