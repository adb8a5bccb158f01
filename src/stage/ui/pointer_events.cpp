/*
 * Sends a pointer event to the components of one object, by a table that pairs each event with a
 * cast to its handler interface. execute tells every component there that handles the event, while
 * findHandler climbs the parents to the first object that has such a component. An EventTrigger
 * goes by its listeners instead of the table, both when asked and when called.
 */
#include "stage/ui/pointer_events.h"
#include "stage/core/log.h"
#include "stage/device/platform.h"
#include "stage/scene/scene_object.h"

namespace stage {
namespace {

// Whether the component handles an event, and how it is told.
struct Kind {
    bool (*handles)(Component& component);
    void (*call)(Component& component, PointerData& data);
};

template <class Handler, void (Handler::*hook)(PointerData&)>
constexpr Kind kind{[](Component& component) { return dynamic_cast<Handler*>(&component) != nullptr; },
                    [](Component& component, PointerData& data) { (dynamic_cast<Handler&>(component).*hook)(data); }};

// Indexed by int(event), so the rows must stand in the order of PointerEvent. A row left out at
// the end would be two null pointers.
constexpr Kind kinds[pointerEvents] = {
    kind<PointerDownHandler, &PointerDownHandler::onPointerDown>,
    kind<PointerUpHandler, &PointerUpHandler::onPointerUp>,
    kind<PointerClickHandler, &PointerClickHandler::onPointerClick>,
    kind<PointerEnterHandler, &PointerEnterHandler::onPointerEnter>,
    kind<PointerExitHandler, &PointerExitHandler::onPointerExit>,
    kind<BeforeDragHandler, &BeforeDragHandler::onBeforeDrag>,
    kind<BeginDragHandler, &BeginDragHandler::onBeginDrag>,
    kind<DragHandler, &DragHandler::onDrag>,
    kind<EndDragHandler, &EndDragHandler::onEndDrag>,
    kind<ScrollHandler, &ScrollHandler::onScroll>,
    kind<SelectHandler, &SelectHandler::onSelect>,
    kind<DeselectHandler, &DeselectHandler::onDeselect>,
};

bool handles(Component& component, PointerEvent event) {
    // What is switched off neither hears an event nor ends the climb of findHandler.
    if (!component.on()) return false;
    const auto trigger = dynamic_cast<EventTrigger*>(&component);
    return trigger ? !trigger->on(event).empty() : kinds[int(event)].handles(component);
}

} // namespace

float stillATap() {
    const Screen& screen = platform().screen;
    // A screen of 320 dots per inch at scale 1 gives 20 pixels; below 160 the minimum of 10 holds.
    return std::max(10.0f, screen.dpi() * screen.scale() / 16);
}

bool execute(const Ref<SceneObject>& object, PointerEvent event, PointerData& data) {
    if (!object) return false;
    bool handled = false;
    for (const auto& component : object->components()) {
        if (!component || !handles(*component, event)) continue; // an earlier one may have ended it
        handled = true;
        Component& handler = *component; // which can be named after it has destroyed itself, too
        guard([&] { return nameOfHook(handler, "a pointer event"); },
              [&] {
                  if (const auto trigger = dynamic_cast<EventTrigger*>(&handler))
                      trigger->on(event)(data);
                  else
                      kinds[int(event)].call(handler, data);
              });
    }
    return handled;
}

Ref<SceneObject> findHandler(const Ref<SceneObject>& object, PointerEvent event) {
    for (Ref<SceneObject> at = object; at; at = at->parent())
        for (const auto& component : at->components())
            if (handles(*component, event)) return at;
    return {};
}

} // namespace stage
