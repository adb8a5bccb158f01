#include "app/screens/toggle_controller.h"
#include "bindings/host_api/classes.h"
#include "settings/setting.h"
#include "stage/core/files.h"
#include "stage/device/platform.h"

namespace app {
namespace {

std::string keptPath() { return stage::platform().facts.persistentFolder + "/SoundState"; }

} // namespace

void ToggleController::recall() {
    if (stage::hasFile(keptPath())) settings::setting().SoundState = stage::readText(keptPath()) != "off";
}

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
    if (std::exchange(settings::setting().SoundState, on) == on) return;
    // The engine has ended when the player closes the window before the switch has come to rest.
    if (const auto engine = engine::ssMirelApi::_instance()) engine.sendCommandAudioEnable(on);
    stage::writeText(keptPath(), on ? "on" : "off");
}

void ToggleController::localPlayerSuiside() { engine::ssMirelApi::_instance().sendCommandKillLocalPlayer(); }

} // namespace app
