/*
 * Turns pointer events into clicks, double clicks and long presses on top of stage::Button. The
 * base class keeps the pointer state, and the handlers here compare it before and after to raise
 * enter and exit once. Down starts the routine that waits for a long press, and Up, which
 * disabling reaches too, ends it.
 */
#include "ui/vorko/button_ext.h"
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
    Button::onPointerDown(data);
    // A second pointer on a button that is held starts no second press.
    if (!_isPointerDown && obeys(data)) Down();
}

void ButtonExt::onPointerUp(PointerData& data) {
    Button::onPointerUp(data);
    if (!isPressed()) Up();
}

void ButtonExt::onPointerEnter(PointerData& data) {
    const bool wasEntered = isEntered();
    Button::onPointerEnter(data);
    if (on() && !wasEntered) onEnter();
}

void ButtonExt::onPointerExit(PointerData& data) {
    const bool wasEntered = isEntered();
    Button::onPointerExit(data);
    if (on() && wasEntered && !isEntered()) onExit();
}

void ButtonExt::onDisable() {
    Button::onDisable();
    Up();
}

// What follows from that

void ButtonExt::Press() {
    if (!reacts()) return;
    PlaySound();
    onClick();
}

void ButtonExt::PlaySound() const { audio::AudioManager::PlaySound(customEventName); }

void ButtonExt::Down() {
    _isPointerDown = true;
    onDown();
    // Measured from press to press: with 0.5 seconds, presses at 10.0, 10.4 and 10.8 give two
    // double clicks, as the third is compared with the second.
    if (_lastClickTime != 0 && now() - _lastClickTime <= onDoubleClickTime && reacts() && _isPointerDown)
        onDoubleClick();
    _lastClickTime = now();
    _longPressCoroutine.stop();
    _longPressCoroutine = run(TryLongPress());
}

// Whatever has become of it since it went down: else the player would drive on for ever.
void ButtonExt::Up() {
    // A release followed by a disable raises onUp only once.
    if (!std::exchange(_isPointerDown, false)) return;
    onUp();
    _longPressCoroutine.stop();
}

// At most one in a frame, however short the wait.
stage::Routine<> ButtonExt::TryLongPress() {
    _downTime = now();
    while (_isPointerDown) {
        if (now() - _downTime > onLongWaitTime) {
            if (reacts()) onLongPress();
            if (!onLongContinue) co_return;
            _downTime = now();
        }
        co_await stage::nextFrame();
    }
}

} // namespace ui
