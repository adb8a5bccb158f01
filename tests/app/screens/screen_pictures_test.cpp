// Every screen, held upright and lying, in both languages, on phones with a notch.
#include "app/lobby/main_city_manager.h"
#include "app/play/player_hub_manager.h"
#include "app/play/recorded_flow.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/download_slider.h"
#include "app/screens/game_network_close.h"
#include "app/screens/global_gameobject.h"
#include "app/screens/look.h"
#include "app/screens/play_game_panel.h"
#include "app/screens/set_user_nickname.h"
#include "app/screens/setting_dialog.h"
#include "app/screens/toast_dialog.h"
#include "app/screens/toast_manager.h"
#include "app/screens/toast_msg_mgr.h"
#include "app/screens/ui_choose_server_config.h"
#include "app/screens/ui_player_hub_message.h"
#include "app/shell/product_manager.h"
#include "app/shell/session.h"
#include "app/social/friend_invitation_dialog.h"
#include "app/social/function_button_controller.h"
#include "app/social/game_quit_menu.h"
#include "app/social/message_preview.h"
#include "app/social/player_lists.h"
#include "app/social/private_room_setting_dialog.h"
#include "app/social/team_invitation_message.h"
#include "bindings/render_api/classes.h"
#include "screens_test.h"
#include "settings/runtime_value.h"
#include "stage/graphics/image_codec.h"
#include "stage/scene/resources.h"
#include "stage/ui/event_system.h"
#include "ui/small_scripts.h"
#include <cstring>
#include <fstream>

using namespace app;
using app::GlobalGameobject;
using client::Backend;
using stage::Ref;

namespace {

Backend& backend() { return stage::ofApp<Backend>(); }

// What the other players want.
void tellNews() { MessageManager::Instance()->teamMessage()->ProcessJsonData(backend().people.news()); }

// A game is set running first; clear() ends it again after the look.
void invite(records::InviteType type) {
    settings::runtimeValue().setRunning(true);
    backend().people.invite(type, "2", "market");
    tellNews();
}

void showMenu(int players, const std::string& more = "") {
    const auto menu = DialogStack::Instance().Push<GameQuitMenu>(DialogViewConst::GameQuitMenu);
    menu->m_gameTitle->setText("The Lighthouse at the End of the World 灯塔" + more);
    std::vector<GameQuitMenu::PlayerInfo> all;
    // Takes people from the front until there are enough, so 0 gives an empty list and a number
    // above the backend's people gives all of them.
    for (const client::Person& person : backend().people.all)
        if (int(all.size()) < players)
            all.push_back({person.id, "", person.name, "http://demo/pictures/" + person.id + ".png"});
    menu->SetCurrentPlayers(all);
}
void showPrivateRoom(const char* type) {
    showMenu(9);
    records::RoomInfo room;
    room.privacy = records::RoomPrivacyInfo{type, "1", "Sunday Sailors 周日水手"};
    // Works on the menu pushed just above, so showMenu() has to come first.
    GameQuitMenu::instance()->OnRoomInfoReceived(room);
}
auto changePrivateRoom(const char* type) {
    showPrivateRoom(type);
    return DialogStack::Instance().Push<PrivateRoomSettingDialog>(DialogViewConst::PrivateRoomSettingDialog);
}
// Keeps a reference, so it may only be given infos that live as long as the table of screens, such
// as the constants of DialogViewConst; a temporary would dangle.
auto dialog(const DialogViewInfo& info) {
    return [&info] { DialogStack::Instance().Push(info); };
}
auto closed(host::eNetworkCloseReason reason) {
    // The component is looked up when the screen is shown and not when the table is built: tour()
    // adds it only at its beginning.
    return [reason] { GlobalGameobject::UIRoot()->component<GameNetworkClose>()->showDialog(reason, {}, {}); };
}

Ref<DownloadSlider> showStart(const char* edition = ProductManager::PRODUCT_OFFICIAL) {
    // The edition is set before the screen is built, so that the screen is made for it.
    ProductManager::Instance()->productSetting = ProductManager::read(edition);
    const auto screen = look::filling("Start", GlobalGameobject::DialogCanvas()->object());
    addDownloadSlider(screen);
    const auto slider = screen->component<DownloadSlider>();
    slider->m_versionText->setText("0.43.0.254482");
    slider->Tips = LocalizationManager::Instance()->getInternalValue("key_downloading").value() + "(2.35 MB/s)";
    slider->Progress = 0.5f;
    return slider;
}

Ref<PlayGamePanel> showGameOnItsWay() {
    const auto panel = addPlayGamePanel(GlobalGameobject::DialogCanvas()->object());
    panel->m_gameVertionText->setText("1.12.3");
    panel->object()->setActive(true);
    return panel;
}

// The argument goes between the brackets of webBackCom, so it must be JSON objects separated by
// commas. Doubled braces are how the format writes a single one: "-{{branch}}" arrives as
// "-{branch}".
void chooseServer(const char* combinations) {
    stage::platform().facts.appVersion = "1.43.0.254482";
    DialogStack::Instance()
        .Push<UiChooseServerConfig>(DialogViewConst::ChooseServerCanvas)
        ->setConfigJson(stage::format(R"({{"config": {{"webBackCom": [{0}],
            "webList": [{{"id": "w", "name": "Hub pages", "env": "prod", "domain": "https://hub.example"}}],
            "backendList": [{{"name": "Europe 欧洲", "env": "prod"}}, {{"name": "Staging in Frankfurt"}}],
            "virtualServerList": [{{"id": "v", "name": "Release", "template": "-{{branch}}"}}]}}}})",
                                      combinations));
}

