/*
 * Turns free fingers and the wheel into a camera that circles a place. `begin` sets the first
 * angles and distance, `follow` changes the wanted ones and has `turn` keep them within the
 * limits, and `look` lets the shown ones glide after them. `look` then shortens the distance where
 * the way is not clear and lifts the camera off the ground.
 */
#include "native/engine/builders/orbit.h"

namespace standin {
namespace {

constexpr float everySide = 150; // degrees that a finger turns by on its way over the screen's shorter side

// What of a way is gone after that time, however many steps it takes.
float soft(float rate, float seconds) { return 1 - std::exp(-rate * seconds); }

} // namespace

void Orbit::begin(const Quaternion& turn, float away) {
    const Vector3 ahead = turn * Vector3::forward;
    // Clamped because rounding can bring the height just past 1, where asin gives no number. A
    // height of -0.5 is 30 degrees down.
    const float down = -std::asin(stage::clamp(ahead.y, -1, 1)) / stage::degree;
    m_wanted = m_shown = {std::atan2(ahead.x, ahead.z) / stage::degree, down, away};
    // The limits widen to take in the start, or the first `turn` would make the camera jump.
    m_limits = {std::min(m_limits.nearest, away), std::max(m_limits.farthest, away), std::min(m_limits.lowest, down),
                std::max(m_limits.highest, down)};
}

void Orbit::follow(const Hand::State& hand) {
    std::vector<WorldFinger> free;
    for (const WorldFinger& finger : hand.fingers)
        if (!finger.holds) free.push_back(finger);
    const float seconds = std::max(hand.seconds, 0.001f);
    if (free.size() > 1) {
        // `before` is the gap ahead of this step: fingers that go from 100 to 200 apart halve the
        // distance.
        const Vector2 now = free[1].place - free[0].place, before = now - free[1].moved + free[0].moved;
        m_wanted.z *= stage::clamp(length(before) / std::max(length(now), 1.f), 0.5f, 2);
    }
    m_wanted.z *= std::pow(0.88f, float(hand.wheel)) * std::exp(-hand.closer() * 1.2f * seconds);

    if (free.size() > 1 || (free.size() == 1 && !free[0].taps)) {
        Vector2 moved;
        for (const WorldFinger& finger : free) moved += finger.moved / float(free.size());
        const Vector2 turned = Vector2{moved.x, -moved.y} * (everySide / hand.shorterSide());
        turn(turned);
        m_spin = lerp(m_spin, turned / seconds, soft(25, seconds));
    } else {
        const Vector2 lost = m_spin * soft(6, seconds); // it runs out, by as much in one long step as in many
        // A spin that fades at rate 6 covers spin / 6 in all: 60 degrees a second runs on for 10.
        turn(lost / 6);
        m_spin = m_spin - lost;
    }
}

void Orbit::turn(Vector2 degrees) {
    m_wanted.x += degrees.x;
    m_wanted.y = stage::clamp(m_wanted.y + degrees.y, m_limits.lowest, m_limits.highest);
    m_wanted.z = stage::clamp(m_wanted.z, m_limits.nearest, m_limits.farthest);
}

Pose Orbit::look(Vector3 middle, float seconds) {
    m_shown = lerp(m_shown, m_wanted, soft(16, seconds));
    Pose camera{middle, Quaternion::euler(m_shown.y, m_shown.x, 0)};
    const Vector3 back = camera.turn * -Vector3::forward;
    const float clear = m_way.clear(middle, back, m_shown.z);
    m_clear = clear < m_clear ? clear : stage::lerp(m_clear, clear, soft(5, seconds)); // never in a wall
    camera.place += back * m_clear;
    const float lowest = m_way.onGround(camera.place).y + 0.4f;
    if (camera.place.y >= lowest) return camera;
    camera.place.y = lowest;
    // Once lifted, the camera has to aim anew, as its old turn would look past `middle`.
    return {camera.place, Quaternion::look(middle - camera.place)};
}

} // namespace standin
