/*
 * Turns fingers and mouse buttons into events for the objects below them: enter and exit, down and
 * up, click, drag and scroll. On each pass, process takes the fingers or, without any, the mouse,
 * and leads them through the same steps. First move stores position and hits, which enter and
 * press read; press chooses the targets, and drag and release then serve these. What is known of a
 * pointer stays in m_pointers under its id from one pass to the next, until lift removes it.
 */
#include "stage/ui/input_module.h"
#include "stage/device/platform.h"
#include "stage/scene/scene_object.h"
#include "stage/ui/event_system.h"
#include "stage/ui/input_field.h"
#include "stage/ui/scroll_view.h"
#include <algorithm>

namespace stage {
namespace {

// The other buttons count on downwards, -2 and -3, so each is a pointer of its own beside the
// fingers.
constexpr int mouse = -1; // its left button, which moves with it

// The order matters: the index gives both the PointerButton and the id, as with -3, which is mouse
// - 2 and so the middle one.
constexpr Key buttons[] = {Key::leftButton, Key::rightButton, Key::middleButton};

// Before that the pointer is nowhere, not in the corner that its zeros name.
bool mouseStirs(const Input& input) {
    return !(input.pointer() == Vector2()) || input.wheel() != 0 ||
           std::ranges::any_of(buttons, [&](Key button) { return input.held(button); });
}

Ref<SceneObject> topmost(const PointerData& data) {
    return data.hits.empty() ? Ref<SceneObject>() : data.hits[0].object;
}

bool isList(const Ref<SceneObject>& object) { return object && object->component<ScrollView>(); }

// A field whose edit has not begun: that is for the end of a tap, until then it may be a list that the finger wants.
bool waitsForTap(const Ref<SceneObject>& object) {
    const auto field = object ? object->component<InputField>() : nullptr;
    return field && !field->editing();
}

bool goesAnotherWay(const SceneObject& inner, const SceneObject& outer) {
    const auto a = inner.component<ScrollView>(), b = outer.component<ScrollView>();
    const auto goes = [&](Axis axis) { return a->hasMore(axis) && !b->hasMore(axis); };
    // The check for both lists has to stand first, since `goes` uses them unasked.
    return a && b && (goes(Axis::horizontal) || goes(Axis::vertical));
}

} // namespace

void InputModule::process(EventSystem& system) {
    // Set only while a pass lasts; the steps below reach the event system through it.
    m_system = &system;
    onFingerPass();
    std::vector<Touch> fingers = platform().input.touches();
    std::erase_if(fingers, [](const Touch& touch) { return touch.type == TouchType::indirect; });
    // Once stirred, the mouse counts as present from then on, even when it rests.
    m_hasMouse |= mouseStirs(platform().input);
    if (fingers.empty() && m_hasMouse)
        processMouse();
    else if (!fingers.empty())
        enter(m_pointers[mouse], {}); // where its left button is a finger, that takes over
    for (const Touch& touch : fingers) processFinger(touch);
    // Those that were lifted while nobody looked. The mouse itself stays.
    const auto isDown = [&](int id) {
        if (id < mouse) return platform().input.held(buttons[mouse - id]);
        return id == mouse || std::ranges::find(fingers, id, &Touch::fingerId) != fingers.end();
    };
    // The iterator moves on before lift erases the entry it stood at. Nobody saw where the pointer
    // went up, so this makes no click.
    for (auto at = m_pointers.begin(); at != m_pointers.end();)
        if (const int id = at++->first; !isDown(id)) lift(id, false);
    m_system = nullptr;
}

void InputModule::processFinger(const Touch& touch) {
    if (touch.phase == TouchPhase::began) lift(touch.fingerId, false); // one whose end nobody saw
    Pointer& pointer = m_pointers[touch.fingerId];
    pointer.data.id = touch.fingerId;
    // Fresh hits are needed before enter and press, which both go by the topmost one.
    move(pointer, touch.position, touch.deltaPosition, m_system->raycast(touch.position));
    enter(pointer, topmost(pointer.data));
    if (touch.phase == TouchPhase::began) press(pointer);
    drag(pointer);
    onFinger(pointer.data);
    // A cancelled touch is released like any other, but does not click.
    if (touch.phase == TouchPhase::ended || touch.phase == TouchPhase::cancelled)
        lift(touch.fingerId, touch.phase == TouchPhase::ended);
}

void InputModule::lift(int id, bool clicks) {
    // An unknown id gets a blank entry here, which the erase below takes away again.
    Pointer& pointer = m_pointers[id];
    // Must precede release, which reads it to decide on the click.
    pointer.data.clicks &= clicks;
    release(pointer);
    enter(pointer, {});
    m_pointers.erase(id);
}

void InputModule::processMouse() {
    const Input& input = platform().input;
    // All three buttons share one position, so one raycast does for them.
    const Hits hits = m_system->raycast(input.pointer());
    for (int button = 0; button < 3; ++button) {
        const int id = mouse - button;
        Pointer& pointer = m_pointers[id];
        pointer.data.id = id;
        pointer.data.button = PointerButton(button);
        move(pointer, input.pointer(), input.pointerMovement(), hits);
        // Only the left button's pointer enters and scrolls, or each object would hear of the same
        // mouse three times.
        if (button == 0) {
            pointer.data.scroll = {0, input.wheel()};
            enter(pointer, topmost(pointer.data));
            if (input.wheel() != 0)
                execute(findHandler(topmost(pointer.data), PointerEvent::scroll), PointerEvent::scroll, pointer.data);
        }
        // Down, drag, up: a button that was pressed and let go within one pass still gives a whole
        // click.
        if (input.wentDown(buttons[button])) press(pointer);
        drag(pointer);
        if (input.wentUp(buttons[button])) release(pointer);
    }
    onMouse(m_pointers[mouse].data);
}

void InputModule::move(Pointer& pointer, Vector2 position, Vector2 delta, Hits hits) {
    PointerData& data = pointer.data;
    data.position = position;
    data.delta = delta;
    data.way += delta;
    data.hits = std::move(hits);
}

// Leaves what was below the pointer and enters what is now, each from below; what they have in common hears nothing.
void InputModule::enter(Pointer& pointer, const Ref<SceneObject>& object) {
    std::vector<Ref<SceneObject>> now;
    for (Ref<SceneObject> at = object; at; at = at->parent()) now.push_back(at);
    // Replaced before anyone is told, so handlers already find the new state. Going from one
    // button to another in the same panel, the panel is in both lists and is skipped.
    const auto before = std::exchange(pointer.entered, now);
    const auto tell = [&](const auto& objects, const auto& others, PointerEvent event) {
        for (const auto& each : objects)
            if (std::find(others.begin(), others.end(), each) == others.end()) execute(each, event, pointer.data);
    };
    tell(before, now, PointerEvent::exit);
    tell(now, before, PointerEvent::enter);
}

void InputModule::press(Pointer& pointer) {
    PointerData& data = pointer.data;
    if (data.button == PointerButton::left && platform().input.wentDown(Key::leftButton)) onLeftPress(data.hits);
    const Ref<SceneObject> hit = topmost(data);
    // Stays the same until the next press, while the hits change with each move; a drag can thus
    // be measured after the pointer has left the object.
    data.pressCamera = data.hits.empty() ? Ref<Camera>() : data.hits[0].camera;
    data.way = {};
    data.dragging = false;

    // Asks each handler from here up through the parents. `clicks` carries the answer: it is set
    // before each call, and a handler that clears it has been stopped by this press.
    const Ref<SceneObject> list = findHandler(hit, PointerEvent::beforeDrag);
    Ref<SceneObject> stopped; // the outermost, if it is several
    for (Ref<SceneObject> next = list; next;) {
        const Ref<SceneObject> each = next;
        next = findHandler(each->parent(), PointerEvent::beforeDrag);
        data.clicks = true;
        execute(each, PointerEvent::beforeDrag, data);
        if (!data.clicks) stopped = each;
    }
    data.clicks = !stopped;
    Ref<SceneObject> dragged = findHandler(hit, PointerEvent::drag), carrier = hit ? carrierOf(*hit) : nullptr;
    // The field would take the drag for selecting text. Until its edit has begun, the list around
    // it gets the drag instead.
    if (list && waitsForTap(dragged)) dragged = list;
    // Where a list has stopped, that is all the press does, whatever lies there. But a bar moves it, too.
    const bool stops = stopped && !(dragged && dragged->component<ScrollBar>());
    if (stops) {
        // The stopped list is dragged on, unless another pointer already has it; then the
        // innermost takes over. If that one can move along an axis where the stopped one cannot,
        // it comes along as the second drag.
        dragged = isDraggedList(stopped) ? list : stopped;
        if (dragged != list) carrier = goesAnotherWay(*list, *dragged) ? list : nullptr;
    }
    // The same object must not stand here twice, or it would get each movement twice.
    pointer.drags = {Drag{dragged}, Drag{carrier == dragged ? nullptr : carrier}};
    pointer.clicked = stops ? nullptr : findHandler(hit, PointerEvent::click);
    if (stops) return m_system->select({}, data);

    const Ref<SceneObject> selectable = findHandler(hit, PointerEvent::select);
    const Ref<SceneObject> down = findHandler(hit, PointerEvent::down);
    data.pressed = down ? down : pointer.clicked;
    execute(down, PointerEvent::down, data);
    // Without the call, a waiting field leaves the present selection as it was.
    if (!waitsForTap(selectable)) m_system->select(selectable, data);
}

// A list follows one pointer at a time.
bool InputModule::isDraggedList(const Ref<SceneObject>& object) const {
    if (!isList(object)) return false;
    const auto drags = [&](const Drag& drag) { return drag.begun && drag.object == object; };
    return std::ranges::any_of(m_pointers,
                               [&](const auto& each) { return std::ranges::any_of(each.second.drags, drags); });
}

void InputModule::beginDrags(Pointer& pointer, Vector2 from) {
    PointerData& data = pointer.data;
    // Handlers of beginDrag see the place where the movement started; the true position returns at
    // the end.
    const Vector2 now = std::exchange(data.position, from);
    for (Drag& drag : pointer.drags) {
        // A control that is held follows at once; a list has to tell a drag from a tap, also where it is a button.
        const bool isHeld = drag.object == data.pressed && !isList(drag.object);
        if (drag.begun || !(data.dragging || isHeld)) continue;
        // A list that follows another pointer is not begun, and the click is lost. The entry
        // stays, so a later call can try again.
        drag.begun = !isDraggedList(drag.object);
        data.clicks &= drag.begun;
        if (drag.begun) execute(drag.object, PointerEvent::beginDrag, data);
    }
    data.position = now;
}

void InputModule::drag(Pointer& pointer) {
    PointerData& data = pointer.data;
    const auto& [dragged, carrier] = pointer.drags;
    if (data.delta == Vector2() || !(dragged.object || carrier.object)) return;
    // Stays set once the limit is passed, so coming back to the start does not make it a tap
    // again. With a limit of 10, a way of (6, 8) is still a tap, (8, 8) no longer.
    data.dragging |= length(data.way) > stillATap();
    // From the place before this movement: at 120 after a step of 5 the drag begins at 115, and
    // the step itself follows as the first drag event.
    beginDrags(pointer, data.position - data.delta);
    // The drag goes to something other than what was pressed, such as the list around a button:
    // the button gets its up now and no click later.
    if (data.dragging && data.pressed != dragged.object) {
        onDragBeyondPress(data);
        execute(std::exchange(data.pressed, nullptr), PointerEvent::up, data);
        pointer.clicked = nullptr;
    }
    for (const Drag& each : pointer.drags)
        if (each.begun) execute(each.object, PointerEvent::drag, data);
}

void InputModule::release(Pointer& pointer) {
    PointerData& data = pointer.data;
    execute(std::exchange(data.pressed, nullptr), PointerEvent::up, data);
    const auto clicked = std::exchange(pointer.clicked, nullptr);
    // Clicks only if the pointer is still above the same handler it was pressed on.
    if (data.clicks && clicked && clicked == findHandler(topmost(data), PointerEvent::click))
        execute(clicked, PointerEvent::click, data);
    for (const Drag& drag : std::exchange(pointer.drags, {}))
        if (drag.begun) execute(drag.object, PointerEvent::endDrag, data);
    // Reset only now, so that the handlers of up, click and endDrag can still tell a drag from a
    // tap.
    data.dragging = false;
    // The list may be free now, for this pointer's drags are already emptied. Another finger that
    // waited for it takes over from where it is, so the list does not jump by the way it made
    // meanwhile.
    for (auto& [id, other] : m_pointers)
        if (other.data.dragging) beginDrags(other, other.data.position);
}

} // namespace stage
