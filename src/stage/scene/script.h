// A component with a part in every frame: hooks for its passes, routines and delayed calls.
#pragma once
#include "stage/core/routine.h"
#include "stage/scene/component.h"
#include "stage/scene/running.h"

namespace stage {

struct ScriptTask;

// What a frame calls, each pass in the order in which the scripts were switched on.
enum class Pass { start, fixedStep, update, lateUpdate, pause, focus, quit };

class Script : public Component {
public:
    // Hooks, beside those of every component. They are public so that the scene can tell which of them a class has:
    // only those are called. Fields that are set after adding are empty in wake and enable, and filled in start.
    virtual void onStart() {} // once, right before the script's first pass
    virtual void onFixedStep() {}
    virtual void onUpdate() {}
    virtual void onLateUpdate() {}
    virtual void onPause(bool /*paused*/) {}
    virtual void onFocus(bool /*focused*/) {}
    virtual void onQuit() {}
    virtual void onSeen(bool /*seen*/) {} // by any camera, or by none any more

    // Goes to the first wait inside the call. A routine ends when it throws, when its script is destroyed or when its
    // object becomes inactive; on an inactive object none starts.
    Running run(Routine<> routine);
    // Scaled seconds. Waits on while the object is inactive, and ends with the script.
    Running after(double seconds, std::function<void()> action);
    // Routines and delayed calls.
    void stopAll();

    template <class T> static constexpr unsigned hooksOf() {
        return Component::hooksOf<T>() | HOOK(T, Script, onStart, Pass::start) |
               HOOK(T, Script, onFixedStep, Pass::fixedStep) | HOOK(T, Script, onUpdate, Pass::update) |
               HOOK(T, Script, onLateUpdate, Pass::lateUpdate) | HOOK(T, Script, onPause, Pass::pause) |
               HOOK(T, Script, onFocus, Pass::focus) | HOOK(T, Script, onQuit, Pass::quit);
    }

protected:
    void turnedOn() override;
    void turnedOff() override;
    void objectInactive() override;
    void leaving() override { stopAll(); }

private:
    friend class World;

    std::uint64_t m_turn = 0; // 0 while off
    bool m_started = false;
    std::vector<std::shared_ptr<ScriptTask>> m_tasks;
};

} // namespace stage
