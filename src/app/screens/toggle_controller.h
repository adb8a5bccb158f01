// The player's switch for the sound of games. It stays as he has left it, also when the app starts anew.
#pragma once
#include "stage/scene/script.h"
#include "stage/ui/toggle.h"

namespace app {

class ToggleController : public stage::Script {
public:
    stage::Ref<stage::Toggle> m_toggle;

    void onWake() override;
    void onEnable() override;
    void onDisable() override { MusicSwitch(); }

    static void recall();             // as it was when the app ended
    static void localPlayerSuiside(); // nobody asks for it yet

private:
    void MusicSwitch() const; // the engine hears of it when the switch has come to rest

    stage::Running m_slide;

    DESCRIBE(ToggleController, m_toggle)
};

} // namespace app
