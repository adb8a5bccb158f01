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
        m_over = m_pressed = nullptr;
        return;
    }
    const Input& input = platform().input;
    const Ref<Camera> camera = Camera::main();
    const auto hit = camera ? castRay(camera->screenRay(input.pointer())) : std::nullopt;
    const Ref<Collider> now = hit ? hit->collider : nullptr;
    if (now != m_over) {
        tell(PointerAct::exit, std::exchange(m_over, now));
        tell(PointerAct::enter, now);
    }
    if (input.wentDown(Key::leftButton)) tell(PointerAct::down, m_pressed = now);
    if (input.wentUp(Key::leftButton)) {
        const Ref<Collider> pressed = std::exchange(m_pressed, nullptr);
        tell(PointerAct::up, pressed);
        if (pressed == now) tell(PointerAct::click, pressed);
    }
}

} // namespace stage
