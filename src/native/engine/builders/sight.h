// Keeps somebody in sight who is led: what is between the camera and him is not drawn, be it a stall, a tree or
// somebody else. Of things that are drawn as one, like the trees of a crowd, the picture leaves out what is nearer than
// he.
#pragma once
#include "native/engine/builders/hand_state.h"

namespace standin {

class Sight {
public:
    Sight(Hand::State& hand, const Thing& figure, const Way& way);

    // With the camera where it is now.
    void clear(Vector3 feet, float eyes, float seconds);

private:
    struct Hider {
        Thing* thing;
        std::vector<const Thing*> parts; // with a shape
        float left = 0;                  // seconds for which it is not drawn
    };
    float beforeHim(Vector3 head) const;
    void cutTo(float away);

    Hand::State& m_hand;
    const Way& m_way;
    std::vector<Hider> m_hiders; // all but the ground, houses and himself
    const float m_near;          // where the picture begins,
    float m_cut;                 // and where it does now,
    float m_cutLeft = 0;         // for so many seconds
};

} // namespace standin
