// Tells what the pointer does to the colliders of the scene: the first finger, or else the mouse. It looks for them
// only while anybody listens.
#pragma once
#include "stage/core/event.h"
#include "stage/physics/ray_cast.h"
#include "stage/scene/of_app.h"

namespace stage {

enum class PointerAct { enter, exit, down, up, click }; // a click is let go where it began

class ColliderPointer {
public:
    // The collider nearest to the main camera.
    Event<PointerAct, const Ref<Collider>&> acted;

    void step();

private:
    void tell(PointerAct act, const Ref<Collider>& collider);

    Ref<Collider> m_over, m_pressed;
};

inline ColliderPointer& colliderPointer() { return ofApp<ColliderPointer>(); }

} // namespace stage
