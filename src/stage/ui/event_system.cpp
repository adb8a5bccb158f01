/*
 * Keeps the systems that are on in the order in which they were switched on, so that the one
 * before takes over when the last goes. Each step hands the frame to the input module on the same
 * object.
 */
#include "stage/ui/event_system.h"
#include "stage/device/platform.h"
#include "stage/scene/of_app.h"
#include "stage/scene/scene_object.h"
#include "stage/ui/graphic_raycaster.h"
#include "stage/ui/input_module.h"

namespace stage {
namespace {

struct EventSystems {
    std::vector<EventSystem*> on;
};

} // namespace

Ref<EventSystem> EventSystem::current() {
    const auto& all = ofApp<EventSystems>().on;
    return all.empty() ? nullptr : all.back();
}

void EventSystem::turnedOn() {
    Script::turnedOn();
    ofApp<EventSystems>().on.push_back(this);
}

void EventSystem::turnedOff() {
    std::erase(ofApp<EventSystems>().on, this);
    Script::turnedOff();
}

void EventSystem::step() {
    const std::int64_t frame = platform().clock.frame;
    // A system that is off does not use up the frame, and can still step in it once switched on.
    if (!on() || std::exchange(m_lastFrame, frame) == frame) return;
    if (const auto module = object()->component<InputModule>(); module && module->on()) module->process(*this);
}

std::vector<PointerHit> EventSystem::raycast(Vector2 position) const { return raycastUi(position); }

void EventSystem::select(const Ref<SceneObject>& object) {
    PointerData data;
    select(object, data);
}

void EventSystem::deselect(const Ref<SceneObject>& object) {
    const auto system = current();
    if (system && system->m_selected == object) system->select({});
}

void EventSystem::select(const Ref<SceneObject>& object, PointerData& data) {
    // Handlers called below may try to select; this keeps them from nesting.
    if (m_selecting || m_selected == object) return;
    m_selecting = true;
    // The new object is stored first, so a deselect handler already sees it in selected().
    execute(std::exchange(m_selected, object), PointerEvent::deselect, data);
    execute(m_selected, PointerEvent::select, data);
    m_selecting = false;
}

} // namespace stage
