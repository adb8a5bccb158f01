// Scripts that follow what the app does: the game's menu, and small ones.
#include "app/play/player_hub_manager.h"
#include "app/screens/app_scripts.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/player_hub_ui_manager.h"
#include "app/social/start.h"
#include "app/social/ui_menu.h"
#include "client/global_ui.h"
#include "foundation/sandbox_behaviour.h"
#include "host/sandbox_manager.h"
#include "host/start.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/graphics/camera.h"
#include "stage/scene/resources.h"
#include "stage/ui/start.h"
#include "support/app.h"
#include "support/test_engine.h"
#include "ui/small_scripts.h"
#include <gmock/gmock.h>

namespace {

using app::DialogViewConst::GameQuitMenu;
using app::DialogViewConst::QuitGameDialog;
using stage::newObject;

// Sets up the UI, host and social parts over a test engine, with a game running and the menu
// created. Tests call the engine's callbacks or the menu itself, then look for an open dialog and
// ask told() what the engine heard.
class GameMenu : public AppTest {
protected:
    // The same script sits on the root of all three templates, so dialog() tells that something is
    // open but not which dialog it is. Its events come from IGameQuitMenu, and tests invoke them
    // in place of the player's clicks.
    struct Dialog : stage::Script, app::IGameQuitMenu {};

    GameMenu() {
        stage::startUi(app);
        host::startHost(app);
        ::app::startSocial(app);
        // The templates are registered before UIMenu is fetched and before any test opens a dialog
        // by its path.
        for (const auto& info : {GameQuitMenu, QuitGameDialog, app::DialogViewConst::PaymentDialog})
            stage::addAsset(typeid(stage::Template), info.PrefabPath, [] {
                const auto root = stage::newTemplate("dialog");
                root->add<Dialog>();
                return std::make_shared<stage::Template>(root);
            });
        platform.screen.resize({2340, 1080});
        client::addGlobalUi();
        menu = app::UIMenu::instance();
        settings::runtimeValue().setRunning(true);
        frame();
        // Forgets what the setup itself caused, so that the first told() of a test holds only the
        // test's own doings.
        engine->forgetCalls();
    }

    // Updates the sandbox behaviours after the app's step, so they see what the step has changed
    // within the same frame.
    void frame() {
        step();
        foundation::SandboxBehaviourManager::Instance().Update();
    }
    // What the engine heard of the menu in the next frame.
    std::string told() {
        frame();
        std::string states;
        for (const auto& each : engine->calls())
            if (each.name.ends_with("sendCommandMenuActive")) states += each.text.back();
        engine->forgetCalls();
        return states;
    }
    // Empty when no dialog is open, which is why the tests use it as a condition.
    static stage::Ref<Dialog> dialog() { return stage::findComponent<Dialog>(); }

