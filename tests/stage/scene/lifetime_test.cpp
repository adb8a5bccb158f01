// Scripts that destroy, copy, move and switch each other from every hook, at random. Whatever they do, the hooks come
// in pairs, everything ends with the app, and the sanitizers find no use of freed memory.
#include "stage/core/background.h"
#include "stage/core/describe.h"
#include "stage/core/random.h"
#include "stage/core/value.h"
#include "stage/scene/copy.h"
#include "stage/scene/scenes.h"
#include "stage/scene/script.h"
#include "support/app.h"
#include "support/log_recorder.h"

using namespace stage;

namespace {

// The upper bound is exclusive, so oneIn(4) holds for one of the four values 0 to 3.
bool oneIn(int count) { return chance().between(0, count) == 0; }
void act();

struct Unruly : Script {
    // Counts constructed scripts that are not yet destructed, to show at the end that none was
    // leaked.
    static inline int alive = 0;
    int added = 0, wakes = 0, enables = 0, disables = 0, destroys = 0;
    Ref<Unruly> other;

    Unruly() { ++alive; }
    ~Unruly() override {
        --alive;
        EXPECT_LE(wakes, 1);
        // A script destroyed before it woke has 0 of both. One that did wake must have been told
        // of its end exactly once.
        EXPECT_EQ(wakes, destroys);
        EXPECT_EQ(enables, disables);
        if (oneIn(20)) act();
    }
    void onAdded() override { EXPECT_EQ(++added, 1), act(); }
    void onParentChanged() override { hearNews(); }
    void onChildrenChanged() override { hearNews(); }
    void onPlaced() override { hearNews(); }
    void hearNews() {
        // No news may reach a script before its onAdded has been called.
        EXPECT_EQ(added, 1);
        act();
    }
    void onWake() override { ++wakes, act(); }
    void onEnable() override { ++enables, act(); }
    void onDisable() override { ++disables, act(); }
    void onDestroy() override { ++destroys, act(); }
    void onStart() override { act(); }
    void onUpdate() override {
        // An update may come only while the script is enabled, whatever has switched it back and
        // forth before.
        EXPECT_EQ(enables, disables + 1);
        act();
        if (oneIn(20)) throw Error("a hook that throws");
    }
    void hear() { act(); }
    Routine<> work() {
        for (;;) {
            act();
            if (oneIn(4)) co_return;
            if (oneIn(4)) co_await work();
            if (oneIn(2)) co_await endOfFrame();
            co_await seconds(0.03);
            // A routine must not be resumed once its script has had its destroy hook.
            EXPECT_EQ(destroys, 0);
            co_await until([] { return act(), oneIn(2); });
        }
    }
    // The counters are left out because a copy has to start from zero: with added carried over,
    // the check in onAdded would fail. The operation is listed so that broadcast can find it by
    // name.
    DESCRIBE(Unruly, other, operation(hear))
};

// Does one random deed to a random script. Deeds set off hooks, and hooks call this again, so
// depth limits the nesting: calls at depths 0 to 5 may act, deeper ones return.
void act() {
    static int depth = 0;
    const auto all = findComponents<Unruly>(true);
    if (depth > 5 || all.empty() || oneIn(2)) return;
    const auto any = [&] { return all[std::size_t(chance().between(0, int(all.size())))]; };
    const Ref<Unruly> one = any();
    const Ref<SceneObject> object = one->object(), parent = oneIn(2) ? any()->object() : nullptr;
    // From 50 scripts on, the deeds that would make more destroy instead, which keeps the crowd
    // from growing without end.
    const bool room = all.size() < 50;
    const std::function<void()> deeds[] = {
        [&] { destroy(object); },
        [&] { destroy(Ref<Component>(one)); },
        [&] { room ? void(newObject("new", parent)->add<Unruly>()) : destroy(object); },
        [&] { room ? void(copy(object, parent)) : destroy(object); },
        [&] { object->setActive(oneIn(2)); },
        [&] { one->setEnabled(oneIn(2)); },
        [&] { object->setParent(parent, oneIn(2) ? Keep::worldPlacement : Keep::localPlacement); },
        [&] { one->other = any(); },
        [&] { one->run(one->work()); },
        [&] { one->after(0.01, act); },
        [&] { one->stopAll(); },
        [&] { broadcast(object, "hear", {}); },
        [&] { toMainThread(act); },
        [&] {
            // Uses the script after its object was destroyed, which only the hold makes possible.
            const auto held = hold(one);
            destroy(object);
            held->after(0, act);
        },
    };
    ++depth;
    guard("a deed", deeds[chance().between(0, int(std::size(deeds)))]);
    --depth;
}

TEST(Lifetime, EndsWellWhateverScriptsDo) {
    const LogRecorder quiet;
    // Stops at the first seed that fails, and the trace names it, so that run can be repeated.
    for (int seed = 0; seed < 40 && !testing::Test::HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        chance() = Random(std::uint64_t(seed));
        Platform platform;
        {
            App app(platform);
            for (int i = 0; i < 50; ++i) {
                newObject("new")->add<Unruly>();
                app.step(0.02);
            }
            // The other half of the runs end without quitting, through the destructor of the app
            // alone.
            if (oneIn(2)) app.quit();
            app.step(0.02);
        }
        // Calls posted near the end may still be waiting. They run here, after the app is gone,
        // rather than during the next seed.
        deliverPosted();
        EXPECT_EQ(Unruly::alive, 0);
    }
}

} // namespace
