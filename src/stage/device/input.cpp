#include "stage/device/input.h"
#include "stage/device/platform.h"
#include <algorithm>
#include <utility>

namespace stage {
namespace {

bool isOver(const Touch& touch) { return touch.phase == TouchPhase::ended || touch.phase == TouchPhase::cancelled; }

// Shift, Control and Alt.
bool isModifier(Key key) { return key >= Key::rightShift && key <= Key::leftAlt; }

// Changes what has been written, or where one writes, in place of adding to it.
bool edits(const Input& input, Key key) {
    const bool shortcut = input.held(Key::leftControl) || input.held(Key::rightControl);
    return !isModifier(key) && (shortcut || key == Key::escape || key >= Key::remove);
}

// Taps that count together lie less than a centimetre apart.
bool areNear(const Touch& touch, const Touch& other) {
    constexpr float inches = 0.35f, usualDpi = 280;
    const Screen& screen = platform().screen;
    const float dpi = screen.dpi() > 0 ? screen.dpi() : usualDpi;
    return distance(touch.position, other.position) < inches * dpi * screen.scale();
}

} // namespace

void Input::touch(Touch touch) {
    if (phoneKeeps && phoneKeeps(touch)) return;
    touch.beganAt = platform().clock.realTime(); // frames may be long, or late
    m_reports.push_back(touch);
}

void Input::press(Key key) { m_reports.push_back(KeyChange{key, true, platform().clock.realTime()}); }

void Input::advance(float seconds, float scale) {
    const float grown = scale / std::exchange(m_scale, scale); // the picture, under fingers that rest
    std::erase_if(m_touches, isOver);
    for (Touch& touch : m_touches) {
        touch.phase = TouchPhase::stationary;
        touch.position = touch.rawPosition = touch.position * grown;
        touch.deltaPosition = {};
        touch.deltaTime = seconds;
    }
    std::erase_if(m_keys, [](const auto& entry) { return entry.second == KeyState::wentUp; });
    for (auto& [key, state] : m_keys) state = KeyState::held;
    m_pointerMovement = {};
    m_wheel = 0;
    m_typed.clear();

    // One that has to wait keeps back those after it of the same owner, so that their order holds.
    std::vector<Report> late;
    for (Report& report : m_reports) {
        const auto owner = ownerOf(report);
        const bool waits = std::ranges::any_of(late, [&](const Report& other) {
            const auto before = ownerOf(other);
            return !owner || !before || owner == before;
        });
        if (waits || !std::visit([this](const auto& each) { return take(each); }, report))
            late.push_back(std::move(report));
    }
    m_reports = std::move(late);

    // It stays in the middle, while its movements go on from there.
    const Screen& screen = platform().screen;
    if (screen.pointerImage.locked && m_reports.empty())
        m_pointer = Vector2{float(screen.size().x), float(screen.size().y)} / (2 * m_scale);
}

// A finger, or mouse and keyboard together. What is written, and that all are let go, belongs to all of them.
std::optional<int> Input::ownerOf(const Report& report) {
    if (std::holds_alternative<std::string>(report) || std::holds_alternative<Composed>(report) ||
        std::holds_alternative<LetGo>(report))
        return {};
    const auto* touch = std::get_if<Touch>(&report);
    return touch ? touch->fingerId : -1;
}

KeyState Input::stateOf(Key key) const {
    const auto entry = m_keys.find(key);
    return entry == m_keys.end() ? KeyState::up : entry->second;
}

bool Input::take(Touch touch) {
    touch.position = touch.rawPosition = touch.position * m_scale;
    const auto former = std::find_if(m_touches.begin(), m_touches.end(),
                                     [&](const Touch& other) { return other.fingerId == touch.fingerId; });
    if (former == m_touches.end()) {
        if (touch.phase != TouchPhase::began) return true;
        if (!m_typed.empty()) return false; // it may go to another field
        touch.tapCount = countTap(touch);
        m_touches.push_back(touch);
        return true;
    }
    if (isOver(*former)) return touch.phase != TouchPhase::began;
    if (former->phase == TouchPhase::began) return false;
    if (touch.phase == TouchPhase::began) touch.phase = TouchPhase::moved;
    touch.deltaPosition = former->deltaPosition + touch.position - former->position;
    touch.deltaTime = former->deltaTime;
    touch.tapCount = former->tapCount;
    touch.beganAt = former->beganAt;
    *former = touch;
    // A finger that wanders off has not tapped, nor has one that the phone takes away.
    std::erase_if(m_taps, [&](const Touch& tap) {
        return tap.fingerId == touch.fingerId && tap.beganAt == touch.beganAt &&
               (touch.phase == TouchPhase::cancelled || !areNear(tap, touch));
    });
    return true;
}

std::int32_t Input::countTap(const Touch& touch) {
    constexpr double soon = 0.4; // from one to the next
    std::erase_if(m_taps, [&](const Touch& tap) { return touch.beganAt - tap.beganAt > soon; });
    const auto former = std::ranges::find_if(m_taps, [&](const Touch& tap) { return areNear(tap, touch); });
    const std::int32_t count = former == m_taps.end() ? 1 : former->tapCount + 1;
    if (former != m_taps.end()) m_taps.erase(former);
    m_taps.push_back(touch);
    m_taps.back().tapCount = count;
    return count;
}

bool Input::take(Vector2 pointer) {
    // A button is seen where it went down, and where it went up.
    for (const Key button : {Key::leftButton, Key::rightButton, Key::middleButton})
        if (wentDown(button) || wentUp(button)) return false;
    if (held(Key::leftButton) && !take(Touch{.position = pointer, .phase = TouchPhase::moved})) return false;
    m_pointerMovement += pointer - m_pointer;
    m_pointer = pointer;
    return true;
}

bool Input::take(float notches) {
    m_wheel += notches;
    return true;
}

bool Input::take(const std::string& text) {
    const auto edited = [this](const auto& entry) { return wentDown(entry.first) && edits(*this, entry.first); };
    if (std::ranges::any_of(m_keys, edited)) return false; // else it would come before that
    m_typed += text;
    return true;
}

bool Input::take(const Composed& composed) {
    m_composed = composed.text;
    return true;
}

bool Input::take(KeyChange change) {
    if (held(change.key) == change.down) return true;
    if (change.down ? wentUp(change.key) : wentDown(change.key)) return false;
    if (change.down && !m_typed.empty() && edits(*this, change.key)) return false;
    // What went down is seen with it, also where it goes up first.
    const auto isNew = [](const auto& entry) { return entry.second == KeyState::wentDown; };
    if (!change.down && isModifier(change.key) && std::ranges::any_of(m_keys, isNew)) return false;
    const TouchPhase phase = change.down ? TouchPhase::began : TouchPhase::ended;
    if (change.key == Key::leftButton && !take(Touch{.position = m_pointer, .phase = phase, .beganAt = change.time}))
        return false;
    m_keys[change.key] = change.down ? KeyState::wentDown : KeyState::wentUp;
    return true;
}

// Keys are just up: nobody shall take that for the end of a press.
bool Input::take(LetGo) {
    if (std::ranges::find(m_touches, TouchPhase::began, &Touch::phase) != m_touches.end()) return false;
    for (Touch& touch : m_touches)
        if (!isOver(touch)) touch.phase = TouchPhase::cancelled;
    m_taps.clear();
    m_keys.clear();
    m_composed.clear();
    return true;
}

} // namespace stage
