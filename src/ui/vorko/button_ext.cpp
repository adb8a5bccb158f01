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
    if (data.button != PointerButton::left) return;
    _isPointerDown = true;
    Down();
    Button::onPointerDown(data);
}

void ButtonExt::onPointerUp(PointerData& data) {
    if (data.button != PointerButton::left) return;
    Up();
    _isPointerDown = false;
    Button::onPointerUp(data);
}

void ButtonExt::onPointerEnter(PointerData& data) {
    Button::onPointerEnter(data);
    _isPointerInside = true;
    if (on()) onEnter();
}

void ButtonExt::onPointerExit(PointerData& data) {
    if (on() && _isPointerInside) onExit();
    _isPointerInside = false;
    Button::onPointerExit(data);
}

void ButtonExt::onDisable() {
    _isPointerDown = _isPointerInside = false;
    Button::onDisable();
}

// A finger that was lifted while the app was away is not seen any more.
void ButtonExt::onFocus(bool focused) {
    if (focused && _hadMissFocus) {
        PointerData data;
        onPointerUp(data);
    }
    _hadMissFocus = !focused;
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
    if (_lastClickTime != 0 && now() - _lastClickTime <= onDoubleClickTime && on() && _isPointerDown) onDoubleClick();
    _lastClickTime = now();
    _longPressCoroutine.stop();
    _longPressCoroutine = run(TryLongPress());
}

void ButtonExt::Up() {
    if (!reacts() || !_isPointerDown) return;
    onUp();
    _longPressCoroutine.stop();
}

// At most one in a frame, however short the wait.
stage::Routine<> ButtonExt::TryLongPress() {
    _downTime = now();
    while (_isPointerDown) {
        if (now() - _downTime > onLongWaitTime) {
            if (on()) onLongPress();
            if (!onLongContinue) co_return;
            _downTime = now();
        }
        co_await stage::nextFrame();
    }
}

} // namespace ui
