// Every screen, held upright and lying, in both languages: nothing may be cut off. With SCREENS=folder it also saves
// what a player sees there, to be looked at.
#include "app/screens/dialog_stack.h"
#include "app/screens/game_network_close.h"
#include "app/screens/game_quit_menu.h"
#include "app/screens/toast_dialog.h"
#include "app/screens/toast_manager.h"
#include "app/screens/toast_msg_mgr.h"
#include "app/screens/ui_player_hub_message.h"
#include "host/global_gameobject.h"
#include "screens_test.h"
#include "stage/graphics/image_codec.h"
#include <fstream>

using namespace app;
using host::GlobalGameobject;
using stage::Ref;

namespace {

using ScreenPictures = ScreensOn<PictureTest>;

void showMenu(int players) {
    const auto menu = DialogStack::Instance().Push<GameQuitMenu>(DialogViewConst::GameQuitMenu);
    menu->m_gameTitle->setText("The Lighthouse at the End of the World 灯塔");
    std::vector<GameQuitMenu::PlayerInfo> all;
    for (int i = 0; i < players; ++i) all.push_back({stage::format("{0}", i), "", "", ""});
    menu->SetCurrentPlayers(all);
}
auto dialog(const DialogViewInfo& info) {
    return [&info] { DialogStack::Instance().Push(info); };
}
auto closed(host::eNetworkCloseReason reason) {
    return [reason] { GlobalGameobject::UIRoot()->component<GameNetworkClose>()->showDialog(reason, {}, {}); };
}

struct Screen {
    const char* name;
    std::function<void()> show;
};
const Screen screens[] = {
    {"quit_game", dialog(DialogViewConst::QuitGameDialog)},
    {"quit_app", dialog(DialogViewConst::QuitGameDialogBg)},
    {"menu", [] { showMenu(0); }},
    {"menu_with_5", [] { showMenu(5); }},
    {"menu_with_40", [] { showMenu(40); }},
    {"settings", dialog(DialogViewConst::SettingDialog)},
    {"payment", dialog(DialogViewConst::PaymentDialog)},
    {"update", dialog(DialogViewConst::UpdateRemindDialog)},
    {"connection_lost", closed(host::eNetworkCloseReason::kClientHeartbeat)},
    {"thrown_out", closed(host::eNetworkCloseReason::kSvrReplace)},
    {"hub_message",
     [] {
         addPlayerHubMessage(GlobalGameobject::ToastRoot())
             ->ShowMessage(localized("START_GAME_TIMEOUT") + " 游戏启动失败，请稍后再试。");
     }},
    {"toast",
     [] {
         ToastManager::Instance()->AddToast(
             {"Textures/Ui/Circle", localized("home_page_prize") + " They wait at home. 你获得了新的奖励！", "", 20});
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

void expectWhole(const std::string& name, stage::Int2 screen) {
    for (const auto& text : GlobalGameobject::UIRoot()->componentsBelow<stage::Text>()) {
        if (text->text().empty()) continue;
        EXPECT_LE(text->preferredHeight(), text->rect().size().y + 1) << name << ": " << text->text();
        for (const stage::Vector3& corner : text->rect().worldCorners())
            EXPECT_TRUE(corner.x >= 0 && corner.y >= 0 && corner.x <= float(screen.x) && corner.y <= float(screen.y))
                << name << ": " << text->text();
    }
}

} // namespace

TEST_F(ScreenPictures, NothingIsCutOff) {
    const char* folder = std::getenv("SCREENS");
    GlobalGameobject::UIRoot()->add<GameNetworkClose>();
    step();
    for (const char* language : {"en", "zh_CN"})
        for (const stage::Int2 size : {stage::Int2{720, 1560}, {1560, 720}, {1024, 768}})
            for (const Screen& screen : screens) {
                LocalizationManager::Instance()->OnNativeSetLanguage(language);
                platform.screen.resize(size);
                step();
                screen.show();
                wait(0.6);
                const std::string name = stage::format("{0}_{1}_{2}", screen.name, language, size.x);
                expectWhole(name, size);
                if (folder)
                    std::ofstream(stage::format("{0}/{1}.png", folder, name), std::ios::binary)
                        << stage::textOf(stage::toPng(*stage::captureScreen()));
                DialogStack::Instance().PopAll();
                ToastManager::Instance()->ClearAll();
                if (ToastDialogManager::HasInstance()) ToastDialogManager::Instance()->ClearAll();
                if (const auto box = GlobalGameobject::ToastRoot()->componentBelow<ToastBoxView>()) {
                    box->ClickConfirmBtn();
                    wait(0.3);
                }
                for (const auto& canvas : {GlobalGameobject::DialogCanvas()->object(), GlobalGameobject::ToastRoot()})
                    for (const auto& left : canvas->children()) left->setActive(false);
            }
}
