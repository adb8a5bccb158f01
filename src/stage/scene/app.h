// The frame. The program and the tests call the same `App::step`.
#pragma once
#include "stage/device/platform.h"
#include "stage/scene/of_app.h"
#include <functional>
#include <string>
#include <vector>

namespace stage {

// Where higher rooms take part in a frame, in its order.
enum class Moment {
    begun,   // time, input and screen have moved on, and nobody has heard of anything yet
    effects, // particles, trails: after all late updates
    sound,
    layout,
    drawing,
    shown, // after the routines that wait for the frame's end
};

// One at a time. It ends by destroying whatever is in the scene, then what belongs to it (`ofApp`).
class App {
public:
    explicit App(Platform& platform);
    App(const App&) = delete;
    App& operator=(const App&) = delete;
    ~App();

    // One frame: 1 time, input and whatever arrived; 2 fixed steps; 3 updates, routines and delayed calls; 4 late
    // updates, then effects and sound; 5 layout and drawing, then routines that wait for the frame's end; 6 memory of
    // what was destroyed, then a scene load or the quit that was asked for.
    void step(double seconds);

    // Every action runs in a guard, those of one moment in order of adding.
    void at(Moment moment, std::function<void()> action);

    // From the device; scripts hear of it in the next frame.
    void setPaused(bool paused) { m_changes.push_back({&App::m_paused, paused}); }
    void setFocused(bool focused);
    // What scripts have heard last.
    bool paused() const { return m_paused; }
    bool focused() const { return m_focused; }

    // Carried out at the frame's end: all quit hooks run before anything is destroyed.
    void quit() { m_quitting = true; }
    bool ended() const { return m_ended; }

    // Everything is being destroyed: nothing wakes any more.
    static bool closing();

    static App& current();

    // The time between two fixed steps, in scaled seconds.
    static constexpr double fixedDelta = 0.02;

private:
    friend class AppPart;
    struct Change {
        bool App::* condition;
        bool now;
    };

    void deliver();
    void run(Moment moment);
    void endParts();

    Platform* m_formerPlatform;
    std::vector<std::function<void()>> m_actions[int(Moment::shown) + 1];
    double m_fixedTime;
    bool m_paused = false;
    bool m_focused = true;
    std::vector<Change> m_changes; // of these two, in order
    bool m_quitting = false;
    bool m_ended = false;
    std::vector<std::pair<AppPart*, std::shared_ptr<void>>> m_parts; // in order of making
};

} // namespace stage
