/*
 * Turns pointer events into clicks, presses, releases, double clicks, long presses and hover
 * callbacks. The pointer handlers keep the two pointer flags, while Press, Down and Up ask
 * reacts() before they call anything. Down starts the routine that times a long press, and Up
 * stops it.
 */
#include "ui/button_ext.h"
#include "audio/audio_manager.h"
#include "stage/device/platform.h"

namespace ui {

using stage::PointerButton;
using stage::PointerData;

namespace {

double now() { return stage::platform().clock.time; }

} // namespace

// What the pointer does

void ButtonExt::onPointerClick(PointerData& data) {
    if (data.button == PointerButton::left) Press();
}

void ButtonExt::onPointerDown(PointerData& data) {
    if (data.button != PointerButton::left) return;
    // Has to be set before Down(), whose double-click test and long-press loop both read it.
    m_isPointerDown = true;
    Down();
    Button::onPointerDown(data);
}

void ButtonExt::onPointerUp(PointerData& data) {
    if (data.button != PointerButton::left) return;
    // Has to run before the flag is cleared, or Up() would return early and onUp would not be
    // called.
    Up();
    m_isPointerDown = false;
    Button::onPointerUp(data);
}

void ButtonExt::onPointerEnter(PointerData& data) {
    Button::onPointerEnter(data);
    m_isPointerInside = true;
    if (on()) onEnter();
}

void ButtonExt::onPointerExit(PointerData& data) {
    if (on() && m_isPointerInside) onExit();
    m_isPointerInside = false;
    Button::onPointerExit(data);
}

void ButtonExt::onDisable() {
    // Lowering the pressed flag also ends the loop of a long press still being timed.
    m_isPointerDown = m_isPointerInside = false;
    Button::onDisable();
}

// A finger that was lifted while the app was away is not seen any more.
void ButtonExt::onFocus(bool focused) {
    // Stands in for the missed release once focus returns; with no press pending, Up() calls
    // nothing.
    if (focused && m_hadMissFocus) {
        PointerData data;
        onPointerUp(data);
    }
    m_hadMissFocus = !focused;
}

// What follows from that

void ButtonExt::Press() {
    if (!reacts()) return;
    PlaySound();
    onClick();
}

void ButtonExt::PlaySound() const { audio::AudioManager::PlaySound(customEventName); }

void ButtonExt::Down() {
    if (!reacts()) return;
    onDown();
    // A last time of 0 means no press so far. With a limit of 0.3, presses at 5.0 and 5.2 make a
    // double click, and a third at 5.4 makes another, because the time is kept after each press.
    if (m_lastClickTime != 0 && now() - m_lastClickTime <= onDoubleClickTime && on() && m_isPointerDown)
        onDoubleClick();
    m_lastClickTime = now();
    m_longPressCoroutine.stop();
    m_longPressCoroutine = run(TryLongPress());
}

void ButtonExt::Up() {
    if (!reacts() || !m_isPointerDown) return;
    onUp();
    m_longPressCoroutine.stop();
}

// At most one in a frame, however short the wait.
stage::Routine<> ButtonExt::TryLongPress() {
    double since = now();
    while (m_isPointerDown) {
        // With a wait of 0.5 and a start at 2.0, this holds on the first frame later than 2.5. If
        // onLongContinue is set, the next wait counts from that frame.
        if (now() - since > onLongWaitTime) {
            if (on()) onLongPress();
            if (!onLongContinue) co_return;
            since = now();
        }
        co_await stage::nextFrame();
    }
}

} // namespace ui
