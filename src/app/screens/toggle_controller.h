// The player's switch for the sound of games.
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

    static void localPlayerSuiside(); // nobody asks for it yet

private:
    void MusicSwitch() const; // the engine hears of it when the switch has come to rest

    stage::Running m_slide;

    DESCRIBE(ToggleController, m_toggle)
};

} // namespace app
