/*
 * Follows the sound switch from the settings dialog to the engine's command, the setting and the
 * stored file. A change is passed on once the switch has rested for a moment, and closing the
 * dialog or quitting must not lose one that is still pending.
 */
#include "app/screens/dialog_stack.h"
#include "app/screens/setting_dialog.h"
#include "app/screens/toggle_controller.h"
#include "bridge/sandbox_dll.h"
#include "host/start.h"
#include "screens_test.h"
#include "settings/setting.h"
#include "support/test_engine.h"

namespace {

class SoundSwitch : public ScreensTest {
protected:
    // engine is a member, so it exists before this body starts the host.
    SoundSwitch() { host::startHost(app); }

    static stage::Ref<stage::Toggle> open() {
        const auto dialog =
            ::app::DialogStack::Instance().Push<::app::SettingDialog>(::app::DialogViewConst::SettingDialog);
        return dialog->object()->componentBelow<::app::ToggleController>()->m_toggle;
    }
    std::size_t commands(const char* name) {
        // Only the end of the recorded name is compared, so a prefix does not matter.
        return std::size_t(
            std::ranges::count_if(engine->calls(), [&](const auto& call) { return call.name.ends_with(name); }));
    }

    TestEngine engine;
};

TEST_F(SoundSwitch, TellsTheEngineWhenItHasComeToRest) {
    constexpr const char* command = "sendCommandAudioEnable";
    const auto toggle = open();
    EXPECT_TRUE(toggle->isOn());
    engine->forgetCalls();
    toggle->setOn(false), wait(0.1);
    EXPECT_EQ(commands(command), 0u);
    wait(0.3);
    EXPECT_EQ(commands(command), 1u);
    EXPECT_FALSE(settings::setting().SoundState);
    // On and, before it has rested, off again ends where the engine already is, so no second
    // command goes out.
    toggle->setOn(true), wait(0.1), toggle->setOn(false), wait(1);
    EXPECT_EQ(commands(command), 1u) << "nothing has changed";
    // This wipes the setting in memory; recall() must bring the stored state back.
    settings::setting() = {}; // the app starts anew
    ::app::ToggleController::recall();
    EXPECT_FALSE(settings::setting().SoundState);

    toggle->setOn(true);
    ::app::DialogStack::Instance().PopAll(), step();
    EXPECT_EQ(commands(command), 2u) << "the player may close the dialog at once";
    EXPECT_TRUE(settings::setting().SoundState);

    ::app::ToggleController::localPlayerSuiside();
    EXPECT_EQ(commands("sendCommandKillLocalPlayer"), 1u);
}

TEST_F(SoundSwitch, IsKeptWhenTheEngineHasEndedBeforeItCameToRest) {
    // No time passes before the engine ends, so the change is still pending.
    open()->setOn(false);
    engine::SandboxDLL::quitPlayerSandbox(); // the player closes the window
    app.quit(), step();
    EXPECT_EQ(stage::readText(storage.path() + "/SoundState"), "off");
}

} // namespace
