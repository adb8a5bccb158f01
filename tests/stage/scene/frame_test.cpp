/*
 * Steps an app by hand and checks which hooks, routines, delayed calls and scene changes happen,
 * and in what order. Many of the scripts append to one shared trace, which a test takes and
 * compares after each step. Taking it also empties it, so each comparison covers only what
 * happened since the last. Other tests destroy objects from within their own hooks and check that
 * references go null, hooks run once and pending tasks are dropped.
 */
#include "stage/core/background.h"
#include "stage/core/event.h"
#include "stage/scene/scenes.h"
#include "stage/scene/script.h"
#include "support/app.h"

using namespace stage;

namespace {

using Trace = std::vector<std::string>;
// Shared by all tests here, so the fixture clears it before each one.
Trace trace;

struct Told : Script {
    // Adding already runs the wake and enable hooks, so those two are recorded under the question
    // mark.
    std::string name = "?"; // filled in after adding
    void say(const char* what) { trace.push_back(name + " " + what); }

    void onWake() override { say("wake"); }
    void onEnable() override { say("enable"); }
    void onStart() override { say("start"); }
    void onFixedStep() override { say("fixed"); }
    void onUpdate() override {
        say("update");
        // The error must not keep the scripts after this one from their update, nor this one from
        // its later hooks.
        if (name == "a") throw Error("a hook that throws");
    }
    void onLateUpdate() override { say("late"); }
    void onDisable() override { say("disable"); }
    void onDestroy() override { say("destroy"); }
    void onQuit() override { say("quit"); }

    Routine<> waits() {
        say("begins");
        co_await nextFrame();
        say("next frame");
        co_await endOfFrame();
        say("frame's end");
        co_await endOfFrame();
        say("another end");
        co_await seconds(0.03);
        say("0.03 s later");
    }
};

struct FrameTest : AppTest {
    FrameTest() { trace.clear(); }
    // Leaves the trace empty, so that the next comparison starts afresh.
    Trace taken() { return std::exchange(trace, {}); }
};

TEST_F(FrameTest, GoesInItsOrder) {
    const auto a = newObject("A")->add<Told>();
    const auto b = newObject("B")->add<Told>();
    a->name = "a";
    b->name = "b";
    // Registered out of order on purpose: the traces below show that the moment decides when each
    // call comes, not the order of registration.
    for (auto [moment, text] : {std::pair{Moment::sound, "sound"},
                                {Moment::effects, "effects"},
                                {Moment::drawing, "drawing"},
                                {Moment::layout, "layout"},
                                {Moment::shown, "shown"}})
        app.at(moment, [text] { trace.push_back(text); });
    // Only queued here; it runs at the beginning of the next step, ahead of the start hooks.
    toMainThread([] { trace.push_back("posted"); });
    EXPECT_EQ(taken(), Trace({"? wake", "? enable", "? wake", "? enable"}));

    // A routine runs at once up to its first wait, so this is recorded before any step.
    b->run(b->waits());
    EXPECT_EQ(taken(), Trace({"b begins"}));
    step();
    EXPECT_EQ(taken(),
              Trace({"posted", "a start", "b start", "a fixed", "b fixed", "a update", "b update", "b next frame",
                     "a late", "b late", "effects", "sound", "layout", "drawing", "b frame's end", "shown"}));
    // The second wait for a frame's end began at the end of the last frame, so it is met only at
    // the end of this one.
    step();
    EXPECT_EQ(taken(), Trace({"a fixed", "b fixed", "a update", "b update", "a late", "b late", "effects", "sound",
                              "layout", "drawing", "b another end", "shown"}));
    a->setEnabled(false);
    b->object()->setActive(false);
    step(3);
    // Two disable entries, then three steps with the five moments each, 17 in all. Disabled
    // scripts add nothing, and neither does the routine.
    EXPECT_EQ(taken().size(), 2 + 3 * 5u); // the routine ended with its object's activity
    a->setEnabled(true);                   // now the last in every pass
    b->object()->setActive(true);
    // Quitting takes effect in the next step, so clearing the trace after this call loses none of
    // the hooks checked below.
    app.quit();
    trace.clear();
    step();
    EXPECT_EQ(trace.back(), "a destroy");
    EXPECT_TRUE(app.ended());
    // Every script hears of quitting before the first one is disabled.
    EXPECT_LT(std::find(trace.begin(), trace.end(), "b quit"), std::find(trace.begin(), trace.end(), "a disable"));
}

// The scripts of one object destroy it in the hook named by the test.
struct Leaving : Script {
    std::string when;
    std::vector<std::string>* said = nullptr;