    TestEngine engine;
    // Must stay below engine: members are initialized in the order of their declaration, and this
    // one refers into the engine's callbacks.
    const standin::ssMirelApiCallbacks& call = engine->callbacks().ssMirelApi;
    stage::Ref<app::UIMenu> menu;
};

TEST_F(GameMenu, TheButtonShowsWhenTheEngineWantsIt) {
    const auto button = menu->menuButton->object();
    EXPECT_FALSE(button->active());
    call.triggerMenuButton(nullptr, true);
    call.isShowSystemBar(nullptr, true);
    // The button is looked at after a frame, when the menu has had its update since the two
    // callbacks.
    frame();
    EXPECT_TRUE(button->active());
    menu->SetMenuButtonStatus(true);
    EXPECT_EQ(menu->menuButton->sprite(), menu->sprite_alertMenu);
    // The end of the game hides the button although the engine has not taken back its two wishes.
    settings::runtimeValue().setRunning(false);
    frame();
    EXPECT_FALSE(button->active());
}

TEST_F(GameMenu, OpensClosesAndTellsTheEngine) {
    call.triggerMenu(nullptr);
    EXPECT_TRUE(dialog());
    EXPECT_EQ(told(), "1");
    // The dialog goes at once, while the engine is told in the next frame.
    dialog()->m_onCloseEvent();
    EXPECT_FALSE(dialog());
    EXPECT_EQ(told(), "0");

    call.triggerMenu(nullptr);
    // Swallows the "1" of the opening, so the next reading holds only what the end of the game
    // causes.
    told();
    settings::runtimeValue().setRunning(false);
    EXPECT_EQ(told(), "0");
    EXPECT_FALSE(dialog());

    // No game is running here. Only the last state counts, as a short "1" may come before it.
    call.triggerMenu(nullptr);
    EXPECT_EQ(told().back(), '0');
    EXPECT_FALSE(dialog()) << "it would lie over the next game";
}

TEST_F(GameMenu, AsksBeforeTheGameIsLeft) {
    call.triggerMenu(nullptr);
    // Kept so the two dialogs can be told apart: this reference turns empty when the menu is
    // destroyed, while dialog() finds the question that took its place.
    const auto menuDialog = dialog();
    menuDialog->m_onQuitGameEvent();
    EXPECT_FALSE(menuDialog);
    EXPECT_TRUE(dialog()) << "the question";
    // The question came out of the open menu here, and dismissing it leaves nothing. Asked through
    // quitGameMenuEvent() below, it gives way to the menu.
    menu->HideQuitPanel();
    EXPECT_FALSE(dialog());
    EXPECT_EQ(told().back(), '0');

    app::PlayerHubUiManager::Instance()->quitGameMenuEvent();
    menu->HideQuitPanel();
    EXPECT_TRUE(dialog()) << "the menu again";
    EXPECT_EQ(told().back(), '1');

    menu->OnQuitGameClick();
    EXPECT_TRUE(dialog());
    settings::runtimeValue().setRunning(false);
    frame();
    EXPECT_FALSE(dialog()) << "the game has ended by itself";
}

TEST_F(GameMenu, HasGoldBesideItWhileStoresExamineTheApp) {
    // The widget is inactive at this point, so the search is told to include inactive objects.
    const auto gold = stage::findComponent<app::UiCurrencyWidget>(true);
    auto& purse = foundation::CurrencyDataInfo::Instance();
    EXPECT_FALSE(gold->object()->active());
    settings::setting().STAGE_ENV = "STAGE_ENV_APPROVAL";
    purse.RefreshCurrencyData(foundation::ECurrencyType::Glod, 2480);
    step();
    EXPECT_TRUE(gold->object()->active());
    EXPECT_EQ(gold->m_CountText->text(), "2480");
    // A click on the gold opens a dialog too, from one of the templates the fixture has
    // registered.
    gold->object()->componentBelow<stage::Button>()->clicked();
    EXPECT_TRUE(dialog());
    settings::setting().STAGE_ENV = {};
    // The amount is the same 2480 as before: the refresh alone makes the widget look at STAGE_ENV
    // again and hide, without a frame in between.
    purse.RefreshCurrencyData(foundation::ECurrencyType::Glod, 2480);
    EXPECT_FALSE(gold->object()->active());
}

// Small ones

class AppScripts : public AppTest {};

TEST_F(AppScripts, ShowTheBackgroundBetweenGames) {
    const auto camera = newObject("camera")->add<stage::Camera>();
    const auto background = newObject("background")->add<stage::Image>();
    const auto controller = newObject("controller")->add<app::UiCameraController>();
    controller->m_uiCamera = camera;
    controller->m_uiBg = background;
    step();
    EXPECT_FALSE(camera->object()->active());
    settings::runtimeValue().setRunning(false);
    // There is no step since the change, so the controller has to follow the running state as it
    // is set and not by looking each frame.
    EXPECT_TRUE(camera->object()->active());
    settings::runtimeValue().setRunning(true);
    EXPECT_FALSE(background->object()->active());
    // With OnlyPlayer off, the end of a game must leave the background hidden.
    settings::setting().OnlyPlayer = false;
    settings::runtimeValue().setRunning(false);
    EXPECT_FALSE(background->object()->active()) << "it would hide what is edited";
}

TEST_F(AppScripts, CountOneCurrency) {
    settings::setting().STAGE_ENV = "STAGE_ENV_APPROVAL";
    const auto widget = newObject("gold")->add<app::UiCurrencyWidget>();
    widget->m_Type = foundation::ECurrencyType::Glod;
    widget->m_CountText = widget->object()->add<stage::Text>();
    step();
    // Shown in this environment until the first amount arrives.
    EXPECT_EQ(widget->m_CountText->text(), "999999999");
    auto& purse = foundation::CurrencyDataInfo::Instance();
    purse.RefreshCurrencyData(foundation::ECurrencyType::Glod, 12);
    // News of another currency must pass by: the label stays at 12 and does not become 5.
    purse.RefreshCurrencyData(foundation::ECurrencyType::None, 5);
    EXPECT_EQ(widget->m_CountText->text(), "12");
}

TEST_F(AppScripts, KeepKeysFromTheEngineForAWhile) {
    const auto host = newObject("SandboxManager")->add<host::SandboxManager>();
    const auto first = newObject("a")->add<app::UiIgnoreFocusHelper>();
    const auto second = newObject("b")->add<app::UiIgnoreFocusHelper>();
    // Destroying one helper must not clear the flag while the other is enabled. It falls only when
    // the last one goes, and disabling counts as going just as destroying does.
    stage::destroy(second->object());
    EXPECT_TRUE(host->ignoreFocusFlag);
    first->setEnabled(false);
    EXPECT_FALSE(host->ignoreFocusFlag);
}

} // namespace