// The backend behaves, or not; the engine says something at last.
void showLobby(std::int32_t refusal, host::eEventType says, int argument) {
    // A lobby from an earlier screen is used again; logging out and in brings it back to its
    // beginning.
    const auto lobby = MainCityManager::HasInstance() ? MainCityManager::Instance()
                                                      : addMainCity(GlobalGameobject::DialogCanvas()->object());
    lobby->OnLogout();
    lobby->OnLoginSuccess();
    // Has to be in place before StartMainCity() asks the backend; with 0 the backend behaves.
    if (refusal) backend().treat("joinMainCity", {.error = refusal});
    lobby->StartMainCity();
    // Comes near the end of the 0.6 seconds that tour() waits, so the lobby has started before the
    // engine speaks and the look still catches the outcome.
    lobby->after(0.55, [=] { lobby->OnPlayGameEvent(says, argument, {}); });
}

// The number of lamps sets the length of the text, with Latin and Chinese letters mixed so that
// both kinds of line break occur.
std::string longText(int lamps) {
    std::string text = "Why this game is closed today:";
    for (int i = 1; i <= lamps; ++i) text += stage::format(" the {0}. lamp is out of order 灯坏了,", i);
    return text;
}

struct Screen {
    const char* name;
    // Runs only when the tour arrives there. The table is built before any app exists, so nothing
    // may be looked up outside these functions.
    std::function<void()> show;
};
// The names become parts of file names and are what SCREEN is matched against. Those beginning
// with "start" are left out of the touch test.
const Screen screens[] = {
    {"start_half_way", [] { showStart(); }},
    {"start_of_another_edition", [] { showStart("overseaPreview"); }},
    {"start_without_room", [] { showStart()->NotEnoughSpace(350); }},
    {"start_without_network", [] { showStart()->NetworkError(); }},
    {"game_begins", [] { showGameOnItsWay(); }},
    {"game_loads", [] { showGameOnItsWay()->showProgress(64, localized("key_loading_resources")); }},
    {"lobby_downloads", [] { showLobby(0, host::eEventType::kDownloadGame, 37); }},
    {"lobby_loads", [] { showLobby(0, host::eEventType::kDownloadGameSuccess, 0); }},
    {"lobby_refuses", [] { showLobby(1003, host::eEventType::kLoadGameSuccess, 0); }},
    {"lobby_cannot_be_loaded", [] { showLobby(0, host::eEventType::kDownloadGameFailed, 0); }},
    {"lobby_menu",
     [] {
         showLobby(0, host::eEventType::kPlayGameSuccess, 0);
         // The running game is what brings up the menu over the lobby; the engine's event follows
         // later.
         settings::runtimeValue().setRunning(true);
     }},
    {"quit_game", dialog(DialogViewConst::QuitGameDialog)},
    {"quit_app", dialog(DialogViewConst::QuitGameDialogBg)},
    {"menu", [] { showMenu(0); }},
    {"menu_with_5", [] { showMenu(5); }},
    {"menu_with_40", [] { showMenu(40); }},
    {"menu_of_a_long_name", [] { showMenu(40, ", and What Became of Everybody Who Has Ever Lived There 和所有人"); }},
    {"menu_with_a_squad",
     [] {
         // Join first, then pass on the news, then open the menu: this way the social part knows
         // of the squad when the menu is built.
         backend().people.joinSquad(5, "");
         tellNews();
         showMenu(23);
     }},
    {"menu_with_a_squad_of_a_long_name",
     [] {
         backend().people.joinSquad(12, "");
         tellNews();
         // Arranged before the menu opens and asks; the long name is put in by hand afterwards.
         backend().treat("squadInfo", {.cutOff = true});
         showMenu(40);
         GameQuitMenu::instance()->m_teamListModule->UpdateSquadName(
             "All Who Have Kept the Lamp of the Lighthouse Burning Since It Was Built 灯塔守护者's Group");
     }},
    {"menu_with_an_invitation",
     [] {
         // The news brings an invitation only, the player has not joined, so the menu shows the
         // question in place of a squad.
         backend().people.wantInSquad("13", 3);
         tellNews();
         showMenu(23);
     }},
    {"menu_of_a_private_room", [] { showPrivateRoom("ONLY_FRIEND"); }},
    {"private_room", [] { changePrivateRoom("ONLY_INVITE"); }},
    {"private_room_with_password",
     [] { changePrivateRoom("PASSWORD")->m_passwordInput->setText("sail around the world"); }},
    {"private_room_saved",
     [] {
         // The two tips come at once over the open menu, so the picture shows how they share the
         // space.
         showPrivateRoom("ONLY_INVITE");
         for (const char* tip : {"Change privacy success!", "PrivacyRoomSetName success!"})
             ToastMsgMgr::Instance()->ShowMsg(ToastTextTipData(localized(tip), EToastTipLevel::Warning));
     }},
    {"private_room_changed", [] { changePrivateRoom("ONLY_INVITE")->OnSetToNormalClicked(); }},
    {"friends", dialog(DialogViewConst::FriendInvitationDialog)},
    {"recommended",
     [] {
         const auto friends =
             DialogStack::Instance().Push<FriendInvitationDialog>(DialogViewConst::FriendInvitationDialog);
         // Gives the friends dialog time to settle before the click and leaves the recommended
         // list time to appear before the look.
         friends->after(0.2, [friends] { friends->OnRecommendButtonClicked(); });
     }},
    {"squad_invitations",
     [] {
         // Four invitations from squads of different sizes, all in one delivery of news, so the
         // dialog has a list to show.
         for (const auto& [leader, members] : {std::pair("13", 3), {"2", 4}, {"4", 1}, {"14", 2}})
             backend().people.wantInSquad(leader, members);
         tellNews();
         DialogStack::Instance().Push(DialogViewConst::SquadInvitationDialog);
     }},
    {"invitation", [] { invite(records::InviteType::ROOM_INVITATION); }},
    {"invitation_home", [] { invite(records::InviteType::HOMESTEAD_INVITATION); }},
    {"countdown",
     [] {
         // The player must be in a squad with a room before an invitation for the whole squad
         // leads to the countdown.
         backend().people.joinSquad(4, "market");
         invite(records::InviteType::SQUAD_ROOM_INVITATION);
     }},
    {"invitation_failed",
     [] {
         // The message has a place for a name, which is filled with a long one to try the width.
         MessageManager::Instance()->teamMessage()->m_standaloneImp->AddErrorMessage(
             stage::format(localized("error_code_1092"), "Maximiliane von Hohenfels"));
     }},
    {"chat",
     [] {
         const auto menu = app::UIMenu::instance();
         settings::runtimeValue().setRunning(true);
         // Sets by hand the two wishes that otherwise come from the engine, and updates the menu
         // at once so its bar is there before the lines arrive.
         menu->isShowSystemBar = menu->buttonActive = true;
         menu->SandboxUpdate();
         for (const char* line :
              {"Maya: The boat leaves in two minutes!", "陈雨桐：等等我，我还在灯塔上。",
               "Leo Fischer: Bring the ropes, and somebody please close the gate behind the goats this time",
               "Maya: [voice]"})
             MessagePreview::instance()->AddNewMessage("", line, 1, false);
     }},
    {"voice_buttons",
     [] {
         const auto voice = addFunctionButtons(GlobalGameobject::DialogCanvas()->object());
         // The buttons' parent is switched on by hand, as no voice chat is going on that would do
         // it.
         voice->SwitchButton->object()->parent()->setActive(true);
         voice->SetToastText();
         voice->ShowToast();
     }},
    {"long_message", [] { DialogManager::showDialog(longText(18), "OK", "Cancel", {}, {}); }},
    {"long_toast_dialog",
     [] {
         const auto icon = stage::loadAsset<stage::Sprite>("Textures/Ui/Refresh");
         ToastDialogManager::Instance()->AddToastDialogContent(longText(12), icon);
     }},
    {"long_box",
     [] {
         // Both the title and the text are longer than a line, so the box has to make room for
         // each.
         ToastBoxData box(longText(12), {}, {});
         box.Title = "An answer to all who have asked why this game is closed today";
         ToastMsgMgr::Instance()->ShowMsg(box);
     }},
    {"settings", dialog(DialogViewConst::SettingDialog)},
    {"settings_changed",
     [] {
         const auto settings = DialogStack::Instance().Push<SettingDialog>(DialogViewConst::SettingDialog);
         // Only changed and not confirmed: the picture is of the dialog with settings that differ
         // from those it opened with.
         settings->m_toggle->setOn(false);
         settings->m_buttons[2]->clicked();
     }},
    {"payment", dialog(DialogViewConst::PaymentDialog)},
    {"nickname", dialog(DialogViewConst::SetUserNickname)},
    {"nickname_sent",
     [] {
         // The answer is lost on purpose, so the dialog stays in the state between sending and
         // hearing back.
         backend().treat("queryMyself", {.lost = true});
         DialogStack::Instance().Push<SetUserNickname>(DialogViewConst::SetUserNickname)->StartSetUserInfo();
     }},
    {"update", dialog(DialogViewConst::UpdateRemindDialog)},
    {"choose_server",
     [] {
         std::string all;
         // Makes fourteen entries with a comma before each but the first. Entries 4, 8 and 12 get
         // the long name, and 3, 6, 9 and 12 are "test", so number 12 tries both together.
         for (int i = 1; i <= 14; ++i)
             all += stage::format(R"({0}{{"name": "{1} {2}", "env": "{3}"}})", i == 1 ? "" : ",",
                                  i % 4 ? "Europe 欧洲" : "The one where the long names of all regions are tried", i,
                                  i % 3 ? "prod" : "test");
         chooseServer(all.c_str());
     }},
    {"choose_server_by_hand",
     [] {
         // The second entry has no env, to show how the screen copes with a field left out.
         chooseServer(R"({"name": "Europe", "env": "prod"}, {"name": "Test"})");
         // Opened at once, so the look sees the list of backends spread out over the dialog.
         GlobalGameobject::DialogCanvas()->object()->componentBelow<UiChooseServerConfig>()->m_backend->open();
     }},
    {"connection_lost", closed(host::eNetworkCloseReason::kClientHeartbeat)},
    {"thrown_out", closed(host::eNetworkCloseReason::kSvrReplace)},
    {"hub_message",
     [] {
         addPlayerHubMessage(GlobalGameobject::ToastRoot())
             ->ShowMessage(localized("START_GAME_TIMEOUT") + " 游戏启动失败，请稍后再试。");
     }},
    {"toast",
     [] {
         // Goes through the function that the engine calls, so the way from the engine to the
         // toast is part of what is shown.
         engine::sMirelRenderApi::showToast.function(3, "Your reward is waiting on the home page. 你获得了新的奖励！");
     }},
    {"toast_dialog",
     [] { ToastDialogManager::Instance()->AddToastDialogContent(localized("You Got New Rewards!"), {}); }},
    {"tip",
     [] {
         ToastMsgMgr::Instance()->ShowMsg(
             ToastTextTipData(localized("key_inappropriate_text"), EToastTipLevel::Warning));
     }},
    {"box", [] { ToastMsgMgr::Instance()->ShowMsg(ToastBoxData(localized("key_replace_game"), {}, {})); }},
};

