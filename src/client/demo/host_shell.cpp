/*
 * Plays the phone app's side of the talk with the client: it signs a player in, shows him games,
 * and exchanges named messages that carry JSON. playHostShell prepares settings and engine, makes
 * the shell and hands over the login; onWake builds the page with its companions and subscribes to
 * what the client tells. After that play sends a request, and receive turns the replies into views
 * of the page. These steps share m_game, the game under way: openHub empties it, and until then
 * further taps start nothing. m_clientWaits notes whether closing a message owes the engine an
 * answer.
 */
#include "client/demo/host_shell.h"
#include "app/play/play_codes.h"
#include "app/play/player_hub_manager.h"
#include "app/screens/screen_orientation_controller.h"
#include "app/shell/native_messages.h"
#include "app/shell/native_player_hub_monitor.h"
#include "app/shell/platform_channel.h"
#include "app/shell/ui_track.h"
#include "app/social/im_manager.h"
#include "app/social/team_invitation_message.h"
#include "bridge/native_library.h"
#include "client/demo/backend.h"
#include "client/demo/words.h"
#include "client/global_ui.h"
#include "host/sandbox_manager.h"
#include "native/engine/control.h"
#include "protocol/messages.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/core/files.h"
#include "stage/core/json.h"
#include "stage/device/host_shell.h"
#include "stage/device/platform.h"
#include "stage/scene/layers.h"
#include <filesystem>

