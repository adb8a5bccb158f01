// What the hub's web pages can ask of the client.
#include "app/play/avatar_player_hub.h"
#include "app/play/player_hub_manager.h"
#include "app/screens/player_hub_ui_manager.h"
#include "app/shell/native_dialog_helper.h"
#include "app/shell/native_messages.h"
#include "app/shell/native_player_hub_monitor.h"
#include "app/shell/session.h"
#include "app/social/function_button_controller.h"
#include "app/social/web/ui_login.h"
#include "bindings/host_api/classes.h"
#include "foundation/command_queue.h"
#include "settings/setting.h"
#include "settings/util.h"
#include "stage/core/log.h"

namespace app {

using namespace records;
using foundation::MirelApiCallingManager;
using stage::Json;

namespace {

// A text may come as it is, or as JSON.
std::string textIn(const Json& arguments) {
    const Json& payload = arguments[0];
    // Anything but text becomes empty. A text that holds a JSON string is unwrapped, so "\"abc\""
    // gives abc, while "12" parses as a number and is therefore returned as the text it was.
    if (payload.kind() != Json::Kind::String) return "";
    try {
        const Json inner = Json::parse(payload.as<std::string>());
        if (inner.kind() == Json::Kind::String) return inner.as<std::string>();
    } catch (const stage::FormatError&) {
        // it is no JSON
    }
    return payload.as<std::string>();
}

// Web pages, stores and other apps; but nothing that lies on the phone, and no scripts.
void openExternalUrl(const std::string& address) {
    const std::string_view trimmed = stage::trimmed(address);
    // Without a colon, find gives npos and the whole text becomes the scheme; the comparison of
    // sizes below then refuses it, as it does an empty text. Lower case makes FILE: the same as
    // file: for the checks.
    const std::string scheme = stage::toLower(trimmed.substr(0, trimmed.find(':')));
    // A scheme with a tab or a space inside would equal none of the names below, so only
    // characters that a scheme may have are let through.
    const bool isPlain = scheme.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789+-.") == scheme.npos;
    if (scheme.size() == trimmed.size() || !isPlain || scheme == "file" || scheme == "content" || scheme == "data" ||
        scheme == "javascript")
        return stage::logWarning("A page wants to open an address of the kind \"{0}\", which is not done.", scheme);
    stage::platform().services.openedAddresses.emplace_back(trimmed);
}

// The pages that have the bar of the hub below them.
bool hasNavigation(std::string_view page) {
    // The list of games has the bar but a page below it has not: "/home/games" gives true and
    // "/home/games/5" gives false. A "?index" anywhere in the address is enough by itself.
    return page.find("?index") != page.npos || (page.starts_with("/home/games") && !page.starts_with("/home/games/")) ||
           page.starts_with("/personalHome?self") || page.starts_with("/friend") ||
           page.starts_with(NavigationBar::communityHomeV2());
}
void switchPage(const std::string& page) {
    const bool shown = hasNavigation(page);
    NavigationBar::SetNavigation(shown);
    // Saved after the new state is set, so that a later RestoreExistenceWeb brings back what
    // belongs to this page and not to the one before.
    NavigationBar::SaveExistenceWeb();
    if (shown) NavigationBar::SetNavigationItemByUrl(page);
}

// The host shell's way to a game.
template <class Event> void play(eNativeMessage message, const Event& event) {
    NativePlayerHubMonitor::Instance()->SendNativeMessage(message, stage::toJson(event).write());
}

// Without a kind it says nothing.
std::optional<PrivacyInfo> privacyIn(const Json& payload) {
    // The result holds a value in either case: without a privacyType it is a default PrivacyInfo,
    // whatever else the page sent under "privacy".
    const Json& privacy = payload["privacy"];
    return privacy["privacyType"].present() ? privacy.as<PrivacyInfo>() : PrivacyInfo();
}

bool hasMicrophone() { return settings::Util::hasPermission(settings::Util::ePermissionType::kMicrophone); }
void requestMicrophone() { settings::Util::requirePermission(settings::Util::ePermissionType::kMicrophone); }

engine::ssMirelApi engineApi() { return engine::ssMirelApi::_instance(); }
void logVoice(const char* action, const OptText& uiStack) {
    engineApi().sendVoiceLog(action, "", "group", uiStack, "-1");
}

} // namespace

// Gives the web browser a handler for each function name that pages may call. The helpers build on
// each other: serve registers raw arguments, onText reduces them to one text, on splits them into
// payload and uiStack, and queued does as on does but defers the work to the command queue.
// Handlers outlive this method, so they must hold what they need by value or through this, never
// by reference to the helpers.
void UiLogin::RegisterFunctions() {
    using Payload = void(const Json& payload, const OptText& uiStack);
    constexpr int everyPage = -1;
    const auto serve = [this](int page, const char* name, std::function<void(const Json&)> function) {
        // The -1 is not handed to the browser; it only chooses the RegisterFunction that takes no
        // page.
        if (page == everyPage)
            m_webBrowser->RegisterFunction(name, function);
        else
            m_webBrowser->RegisterFunction(page, name, std::move(function));
    };
    const auto onText = [&](int page, const char* name, std::function<void(const std::string&)> function) {
        serve(page, name, [function](const Json& arguments) { function(textIn(arguments)); });
    };
    const auto on = [&](const char* name, std::function<Payload> function) {
        serve(everyPage, name,
              [function](const Json& arguments) { function(ConvertJSParam(arguments), GetUiStack(arguments)); });
    };
    // In the engine's own frame.
    const auto queued = [&](const char* name, std::function<Payload> function) {
        on(name, [function](const Json& payload, const OptText& uiStack) {
            // The copies made by [=] are needed: payload and uiStack are references, and the
            // command may run after the page's call has returned.
            MirelApiCallingManager::PushCommand([=] { function(payload, uiStack); });
        });
    };

    // Pages
    on("homeGameDetail", [this](const Json& payload, auto&) {
        const auto id = payload["id"].as<std::string>();
        // While web interaction is disabled the request is dropped without an answer, as is one
        // with an empty id.
        if (!isDisableWebInteraction && !id.empty()) webWrapper->ShowGameDetail(id);
    });
    on("back", [](auto&...) { PlayerHubUiManager::Instance()->onWebBackEvent(); });
    onText(everyPage, "openExternalUrl", openExternalUrl);
    on("setNavigationBar", [](const Json& payload, auto&) { NavigationBar::SetNavigation(payload.as<bool>()); });
    on("saveNavigationBar", [](const Json& payload, auto&) {
        // True keeps the present state of the bar, false brings back the one kept last. This is
        // the same copy that switchPage writes, so a switch of page in between replaces it.
        if (payload.as<bool>())
            NavigationBar::SaveExistenceWeb();
        else
            NavigationBar::RestoreExistenceWeb();
    });
    onText(WebBrowser::WEB_ID_1, "switchPage", switchPage);

    // Players
    on("syncUserInfo", [](const Json& payload, auto&) {
        const auto user = payload["DisplayUserInfo"].as<DisplayUserInfo>();
        if (stage::hasText(user.userID)) session().setUserInfo(user); // else it is nobody
    });
    on("reset", [](auto&...) { ClearTeamInfo(); });
    // The setting is read once, when the functions are registered; turning it on later does not
    // add setAvatar.
    if (settings::setting().WebPlayerHub)
        serve(everyPage, "setAvatar", [this](const Json&) {
            webWrapper->HidePlayerHubWeb(false);
            AvatarPlayerHub::ShowAvatarSetting();
        });
    // Registered for the dialog's view only, since the hub's own view gets an empty handler under
    // the same name further down.
    serve(WebBrowser::DIALOG_ID_0, "chatWithUser", [](const Json&) { NativeDialogHelper::closePlayerDialog(); });
    // The chat service, which would do these, is the host shell's.
    for (const char* name : {"showIMChat", "showConversation", "requestFriend", "requestFriendshipState"})
        serve(everyPage, name, [](const Json&) {});
    for (const char* name :
         {"chatWithUser", "openIMChat", "queryFriendRequestList", "acceptFriendRequest", "rejectFriendRequest"})
        serve(WebBrowser::WEB_ID_1, name, [](const Json&) {});

    // Games
    on("nativePlayMultiplayerGame", [this](const Json& payload, const OptText& uiStack) {
        stage::log("UiLogin : OnJsNotifyPlayMultiyPlayerGame : {0}", payload.write());
        orRefuse([&] { return playTeamGame(payload, uiStack); });
    });
    on("nativePlaySingleGame", [this](const Json& payload, auto&) {
        stage::log("UiLogin : OnJsNotifyPlaySinglePlayerGame : {0}", payload.write());
        orRefuse([&] { return playSingleGame(payload); });
    });
    on("squadPlay", [this](const Json& payload, const OptText& uiStack) {
        stage::log("UiLogin : OnJsSquadPlay raw json : {0}", payload.write());
        orRefuse([&] { return playSquadGame(payload, uiStack); });
    });
    on("nativeJoinGame", [this](const Json& payload, const OptText& uiStack) {
        stage::log("UiLogin : nativeJoinGame : {0}", payload.write());
        joinGame(payload, uiStack);
    });
    on("squadJoin", [](const Json& payload, const OptText& uiStack) {
        stage::log("UiLogin : OnJsSquadJoin json : {0}", payload.write());
        // Here the room has to come under "roomInfo" and be valid, or the request ends with a log
        // line. It goes to the host shell as a message, whereas nativeJoinGame goes to
        // mirelPlayGameListener.
        if (!payload["roomInfo"].present()) return stage::log("OnJsSquadJoin: roomInfo null");
        PlayGameWithRoomInfoEvent event;
        event.roomInfo = payload["roomInfo"].as<RoomInfo>();
        event.uiStack = uiStack;
        if (!event.roomInfo->valid()) return stage::log("OnJsSquadJoin: invalid roomInfo");
        play(eNativeMessage::msg_native_join_room, event);
    });
    on("nativePlayHomesteadGame", [](const Json& payload, auto&) {
        PlayHomesteadEvent event;
        event.homesteadOwnerID = payload["homesteadOwnerID"].as<std::string>();
        event.gameInfo = payload["gameinfo"].as<GameInfo>();
        // The message is sent only when the homestead has an owner's id; otherwise the request
        // ends here and the page gets no refusal.
        if (stage::hasText(event.homesteadOwnerID)) play(eNativeMessage::msg_native_play_homestead, event);
    });
    on("cancelPlay", [this](const Json&, const OptText& uiStack) {
        if (!mirelPlayGameListener) return;
        const auto cancel = std::make_shared<CancelEvent>();
        cancel->uiStack = uiStack;
        mirelPlayGameListener->receiveEvent(cancel);
    });
    serve(everyPage, "enterLANTestIP", [](const Json& arguments) {
        // The text is taken out of the arguments now and moved into the command, which thus needs
        // nothing of the page's call when it runs.
        MirelApiCallingManager::PushCommand([address = textIn(arguments)] {
            NativePlayerHubMonitor::Instance()->SendNativeMessage(eNativeMessage::msg_native_LAN_connect_server,
                                                                  address);
        });
    });

    // Voice
    on("joinTeamVoice", [](const Json& payload, auto&) {
        const auto buttons = FunctionButtonController::Instance();
        if (!payload.present() || !buttons) return;
        // Only the id and two flags are left with the controller; no voice channel is joined here.
        // The id comes first, so that if reading it fails the flags stay as they were.
        buttons->squadID = payload["squadID"].as<std::string>();
        buttons->hasTeam = buttons->NeedJoinSquad = true;
    });
    queued("leaveTeamVoice", [](auto&...) {
        // The channel is left even when there is no controller whose flag could be cleared.
        if (const auto buttons = FunctionButtonController::Instance()) buttons->hasTeam = false;
        engineApi().leaveSquadChannel();
    });
    queued("muteTeamVoice", [this](const Json& payload, auto& uiStack) { muteTeam(payload.as<bool>(), uiStack); });
    queued("muteSelfMic", [this](const Json& payload, auto& uiStack) { muteSelf(payload.as<bool>(), uiStack); });
}

// Games

// A page that gets no game has to be told, or it waits.
void UiLogin::orRefuse(const std::function<bool()>& play) const {
    // Starts as false so that a request which fails midway, say on a malformed payload, is refused
    // just like one for which play returns false.
    bool plays = false;
    stage::guard("a page's request to play", [&] { plays = play(); });
    if (!plays) refuse();
}

// Answers and logs, but does not tell the page. The callers return false in their turn, and
// orRefuse sends the refusal.
bool UiLogin::CheckPlayGameCompatible(const GameInfo& game) const {
    if (PlayerHubManager::isCompatible(game)) return true;
    stage::log("CheckCompatible::play game incompatible and no update.");
    return false;
}

bool UiLogin::playTeamGame(const Json& payload, const OptText& uiStack) const {
    // Two shapes are accepted: the game under "gameDetail" with "privacy" beside it, or the game
    // as the whole payload. The second has no place for privacy, so it gets a default one.
    const bool hasDetail = payload["gameDetail"].present();
    PlayTeamGameEvent event;
    event.gameInfo = (hasDetail ? payload["gameDetail"] : payload).as<GameInfo>();
    event.privacyInfo = hasDetail ? privacyIn(payload) : PrivacyInfo();
    event.uiStack = uiStack;
    // Validity is asked first, so compatibility is checked only for a game that is valid. Nothing
    // has been sent yet when this returns false.
    if (!event.gameInfo->valid() || !CheckPlayGameCompatible(*event.gameInfo)) return false;
    play(eNativeMessage::msg_native_play_team_game, event);
    return true;
}

bool UiLogin::playSingleGame(const Json& payload) const {
    const auto game = payload.as<GameInfo>();
    // Without a listener nobody could start the game, so that too counts as a refusal and the page
    // does not wait.
    if (!mirelPlayGameListener || !game.valid() || !CheckPlayGameCompatible(game)) return false;
    mirelPlayGameListener->PlaySinglePlayerGame(game);
    return true;
}

bool UiLogin::playSquadGame(const Json& payload, const OptText& uiStack) const {
    SquadPlayGameEvent event;
    event.squadID = payload["squadID"].as<std::string>();
    event.gameInfo = payload["gameDetail"].as<GameInfo>();
    // Unlike privacyIn, this reads the object whenever "privacy" is present, even if it has no
    // privacyType.
    event.privacyInfo = payload["privacy"].present() ? payload["privacy"].as<PrivacyInfo>() : PrivacyInfo();
    event.uiStack = uiStack;
    if (!CheckPlayGameCompatible(*event.gameInfo)) return false;
    play(eNativeMessage::msg_native_play_squad, event);
    return true;
}

void UiLogin::joinGame(const Json& payload, const OptText& uiStack) const {
    const bool hasRoom = payload["roomInfo"].present();
    const auto event = std::make_shared<PlayGameWithRoomInfoEvent>();
    // The room is either under "roomInfo" or is the payload itself. hasRoom is kept because the
    // two shapes are treated differently below.
    event->roomInfo = (hasRoom ? payload["roomInfo"] : payload).as<RoomInfo>();
    event->uiStack = uiStack;
    // With a nested room a missing password becomes an empty text; with a bare one the field is
    // left unset, and the room must be valid to be passed on. Nothing happens without a listener.
    if (hasRoom) event->password = payload["password"].present() ? payload["password"].as<std::string>() : "";
    if (mirelPlayGameListener && (hasRoom || event->roomInfo->valid())) mirelPlayGameListener->receiveEvent(event);
}

// Voice

void UiLogin::muteTeam(bool mute, const OptText& uiStack) const {
    if (hasMicrophone()) engineApi().systemMute(false); // a tap may have muted it before he allowed that
    engineApi().muteOthers(mute);
    // The status says whether voice is on, hence the opposite of mute: muting passes false here
    // and logs "mute".
    SwitchTeamVoiceStatus(!mute);
    logVoice(mute ? "mute" : "unmute", uiStack);
}

void UiLogin::muteSelf(bool mute, const OptText& uiStack) const {
    // Without the permission the wish in mute is not carried out: the engine is muted, the
    // microphone is shown as off and the permission is asked for. Nothing is repeated once it is
    // granted, so the page has to call again.
    if (!hasMicrophone()) {
        engineApi().systemMute(true);
        SwitchSelfMicStatus(false);
        return requestMicrophone();
    }
    // Lifts the system mute that an earlier call without the permission has set; it is separate
    // from muteSelf, which carries the user's choice. With mute false the status becomes true and
    // "mic_on" is logged.
    engineApi().systemMute(false);
    engineApi().muteSelf(mute);
    SwitchSelfMicStatus(!mute);
    logVoice(mute ? "mic_off" : "mic_on", uiStack);
}

void UiLogin::JoinSquadVoice(const OptText& squadID) const {
    // Asked once, so that the engine's mute and the status shown at the end rest on the same
    // answer.
    const bool allowed = hasMicrophone();
    engineApi().joinQuadChannel(squadID);
    engineApi().systemMute(!allowed);
    // Without the permission both mutes are left as they were, and only the system mute is set.
    if (allowed) {
        engineApi().muteSelf(false);
        engineApi().muteOthers(false);
    }
    // Team voice is shown as on in either case, because the channel is joined even without a
    // microphone; only the microphone's own status follows the permission.
    SwitchTeamVoiceStatus(true);
    SwitchSelfMicStatus(allowed);
}

void UiLogin::PerformVoiceLogin() {
    if (const auto screen = Instance())
        screen->after(1, [] {
            // Checked when the delayed action runs and not when it is planned, so a permission
            // granted in between is not asked for again. Without a screen to carry the delay,
            // nothing is asked.
            if (!hasMicrophone()) requestMicrophone();
        });
}

} // namespace app