    // Records the hook and, if it is the chosen one, destroys the object from within it. Outside
    // the last two hooks, destroy calls onDisable and onDestroy before it returns, so this method
    // is entered again for each of them while the first call is still running.
    void leave(const char* hook) {
        if (said) said->push_back(hook);
        if (when != hook) return;
        const Ref<SceneObject> mine = object();
        const Ref<Script> self = this;
        destroy(mine);
        // Asking twice must do no harm: the test counts each of the last hooks exactly once.
        destroy(mine);
        if (when == "disable" || when == "destroy") return; // it is leaving already: all still answers
        // References go null as soon as destroy returns, although the script's memory stays until
        // the running hook is done.
        EXPECT_FALSE(mine);
        EXPECT_FALSE(self);
        EXPECT_FALSE(findObject("leaving"));
        EXPECT_THROW(self->object(), NullReference);
        // The changed text also matches no hook name any more.
        when += "!"; // still its own memory
    }
    void onUpdate() override { leave("update"); }
    void onLateUpdate() override { leave("late"); }
    void onDisable() override {
        leave("disable");
        EXPECT_EQ(object()->name, "leaving");
        // Children are still in place while their parent is being disabled.
        EXPECT_TRUE(object()->find("below"));
    }
    void onDestroy() override {
        leave("destroy");
        EXPECT_EQ(object()->name, "leaving");
    }
    Routine<> leaveLater() {
        co_await nextFrame();
        // When this destroys the script, the routine still runs on to its next wait, and must not
        // be resumed from there.
        leave("routine");
        co_await nextFrame();
        ADD_FAILURE() << "resumed after its script was destroyed";
    }
};
// Destroyed while waking, it skips onEnable but still gets onDestroy, since it did wake.
struct LeavingWhileWaking : Script {
    void onWake() override { destroy(object()); }
    void onEnable() override { ADD_FAILURE() << "enabled after it was destroyed"; }
    void onDestroy() override { ++destroyed; }
    static inline int destroyed = 0;
};

TEST_F(FrameTest, ScriptsMayDestroyTheirObject) {
    for (const char* when : {"update", "late", "disable", "destroy", "routine", "event"}) {
        SCOPED_TRACE(when);
        std::vector<std::string> said;
        const auto object = newObject("leaving");
        newObject("below", object);
        const auto script = object->add<Leaving>();
        script->when = when;
        script->said = &said;
        script->run(script->leaveLater());
        Event<const char*> event;
        event.add({script, &Leaving::leave});
        event("event");
        // These two hooks come only when something else destroys the object; in the other cases
        // the script does so itself.
        if (when == std::string("disable") || when == std::string("destroy")) destroy(object);
        step(2);
        EXPECT_FALSE(object);
        EXPECT_EQ(std::count(said.begin(), said.end(), "disable"), 1);
        EXPECT_EQ(std::count(said.begin(), said.end(), "destroy"), 1);
        event("event"); // nobody is left to hear it
        // The listener is bound to the script and goes with it, without being removed by hand.
        EXPECT_TRUE(event.empty());
    }
    LeavingWhileWaking::destroyed = 0;
    // The script is gone before add returns, so the caller gets a null reference.
    EXPECT_FALSE(newObject("waking")->add<LeavingWhileWaking>());
    EXPECT_EQ(LeavingWhileWaking::destroyed, 1);
}

// Makes a script in its first update and destroys it in its second, in the middle of a pass over
// the scripts.
struct Spawner : Script {
    void onUpdate() override {
        if (!spawned)
            spawned = newObject("new")->add<Told>();
        else if (!gone)
            gone = true, destroy(spawned);
    }
    Ref<Told> spawned;
    bool gone = false;
};

TEST_F(FrameTest, NewcomersWaitForTheNextPass) {
    newObject("spawner")->add<Spawner>();
    step();
    // Added during the update pass, the newcomer gets no update in it, but it is started in time
    // for the late pass of the same frame.
    EXPECT_EQ(taken(), Trace({"? wake", "? enable", "? start", "? late"}));
    step();
    // The fixed pass comes before the updates. The spawner updates first and destroys the
    // newcomer, which therefore never gets an update of its own.
    EXPECT_EQ(taken(), Trace({"? fixed", "? disable", "? destroy"}));
}

struct Timed : Script {
    Routine<> fails() {
        co_await nextFrame();
        throw Error("inside a routine");
    }
    Routine<> stopsItself() {
        co_await nextFrame();
        // Stopping does not cut the routine off where it stands: it runs to its next wait and ends
        // there.
        own.stop();
        trace.push_back("to the next wait");
        co_await nextFrame();
        trace.push_back("never");
    }
    Running own;
};

TEST_F(FrameTest, TasksOfScripts) {
    const auto object = newObject("timed");
    const auto script = object->add<Timed>();
    const Running failing = script->run(script->fails());
    script->own = script->run(script->stopsItself());
    Running cancelled = script->after(0.03, [] { trace.push_back("cancelled"); });
    const Running delayed = script->after(0.03, [] { trace.push_back("delayed"); });
    cancelled.stop();
    step();
    // The error thrown in the other routine ends only that routine; it does not come out of the
    // step.
    EXPECT_EQ(taken(), Trace({"to the next wait"}));
    EXPECT_FALSE(failing);
    EXPECT_FALSE(script->own);
    // The delay of 0.03 s is longer than one step but is over by the end of the second.
    EXPECT_TRUE(delayed);
    object->setActive(false); // delayed calls go on
    // Routines need an active object, so this one does not even begin.
    EXPECT_FALSE(script->run(script->fails()));
    step();
    EXPECT_EQ(taken(), Trace({"delayed"}));
    script->after(0.01, [] { trace.push_back("never"); });
    // Delays are measured in scaled time: while the scale is 0, no number of steps brings the call
    // nearer.
    platform.clock.scale = 0;
    step(2);
    EXPECT_EQ(taken(), Trace());
    platform.clock.scale = 1;
    // Passing a component destroys that script alone and leaves its object. The call still pending
    // goes with it.
    destroy(Ref<Component>(script));
    step(2);
    EXPECT_EQ(taken(), Trace());
}

// Does in its last moments what a test tells it.
struct Last : Script {
    // The first two run in the hooks of the same name, the last in the destructor, which comes
    // later than both.
    std::function<void()> atDisable, atDestroy, atEnd;
    int* destroyed = nullptr;