// Shows each on its own.
template <class Base> class Tour : public ScreensOn<Base> {
protected:
    // Prepares what the screens take for granted: a player who is one of the backend's own people,
    // a game flow and a running exchange of messages. The player is set before BeginRequest(),
    // which works on his behalf.
    Tour() {
        this->platform.facts.platform = stage::PlatformKind::iOS; // has the most of them
        records::DisplayUserInfo player;
        player.userID = backend().people.all.front().id;
        session().setUserInfo(player);
        // The manager only gets a pointer; the flow belongs to this fixture and must live as long
        // as the manager uses it.
        PlayerHubManager::Instance()->playGameSM = &m_play;
        m_play.squadPlay = true;
        MessageManager::Instance()->BeginRequest();
    }

    // Shows every screen in each language and size and calls look while it stands, then clears up.
    // The look gets a name that is unique within the tour, and the size in pixels.
    void tour(const std::function<void(const std::string& name, stage::Int2 screen)>& look) {
        using enum stage::Orientation;
        GlobalGameobject::UIRoot()->add<GameNetworkClose>();
        // Reserves a strip of 80 at one edge, so the safe area differs from the full screen.
        this->platform.screen.setHidden(0, 0, 0, 80);
        for (const char* language : {"en", "zh_CN"})
            for (const stage::Int2 size : {stage::Int2{720, 1560}, {1560, 720}, {1024, 768}, {800, 900}})
                for (const Screen& screen : screens) {
                    // SCREEN picks by any part of the name, so "menu" also finds "lobby_menu".
                    // Unset, it leaves nothing out, and it works for each test that uses the tour.
                    if (const char* wanted = std::getenv("SCREEN"); wanted && !strstr(screen.name, wanted)) continue;
                    // Language, size and direction are set and given a frame before the screen is
                    // built, as it lays itself out by them.
                    LocalizationManager::Instance()->OnNativeSetLanguage(language);
                    this->platform.screen.resize(size);
                    // English lies one way and Chinese the other, so both sides are covered
                    // without further rounds. The first letter is enough to tell "en" from
                    // "zh_CN".
                    if (size.x > size.y) // with the notch on either side
                        this->platform.screen.setOrientation(*language == 'e' ? landscapeRight : landscapeLeft);
                    this->step();
                    screen.show();
                    // Long enough for the screens' own delays of 0.2 and 0.55 seconds to have run.
                    pass(0.6);
                    // As in "menu_en_720". The width suffices to tell the sizes apart because all
                    // four differ in it.
                    look(stage::format("{0}_{1}_{2}", screen.name, language, size.x), size);
                    clear();
                }
    }

private:
    // Declared here so that it lives through the whole tour; PlayerHubManager holds its address.
    RecordedFlow m_play;

    void pass(double seconds) {
        // Many short frames in place of one long one, so that things started in one frame can go
        // on in the next.
        for (constexpr double frame = 0.1; seconds > 0; seconds -= frame) this->app.step(frame);
    }
    // Takes away everything a screen may have left, so each starts from the same state whatever
    // stood before. A screen that changes something new needs its counterpart here.
    void clear() {
        settings::runtimeValue().setRunning(false);
        if (MainCityManager::HasInstance()) MainCityManager::Instance()->OnLogout(); // he leaves the lobby
        backend().people.leaveSquad();
        // Leaving the squad changes only the backend; the social part learns of it through the
        // news.
        tellNews();
        // Invitations hang below a root of their own, so emptying the dialog stack does not reach
        // them.
        for (const auto& invitation : GlobalGameobject::InvitationRoot()->children()) stage::destroy(invitation);
        DialogStack::Instance().PopAll();
        ToastManager::Instance()->ClearAll();
        if (ToastDialogManager::HasInstance()) ToastDialogManager::Instance()->ClearAll();
        app::UIMenu::instance()->messagePreview->setActive(false);
        app::UIMenu::instance()->chatPanelButton->object()->setActive(false);
        // The box is closed through its button, as a player would do it.
        if (const auto box = GlobalGameobject::ToastRoot()->componentBelow<ToastBoxView>()) box->ClickConfirmBtn();
        // Lets whatever has been told to close finish before the rest is swept away.
        pass(1);
        // What was put on the canvases directly, such as the start screens, is not on the dialog
        // stack. It is switched off and not destroyed, as showLobby() goes on using its lobby.
        for (const auto& canvas : {GlobalGameobject::DialogCanvas()->object(), GlobalGameobject::ToastRoot()})
            for (const auto& left : canvas->children()) left->setActive(false);
    }
};
using Screens = Tour<AppTest>;
using ScreenPictures = Tour<PictureTest>;

} // namespace

