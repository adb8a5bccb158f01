#include "stage/ui/input_module.h"
#include "stage/device/platform.h"
#include "stage/scene/scene_object.h"
#include "stage/ui/event_system.h"
#include "stage/ui/scroll_view.h"
#include <algorithm>

namespace stage {
namespace {

constexpr int mouse = -1; // its left button, which moves with it

constexpr Key buttons[] = {Key::leftButton, Key::rightButton, Key::middleButton};

// Before that the pointer is nowhere, not in the corner that its zeros name.
bool mouseStirs(const Input& input) {
    return !(input.pointer() == Vector2()) || input.wheel() != 0 ||
           std::ranges::any_of(buttons, [&](Key button) { return input.held(button); });
}

// How far a finger may slip, in pixels: a sixteenth of an inch.
float stillATap() {
    const Screen& screen = platform().screen;
    return std::max(10.0f, screen.dpi() * screen.scale() / 16);
}

Ref<SceneObject> topmost(const PointerData& data) {
    return data.hits.empty() ? Ref<SceneObject>() : data.hits[0].object;
}

} // namespace

void InputModule::process(EventSystem& system) {
    m_system = &system;
    onFingerPass();
    std::vector<Touch> fingers = platform().input.touches();
    std::erase_if(fingers, [](const Touch& touch) { return touch.type == TouchType::indirect; });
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
    for (auto at = m_pointers.begin(); at != m_pointers.end();)
        if (const int id = at++->first; !isDown(id)) lift(id, false);
    m_system = nullptr;
}

void InputModule::processFinger(const Touch& touch) {
    if (touch.phase == TouchPhase::began) lift(touch.fingerId, false); // one whose end nobody saw
    const auto [at, isNew] = m_pointers.try_emplace(touch.fingerId);
    Pointer& pointer = at->second;
    if (isNew) pointer.data.position = touch.position;
    pointer.data.id = touch.fingerId;
    move(pointer, touch.position);
    enter(pointer, topmost(pointer.data));
    if (touch.phase == TouchPhase::began) press(pointer);
    drag(pointer);
    onFinger(pointer.data);
    if (touch.phase == TouchPhase::ended || touch.phase == TouchPhase::cancelled)
        lift(touch.fingerId, touch.phase == TouchPhase::ended);
}

void InputModule::lift(int id, bool clicks) {
    Pointer& pointer = m_pointers[id];
    if (!clicks) pointer.clicked = nullptr;
    release(pointer);
    enter(pointer, {});
    m_pointers.erase(id);
}

void InputModule::processMouse() {
    const Input& input = platform().input;
    for (int button = 0; button < 3; ++button) {
        const int id = mouse - button;
        Pointer& pointer = m_pointers[id];
        pointer.data.id = id;
        pointer.data.button = PointerButton(button);
        if (button == 0) {
            move(pointer, input.pointer());
            pointer.data.scroll = {0, input.wheel()};
            enter(pointer, topmost(pointer.data));
            if (input.wheel() != 0)
                execute(findHandler(topmost(pointer.data), PointerEvent::scroll), PointerEvent::scroll, pointer.data);
        } else {
            const PointerData& left = m_pointers[mouse].data;
            pointer.data.position = left.position;
            pointer.data.delta = left.delta;
            pointer.data.hits = left.hits;
        }
        if (input.wentDown(buttons[button])) press(pointer);
        drag(pointer);
        if (input.wentUp(buttons[button])) release(pointer);
    }
    onMouse(m_pointers[mouse].data);
}

void InputModule::move(Pointer& pointer, Vector2 position) {
    PointerData& data = pointer.data;
    data.delta = position - data.position;
    data.position = position;
    data.hits = m_system->raycast(position);
}

// Leaves what was below the pointer and enters what is now, each from below; what they have in common hears nothing.
void InputModule::enter(Pointer& pointer, const Ref<SceneObject>& object) {
    std::vector<Ref<SceneObject>> now;
    for (Ref<SceneObject> at = object; at; at = at->parent()) now.push_back(at);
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
    data.pressPosition = data.position;
    data.pressCamera = data.hits.empty() ? Ref<Camera>() : data.hits[0].camera;
    data.dragging = data.scrolls = false;
    pointer.clicked = findHandler(hit, PointerEvent::click);
    pointer.dragged = findHandler(hit, PointerEvent::drag);
    pointer.carrier = hit ? carrierOf(*hit) : nullptr;
    if (pointer.carrier == pointer.dragged) pointer.carrier = nullptr;
    if (stopList(pointer)) return m_system->select({}, data);
    const Ref<SceneObject> selectable = findHandler(hit, PointerEvent::select);
    const Ref<SceneObject> down = findHandler(hit, PointerEvent::down);
    pointer.pressed = down ? down : pointer.clicked;
    execute(down, PointerEvent::down, data);
    m_system->select(selectable, data);
}

// One that glides below the pointer: that is all the press does, whatever lies there. The pointer may drag it on.
bool InputModule::stopList(Pointer& pointer) {
    constexpr auto event = PointerEvent::beforeDrag;
    if (pointer.dragged && pointer.dragged->component<ScrollBar>()) return false; // which moves it, too
    const Ref<SceneObject> hit = topmost(pointer.data);
    for (Ref<SceneObject> list = findHandler(hit, event); list; list = findHandler(list->parent(), event)) {
        execute(list, event, pointer.data);
        if (!pointer.data.scrolls) continue;
        pointer.dragged = list;
        pointer.clicked = pointer.carrier = nullptr;
        return true;
    }
    return false;
}

void InputModule::tellDragged(Pointer& pointer, PointerEvent event) {
    execute(pointer.dragged, event, pointer.data);
    execute(pointer.carrier, event, pointer.data);
}

bool InputModule::isListOfOther(const Pointer& pointer) const {
    const auto drags = [](const Pointer& other, const Ref<SceneObject>& list) {
        return other.data.dragging && !other.waits && (other.dragged == list || other.carrier == list);
    };
    for (const auto& list : {pointer.dragged, pointer.carrier})
        if (list && list->component<ScrollView>())
            for (const auto& [id, other] : m_pointers)
                if (&other != &pointer && drags(other, list)) return true;
    return false;
}

// From where the pointer went down, however far it has come since.
void InputModule::beginDrag(Pointer& pointer) {
    PointerData& data = pointer.data;
    pointer.waits = isListOfOther(pointer);
    if (pointer.waits) return;
    const Vector2 now = std::exchange(data.position, data.pressPosition);
    tellDragged(pointer, PointerEvent::beginDrag);
    data.position = now;
    data.delta = now - data.pressPosition;
}

void InputModule::drag(Pointer& pointer) {
    PointerData& data = pointer.data;
    if ((!pointer.dragged && !pointer.carrier) || (data.delta.x == 0 && data.delta.y == 0)) return;
    if (!data.dragging) {
        if (distance(data.position, data.pressPosition) <= stillATap()) return;
        data.dragging = true;
        beginDrag(pointer);
    }
    if (pointer.pressed != pointer.dragged) {
        onDragBeyondPress(data);
        execute(std::exchange(pointer.pressed, nullptr), PointerEvent::up, data);
        pointer.clicked = nullptr;
    }
    if (pointer.waits)
        data.scrolls = true;
    else
        tellDragged(pointer, PointerEvent::drag);
}

void InputModule::release(Pointer& pointer) {
    PointerData& data = pointer.data;
    execute(std::exchange(pointer.pressed, nullptr), PointerEvent::up, data);
    const auto clicked = std::exchange(pointer.clicked, nullptr);
    if (clicked && clicked == findHandler(topmost(data), PointerEvent::click))
        execute(clicked, PointerEvent::click, data);
    if (std::exchange(data.dragging, false) && !std::exchange(pointer.waits, false))
        tellDragged(pointer, PointerEvent::endDrag);
    pointer.dragged = pointer.carrier = nullptr;
    for (auto& [id, other] : m_pointers) {
        if (!other.waits || isListOfOther(other)) continue;
        other.data.pressPosition = other.data.position;
        beginDrag(other);
    }
}

} // namespace stage
