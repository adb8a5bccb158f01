/*
 * Checks how SandboxBehaviourManager runs scripts and hooks, and how queued commands join in.
 * Apart from waking, which happens at once, the calls of a script wait for manager.Update, which
 * delivers them in the order enable, start, update, late update, fixed update. Hooks registered
 * during a pass wait for the next one. The tests read the order from the shared calls.
 */
#include "foundation/command_queue.h"
#include "stage/scene/scene_object.h"
#include "support/app.h"
#include <gmock/gmock.h>
#include <thread>

namespace {

using foundation::MirelApiCallingManager;
using foundation::SandboxBehaviour;
using foundation::SandboxBehaviourManager;
using testing::ElementsAre;
using testing::IsEmpty;

std::vector<std::string> calls;

struct Recorder : SandboxBehaviour {
    void SandboxAwake() override { calls.push_back("awake"); }
    void SandboxStart() override { calls.push_back("start"); }
    void SandboxOnEnable() override { calls.push_back("enable"); }
    void SandboxOnDisable() override { calls.push_back("disable"); }
    void SandboxUpdate() override {
        calls.push_back("update");
        if (disableInUpdate) setEnabled(false);
    }
    void SandboxLateUpdate() override { calls.push_back("late"); }
    void SandboxFixedUpdate() override { calls.push_back("fixed"); }
    void SandboxOnDestroy() override { calls.push_back("destroy"); }
    void SandboxOnApplicationPause(bool pause) override { calls.push_back(pause ? "pause" : "resume"); }
    void SandboxOnApplicationQuit() override { calls.push_back("quit"); }

    bool disableInUpdate = false;
};

class SandboxFrame : public AppTest {
protected:
    // Clears first, so what was recorded between two passes is lost and only the calls of this
    // pass come back.
    std::vector<std::string> update() {
        calls.clear();
        manager.Update();
        return calls;
    }
    static SandboxBehaviourManager::Hook note(const char* name) {
        return [name] { calls.push_back(name); };
    }

    SandboxBehaviourManager& manager = SandboxBehaviourManager::Instance();
};

TEST_F(SandboxFrame, RunsTheLifeOfAScript) {
    const auto object = stage::newObject("script");
    calls.clear();
    const auto script = object->add<Recorder>();
    EXPECT_THAT(calls, ElementsAre("awake"));
    step();
    EXPECT_THAT(update(), ElementsAre("enable", "start", "update", "late", "fixed"));

    app.setPaused(true);
    step();
    app.setPaused(false);
    step();
    EXPECT_THAT(update(), ElementsAre("pause", "resume", "update", "late", "fixed"));

    script->disableInUpdate = true;
    EXPECT_THAT(update(), ElementsAre("update")); // what is left of it is skipped at once
    EXPECT_THAT(update(), ElementsAre("disable"));

    script->disableInUpdate = false;
    script->setEnabled(true);
    stage::destroy(object);
    step();
    // Enabling and destroying both happened since the last pass; the script still gets its calls
    // in order, but no update.
    EXPECT_THAT(update(), ElementsAre("enable", "disable", "destroy"));
    EXPECT_THAT(update(), IsEmpty());
}

TEST_F(SandboxFrame, OneThatThrowsHarmsNoOther) {
    const auto throwing = [] { throw stage::Error("a broken hook"); };
    // Enable hooks run once and are gone, so "a" and "c" are missing from the second pass, while
    // "loop" comes again.
    manager.RegisterEnable(note("a"));
    manager.RegisterEnable(throwing);
    manager.RegisterEnable([&] {
        calls.push_back("c");
        manager.RegisterEnable(note("next time"));
    });
    manager.RegisterUpdate(throwing);
    manager.RegisterUpdate(note("loop"));
    EXPECT_THAT(update(), ElementsAre("a", "c", "loop"));
    EXPECT_THAT(update(), ElementsAre("next time", "loop"));
}

TEST_F(SandboxFrame, RemovesTheLaterOfEqualHooks) {
    const auto twice = note("twice");
    manager.RegisterUpdate(twice);
    manager.RegisterUpdate(note("between"));
    manager.RegisterLateUpdate(twice);
    EXPECT_THAT(update(), ElementsAre("twice", "between", "twice"));
    // The hook leaves the late pass though the fixed one is named here: the search spans the
    // passes and takes the latest equal hook.
    manager.UnregisterFixUpdate(twice);
    EXPECT_THAT(update(), ElementsAre("twice", "between"));

    // During a pass it silences both, but takes out one.
    manager.Clear();
    // Has to be registered ahead of the two copies, so that it runs while both are still to come.
    // "new" joins the next pass, not this one.
    const SandboxBehaviourManager::Hook remover = [&] {
        manager.UnregisterUpdate(twice);
        manager.RegisterUpdate(note("new"));
    };
    manager.RegisterUpdate(remover);
    manager.RegisterUpdate(twice);
    manager.RegisterUpdate(twice);
    EXPECT_THAT(update(), IsEmpty());
    manager.UnregisterUpdate(remover);
    EXPECT_THAT(update(), ElementsAre("twice", "new"));
}

TEST_F(SandboxFrame, HooksMayUpdateAndDispose) {
    manager.RegisterUpdate([&] {
        calls.push_back("updating");
        manager.RegisterUpdate(note("new"));
        // An Update within an Update returns without running hooks; otherwise this hook would call
        // itself without end.
        manager.Update();
    });
    manager.RegisterUpdate(note("next"));
    EXPECT_THAT(update(), ElementsAre("updating", "next"));
    manager.Clear();
    manager.RegisterUpdate([] {
        calls.push_back("disposing");
        // Disposing takes the manager away in the middle of its own pass, which must stop there
        // without running the remaining hook.
        foundation::SignletonManager::Dispose();
    });
    manager.RegisterUpdate(note("never"));
    EXPECT_THAT(update(), ElementsAre("disposing"));
}

TEST_F(SandboxFrame, RunsCommandsInTheOrderOfPushing) {
    stage::newObject("queue")->add<MirelApiCallingManager>();
    std::thread([] { MirelApiCallingManager::PushCommand([] { calls.push_back("from a thread"); }); }).join();
    MirelApiCallingManager::PushCommand([] {
        calls.push_back("pushing");
        MirelApiCallingManager::PushCommand([] { calls.push_back("pushed"); });
        // A throwing command ends the pass, unlike a throwing hook, and what stands behind it
        // waits for the next one. Without an error, commands pushed by a command run in the same
        // pass.
        MirelApiCallingManager::PushCommand([] { throw stage::Error("a broken command"); });
        MirelApiCallingManager::PushCommand([] { calls.push_back("behind it"); });
    });
    EXPECT_THAT(update(), ElementsAre("from a thread", "pushing", "pushed"));
    EXPECT_THAT(update(), ElementsAre("behind it"));
}

// Does without the fixture because it needs two apps on one platform. The first ends at the inner
// brace, and its waiting command must not run in the second.
TEST(SandboxCommands, EndWithTheirApp) {
    calls.clear();
    stage::Platform platform;
    {
        const stage::App app(platform);
        MirelApiCallingManager::PushCommand([] { calls.push_back("for an engine that is gone"); });
    }
    const stage::App next(platform);
    stage::newObject("queue")->add<MirelApiCallingManager>()->SandboxUpdate();
    EXPECT_THAT(calls, IsEmpty());
}

} // namespace