// Looks at every text that is not empty: its letters must fit into its own rectangle, and the
// rectangle must lie within the safe area.
TEST_F(Screens, AreNeverCutOff) {
    tour([this](const std::string& name, stage::Int2) {
        // Read at each look, because size and direction change along the tour.
        const stage::Rect safe = platform.screen.safeArea();
        for (const auto& text : GlobalGameobject::UIRoot()->componentsBelow<stage::Text>()) {
            if (text->text().empty()) continue;
            const auto& shown = text->layout();
            // A text that shrinks to fit is cut off when characters are missing from its layout.
            // The layout holds one character more than is visible, so ten letters shown mean 10 +
            // 1 == 11. Other texts are judged by the height they want, with 1 allowed for
            // rounding.
            const bool fits = text->settings().bestFit ? shown.visible + 1 == int(shown.characters.size())
                                                       : text->preferredHeight() <= text->rect().size().y + 1;
            EXPECT_TRUE(fits) << name << ": " << text->text();
            // Inside a scroll view a text may lie off the screen, but it has already been checked
            // for fitting its own rectangle.
            if (text->object()->componentAbove<stage::ScrollView>()) continue; // the player gets there
            for (const stage::Vector3& corner : text->rect().worldCorners())
                EXPECT_TRUE(corner.x >= safe.x && corner.y >= safe.y && corner.x <= safe.max().x &&
                            corner.y <= safe.max().y)
                    << name << ": " << text->text();
        }
    });
}

