/*
 * Drives the scene frame by frame and owns what belongs to the one running app. A frame moves the
 * platform's clock on, delivers posted work and pause or focus changes, then runs script hooks
 * between the actions registered for each moment. Parts asked for through ofApp are made here
 * under a lock and end in reverse order, after the scene.
 */
#include "stage/scene/app.h"
#include "stage/core/background.h"
#include "stage/scene/copy.h"
#include "stage/scene/scenes.h"
#include "stage/scene/tween.h"
#include "stage/scene/world.h"
#include <mutex>

namespace stage {
namespace {

App* running = nullptr;
// Recursive, as a part's constructor may ask for another part on the same thread while the lock is
// held.
std::recursive_mutex partsLock;

void destroyAll() {
    world().closing = true; // else two that make each other anew in their last hooks would go on for ever
    do {
        while (!world().roots.empty()) destroy(Ref(world().roots.back().get()));
        world().freeDead();
    } while (!world().roots.empty()); // a destructor has made something
    world().closing = false;
}

} // namespace

App::App(Platform& platform) : m_fixedTime(platform.clock.time) {
    if (running) throw Error("there is an app already");
    running = this;
    m_formerPlatform = &usePlatform(platform);
    platform.sceneMessage = sendMessage;
}

// The scene goes first, so that its last hooks can still reach the parts; platform and current()
// stay usable until the parts have ended too.
App::~App() {
    destroyAll();
    endParts();
    world().loadedScene = world().wantedScene = {};
    usePlatform(*m_formerPlatform);
    running = nullptr;
}

App& App::current() {
    if (!running) throw NullReference("there is no app");
    return *running;
}

bool App::closing() { return world().closing; }

void* AppPart::made(const std::type_info& type, Make make) {
    const std::lock_guard lock(partsLock);
    if (m_state == State::there) return m_object; // another thread was faster
    App& app = App::current();
    if (m_state != State::none)
        throw NullReference(typeName(type) + (m_state == State::over ? " has ended" : " is still being made"));
    m_state = State::beingMade;
    std::shared_ptr<void> object;
    try {
        object = make();
    } catch (...) {
        m_state = State::none;
        throw;
    }
    m_state = State::there;
    m_object = object.get();
    // Listed only once made, so a part that its constructor asked for stands before it and ends
    // after it.
    app.m_parts.emplace_back(this, std::move(object));
    return m_object;
}

void App::endParts() {
    std::vector<AppPart*> over;
    while (!m_parts.empty()) {
        const auto [part, object] = std::move(m_parts.back());
        m_parts.pop_back();
        part->m_object = nullptr;
        part->m_state = AppPart::State::over;
        over.push_back(part);
    }
    // Only now can they be made anew; until here a destructor that asks for an ended part gets an
    // exception, not a new object.
    for (AppPart* part : over) part->m_state = AppPart::State::none;
}

void App::at(Moment moment, std::function<void()> action) { m_actions[int(moment)].push_back(std::move(action)); }

void App::run(Moment moment) {
    // Walks a copy, so an action may add others for the same moment; they wait for its next run.
    for (const auto& action : std::vector(m_actions[int(moment)])) guard("a part of the frame", action);
}

void App::step(double seconds) {
    if (m_ended) return;
    World& scene = world();
    const Clock& clock = platform().clock;

    platform().advance(seconds);
    run(Moment::begun);
    deliver();

    // With fixed time 1.00 and clock 1.05 two steps run and leave 1.04; the remaining 0.01 counts
    // towards the next frame.
    for (; m_fixedTime + fixedDelta <= clock.time; m_fixedTime += fixedDelta)
        scene.pass(Pass::fixedStep, "onFixedStep", [](Script& script) { script.onFixedStep(); });

    scene.pass(Pass::update, "onUpdate", [](Script& script) { script.onUpdate(); });
    scene.resumeTasks(false);

    scene.pass(Pass::lateUpdate, "onLateUpdate", [](Script& script) { script.onLateUpdate(); });
    stepTweens();
    run(Moment::effects);
    run(Moment::sound);

    run(Moment::layout);
    run(Moment::drawing);
    scene.resumeTasks(true);
    run(Moment::shown);

    scene.freeDead();
    if (m_quitting) {
        scene.pass(Pass::quit, "onQuit", [](Script& script) { script.onQuit(); });
        destroyAll();
        m_ended = true;
    } else {
        carryOutSceneLoad();
    }
}

void App::setFocused(bool focused) {
    m_changes.push_back({&App::m_focused, focused});
    if (!focused) platform().input.letGo();
}

void App::deliver() {
    deliverPosted();
    // The list is taken out first, so changes that a hook makes wait for the next frame. A pause
    // and a resume between two frames are both told; repeating the present state tells nothing.
    for (const auto& [condition, now] : std::exchange(m_changes, {})) {
        if (std::exchange(this->*condition, now) == now) continue;
        if (condition == &App::m_paused)
            world().pass(Pass::pause, "onPause", [now](Script& script) { script.onPause(now); });
        else
            world().pass(Pass::focus, "onFocus", [now](Script& script) { script.onFocus(now); });
    }
}

} // namespace stage
