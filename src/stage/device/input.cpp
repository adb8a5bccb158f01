#include "stage/device/input.h"
#include <algorithm>
#include <utility>

namespace stage {
namespace {

bool isOver(const Touch& touch) { return touch.phase == TouchPhase::ended || touch.phase == TouchPhase::cancelled; }

} // namespace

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

    // One that has to wait keeps back all after it, so that their order holds.
    auto next = m_reports.begin();
    while (next != m_reports.end() && std::visit([this](const auto& report) { return take(report); }, *next)) ++next;
    m_reports.erase(m_reports.begin(), next);
}

Input::KeyState Input::stateOf(Key key) const {
    const auto entry = m_keys.find(key);
    return entry == m_keys.end() ? KeyState::up : entry->second;
}

bool Input::take(Touch touch) {
    touch.position = touch.rawPosition = touch.position * m_scale;
    const auto former = std::find_if(m_touches.begin(), m_touches.end(),
                                     [&](const Touch& other) { return other.fingerId == touch.fingerId; });
    if (former == m_touches.end()) {
        if (touch.phase == TouchPhase::began) m_touches.push_back(touch);
        return true;
    }
    if (isOver(*former)) return touch.phase != TouchPhase::began;
    if (former->phase == TouchPhase::began) return false;
    if (touch.phase == TouchPhase::began) touch.phase = TouchPhase::moved;
    touch.deltaPosition = former->deltaPosition + touch.position - former->position;
    touch.deltaTime = former->deltaTime;
    *former = touch;
    return true;
}

bool Input::take(Vector2 pointer) {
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
    m_typed += text;
    return true;
}

bool Input::take(KeyChange change) {
    const KeyState state = stateOf(change.key);
    if (state == (change.down ? KeyState::wentUp : KeyState::wentDown)) return false;
    if (held(change.key) == change.down) return true;
    m_keys[change.key] = change.down ? KeyState::wentDown : KeyState::wentUp;
    if (change.key == Key::leftButton)
        take(Touch{.position = m_pointer, .phase = change.down ? TouchPhase::began : TouchPhase::ended});
    return true;
}

} // namespace stage