    void onUpdate() override {}
    void onDisable() override {
        if (atDisable) atDisable();
    }
    void onDestroy() override {
        if (destroyed) ++*destroyed;
        if (atDestroy) atDestroy();
    }
    ~Last() override {
        if (atEnd) atEnd();
    }
};

TEST_F(FrameTest, LastHooksMayDestroyMore) {
    for (const auto hook : {&Last::atDisable, &Last::atDestroy}) {
        const auto top = newObject("top"), middle = newObject("middle", top), other = newObject("other");
        int destroyed = 0;
        for (const auto& object : {top, middle, newObject("low", middle), other})
            object->add<Last>()->destroyed = &destroyed;
        (*middle->component<Last>()).*hook = [=] { destroy(top); };
        middle->component<Last>()->atEnd = [=] { destroy(other); };
        destroy(middle);
        EXPECT_FALSE(top);
        // Top, middle and low, once each. The other object is still there, so the destructor of
        // the middle script has not run yet; that happens during the steps below.
        EXPECT_EQ(destroyed, 3);
        step(2);
        EXPECT_FALSE(other);
        EXPECT_EQ(destroyed, 4);
    }
}

TEST_F(FrameTest, TasksNeverOutliveTheirScript) {
    const auto object = newObject("object");
    const auto stopping = object->add<Timed>();
    // The script is passed as a parameter, which is kept with the routine. A capture would live in
    // the lambda, which is gone once this statement ends.
    stopping->run([](Ref<Timed> script) -> Routine<> {
        int asked = 0;
        co_await until([&] {
            // The condition stops its own routine and then reports true. Even so, the routine must
            // not be resumed.
            if (++asked > 1) script->stopAll();
            return asked > 1;
        });
        trace.push_back("never");
    }(stopping));
    // Holding keeps the memory after the script is destroyed, so it can still be called, but it
    // takes on no new work.
    auto held = hold(object->add<Timed>());
    destroy(Ref<Component>(held.get()));
    EXPECT_FALSE(held->run(held->fails()));
    held->after(0.01, [] { trace.push_back("never"); });
    held = nullptr;
    step(3);
    EXPECT_EQ(taken(), Trace());
}

TEST_F(FrameTest, StoppedTasksLetGoOfWhatTheyHold) {
    const auto script = newObject("object")->add<Timed>();
    const auto captured = std::make_shared<int>();
    // The number starts at 0 and nobody raises it, so this wait ends only by being stopped.
    Running waiting = script->run(
        [](std::shared_ptr<int> held) -> Routine<> { co_await until([held] { return *held > 0; }); }(captured));
    Running delayed = script->after(1, [captured] {});
    step();
    EXPECT_GT(captured.use_count(), 1);
    waiting.stop();
    delayed.stop();
    // Both let go within stop itself, with no step needed in between.
    EXPECT_EQ(captured.use_count(), 1);
}

TEST_F(FrameTest, EachPauseAndFocusArrivesInOrder) {
    struct Attentive : Script {
        void onPause(bool paused) override { trace.push_back(paused ? "paused" : "resumed"); }
        void onFocus(bool focused) override { trace.push_back(focused ? "focused" : "left"); }
    };
    newObject("object")->add<Attentive>();
    // Setting a state that already holds brings no hook, which is why ten lines of calls are not
    // needed below: the repeated pause is dropped as well.
    app.setFocused(true); // it was
    app.setFocused(false);
    app.setPaused(true);
    app.setPaused(true);
    app.setPaused(false);
    app.setFocused(true);
    app.setPaused(true);
    step();
    // Changes are not merged into the final state: the pause that was taken back still arrives,
    // followed by its end.
    EXPECT_EQ(taken(), Trace({"left", "paused", "resumed", "focused", "paused"}));
    EXPECT_TRUE(app.paused());
    EXPECT_TRUE(app.focused());
}

TEST_F(FrameTest, QuitsThoughScriptsMakeEachOtherAnew) {
    struct Eternal : Script {
        void onDestroy() override {
            trace.push_back("destroy");
            // The limit is for the failing case, where each script would otherwise bring forth
            // another without end.
            if (trace.size() < 1000) newObject("next")->add<Eternal>();
        }
    };
    newObject("first")->add<Eternal>();
    app.quit();
    step();
    // What a script makes while the app is quitting gets no destroy hook of its own.
    EXPECT_EQ(taken(), Trace({"destroy"}));
}

TEST_F(FrameTest, ScenesReplaceEachOther) {
    addScene("first", [] { newObject("one"); });
    addScene("second", [] {
        newObject("two");
        throw Error("half built");
    });
    // An unknown name is refused at once, whereas a known scene is exchanged only in the next
    // step.
    EXPECT_THROW(loadScene("third"), NotFound);
    loadScene("first");
    newObject("kept")->staysLoaded = true;
    step();
    EXPECT_TRUE(findObject("one"));
    loadScene("second");
    EXPECT_TRUE(findObject("one"));
    step();
    // A scene whose building throws still counts as loaded and keeps what it had made until then.
    EXPECT_EQ(loadedScene(), "second");
    EXPECT_FALSE(findObject("one"));
    EXPECT_TRUE(findObject("two"));
    EXPECT_TRUE(findObject("/kept"));
}

TEST_F(FrameTest, LargeScenesEndQuickly) {
    addScene("next", [] {});
    // Searching the list of roots anew for each of them would take some 800 million comparisons.
    for (int i = 0; i < 40'000; ++i) newObject("root");
    loadScene("next");
    const double before = platform.clock.realTime();
    step();
    EXPECT_LT(platform.clock.realTime() - before, 3); // one search of the list for each root takes far longer
}

} // namespace
