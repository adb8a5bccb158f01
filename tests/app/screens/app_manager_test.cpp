/*
 * Plays through the ways out of a game and of the app. A test starts the scene, sets off one
 * trigger (a back key message, a web event, a quit call) and lets frames pass. Then it reads what
 * came out, either the engine calls from calls() or the messages in shell.told. Reading calls()
 * also empties the record, so where it is called decides which calls a later check sees.
 */
#include "app/screens/app_manager.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/global_gameobject.h"
#include "app/screens/player_hub_ui_manager.h"
#include "host/sandbox_test.h"
#include "stage/net/http.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"
#include "stage/ui/control_factory.h"

namespace {

using namespace testing;

class WaysOut : public SandboxTest {
protected:
    static stage::Ref<app::AppManager> manager() { return stage::findComponent<app::AppManager>(); }
};

TEST_F(WaysOut, TheBackKeyBelongsToTheGame) {
    startScene();
    // Drops what the start of the scene told the shell, so that the empty list below speaks of the
    // back key alone.
    shell.told.clear();
    shell.send("msg_native_on_back_press", {});
    step(2);
    EXPECT_THAT(calls(), Contains("triggerBackButtonLuaEvent"));
    EXPECT_THAT(shell.told, IsEmpty());

    app::PlayerHubUiManager::Instance()->onWebBackEvent();
    step();
    // An entry is the message, a space and its parameters; without parameters it ends in the
    // space.
    EXPECT_THAT(shell.told, ElementsAre("msg_show_app_quit_dialog "));
}

TEST_F(WaysOut, TheBackKeyFirstClosesAnOpenList) {
    startScene();
    const auto choice = stage::makeDropdown(app::GlobalGameobject::DialogCanvas()->object());
    choice->setOptions({{"red", {}}, {"green", {}}});
    step();
    choice->open();
    ASSERT_TRUE(choice->isOpen());
    // Called only to empty the record before the key presses are counted.
    calls();
    // The value is the number of events expected: the first press closes the list and the engine
    // hears nothing (0), the second finds it closed and goes on to the engine (1).
    for (const int times : {0, 1}) {
        shell.send("msg_native_on_back_press", {});
        step(2);
        EXPECT_FALSE(choice->isOpen());
        EXPECT_THAT(calls(), Contains("triggerBackButtonLuaEvent").Times(times));
    }
}

TEST_F(WaysOut, TheAppAsksItselfWhereNoHostShellDoes) {
    stage::addAsset(typeid(stage::Template), app::DialogViewConst::QuitGameDialogBg.PrefabPath,
                    [] { return std::make_shared<stage::Template>(stage::newTemplate("QuitGameDialogBg")); });
    startScene();
    platform.facts.platform = stage::PlatformKind::desktop;
    const auto canvas = app::GlobalGameobject::DialogCanvas()->object();
    manager()->ShowAppQuitDialog();
    // Asking again while the question is open must not lay a second dialog over the first.
    manager()->ShowAppQuitDialog();
    EXPECT_EQ(canvas->childCount(), 1);
    // Once the dialog is gone the next call has to make a new one, so the guard may not outlast
    // the dialog.
    stage::destroy(canvas->child(0));
    manager()->ShowAppQuitDialog();
    EXPECT_EQ(canvas->childCount(), 1);
}

TEST_F(WaysOut, TheBackendHearsThatThePlayerLeaves) {
    stage::HttpRequest report;
    platform.network = [&](const stage::HttpRequest& request, const auto& answer) {
        report = request;
        // Answers with a failure from within the request, to show that leaving does not depend on
        // success.
        answer({.status = 500});
    };
    startScene();
    stage::sendMessage(manager()->object()->name, "onQuitApp", ""); // as the host shell does
    EXPECT_THAT(stage::asText(report.body), HasSubstr("QUIT_BUTTON"));
    EXPECT_EQ(*report.headers.find("m-a-ui-stack"), R"([{"button":"quit"},{"page":"quitDialog"}])");
    step(2);
    EXPECT_EQ(calls().back(), "quitPlayerSandbox") << "whatever it answers";
}

TEST_F(WaysOut, ABackendThatSaysNothingHoldsNobody) {
    // The answer is never called, so only the passing of time can end the wait.
    platform.network = [&](const stage::HttpRequest&, const auto&) {};
    startScene();
    manager()->onQuitApp();
    step(2);
    EXPECT_NE(calls().back(), "quitPlayerSandbox");
    // Six seconds in steps of one, enough for the wait to run out; the two frames before were not.
    for (int i = 0; i < 6; ++i) app.step(1);
    EXPECT_EQ(calls().back(), "quitPlayerSandbox");
}

TEST_F(WaysOut, TheEngineGetsTheBackKeyOnceItIsLetGo) {
    startScene();
    platform.input.press(stage::Key::escape);
    step();
    calls();
    // With the key still held nothing may be sent; the engine hears of it only after the release
    // and a further frame.
    app::AppManager::ExitDetection();
    EXPECT_THAT(calls(), IsEmpty());
    platform.input.release(stage::Key::escape);
    step();
    app::AppManager::ExitDetection();
    EXPECT_EQ(calls().back(), "receiveFlatbuffer");
}

} // namespace
