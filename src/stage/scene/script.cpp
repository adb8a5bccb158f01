/*
 * Runs the routines and delayed calls of scripts, and keeps the lists by which passes reach their
 * hooks. A task is held by its script, which can stop it, and by the world, which steps it until
 * it has ended. Scripts enter the pass lists when turned on; places left void are swept out in
 * freeDead().
 */
#include "stage/scene/script.h"
#include "stage/core/log.h"
#include "stage/device/platform.h"
#include "stage/scene/world.h"

namespace stage {

// Routines and delayed calls

Running Script::run(Routine<> routine) {
    if (retired() || !object() || !object()->active()) {
        logError("{0}: a routine cannot start on an inactive object", nameOfHook(*this, "run"));
        return {};
    }
    auto task = std::make_shared<ScriptTask>();
    task->routine = std::move(routine);
    m_tasks.push_back(task);
    world().add(*this, task);
    // Runs up to the first wait before run() returns. It is listed by then, so stopAll() from
    // inside reaches it.
    task->go(*this);
    return Running(task);
}

// Unlike run(), it also works on an inactive object.
Running Script::after(double seconds, std::function<void()> action) {
    auto task = std::make_shared<ScriptTask>();
    task->action = std::move(action);
    task->begin({Wait::seconds, seconds, {}});
    m_tasks.push_back(task);
    world().add(*this, task);
    return Running(task);
}

void Script::stopAll() {
    for (const auto& task : std::exchange(m_tasks, {})) task->end();
}

void Script::objectInactive() {
    // Only routines end; delayed calls, known by their action, go on.
    for (const auto& task : std::vector(m_tasks))
        if (!task->action) task->end();
}

void ScriptTask::begin(Wait next) {
    wait = std::move(next);
    since = platform().clock.frame;
    due = platform().clock.time + wait.duration;
}

bool ScriptTask::ready(bool frameEnds) const {
    const Clock& clock = platform().clock;
    switch (wait.kind) {
    case Wait::nextFrame:
        return !frameEnds && clock.frame > since;
    case Wait::seconds:
        // Begun in frame 10 at time 2 with 0.5 seconds, it is ready at 2.5, but not before frame
        // 11, even with a wait of 0.
        return !frameEnds && clock.frame > since && clock.time >= due;
    case Wait::endOfFrame:
        return frameEnds;
    case Wait::condition:
        return !frameEnds && wait.over();
    }
    return false;
}

void ScriptTask::step(const Script& owner, bool frameEnds) {
    bool over = false;
    // The condition may stop its own task; the flag keeps end() from freeing the function while it
    // runs.
    executing = true;
    const bool well = guard("the condition that a routine waits for", [&] { over = ready(frameEnds); });
    executing = false;
    if (ended || !well) return end();
    if (over) go(owner);
}

void ScriptTask::go(const Script& owner) {
    executing = true;
    const bool well = guard([&] { return nameOfHook(owner, action ? "a delayed call" : "a routine"); },
                            [&] {
                                if (action) return action();
                                RoutineRun& run = routine.start();
                                run.resume();
                                if (routine.done())
                                    routine.result(); // throws what it threw
                                else
                                    begin(std::move(run.wait));
                            });
    executing = false;
    // If the task was stopped while running, end() has only marked it; this second call frees it.
    // A delayed call ends after one run.
    if (ended || !well || action || routine.done()) end();
}

void ScriptTask::end() {
    ended = true;
    if (executing) return;
    // Moved out first, so the members are already empty when destructors run and perhaps call
    // end() again.
    const auto freed = std::tuple(std::move(routine), std::move(action), std::exchange(wait, {}));
}

// Passes

World& world() {
    static World& world = *new World; // outlives whatever refers to the scene
    return world;
}

void Script::turnedOn() { world().enlist(*this); }
void Script::turnedOff() { world().discharge(*this); }

void World::enlist(Script& script) {
    // A new number each time lets a place from an earlier turn be told from the present one.
    script.m_turn = ++m_lastTurn;
    const unsigned hooks = script.componentClass().hooks;
    for (int pass = 0; pass <= int(Pass::quit); ++pass)
        if (hooks >> pass & 1 && !(pass == int(Pass::start) && script.m_started))
            m_places[pass].push_back({&script, script.m_turn});
    if (!(hooks >> int(Pass::start) & 1)) script.m_started = true;
}

void World::discharge(Script& script) {
    script.m_turn = 0;
    // Nothing is erased here, as a pass may be going through the lists.
    m_voidPlaces = true;
}

void World::startNewcomers() {
    auto& newcomers = m_places[int(Pass::start)];
    // Scripts turned on by an onStart are added behind this end and wait for the next call. The
    // index stays good when the list grows.
    const std::size_t end = newcomers.size();
    for (std::size_t i = 0; i < end; ++i) {
        Script* const script = newcomers[i].get();
        if (!script) continue;
        // Set before the hook, so that turning off and on inside it does not bring a second
        // onStart.
        script->m_started = true;
        guard([&] { return nameOfHook(*script, "onStart"); }, [&] { script->onStart(); });
    }
    newcomers.erase(newcomers.begin(), newcomers.begin() + end);
}

void World::resumeTasks(bool frameEnds) {
    const std::size_t end = m_tasks.size();
    for (std::size_t i = 0; i < end; ++i) {
        // A copy, since a step may start tasks and so move the list. Ended ones are erased only
        // after the loop.
        const Waiting waiting = m_tasks[i];
        const auto owner = hold(waiting.owner);
        if (!owner) waiting.task->end();
        if (!waiting.task->ended) waiting.task->step(*owner, frameEnds);
    }
    std::erase_if(m_tasks, [](const Waiting& waiting) {
        if (!waiting.task->ended) return false;
        if (Script* owner = waiting.owner.get()) std::erase(owner->m_tasks, waiting.task);
        return true;
    });
}

void World::freeDead() {
    // Void places go before the dead scripts that they may refer to.
    if (std::exchange(m_voidPlaces, false))
        for (auto& places : m_places) std::erase_if(places, [](const Place& place) { return !place.get(); });
    // Whoever frees an object may free the last holder of another.
    while (!m_dead.empty()) const auto dead = std::exchange(m_dead, {});
}

} // namespace stage
