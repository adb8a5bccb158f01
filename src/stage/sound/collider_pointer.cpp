/*
 * Compares the collider under the pointer with that of the step before, and reports the
 * differences as events. step() has to run once a frame; m_over and m_pressed carry what it found
 * into the next one.
 */
#include "stage/sound/collider_pointer.h"
#include "stage/device/platform.h"
#include "stage/graphics/camera.h"
#include <utility>

namespace stage {

void ColliderPointer::tell(PointerAct act, const Ref<Collider>& collider) {
    if (collider) guard("the pointer's listener", [&] { acted(act, collider); });
}

void ColliderPointer::step() {
    if (acted.empty()) {
        // Forgets both, so that a later listener hears of no exit or release left over from
        // before.
        m_over = m_pressed = nullptr;
        return;
    }
    const Input& input = platform().input;
    // The mouse's left button is a finger, too. Without either, a pointer that never moved is nowhere.
    const Touch* const finger = input.touches().empty() ? nullptr : &input.touches().front();
    const Vector2 place = finger ? finger->position : input.pointer();
    const Ref<Camera> camera = finger || place != Vector2() ? Camera::main() : nullptr;
    const auto hit = camera ? castRay(camera->screenRay(place)) : std::nullopt;
    const Ref<Collider> now = hit ? hit->collider : nullptr;
    if (now != m_over) {
        // m_over is already the new collider when listeners hear of the exit, and exit comes
        // before enter.
        tell(PointerAct::exit, std::exchange(m_over, now));
        tell(PointerAct::enter, now);
    }
    if (!finger) return;
    if (finger->phase == TouchPhase::began) tell(PointerAct::down, m_pressed = now);
    const bool lifted = finger->phase == TouchPhase::ended;
    if (!lifted && finger->phase != TouchPhase::cancelled) return;
    const Ref<Collider> pressed = std::exchange(m_pressed, nullptr);
    tell(PointerAct::up, pressed);
    // Pressing and lifting over nothing also compares equal, but tell() keeps silent without a
    // collider.
    if (lifted && pressed == now) tell(PointerAct::click, pressed);
}

} // namespace stage
