// The back key, and the way out of the app.
#pragma once
#include "stage/core/describe.h"
#include "stage/core/value.h"
#include "stage/scene/script.h"

namespace app {

class AppManager : public stage::Script {
public:
    void onWake() override;
    void onStart() override;
    void onPause(bool paused) override;

    // The host shell calls this and `onQuitApp` by name.
    // The back key closes what lies on top, and asks before it leaves a game. On the way there it is the engine's.
    void onBackPressed();
    // The host shell asks the player; where there is none, the app does.
    void ShowAppQuitDialog();
    // The player wants to go: the backend hears of it, then the app ends. So it does when nobody answers.
    void onQuitApp();
    static std::string createQuitUIStack();
    // Hands the back key to the engine, in the frame in which it is let go.
    static void ExitDetection();

private:
    void QuitAppDialog();

    stage::Ref<stage::SceneObject> m_QuitGameDialogBg; // while it is open

    DESCRIBE(AppManager, operation(onBackPressed), operation(onQuitApp))
};

} // namespace app