// Games hear of fingers by themselves, through all that is not marked.
TEST_F(Screens, KeepTouchesFromTheGameBelow) {
    // Only needed for its raycast, which tells what lies under a point.
    const auto events = stage::newObject("events")->add<stage::EventSystem>();
    const auto isMarked = [](const auto& hit) {
        // The word template is needed since the type of hit is open here; without it the compiler
        // would read the bracket as a comparison.
        return bool(hit.object->template component<ui::ProtectUIPenetrate>());
    };
    tour([&](const std::string& name, stage::Int2 screen) {
        if (name.starts_with("start")) return; // there is no game yet
        for (const auto& part : GlobalGameobject::UIRoot()->componentsBelow<stage::Graphic>()) {
            const auto corners = part->rect().worldCorners();
            // Corners 0 and 2 lie across from each other, so half their sum is the middle, also of
            // a rotated part.
            const stage::Vector2 middle = (corners[0] + corners[2]).xy() / 2;
            // Parts whose middle is off the screen cannot be touched there, for example rows
            // further down a list.
            if (!stage::Rect{0, 0, float(screen.x), float(screen.y)}.contains(middle)) continue;
            const auto hits = events->raycast(middle);
            // Nothing hit is fine, as such a part does not catch fingers. If something is hit, one
            // marked object anywhere under the point is enough; it need not be the topmost.
            EXPECT_TRUE(hits.empty() || std::ranges::any_of(hits, isMarked)) << name << ": " << part->object()->name;
        }
    });
}

// Into the folder that SCREENS names, to be looked at; SCREEN leaves out those without this in their name.
TEST_F(ScreenPictures, AreSaved) {
    const char* folder = std::getenv("SCREENS");
    // Without a folder the test is skipped, so an ordinary run writes no files.
    if (!folder) GTEST_SKIP();
    tour([folder](const std::string& name, stage::Int2) {
        // The folder must exist already, as opening a stream creates no directories. Binary mode
        // keeps the bytes of the picture from being changed as line ends on Windows.
        std::ofstream(stage::format("{0}/{1}.png", folder, name), std::ios::binary)
            << stage::textOf(stage::toPng(*stage::captureScreen()));
    });
}
