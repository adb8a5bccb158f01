/*
 * Keeps at most one scripts' console, which DialogStack creates when it is first shown. The
 * engine's calls and the setting dialog open it through LuaConsoleCallbacks, while the host's
 * events, connected in onStart, clear or close it. Closing destroys the dialog and its lines, so
 * the next ShowLuaConsole makes a new one.
 */
#include "diagnostics/consoles/lua_console_manager.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/setting_dialog.h"
#include "bindings/host_api/classes.h"
#include "diagnostics/consoles/lua_console_module.h"
#include "host/sandbox_manager.h"
#include "stage/core/log.h"
#define ENGINE_LIST "engine_api/classes/host_api.def"
#include "bindings/serve.h"

namespace diagnostics {

using app::DialogStack;

void LuaConsoleManager::ShowLuaConsole() {
    if (!m_luaConsole) {
        m_luaConsole = DialogStack::Show(app::DialogViewConst::LuaConsole);
        return;
    }
    m_luaConsole->setSiblingIndex(m_luaConsole->parent()->childCount()); // before what was opened meanwhile
    m_luaConsole->setActive(true);
}

void LuaConsoleManager::CloseLuaConsole() {
    // The member is emptied before the dialog is destroyed, so a second close, as when a game
    // quits and then the engine ends, finds nothing to do.
    if (m_luaConsole) DialogStack::Desotry(std::exchange(m_luaConsole, {}));
}

void LuaConsoleManager::ClearAllLogger() {
    if (m_luaConsole) m_luaConsole->component<LuaConsoleModule>()->ClearAllLogger();
}

void LuaConsoleManager::onStart() {
    const auto host = host::SandboxManager::instance();
    if (!host) return stage::logError("LuaConsoleManager SandboxManager is null.");
    host->sandboxQuitHandler.add({this, &LuaConsoleManager::onQuitGame});
    // Another game empties the console but leaves it open.
    host->loadsGame.add({this, &LuaConsoleManager::ClearAllLogger});
    host->engineEnds.add({this, &LuaConsoleManager::CloseLuaConsole}); // it reads the engine's log
}

namespace {

struct LuaConsoleCallbacks {
    static void doShowLuaConsole() {
        if (const auto manager = LuaConsoleManager::Instance()) manager->ShowLuaConsole();
    }
    static void uiMonitorLuaConsole(bool isShow) {
        if (isShow) return doShowLuaConsole();
        if (const auto manager = LuaConsoleManager::Instance()) manager->CloseLuaConsole();
    }
};

} // namespace

void startLuaConsole() {
    // The console is registered before anything is connected that could ask to show it.
    addLuaConsole();
    engine::serve<LuaConsoleCallbacks>();
    app::SettingDialog::onConsole().add(LuaConsoleCallbacks::doShowLuaConsole);
}

} // namespace diagnostics
