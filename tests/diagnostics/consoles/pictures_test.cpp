// Into the folder that SCREENS names, to be looked at.
#include "app/screens/global_gameobject.h"
#include "app/screens/screens_test.h"
#include "diagnostics/consoles/cvar_console.h"
#include "diagnostics/consoles/log_viewer.h"
#include "diagnostics/consoles/lua_console_manager.h"
#include "diagnostics/consoles/lua_console_module.h"
#include "host/sandbox_manager.h"
#include "settings/app_log.h"
#include "settings/build.h"
#include "settings/util.h"
#include "stage/core/files.h"
#include "stage/graphics/image_codec.h"
#include "support/test_engine.h"
#include "ui/sandbox/ui_runtime.h"

using namespace diagnostics;
using ConsolePictures = ScreensOn<PictureTest>;

// Runs only if SCREENS is set. It fills the consoles with sample data and saves seven pictures at
// each of three screen sizes, 21 in all. Nothing is compared.
TEST_F(ConsolePictures, AreSaved) {
    const char* const folder = std::getenv("SCREENS");
    if (!folder) GTEST_SKIP();
    const TestEngine engine;
    startLuaConsole();
    addLogViewer();
    addCVarConsole();
    settings::Build::isDebug = true;
    const auto host = stage::newObject("SandboxManager")->add<host::SandboxManager>();
    stage::newObject("runtime")->add<ui::UiRuntime>()->UiRoot = stage::newObject("root");
    camera->clear = stage::CameraClear::color;
    camera->background = {0.8f, 0.5f, 0.4f, 1};

    auto& sheet = cVarDebugFuncSheet::Instance();
    // Six groups with twelve entries of three kinds make 216 controls, enough to show how full
    // panels look.
    for (const std::string group : {"Common", "Physics", "Pictures", "Sound", "Network", "Scripts"})
        for (int i = 1; i <= 12; ++i) {
            const auto meta = [&](const char* kind) {
                return cVarDebugFuncMeta{stage::format("{0} {1} {2}", group, kind, i), group};
            };
            sheet.m_allTaggedMethods.push_back({meta("function"), cVarCall<>([] {})});
            sheet.m_allTaggedMethods.push_back({meta("switch"), cVarCall<bool>([](bool) {})});
            sheet.m_allTaggedMethods.push_back({meta("value"), cVarCall<float>([](float) {})});
        }
    for (const stage::Int2 size : {stage::Int2{1560, 720}, {720, 1560}, {1024, 768}}) {
        platform.screen.resize(size);
        for (int i = 1; i <= 40; ++i) {
            // Each seventh line is far wider than the screen and ends in Chinese, to show how long
            // lines and other scripts are laid out.
            const std::string line = i % 7 ? stage::format("line {0}", i) : std::string(300, 'w') + " 很长的一行";
            engine->logScript(0, 2 + i % 5 / 2, line);
            (i % 5 / 2 == 0 ? settings::Log::i : i % 5 / 2 == 1 ? settings::Log::w : settings::Log::e)("Net", line);
        }
        const auto save = [&](const char* name) {
            // One and a half seconds pass before the picture, since the consoles take over new
            // lines only after a while.
            for (int i = 0; i < 15; ++i) app.step(0.1);
            // The width is part of the name and keeps the sizes apart, as in "triggers_1560.png".
            // Two sizes of equal width would overwrite each other.
            stage::writeFile(stage::format("{0}/{1}_{2}.png", folder, name, size.x),
                             stage::toPng(*stage::captureScreen()));
        };
        // The buttons outlive a change of size, so they are added in the first round alone.
        if (!ui::UiRuntime::Instance()->UiRoot->find("DebugTriggers"))
            for (const char* const tool : {"Monitor", "Profiler", "Variables"}) addTriggerButton(tool);
        save("triggers");
        LuaConsoleManager::Instance()->ShowLuaConsole();
        save("scripts");
        const auto console = app::GlobalGameobject::DialogCanvas()->object()->componentBelow<LuaConsoleModule>();
        // Finds lines with a 1 in them and the long ones, which contain the second character.
        console->m_searchInput->setText("1|长");
        console->OnSearchClicked();
        console->SwitchLogLevelFilter(LogLevel::Info);
        save("scripts_sought");
        LuaConsoleManager::Instance()->CloseLuaConsole();
        host->reporterGo->setActive(true);
        save("log");
        // Left active, the log would cover the pictures that follow.
        host->reporterGo->setActive(false);
        const auto variables = cVarDebugConsoleManager::Instance();
        variables->showDebugCanvas();
        save("functions");
        variables->canvas()->componentBelow<stage::Dropdown>()->setValue(1);
        save("switches");
        variables->canvas()->componentBelow<stage::Dropdown>()->setValue(2);
        save("values");
        variables->onCloseButtonClicked();
    }
    // The flag is global and must not stay on for other tests.
    settings::Build::isDebug = false;
}
