// Opens and closes the scripts' console for the rest of the app.
#pragma once
#include "foundation/singleton.h"

namespace host {
struct SandboxEventQuitGame;
}

namespace diagnostics {

class LuaConsoleManager : public foundation::BehaviourSingleton<LuaConsoleManager> {
public:
    // While it is hidden, it keeps its lines.
    void ShowLuaConsole();
    void CloseLuaConsole();
    void ClearAllLogger(); // of the console, if there is one

    void onStart() override;

private:
    void onQuitGame(const host::SandboxEventQuitGame&) { CloseLuaConsole(); }

    stage::Ref<stage::SceneObject> m_luaConsole;
};

// Registers the console, and serves the engine's calls for it.
void startLuaConsole();

} // namespace diagnostics
