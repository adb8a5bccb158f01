#include "client/demo/guest.h"
#include "app/lobby/main_city_manager.h"
#include "app/screens/custom_teleport_loading_image.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/download_slider.h"
#include "app/screens/global_gameobject.h"
#include "app/screens/set_user_nickname.h"
#include "app/screens/ui_player_hub_message.h"
#include "app/social/friend_invitation_dialog.h"
#include "app/social/game_quit_menu.h"
#include "app/social/notifications.h"
#include "app/social/private_room_setting_dialog.h"
#include "app/social/quit_dialogs.h"
#include "app/texts/localization_manager.h"
#include "client/demo/backend.h"
#include "client/global_ui.h"
#include "graphics/path_tracing/scene_manager.h"
#include "stage/device/platform.h"
#include "stage/scene/scenes.h"
#include "voxel/map/voxel_core.h"
#include "voxel/map/voxel_map.h"

namespace client {

using stage::Routine;

namespace {

// Some games bake their light, or build their ground, before the player's eyes, who sees how far it is.
bool isBeingMade() {
    const auto bake = PathTracing::SceneManager::Instance();
    const auto ground = stage::findComponent<voxel::VoxelCore>();
    const auto* const map = ground ? ground->GetCurrentVoxelMap() : nullptr;
    return (bake && bake->IsProcessing()) || (map && map->GetUpdateChunkListCount() > 0);
}

// Then the client does not get beyond its first screen.
bool lacksRoom() {
    const auto start = stage::findComponent<app::DownloadSlider>();
    return start && start->m_noSpaceWindow->object()->activeSelf();
}

// For what a tour need not sit through.
Routine<> passQuickly(double seconds) {
    const struct Haste {
        Haste() { stage::platform().clock.scale = 20; }
        ~Haste() { stage::platform().clock.scale = 1; }
    } haste;
    co_await stage::seconds(seconds);
}

stage::Ref<stage::Button> buttonOfGame(std::string_view says) {
    for (const auto& button : stage::findComponents<stage::Button>())
        if (const auto text = button->object()->componentBelow<stage::Text>(); text && text->text() == says)
            return button;
    throw stage::NotFound(stage::format("no button says {0}", says));
}

} // namespace

Routine<> Guest::only(std::string game) {
    co_await waitFor([this] { return isInHub() || lacksRoom() || phone->game(); });
    if (phone->game()) { // the client has begun with a map by itself
        game = phone->game()->id;
        co_await waitFor([this] { return plays() || isInHub(); });
        if (plays()) reached(game + " runs");
    } else {
        co_await enter(game);
    }
    if (!plays()) co_return giveUp(refusal());
    co_await stay(phone->game()->seconds);
    m_done = true;
}

Routine<> Guest::enter(std::string game) {
    co_await openHub();
    co_await waitFor([&] { return bool(phone->page->card(game)); }); // without a login there are no games
    co_await layout();
    phone->page->scrollTo(phone->page->card(game));
    co_await tap(phone->page->card(game));
    reached(game + " is tapped");
    co_await stage::nextFrame(); // the phone is turned
    if (phone->page->view() == HubPage::View::waiting) co_await show(game + "-waiting");
    co_await waitFor([this] { return plays() || isInHub() || phone->page->messageButton(); });
    reached(plays() ? game + " runs" : refusal());
    co_await stage::endOfFrame();
    if (plays()) reached("the first picture of it is drawn");
}

Routine<> Guest::stay(double seconds) {
    co_await stage::seconds(seconds);
    co_await stage::until([] { return !isBeingMade(); });
}

std::string Guest::refusal() const {
    const auto banner = stage::findComponent<app::UiPlayerHubMessage>(true);
    return phone->page->messageButton() || !banner ? phone->page->message() : banner->m_messageText->text();
}

Routine<> Guest::openHub() {
    co_await waitFor([this] { return isInHub() || lacksRoom(); });
    if (lacksRoom()) {
        co_await look("no-room", 0);
        co_return giveUp("the disk is nearly full");
    }
    reached("the page of games is open");
}

template <class T> Routine<stage::Ref<T>> Guest::see() {
    co_await waitFor([] { return bool(stage::findComponent<T>()); });
    co_return stage::findComponent<T>();
}

Routine<> Guest::waitFor(std::function<bool()> event) {
    static constexpr double timeOut = 20;
    auto givingUp = after(timeOut, [this] { giveUp(stage::format("nothing came for {0} seconds", timeOut)); });
    co_await stage::until(std::move(event));
    givingUp.stop();
}

Routine<> Guest::tour() {
    constexpr double glance = 0.3;

    co_await openHub();
    phone->wishes->forgetAnswers(); // each tour shows the same
    co_await lookAtStart();
    co_await look("games", glance);
    for (const Game& game : phone->games) {
        co_await enter(game.id);
        co_await stay(game.visit);
        co_await look(game.id, glance);
        if (game.losesLine) {
            co_await passQuickly(26); // it holds for half a minute
            co_await waitFor([this] { return bool(phone->page->messageButton()); });
            co_await look("lost-line", glance);
        }
        if (plays() && meetsOthers) co_await meetOthers(game.id);
        co_await goBack();
    }
    co_await openHub();
    co_await look("games-again", glance);
    co_await changeLanguage();
    co_await chooseName();
    co_await lookAtLobby();
    m_done = true;
}

// Where nothing is downloaded, the client's first screen is gone after a frame.
Routine<> Guest::lookAtStart() {
    const auto canvas = addCanvas("Start", aboveGames, object());
    app::addDownloadSlider(canvas->object());
    co_await look("start", 0.3);
    stage::destroy(canvas->object());
}

// For a look at the page of games.
Routine<> Guest::changeLanguage() {
    const std::string& present = app::LocalizationManager::Instance()->currentLanguage;
    const std::string own = present;
    phone->speak(own == app::LocalizationManager::LANGUAGE_ZH ? "en" : app::LocalizationManager::LANGUAGE_ZH);
    co_await look("another-language", 0.3);
    phone->speak(own);
    co_await waitFor([&] { return present == own; });
}

// As new players do where the hub is not the phone's.
Routine<> Guest::chooseName() {
    const auto dialog = app::DialogStack::Instance().Push<app::SetUserNickname>(app::DialogViewConst::SetUserNickname);
    co_await look("nickname", 0.3);
    co_await write(dialog->m_name, "Robin");
    co_await look("keyboard", 0.3);
    co_await tap(phone->keyboard->key(Keyboard::enter));
    co_await tap(dialog->m_confirm);
    co_await waitFor([dialog] { return !dialog; });
}

// What comes over a game from other players, and from the phone, each thing in one of the games.
Routine<> Guest::meetOthers(std::string game) {
    constexpr double moment = 0.7;
    People& people = stage::ofApp<Backend>().people;
    if (game == "lighthouse") {
        people.wantInSquad("13", 3);
        co_await lookAtMenu("squad-invitation");
    } else if (game == "market") {
        people.invite(records::InviteType::ROOM_INVITATION, "11", "hill_village");
        const auto invitation = co_await see<app::NotificationDialog>();
        co_await look("invitation", moment);
        co_await tap(invitation->m_nope);
        co_await lookAtMenu("players");
    } else if (game == "windmill") {
        // On Android the phone shows the chat.
        stage::platform().facts.platform = stage::PlatformKind::iOS;
        for (const char* line :
             {"Maya: Who turns the sails?", "Leo Fischer: The wind, if you wait long enough", "陈雨桐：哈哈"})
            people.say(line);
        co_await look("chat", moment);
        stage::platform().facts.platform = stage::PlatformKind::android;
    } else if (game == "greenhouse") {
        co_await lookAtMenu("squad");
        // He goes along, or it would take him out of the hub.
        const std::string next = "windmill";
        people.joinSquad(4, next);
        people.invite(records::InviteType::SQUAD_ROOM_INVITATION, "2", next);
        co_await see<app::SquadInviteNotification>();
        co_await look("squad-moves-on", moment);
        co_await waitFor([=, this] { return plays() && phone->game()->id == next; });
    } else if (game == "kiosk") {
        co_await tap(buttonOfGame("Take a photo"));
        co_await waitFor([this] { return bool(phone->wishes->allow()); });
        co_await look("photo", moment);
        co_await tap(phone->wishes->allow());
        co_await stage::seconds(moment); // until its veil is gone
        co_await tap(buttonOfGame("Apricot"));
        co_await tap(buttonOfGame("Order"));
        co_await look("order", 0.1);
    } else if (game == "regatta") {
        co_await tap(buttonOfGame("Set sail"));
        co_await turnPhone();
        co_await lookAtMenu("private-room");
    } else if (game == "maze") {
        tapTwice();
        co_await look("whole-maze", 2 * moment);
    } else if (game == "lane") {
        const auto ride = stage::findComponent<app::CustomTeleportLoadingImage>();
        co_await waitFor([&] { return ride->CustomBgObject->active(); });
        co_await look("last-bus", 0);
        co_await waitFor([&] { return !ride->CustomBgObject->active(); });
        co_await look("last-stop", moment);
    }
}

// From here on he plays on a phone with a notch.
Routine<> Guest::turnPhone() {
    constexpr float aLittle = -25, halfAround = 180;
    phone->handset->addNotch();
    phone->handset->turn(aLittle);
    co_await look("helm", 2);
    phone->handset->turn(halfAround - aLittle);
    co_await look("turned-over", 1);
}

Routine<> Guest::lookAtMenu(std::string name) {
    constexpr double answers = 1.5; // from the backend
    co_await tap(app::UIMenu::instance()->menuButton->object()->component<stage::Button>());
    co_await look("menu-" + name, answers);
    if (name == "players") {
        co_await tap(app::GameQuitMenu::instance()->m_currentPlayersPool.at("2")->m_button);
        co_await waitFor([this] { return phone->card->isShown(); });
        co_await look("player-card", 0.3);
        co_await tap(app::GameQuitMenu::instance()->m_closeButton); // beside the card, which alone it closes
        co_await tap(app::GameQuitMenu::instance()->m_inviteButton);
        co_await look("friends", answers);
        co_await tap((co_await see<app::FriendInvitationDialog>())->m_close);
    } else if (name == "private-room") {
        co_await changeRoom();
    }
    co_await tap(app::GameQuitMenu::instance()->m_closeButton);
}

// No button of this client leads there yet, and its engine knows no lobby: the guest speaks for both.
Routine<> Guest::lookAtLobby() {
    constexpr double glance = 0.3;
    const auto lobby = app::addMainCity(app::GlobalGameobject::MenuCanvas()->object());
    lobby->OnLoginSuccess();
    lobby->StartMainCity();
    co_await waitFor([lobby] { return lobby->state() == app::MainCityManager::eStates::kJoinRequestSuccess; });
    lobby->OnPlayGameEvent(host::eEventType::kDownloadGame, 37, {});
    co_await look("lobby", glance);
    lobby->OnPlayGameEvent(host::eEventType::kDownloadGameFailed, 0, {});
    co_await look("lobby-failed", glance);
    lobby->OnPlayGameEvent(host::eEventType::kQuitGame, 0, {});
}

Routine<> Guest::changeRoom() {
    co_await tap(app::GameQuitMenu::instance()->privateRoomSettingButton);
    const auto dialog = co_await see<app::PrivateRoomSettingDialog>();
    co_await tap(dialog->m_buttons.back());
    co_await layout(); // it empties the field
    co_await write(dialog->m_passwordInput, "spinnaker7");
    co_await look("password", 0.3);
    co_await tap(phone->keyboard->key(Keyboard::done));
    co_await look("room-settings", 0.7);
    co_await tap(dialog->m_doneButton);
    co_await tap(dialog->m_alertDialogConfirmBtn);
    co_await look("room-changed", 0.5);
}

Routine<> Guest::look(std::string name, double seconds) {
    co_await stage::seconds(seconds);
    co_await show(std::move(name));
}

// The phone puts its own things on the picture when the frame is over.
Routine<> Guest::show(std::string name) {
    co_await stage::endOfFrame();
    co_await stage::nextFrame();
    saw(name);
}

// The phone may have been turned, and then its page is laid out anew.
Routine<> Guest::layout() {
    co_await stage::nextFrame();
    co_await stage::endOfFrame();
}

Routine<> Guest::tap(stage::Ref<stage::Selectable> control) {
    co_await layout();
    if (!control) co_return;                             // it has gone meanwhile
    const auto corners = control->rect().worldCorners(); // on the screen, in pixels
    stage::Touch finger{.position = ((corners[0] + corners[2]) / 2).xy() / stage::platform().screen.scale()};
    stage::platform().input.touch(finger);
    co_await stage::nextFrame();
    finger.phase = stage::TouchPhase::ended;
    stage::platform().input.touch(finger);
    co_await stage::nextFrame();
}

// Too fast for some devices to draw a picture in between.
void Guest::tapTwice() {
    stage::Screen& screen = stage::platform().screen;
    const stage::Vector2 middle{float(screen.size().x) / 2, float(screen.size().y) / 2};
    for (const auto phase :
         {stage::TouchPhase::began, stage::TouchPhase::ended, stage::TouchPhase::began, stage::TouchPhase::ended})
        stage::platform().input.touch({.position = middle / screen.scale(), .phase = phase});
}

Routine<> Guest::write(stage::Ref<stage::InputField> field, std::string text) {
    const auto keyboard = phone->keyboard;
    co_await tap(field);
    co_await waitFor([=] { return keyboard->isShown(); });
    for (std::size_t left = field->text().size(); left > 0; --left) co_await tap(keyboard->key(Keyboard::erase));
    for (const char letter : text) {
        const char small = stage::toLower({&letter, 1})[0];
        if (small != letter) co_await tap(keyboard->key(Keyboard::shift));
        co_await tap(keyboard->key(char32_t(small)));
    }
}

// From a message there is only one way on. The back key closes what lies over the game, and is then asked whether he
// means it. Where he is still not in the hub after a while, he tries again.
Routine<> Guest::goBack() {
    constexpr double patience = 3;
    const stage::Clock& clock = stage::platform().clock;
    const auto isBack = [this] { return isInHub() && !phone->page->messageButton(); };
    const auto dialogs = [] { return app::PlayerHubUiManager::Instance()->dialogBackActions.size(); };
    while (!isBack()) {
        co_await layout(); // what he has just tapped may close something
        const auto question = stage::findComponent<app::QuitGameDialog>();
        const bool leaves = bool(question);
        const std::size_t before = dialogs();
        if (const auto allow = phone->wishes->allow()) {
            co_await tap(allow);
        } else if (const auto button = phone->page->messageButton()) {
            co_await tap(button);
        } else if (leaves) {
            co_await tap(question->m_positiveButton);
        } else {
            stage::platform().input.press(stage::Key::escape);
            co_await stage::nextFrame();
            stage::platform().input.release(stage::Key::escape);
            co_await stage::nextFrame();
        }
        co_await stage::until([=, &clock, end = clock.time + patience] {
            return isBack() || (!leaves && dialogs() != before) || clock.time >= end;
        });
    }
}

} // namespace client