namespace client {

using app::eEngineMessage;
using app::eNativeMessage;
using app::NativePlayerHubMonitor;
using app::ScreenOrientationController;
using stage::Json;
using stage::OptText;

namespace {

// Stands in where an id matches nothing in the list, so that titles and dialogs still have
// something to name.
const Game unlisted{.title = "The game"};

// Dialogs come through it, and so does what the player answers.
standin::Control& engine() { return *bridge::Entry("standinControl").call<standin::Control*>(); }

People& people() { return stage::ofApp<Backend>().people; }

// The result points into the message's own bytes, so it must not be kept longer than they are.
// Null when the message has other content, or content that holds no dialog.
const protocol::sDialogMessage* dialogIn(const stage::Bytes& message) {
    const auto* content = protocol::GetsAsyncProtocol(message.data())->content_as_sFlatBufferMessage();
    return content ? content->param_as_sDialogMessage() : nullptr;
}

// What the client asks of the phone's app itself.
std::shared_ptr<stage::HostObject> sdkClass(const std::string& edition) {
    // Two objects, as in Java: the type answers the static calls, and the instance that
    // getInstance returns carries the fields. The lambda holds the instance, so it lives as long
    // as the type's method does.
    const auto object = std::make_shared<stage::HostObject>(), type = std::make_shared<stage::HostObject>();
    object->fields = {{"m_androidId", stage::platform().facts.deviceId}, {"m_product", edition}};
    type->methods["getInstance"] = [object](const auto&) { return stage::Value(object); };
    type->methods["GetFreeDiskSpace"] = [](const auto&) {
        const auto room = std::filesystem::space(stage::platform().facts.persistentFolder);
        // Counts in decimal megabytes and drops the rest: 5,300,900,000 free bytes become 5300.
        return stage::Value(std::int64_t(room.available / 1'000'000));
    };
    return type;
}

} // namespace

void HostShell::onWake() {
    object()->staysLoaded = true;
    object()->layer = stage::layerNumber("UI");
    page = addCanvas("Hub", aboveGames, object())->object()->add<HubPage>();
    page->chosen.add({this, &HostShell::play});
    page->left.add({this, &HostShell::goBack});
    page->messageClosed.add({this, &HostShell::onMessageClosed});
    keyboard = stage::newObject("Keyboard", object())->add<Keyboard>();
    chat = stage::newObject("Chat", object())->add<Chat>();
    card = stage::newObject("Card", object())->add<PlayerCard>();
    wishes = stage::newObject("Wishes", object())->add<Wishes>();
    handset = stage::newObject("Handset", object())->add<Handset>();

    // Subscribed before playHostShell passes on the login, so nothing that the monitor tells after
    // it is missed.
    const auto client = NativePlayerHubMonitor::Instance();
    client->onReadyEvent.add({this, &HostShell::onReady});
    client->onOtherMessage.add({this, &HostShell::receive});
    settings::runtimeValue().OnRunningStateChanged.add({this, &HostShell::onRunningStateChanged});
}

void HostShell::onUpdate() {
    app::MessageManager::Instance()->teamMessage()->ProcessJsonData(people().news());
    // Games are filled in together with the page's head, and only when somebody signs in. Without
    // this test greet would reach for a name label that fill has not made.
    if (!games.empty()) page->greet(people().all.front().name);
    if (page->messageButton() || card->isShown() || wishes->allow()) keyboard->close(); // it would lie over them
    if (stage::platform().input.wentDown(stage::Key::escape)) goBack();
}

void HostShell::onReady() {
    openHub();
    const settings::Setting& set = settings::setting();
    // Both are needed, the local test and a map's name; otherwise the player stays in the hub.
    if (set.isLocalTest && stage::hasText(set.localTestMap)) run(followMap(*set.localTestMap));
}

// The client begins with it by itself, and does not tell the phone.
stage::Routine<> HostShell::followMap(std::string map) {
    // A map that is not listed gets its id as its title, so the waiting page has something to
    // show.
    const auto known = std::ranges::find(games, map, &Game::id);
    m_game = known == games.end() ? Game{.id = map, .title = map} : *known;
    ScreenOrientationController::Instance()->SetLandscapeOrientation();
    page->showWaiting(*m_game);
    // On the heap, because the two callbacks write them while the wait below reads its own copies
    // of the pointers.
    const auto failed = std::make_shared<bool>(false), left = std::make_shared<bool>(false);
    const stage::Callback<const host::SandboxEventLoadGameFailed&> failure([failed](const auto&) { *failed = true; });
    const stage::Callback<const host::SandboxEventQuitGame&> leaving([left](const auto&) { *left = true; });
    const auto host = host::SandboxManager::instance();
    host->loadGameFailedHandler.add(failure);
    host->sandboxQuitHandler.add(leaving);
    // Ends at the first of three: the load failed, the player left, or the game runs.
    co_await stage::until([=] { return *failed || *left || settings::runtimeValue().isRunning(); });
    // Both are taken off whatever the outcome, or each later failure would still call the
    // callbacks of this start.
    host->loadGameFailedHandler.remove(failure);
    host->sandboxQuitHandler.remove(leaving);
    if (!*failed && !*left) co_return page->hide();
    // Before openHub, which empties m_game: the dialog takes the game's name from there. A player
    // who left by himself gets no dialog.
    if (*failed) showDialog({});
    // showDialog has just set it, but this failure came from the sandbox's handler and no dialog
    // of the client waits. Left true, the OK button would ask the engine to leave.
    m_clientWaits = false;
    openHub();
}

void HostShell::openHub() {
    // From here on play accepts a tap again.
    m_game.reset();
    people().leaveSquad();
    ScreenOrientationController::Instance()->SetPortraitOrientation();
    page->showGames();
}

// The client says later that the player is back: the backend hears it first. Only its background would show until then.
void HostShell::onRunningStateChanged(bool running) {
    if (running && m_game) page->hide(); // of a game without a room the client says no more
    // A game that stops while the page still shows something is left to the messages in receive.
    // If he was playing, the games come back at once, but m_game stays until msg_game_stop leads
    // to openHub; a tap in between does nothing.
    if (running || !plays()) return;
    page->showGames();
    chat->offer("");
}

// Invitations lead to games that were not tapped here, and to homes that are not listed.
void HostShell::followTo(const OptText& game) {
    // An absent id equals no listed one, so it ends as unlisted too.
    const auto next = std::ranges::find(games, game, &Game::id);
    m_game = next == games.end() ? unlisted : *next;
}

void HostShell::lieOnDesk() {
    // Beyond hiding it, this stops its onUpdate, and its onDisable gives the touches back to the
    // client.
    keyboard->object()->setActive(false);
    run(lie());
}

// Runs without end. It looks again after each frame because openHub asks for portrait each time;
// the next round lays the picture down again. A running game is left alone, so it may stand.
stage::Routine<> HostShell::lie() {
    const stage::Screen& screen = stage::platform().screen;
    for (;; co_await stage::endOfFrame()) {
        const bool stands = quarterTurns(screen.orientation()) % 2 == 0;
        if (stands && !settings::runtimeValue().isRunning())
            ScreenOrientationController::Instance()->SetLandscapeOrientation();
    }
}

// Goes the same way as a tap on the card, once the games are shown. An id that is not listed
// starts nothing.
stage::Routine<> HostShell::beginWith(std::string game) {
    co_await stage::until([this] { return page->view() == HubPage::View::games; });
    const auto wanted = std::ranges::find(games, game, &Game::id);
    if (wanted != games.end()) play(*wanted);
}

// Games lie on their side, until they say otherwise.
void HostShell::play(const Game& game) {
    // One game at a time: a second tap, or one before the last game has been cleared away, is
    // dropped.
    if (m_game) return;
    m_game = game;
    ScreenOrientationController::Instance()->SetLandscapeOrientation();
    page->showWaiting(game);
    // Before the request goes out, so the backend already knows the squad when the client begins
    // with it.
    if (!game.squad.empty()) people().joinSquad(4, game.id);
    records::SquadPlayGameEvent request; // a team game's is the same without a squad
    request.squadID = game.squad;
    request.gameInfo = game.info();
    request.uiStack = app::UiAction::CreatePageStack("games");
    NativePlayerHubMonitor::Instance()->SendNativeMessage(game.squad.empty() ? eNativeMessage::msg_native_play_team_game
                                                                             : eNativeMessage::msg_native_play_squad,
                                                          stage::toJson(request).write());
}

// Takes away one thing per call, from the top down, and stops at the first that was there. With
// card and chat both open, the first call closes the card and the next one the chat. In the hub
// with nothing open it does nothing.
void HostShell::goBack() {
    if (wishes->allow()) return; // he has to answer
    if (keyboard->close()) return;
    if (page->messageButton()) return page->closeMessage();
    if (card->close() || chat->close()) return;
    if (m_game) NativePlayerHubMonitor::Instance()->SendNativeMessage(eNativeMessage::msg_native_on_back_press, {});
}

void HostShell::receive(const std::string& msg, const OptText& info) {
    // Start, running and stop each clear what lay over the old state. The flag is emptied before
    // the message closes, so onMessageClosed finds it false and sends no answer.
    for (const auto change :
         {eEngineMessage::msg_game_start, eEngineMessage::msg_game_running, eEngineMessage::msg_game_stop}) {
        if (msg != nameOf(change)) continue;
        card->close();
        // From here on what the client waits for an answer to is past, and an answer would end the next game.
        if (std::exchange(m_clientWaits, false)) page->closeMessage();
    }
    if (msg == nameOf(eEngineMessage::msg_player_show)) showCard(textOf(Json::parse(info.value_or("{}"))["userId"]));
    if (msg == nameOf(eEngineMessage::msg_player_close)) card->close();
    if (msg == nameOf(eEngineMessage::msg_save2Album)) wishes->saveToAlbum(Json::parse(info.value_or("{}")));
    if (msg == nameOf(eEngineMessage::msg_game_start)) {
        // The room knows best which game it is. Without one, a waiting page means that m_game was
        // set by whoever showed it, and it is kept.
        const auto room = app::PlayerHubManager::Instance()->currentRoomInfo();
        if (room && room->placeInfo)
            followTo(room->placeInfo->gameID);
        else if (page->view() != HubPage::View::waiting)
            m_game = unlisted; // nobody has tapped it here, and where it leads is not known yet
        // Never empty here: two branches set it, and in the third the waiting view is up, which is
        // shown only after m_game was set and which openHub takes away.
        page->showWaiting(*m_game);
    }
    if (msg == nameOf(eEngineMessage::msg_game_running)) {
        followTo(textOf(Json::parse(info.value_or("{}"))["placeInfo"]["gameID"]));
        page->hide();
    }
    if (msg == nameOf(eEngineMessage::msg_game_stop)) openHub();
    if (msg == nameOf(eEngineMessage::msg_error)) {
        // The info is copied into the lambda, since the text is asked for again after this call
        // has returned. m_clientWaits is not set, so the message needs no answer.
        page->showMessage([] { return say("This game cannot be played"); }, [info] { return info.value_or(""); });
        openHub();
    }
    if (msg == nameOf(eEngineMessage::msg_game_incompatible)) {
        page->showMessage([] { return say("This game is too new"); },
                          [] { return say("It was made for a newer version of the app. Update it to play."); });
        openHub();
    }
}

// Games can name anybody, also who does not exist.
void HostShell::showCard(const std::string& user) {
    // A user who is not among the people shows no card at all; one whose game is not listed gets a
    // card without a game.
    const auto person = std::ranges::find(people().all, user, &Person::id);
    if (person == people().all.end()) return;
    const auto game = std::ranges::find(games, people().gameOf(*person), &Game::id);
    card->show(*person, people().picture(person->id), game == games.end() ? std::nullopt : std::optional(*game));
}

void HostShell::showDialog(const OptText& code) {
    // A copy, because the texts are formatted anew for another language, when m_game may already
    // be empty. Titles and texts are kept as bare pointers, so they must be literals.
    const Game game = m_game.value_or(unlisted);
    const auto tell = [&](const char* title, const char* text) {
        page->showMessage([=] { return stage::format(say(title), game.name()); },
                          [=] { return stage::format(say(text), game.name()); });
    };
    m_clientWaits = true;
    // The lost line comes first, as it explains more than a full game does. For a game named Maze
    // that is full, the title becomes "Maze is full".
    if (code == app::UtilErrorCode::CODE_NETWORK_ERROR)
        tell("The line is lost", "{0} no longer answers.");
    else if (game.isFull())
        tell("{0} is full", "Try again when somebody has left.");
    else
        tell("{0} did not start", "It may be out of order. Try another game.");
}

void HostShell::onMessageClosed() {
    // Exchanged and not just read, so one dialog gets one answer. Messages that the shell shows by
    // itself leave the flag false and do not reach the engine.
    if (std::exchange(m_clientWaits, false)) engine().askToLeave();
}

void HostShell::speak(const std::string& language) {
    const Json change = Json::object({{"appLanguage", language}, {"osLanguage", language}});
    NativePlayerHubMonitor::Instance()->SendNativeMessage(eNativeMessage::msg_native_on_language_change,
                                                          change.write());
}

void HostShell::keepMeshes() { engine().set(nullptr, "keepsMeshes", true); }

stage::Ref<HostShell> playHostShell(const std::string& edition) {
    stage::platform().hostShell->classes[app::AndroidSandboxSDK::CLASS_NAME] = sdkClass(edition);

    const std::string demo = stage::platform().facts.assetFolder + "/demo/";
    settings::Setting& set = settings::setting();
    set.SimulateHostShell = true;
    // A configuration that is already set wins over the demo's file.
    if (!set.currentServerConfig) set.currentServerConfig = stage::readText(demo + "server.json");

    // Handed over as a function, since the length of a frame changes; the folders below are fixed
    // values.
    engine().set(nullptr, "secondsOfFrame", [](const auto&) { return stage::platform().clock.delta; });
    engine().set(nullptr, "resourceFolder", settings::runtimeValue().StartupResPath());
    engine().set(nullptr, "getFrameNetworkDataOutputDir", settings::runtimeValue().StoragePath + "/Figures");
    const auto shell = stage::newObject("HostShell")->add<HostShell>();
    engine().shell([shell](const stage::Bytes& message) {
        // The shell is tested too, as the engine may keep this callback longer than the shell
        // lives.
        const auto* dialog = dialogIn(message);
        if (shell && dialog) shell->showDialog(protocol::readText(dialog->code()));
    });
    app::IMManager::Instance()->Connect();
    const auto login = Json::parse(stage::readText(demo + "login.json"));
    // The shell is returned with no games and an unfilled page, which onUpdate allows for.
    if (!login["userInfo"].present()) return shell; // nobody signs in
    auto reply = login.as<records::LoginReply>();
    if (set.localUserId) reply.userInfo->userID = *set.localUserId;
    if (set.localClientName) reply.userInfo->name = *set.localClientName;
    reply.svrInfo = {stage::platform().clock.wallTime() / 1000, ""};
    shell->games = demoGames(stage::platform().facts.assetFolder);
    shell->page->fill(shell->games);
    // onUpdate greets with the first person's name, so the login's name has to be put there. It is
    // read before the reply is moved away below.
    people().all.front().name = reply.userInfo->name.value_or("");
    NativePlayerHubMonitor::Instance()->SetLoginResult(std::move(reply));
    return shell;
}

} // namespace client
