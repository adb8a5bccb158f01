/*
 * Turns what was found below fingers or the mouse into enter, leave, move, button and touch events
 * for the engine. The callbacks of the input module only store hits and whether a press may still
 * click; processEvents then uses them up. With onlyProcessTouchEvents each finger acts as a mouse
 * of its own, else one mouse has three buttons; touch events go out in both modes. UiEventSystem
 * keeps the order: the event system steps first and fills the stores, then processEvents reads
 * them.
 */
#include "ui/sandbox/ui_event_proxy.h"
#include "stage/core/log.h"
#include "stage/device/platform.h"
#include "ui/sandbox/ui_runtime.h"
#include "ui/sandbox/ui_scroller.h"
#include "ui/small_scripts.h"

namespace ui {
namespace {

using engine::sUiButtonComponent;
using engine::sUiWidgetComponent;
using stage::Ref;
using stage::TouchPhase;

bool lifts(const stage::Touch& touch) {
    return touch.phase == TouchPhase::ended || touch.phase == TouchPhase::cancelled;
}

// What is marked, and what lies behind it, hears nothing of the finger.
void endAtProtection(std::vector<stage::PointerHit>& hits) {
    // A hit without an object cuts the list too, so the hits that remain all have one.
    const auto end = std::ranges::find_if(
        hits, [](const auto& hit) { return !hit.object || hit.object->template component<ProtectUIPenetrate>(); });
    hits.erase(end, hits.end());
}

// Objects without a widget, like a button's label, are looked through.
Ref<UiBase> getTopmostControl(const std::vector<stage::PointerHit>& hits) {
    for (const stage::PointerHit& hit : hits) {
        const auto control = UiRuntime::getControlFromGameObject(hit.object);
        if (control && control->hasBinding() && UiRuntime::isUiWidget(control->bindingObject())) return control;
    }
    return {};
}

void sendMouseMoveEvent(const Ref<UiBase>& control, void (sUiWidgetComponent::*event)() const) {
    // The control was perhaps released after it had been stored as hovered; then nobody is told.
    if (!control || !control->isBindingValid()) return;
    if (const auto component = control->bindingObject()._sUiWidgetComponent()) (component.*event)();
}

void sendMouseClickEvent(const Ref<UiButton>& button, void (sUiButtonComponent::*event)() const) {
    if (!button || !button->isBindingValid()) return;
    if (const auto component = button->bindingObject()._sUiButtonComponent()) (component.*event)();
}

} // namespace

// In the order of m_mouseButtonData, as processMouseEvents walks both with one index.
const UiEventProxy::MouseButton UiEventProxy::mouseButtons[] = {
    {stage::Key::leftButton, &sUiButtonComponent::onDown, &sUiButtonComponent::onUp, &sUiButtonComponent::onClick},
    {stage::Key::rightButton, &sUiButtonComponent::onRightDown, &sUiButtonComponent::onRightUp,
     &sUiButtonComponent::onRightClick},
    {stage::Key::middleButton, &sUiButtonComponent::onMidDown, &sUiButtonComponent::onMidUp,
     &sUiButtonComponent::onMidClick}};

void UiEventProxy::processEvents() {
    const std::vector<stage::Touch>& down = stage::platform().input.touches();
    std::vector<Touched> touches;
    for (const stage::Touch& touch : down) {
        // Taken out of the map, so that hits count once even if no new ones come before the next
        // call. A finger without stored hits is left out this time, and its state in m_fingers
        // stays as it was.
        auto found = m_cachedTouchRaycastResult.extract(touch.fingerId);
        if (!found || touches.size() == MAX_TOUCH_COUNT) continue;
        endAtProtection(found.mapped());
        touches.push_back({touch, std::move(found.mapped())});
    }
    // The cancelled phase releases the button without a click, and with no hits sendTouchEvents
    // has nothing to tell of this finger.
    for (const auto& [id, finger] : m_fingers) // lifted while the engine stood still
        if (std::ranges::find(down, id, &stage::Touch::fingerId) == down.end())
            touches.push_back({{.phase = TouchPhase::cancelled, .fingerId = id}, {}});
    onlyProcessTouchEvents ? simluteMouseEventsFromTouch(touches) : processMouseEvents();
    sendTouchEvents(touches);
}

void UiEventProxy::simluteMouseEventsFromTouch(const std::vector<Touched>& touches) {
    for (const auto& [touch, hits] : touches) {
        Finger& finger = m_fingers[touch.fingerId];
        // A copy from before the lift clears the hovered control, since the click is judged by
        // what the finger was over last. Without it, a finger that slid from button A to widget B
        // would seem to be over nothing, and would click A.
        const EnterLeaveData before = finger;
        processMouseEnterLeave(finger, lifts(touch) ? nullptr : getTopmostControl(hits), touch.position);
        if (touch.phase == TouchPhase::began && finger.hasPressed) processMouseDown(finger, hits, mouseButtons[0]);
        if (!lifts(touch)) continue;
        processMouseUp(finger, before, mouseButtons[0], touch.phase == TouchPhase::ended);
        // Last, as finger refers into the map. The next touch with this id starts afresh.
        m_fingers.erase(touch.fingerId);
    }
}

// The left button is the first finger, too.
void UiEventProxy::onFinger(const stage::PointerData& data) {
    m_cachedTouchRaycastResult[data.id] = data.hits;
    // In mouse mode no entry is made, so that new fingers neither hover over a widget nor hold a
    // button there.
    if (onlyProcessTouchEvents) m_fingers[data.id].hasPressed = data.clicks;
    if (data.id == 0) onMouse(data);
}

void UiEventProxy::onMouse(const stage::PointerData& data) {
    if (onlyProcessTouchEvents) return;
    m_cachedMouseRaycastResult = data.hits;
    m_mouseMoveData.hasPressed = data.clicks;
}

Ref<stage::SceneObject> UiEventProxy::carrierOf(const stage::SceneObject& object) const {
    return UiScrollerDragEvent::scroller(object);
}

void UiEventProxy::processMouseEvents() {
    // No value means that there was no new pass, and nothing changes. An empty list is different:
    // it goes on, and the widget that was hovered over hears that the pointer has left.
    auto hits = std::exchange(m_cachedMouseRaycastResult, std::nullopt);
    if (!hits) return;
    endAtProtection(*hits);
    const stage::Input& input = stage::platform().input;
    // Before the buttons, because a release is judged by what the mouse is over now.
    processMouseEnterLeave(m_mouseMoveData, getTopmostControl(*hits), input.pointer());
    for (std::size_t i = 0; i < m_mouseButtonData.size(); ++i) {
        const MouseButton& with = mouseButtons[i];
        // Down comes before up, so a button pressed and released within one frame gives down, up
        // and click.
        if (input.wentDown(with.key)) processMouseDown(m_mouseButtonData[i], *hits, with);
        // Asks for held rather than wentUp, so a release that no call has seen still frees the
        // button, though without a click. For a button that was not pressed this does nothing.
        if (!input.held(with.key)) // maybe since the engine stood still
            processMouseUp(m_mouseButtonData[i], m_mouseMoveData, with, input.wentUp(with.key));
    }
}

// The first finger enters a widget, and the last one leaves it.
void UiEventProxy::processMouseEnterLeave(EnterLeaveData& pointer, const Ref<UiBase>& topmost,
                                          stage::Vector2 position) const {
    const auto isEntered = [this](const Ref<UiBase>& control) {
        return std::ranges::any_of(m_fingers,
                                   [&](const auto& each) { return each.second.lastHoveredControl == control; });
    };
    // The position is stored even when the widget changes: entering at a new place sends no move,
    // and the next call compares with that place.
    const bool moves = position != std::exchange(pointer.lastMovePosition, position);
    if (topmost != pointer.lastHoveredControl) {
        // Asked before the exchange, or the finger would find itself on the new widget and no
        // enter would be sent. The former widget is asked about after it, for the same reason.
        // With fingers 1 and 2 on A, finger 1 going to B lets B hear an enter, but A hears no exit
        // until finger 2 leaves too.
        const bool enters = !isEntered(topmost);
        const auto former = std::exchange(pointer.lastHoveredControl, topmost);
        if (!isEntered(former)) sendMouseMoveEvent(former, &sUiWidgetComponent::onPointerExit);
        if (enters) sendMouseMoveEvent(topmost, &sUiWidgetComponent::onPointerEnter);
    } else if (moves) {
        sendMouseMoveEvent(topmost, &sUiWidgetComponent::onPointerMove);
    }
}

// The topmost widget hides all others.
void UiEventProxy::processMouseDown(MouseButtonData& data, const Hits& hits, const MouseButton& with) const {
    processMouseUp(data, {}, with, false); // lifted from another one while the engine stood still
    Ref<UiBase> topmost;
    // The first control ends the search even if it is no button; then pressedButton stays empty
    // and a button below it is not pressed.
    for (auto hit = hits.begin(); hit != hits.end() && !topmost; ++hit)
        topmost = UiRuntime::getControlFromGameObject(hit->object);
    data.pressedButton = topmost.as<UiButton>();
    // If another finger holds this button, only pressedButton is kept: this finger may click it,
    // but sends neither down nor up. The data was emptied above, so a finger does not find its own
    // earlier hold.
    const auto holds = [&](const auto& each) { return each.second.heldButton == data.pressedButton; };
    if (std::ranges::any_of(m_fingers, holds)) return;
    data.heldButton = data.pressedButton;
    sendMouseClickEvent(data.heldButton, with.down);
}

// Lifted over nothing, it is a click too.
bool UiEventProxy::ignoreButtonClickEvent(const Ref<UiButton>& button, const EnterLeaveData& pointer) {
    const auto& hovered = pointer.lastHoveredControl;
    return (hovered && hovered != button) || !pointer.hasPressed;
}

// No click where the phone has taken the finger away, or nobody saw its end.
void UiEventProxy::processMouseUp(MouseButtonData& data, const EnterLeaveData& pointer, const MouseButton& with,
                                  bool clicks) {
    // Emptied before anything is sent, so that a second call for the same release finds no button
    // and sends nothing.
    const auto [pressed, held] = std::exchange(data, {});
    sendMouseClickEvent(held, with.up);
    if (clicks && !ignoreButtonClickEvent(pressed, pointer)) sendMouseClickEvent(pressed, with.click);
}

void UiEventProxy::printRaycastResult(const Hits& hits) {
    if (hits.empty()) return;
    stage::log(std::string(44, '-'));
    for (const stage::PointerHit& hit : hits) stage::log("{0}", hit.object ? hit.object->name : "");
}

// A finger that goes down is for the topmost object alone, later it is for all below it.
void UiEventProxy::sendTouchEvents(const std::vector<Touched>& touches) {
    // One entry for each control, with all of its fingers, so that a widget hears of them in a
    // single call.
    std::vector<std::pair<Ref<UiBase>, std::vector<stage::Touch>>> touched;
    for (const auto& [touch, hits] : touches)
        for (const stage::PointerHit& hit : hits) {
            if (const auto control = UiRuntime::getControlFromGameObject(hit.object)) {
                auto known = std::ranges::find(touched, control, [](const auto& each) { return each.first; });
                if (known == touched.end()) known = touched.insert(known, {control, {}});
                known->second.push_back(touch);
            }
            // If finger 1 goes down over A and B while finger 2 moves over both, A is told of 1
            // and 2, but B only of 2.
            if (touch.phase == TouchPhase::began) break;
        }

    for (const auto& [control, fingers] : touched) {
        const auto component = control && control->hasBinding() ? control->bindingObject()._sUiTouchEventComponent()
                                                                : engine::sUiTouchEventComponent();
        if (!component) continue;
        // The engine takes one array for each property; the same index means the same finger in
        // all of them. Only the first fingers.size() places are filled, and that count goes along.
        float x[MAX_TOUCH_COUNT], y[MAX_TOUCH_COUNT], deltaX[MAX_TOUCH_COUNT], deltaY[MAX_TOUCH_COUNT];
        float rawX[MAX_TOUCH_COUNT], rawY[MAX_TOUCH_COUNT], deltaTime[MAX_TOUCH_COUNT];
        int tapCount[MAX_TOUCH_COUNT], fingerID[MAX_TOUCH_COUNT], phase[MAX_TOUCH_COUNT];
        for (std::size_t i = 0; i < fingers.size(); ++i) {
            const stage::Touch& touch = fingers[i];
            x[i] = touch.position.x, y[i] = touch.position.y;
            deltaX[i] = touch.deltaPosition.x, deltaY[i] = touch.deltaPosition.y;
            rawX[i] = touch.rawPosition.x, rawY[i] = touch.rawPosition.y;
            deltaTime[i] = touch.deltaTime;
            tapCount[i] = touch.tapCount;
            fingerID[i] = touch.fingerId;
            // The engine hears of a cancelled touch as an ended one.
            phase[i] = int(lifts(touch) ? TouchPhase::ended : touch.phase);
        }
        component.receiveTouchInfo(x, y, deltaX, deltaY, rawX, rawY, deltaTime, tapCount, fingerID, phase,
                                   int(fingers.size()));
    }
}

// The event system

void UiEventSystem::onUpdate() {
    // Skips the step if SandboxUpdate has made one since the last call, else the event system
    // would step twice in a frame. The exchange stands first, so the flag is cleared even with
    // forceUpdate. Events are not processed here, as that calls the engine; what is found waits in
    // the proxy.
    if (!std::exchange(m_stepped, false) || forceUpdate) object()->component<stage::EventSystem>()->step();
}

void UiEventSystem::SandboxUpdate() {
    m_stepped = true;
    object()->component<stage::EventSystem>()->step();
    object()->component<UiEventProxy>()->processEvents();
}

// All three belong on one object, because UiEventSystem looks for the other two on its own.
void addEventSystem() {
    const auto object = stage::newObject("EventSystem");
    object->add<stage::EventSystem>();
    object->add<UiEventProxy>();
    object->add<UiEventSystem>();
}

} // namespace ui
