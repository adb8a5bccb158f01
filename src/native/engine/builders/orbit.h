// A camera that looks at a place from all sides, as the player's hand turns it.
#pragma once
#include "native/engine/builders/hand_state.h"

namespace standin {

class Orbit {
public:
    struct Limits {
        float nearest, farthest, lowest, highest;
    };
    Orbit(const Way& way, Limits limits) : m_way(way), m_limits(limits) {}

    // Goes on from how a camera stands, so far from what it looks at.
    void begin(const Quaternion& turn, float away);
    void follow(const Hand::State& hand);
    void turn(Vector2 degrees); // about, and down
    Pose look(Vector3 middle, float seconds);

private:
    const Way& m_way;
    Limits m_limits;
    Vector3 m_wanted, m_shown;       // degrees about, degrees down, how far away
    Vector2 m_spin;                  // degrees a second, which goes on for a while
    float m_clear = stage::infinity; // how far away it can stand
};

} // namespace standin
