#include "app/screens/toggle_controller.h"
#include "bindings/host_api/classes.h"
#include "settings/setting.h"

namespace app {

void ToggleController::onWake() {
    constexpr double secondsToSlide = 0.3;
    m_toggle->valueChanged.add([this](bool) {
        m_slide.stop();
        m_slide = after(secondsToSlide, [this] { MusicSwitch(); });
    });
}

void ToggleController::onEnable() { m_toggle->setSilently(settings::setting().SoundState); }

void ToggleController::MusicSwitch() const {
    const bool on = m_toggle->isOn();
    if (std::exchange(settings::setting().SoundState, on) != on) // which the next game begins with, too
        engine::ssMirelApi::_instance().sendCommandAudioEnable(on);
}

void ToggleController::localPlayerSuiside() { engine::ssMirelApi::_instance().sendCommandKillLocalPlayer(); }

} // namespace app
