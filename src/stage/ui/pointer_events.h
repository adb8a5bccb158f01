// What fingers and the mouse tell UI objects. A component hears of what it has the interface for.
#pragma once
#include "stage/core/event.h"
#include "stage/core/maths.h"
#include "stage/scene/script.h"
#include <array>

namespace stage {

class Camera;
class GraphicRaycaster;

enum class PointerButton : std::int32_t { left, right, middle };

// An object below a pointer.
struct PointerHit {
    Ref<SceneObject> object;
    Ref<GraphicRaycaster> raycaster;
    Ref<Camera> camera; // through which it is seen; none on an overlay
};

struct PointerData {
    int id = -1; // a finger's own, or that of a mouse button: left -1, right -2, middle -3
    PointerButton button = PointerButton::left;
    Vector2 position;      // in pixels from the lower left
    Vector2 delta, way;    // since the last frame, and since it went down
    Vector2 scroll;        // in notches
    bool dragging = false; // it has gone too far for a tap
    bool clicks = true;    // it has neither dragged nor stopped a list since it went down
    Ref<Camera> pressCamera;
    Ref<SceneObject> pressed;       // which has heard that it went down, and hears of its end
    std::vector<PointerHit> hits{}; // the topmost first
};

enum class PointerEvent {
    down,
    up,
    click,
    enter,
    exit,
    beforeDrag, // a press on something in it, before that hears of it
    beginDrag,
    drag,
    endDrag,
    scroll,
    select,
    deselect
};
inline constexpr int pointerEvents = int(PointerEvent::deselect) + 1;

// clang-format off
struct PointerDownHandler { virtual void onPointerDown(PointerData& data) = 0; };
struct PointerUpHandler { virtual void onPointerUp(PointerData& data) = 0; };
struct PointerClickHandler { virtual void onPointerClick(PointerData& data) = 0; };
struct PointerEnterHandler { virtual void onPointerEnter(PointerData& data) = 0; };
struct PointerExitHandler { virtual void onPointerExit(PointerData& data) = 0; };
struct BeforeDragHandler { virtual void onBeforeDrag(PointerData& data) = 0; };
struct BeginDragHandler { virtual void onBeginDrag(PointerData& data) = 0; };
struct DragHandler { virtual void onDrag(PointerData& data) = 0; };
struct EndDragHandler { virtual void onEndDrag(PointerData& data) = 0; };
struct ScrollHandler { virtual void onScroll(PointerData& data) = 0; };
struct SelectHandler { virtual void onSelect(PointerData& data) = 0; };
struct DeselectHandler { virtual void onDeselect(PointerData& data) = 0; };
// clang-format on

// Turns events into callbacks. It counts as a handler of those alone that somebody listens to.
class EventTrigger : public Script {
public:
    Event<PointerData&>& on(PointerEvent event) { return m_events[int(event)]; }
    using Component::on;

private:
    std::array<Event<PointerData&>, pointerEvents> m_events;
};

// How far a finger may slip, in pixels: a sixteenth of an inch.
float stillATap();

// To every handler on the object that is on, in the order of the components. False when there is none.
bool execute(const Ref<SceneObject>& object, PointerEvent event, PointerData& data);
// The first at or above the object that has one; none on a miss.
Ref<SceneObject> findHandler(const Ref<SceneObject>& object, PointerEvent event);

} // namespace stage
