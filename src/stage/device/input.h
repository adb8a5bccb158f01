// What the player does: fingers, pointer, keys and the phone's movement. All of it stands still within a frame.
#pragma once
#include "stage/core/maths.h"
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <variant>
#include <vector>

namespace stage {

enum class TouchPhase : std::int32_t { began, moved, stationary, ended, cancelled };
enum class TouchType : std::int32_t { direct, indirect, stylus };

// One finger. Positions are pixels from the screen's lower left corner. The device reports them in its own pixels,
// which may be smaller than those that are drawn. Changes since the last frame, the raw position, the count of taps and
// the time are worked out here.
struct Touch {
    Vector2 position{};
    Vector2 deltaPosition{};
    Vector2 rawPosition{};
    TouchPhase phase = TouchPhase::began;
    float deltaTime = 0;
    std::int32_t tapCount = 1; // 2 for the second of two quick taps on one spot
    std::int32_t fingerId = 0;
    float pressure = 1;
    float maximumPossiblePressure = 1;
    TouchType type = TouchType::direct;
    float altitudeAngle = 0;
    float azimuthAngle = 0;
    float radius = 0;
    float radiusVariance = 0;
    double beganAt = 0; // real time
};

// Along the screen as it stands: x to its right, y up, z out of it to the player. A phone that is held up straight has
// a gravity of (0, -1, 0), one that lies on its back of (0, 0, -1).
struct Gyroscope {
    bool enabled = false; // the device fills in the rest while it is
    Quaternion attitude;  // from lying on its back, with its upper edge to the north
    Vector3 gravity;
    Vector3 rotationRate; // radians a second
    Vector3 rotationRateUnbiased;
    Vector3 userAcceleration;
    float updateInterval = 0; // seconds
};

// The mouse's buttons and the keyboard's keys. A key that writes a character has its number: Key('w'). The engine knows
// them by the same numbers.
enum class Key : std::int32_t {
    leftButton,
    rightButton,
    middleButton,
    backspace = 8,
    tab,
    enter = 13,
    escape = 27, // the phone's back key too
    space = 32,
    remove = 127,
    up = 273,
    down,
    right,
    left,
    insert,
    home,
    end,
    pageUp,
    pageDown,
    f1,
    f12 = f1 + 11,
    rightShift = 303,
    leftShift,
    rightControl,
    leftControl,
    rightAlt,
    leftAlt,
};
inline constexpr int keyCount = int(Key::leftAlt) + 1; // with those numbers that no key has

// In one frame.
enum class KeyState : std::int32_t { up, wentDown, held, wentUp };

class Input {
public:
    Gyroscope gyroscope;

    // In the device's order. On a desktop the left button is a finger too.
    const std::vector<Touch>& touches() const { return m_touches; }
    Vector2 pointer() const { return m_pointer * m_scale; }
    Vector2 pointerMovement() const { return m_pointerMovement * m_scale; }
    float wheel() const { return m_wheel; } // notches, above 0 away from the player
    KeyState stateOf(Key key) const;
    bool wentDown(Key key) const { return stateOf(key) == KeyState::wentDown; }
    bool held(Key key) const { return stateOf(key) == KeyState::wentDown || stateOf(key) == KeyState::held; }
    bool wentUp(Key key) const { return stateOf(key) == KeyState::wentUp; }
    // Whether the pointer's way in this frame belongs to a button: from where that went down to where it went up.
    bool drags(Key button) const { return held(button) ? !wentDown(button) : wentUp(button); }
    // What was written, by whatever keyboard, with '\b' for backspace and '\n' for return.
    const std::string& typed() const { return m_typed; }
    // What an input method still works on, such as the sounds of a Chinese word. It is typed, or goes, later.
    const std::string& composed() const { return m_composed; }

    // The device's side, seen from the next frame on. What goes down is seen where it did, with the Shift, Control and
    // Alt that were held then; what it does next comes a frame later. Mouse and keyboard keep one order, each finger
    // its own. What was written before a finger goes down comes in a frame before it.
    void touch(Touch touch);
    std::function<bool(const Touch&)> phoneKeeps; // what is meant for its own keyboard, which lies over the app
    void movePointer(Vector2 position) { m_reports.push_back(position); }
    void turnWheel(float notches) { m_reports.push_back(notches); }
    void type(std::string text) { m_reports.push_back(std::move(text)); }
    void compose(std::string text) { m_reports.push_back(Composed{std::move(text)}); }
    void press(Key key);
    void release(Key key) { m_reports.push_back(KeyChange{key, false}); }
    // Of all fingers and keys: nobody reports those that go up while the app is away.
    void letGo() { m_reports.push_back(LetGo()); }
    void advance(float seconds, float scale = 1); // pixels that are drawn to one of the device

private:
    struct KeyChange {
        Key key;
        bool down;
        double time = 0; // real time at which it went down
    };
    struct Composed {
        std::string text;
    };
    struct LetGo {};
    using Report = std::variant<Touch, Vector2, float, std::string, Composed, KeyChange, LetGo>;

    static std::optional<int> ownerOf(const Report& report);
    // Each answers false when the report has to wait for the next frame.
    bool take(Touch touch);
    bool take(Vector2 pointer);
    bool take(float notches);
    bool take(const std::string& text);
    bool take(const Composed& composed);
    bool take(KeyChange change);
    bool take(LetGo);
    std::int32_t countTap(const Touch& touch);

    std::vector<Report> m_reports;
    std::vector<Touch> m_touches;
    std::vector<Touch> m_taps;      // as fingers went down lately, the last one at each place
    std::map<Key, KeyState> m_keys; // those that are not up
    Vector2 m_pointer;              // in the device's pixels, like the next
    Vector2 m_pointerMovement;
    float m_scale = 1;
    float m_wheel = 0;
    std::string m_typed, m_composed;
};

} // namespace stage
