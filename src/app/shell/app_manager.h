// The back key, and the way out of the app.
#pragma once
#include "stage/scene/script.h"

namespace app {

class AppManager : public stage::Script {
public:
    void onWake() override;
    void onStart() override;
    void onPause(bool paused) override;

    void onBackPressed();
    // The host shell asks the player; where there is none, the app does.
    void ShowAppQuitDialog();
    // The player wants to go: the backend hears of it, then the app ends.
    static void onQuitApp();
    static std::string createQuitUIStack();

private:
    void QuitAppDialog();

    stage::Ref<stage::SceneObject> m_QuitGameDialogBg; // while it is open
};

} // namespace app
