/*
 * Takes the events of the chat service and passes them on to the running game, the message
 * preview, the pages of the player hub and the native dialogs. An event is parsed and sorted by
 * `messageOf` right in the callback, which yields a function to run later, or an empty one when
 * there is nothing to do. The functions wait in the `Inbox`, the one state shared between callback
 * and update, until `onUpdate` takes them all out and runs them in turn. Events come only between
 * `Connect` and `OnFinalize`. Apart from that, it turns the screen by name and translates the
 * language for the service.
 */
#include "app/social/im_manager.h"
#include "app/backend/graph_query.h"
#include "app/backend/graphql_helper.h"
#include "app/play/player_hub_manager.h"
#include "app/screens/screen_orientation_controller.h"
#include "app/shell/native_dialog_helper.h"
#include "app/shell/session.h"
#include "app/shell/ui_track.h"
#include "app/social/invite_errors.h"
#include "app/social/message_preview.h"
#include "app/social/web/player_hub_web.h"
#include "app/texts/localization_manager.h"
#include "bridge/chat_service.h"
#include "bridge/sandbox_dll.h"
#include "host/sandbox_manager.h"
#include "settings/runtime_value.h"
#include "stage/device/platform.h"
#include "stage/scene/of_app.h"
#include <mutex>

namespace app {

using stage::Json;
using stage::Orientation;

namespace {

// Done on the main thread, in their order.
using IMMsg = std::function<void()>;
// `lock` guards the list, and is held only to add a message or to take all of them out.
struct Inbox {
    std::mutex lock;
    std::vector<IMMsg> IMMsgs;
};

// A missing member gives an empty text, so a line without a sender's name can still be previewed.
std::string textOf(const Json& value) { return value.present() ? value.as<std::string>() : ""; }

// The service knows players by numbers, and keeps the id of ours in a text of its own.
std::string senderOf(const Json& value) {
    // The extra is JSON inside a JSON string, so it is parsed a second time: {"strID":"42"} gives
    // 42. If it is no string or cannot be parsed, the sender stays empty, and `messageOf` drops
    // the events that need one.
    std::string sender;
    const Json& extra = value["game_extra"];
    if (extra.kind() == Json::Kind::String) {
        try {
            sender = Json::parse(extra.as<std::string>())["strID"].as<std::string>();
        } catch (const stage::Error&) {
            // somebody who is not of this game
        }
    }
    return sender;
}

// Games have letters alone: all else is named.
std::string shownText(const Json& value) {
    const int type = value["content_type"].as<int>();
    if (type == IMManager::msg_voice) return "[voice]";
    if (type == IMManager::msg_image) return "[Image]";
    const auto content = value["content"].as<std::string>();
    std::string text;
    for (std::string_view rest = content; !rest.empty();) {
        const std::string_view before = rest;
        // Code points above 0xFFFF count as emoji, each by itself: "hi" followed by U+1F600
        // becomes "hi[emoji]". Symbols below that limit stay as they are.
        const bool isEmoji = stage::takeCodePoint(rest) > 0xFFFF;
        // `takeCodePoint` has shortened `rest`, so the difference in size is the number of bytes
        // it took, and these are copied unchanged.
        text += isEmoji ? "[emoji]" : before.substr(0, before.size() - rest.size());
    }
    return text;
}

void tellGame(std::int64_t id, std::string user, std::string text) {
    // The engine takes 32 bits. 2147483647 still passes, while 2147483648 would come back from the
    // cast as another number, and is refused instead of being cut.
    if (id != std::int32_t(id)) throw stage::OverflowError(stage::format("{0} is too large for the engine", id));
    // The action holds copies of the texts, so it does not depend on this call still running.
    if (const auto host = host::SandboxManager::instance())
        host->AddAction([=] { engine::SandboxDLL::getMessageFromIM(int(id), user, text); });
}

void callPage(int page, const std::string& function, const Json& arguments) {
    if (auto* const web = PlayerHubManager::Instance()->playerHubWebWrapper) web->ExcuteJS(page, function, arguments);
}

// What becomes of each message

void receiveLine(const Json& value, const std::string& sender) {
    // Asked when the message is run and not when it came in, for the game may have ended in
    // between.
    if (!settings::runtimeValue().isRunning()) return;
    const auto id = value["id"].as<std::int64_t>();
    const int service = value["msg_type"].as<int>();
    // Bits 50 to 52 of the id tell squads from rooms: an id of 2^50 + 7 gives 1 and is a squad's,
    // one of 2^51 gives 2 and is a room's. Private lines are recognised before that, by their
    // service.
    const bool isSquad = (id >> 50 & 7) == 1;
    const int channel = service == IMManager::IMchannel_private ? IMManager::channel_private
                        : isSquad                               ? IMManager::channel_squad
                                                                : IMManager::channel_room;
    const std::string text = shownText(value);
    if (const auto preview = MessagePreview::instance())
        preview->AddNewMessage(textOf(value["sender_name"]), text, channel, false);
    // The preview above shows all three channels, but the game hears only its room.
    if (channel != IMManager::channel_room) return;
    const auto& self = session().userInfo();
    if (value["content_type"].as<int>() == IMManager::msg_system)
        tellGame(id, "system", text);
    else if (!self || self->userID != sender)
        tellGame(id, sender, text);
}

// Does nothing without a running game, as the invitation names the current one. Failures are left
// to `broadcastInviteErrors`.
void invite(const std::string& user) {
    const auto game = PlayerHubManager::Instance()->currentGame();
    if (!settings::runtimeValue().isRunning() || !game) return;
    GraphQuery::InviteMembersQuery(UiAction::CreatePageStack(UiAction::ACTION_IM_INVITE), game->id,
                                   records::InviteType::ROOM_INVITATION, {GraphQLHelper::quoted(user)},
                                   broadcastInviteErrors);
}

void showCard(const std::string& user) {
    const Orientation now = stage::platform().screen.orientation();
    const bool isPortrait = now == Orientation::portrait || now == Orientation::portraitUpsideDown;
    // Over a game that lies on its side the chat is closed before the card opens; upright, it
    // stays.
    if (settings::runtimeValue().isRunning() && !isPortrait) IMManager::CloseIM();
    NativeDialogHelper::showPlayerDialog(user);
}

// The phone may be held another way by now, which the game may have asked to follow.
void turnBack() {
    if (!settings::runtimeValue().isRunning()) return;
    stage::platform().screen.setOrientation(IMManager::Instance()->gameOrientation);
    const auto screen = ScreenOrientationController::Instance();
    screen->SetScreenOrientation(screen->ScreenOrientationMode());
}

void answerAction(const Json& value) {
    constexpr int hub = IPlayerHubWeb::WEB_ID_1, dialog = 2;
    const Json& response = value["response"];
    if (value["type"].as<int>() == IMManager::action_friendStatus) {
        const Json& target = value["request"]["target_id"];
        // The id may come as a string or as a number. Only the number is written out, since
        // writing a string would put quotes around it.
        const std::string id = target.kind() == Json::Kind::String ? target.as<std::string>() : target.write();
        // Either page may be showing the friendship, so both are told.
        for (const int page : {hub, dialog})
            callPage(page, "updateFriendshipState", Json::array({response["friendship_status"].as<int>(), id}));
    } else if (value["type"].as<int>() == IMManager::action_friendRequest && response["err_code"].as<int>() != 0) {
        // Only a failed request is reported; one that succeeded passes silently.
        callPage(hub, "errorMessage", Json::array({response["err_msg"].as<std::string>()}));
    }
}

// Runs within the callback, so it only reads and decides; whatever has an effect goes into the
// function it returns. An empty function means that the event is dropped.
IMMsg messageOf(std::uint32_t type, const Json& value) {
    const std::string sender = senderOf(value);
    const auto toPage = [&](const char* function) -> IMMsg {
        // `value` is copied, since the caller's is gone by the time this runs. The page gets it as
        // one argument, a text of JSON.
        return [=] { callPage(IPlayerHubWeb::WEB_ID_1, function, Json::array({value.write()})); };
    };
    switch (type) {
    case IMManager::callback_newMsg: {
        const int service = value["msg_type"].as<int>();
        if (sender.empty() || (service != IMManager::IMchannel_room && service != IMManager::IMchannel_private))
            return {};
        return [=] { receiveLine(value, sender); };
    }
    case IMManager::callback_messageSent:
        // Only lines to the room are echoed to the game; private ones stay out of it.
        if (sender.empty() || value["msg_type"].as<int>() != IMManager::IMchannel_room) return {};
        return [=] { tellGame(value["id"].as<std::int64_t>(), sender, shownText(value)); };
    case IMManager::callback_closeUI:
        return turnBack;
    case IMManager::callback_clickAvatar:
        return sender.empty() ? IMMsg() : [=] { showCard(sender); };
    case IMManager::callback_inviteFriend:
        return sender.empty() ? IMMsg() : [=] { invite(sender); };
    case IMManager::callback_friendRequestList:
        return toPage("updateFriendRequestList");
    case IMManager::callback_acceptFriendRequest:
        return toPage("acceptFriendRequestReturn");
    case IMManager::callback_rejectFriendRequest:
        return toPage("rejectFriendRequestReturn");
    case IMManager::callback_executeAction:
        return [=] { answerAction(value); };
    default: // that it has opened, or how much is unread, changes nothing here
        return {};
    }
}

void OnZevuzeZodoCallback(void*, std::uint32_t type, const char* json) {
    // A null text is replaced, because no `std::string` can be made from it.
    stage::guard("the chat service", [&] { IMManager::callbackHandler(type, json ? json : ""); });
}

} // namespace

void IMManager::Connect() {
    engine::ChatService::VKCSetCallback(OnZevuzeZodoCallback);
    m_connected = true;
}
void IMManager::CloseIM() { engine::ChatService::VKCCloseZevuzeZodoUI(); }
void IMManager::OnFinalize() {
    // The exchange lets a second call do nothing, and leaves the service alone if `Connect` was
    // never called.
    if (std::exchange(m_connected, false)) engine::ChatService::VKCSetCallback(nullptr);
}

void IMManager::callbackHandler(std::uint32_t type, const std::string& json) {
    callbackHandlerWithJSONNode(type, Json::parse(json));
}
void IMManager::callbackHandlerWithJSONNode(std::uint32_t type, const Json& value) {
    // Sorted before the lock is taken, so that parsing the sender does not hold up `onUpdate`.
    const IMMsg message = messageOf(type, value);
    if (!message) return;
    Inbox& inbox = stage::ofApp<Inbox>();
    const std::lock_guard guard(inbox.lock);
    inbox.IMMsgs.push_back(message);
}

// A message may cause the next one: so none runs under the lock.
void IMManager::onUpdate() {
    Inbox& inbox = stage::ofApp<Inbox>();
    std::vector<IMMsg> messages;
    {
        const std::lock_guard guard(inbox.lock);
        // Leaves the inbox empty. What comes in while these messages run waits for the next
        // update, so the loop below always ends.
        messages.swap(inbox.IMMsgs);
    }
    for (const IMMsg& message : messages) stage::guard("a message of the chat service", message);
}

void IMManager::screenRotate(const std::string& name) {
    // Names must match exactly, and "Landscape" means the same as "LandscapeLeft". An unknown
    // name, or a call without a running game, changes nothing.
    static const std::map<std::string, Orientation, std::less<>> orientations{
        {"Portrait", Orientation::portrait},
        {"PortraitUpsideDown", Orientation::portraitUpsideDown},
        {"LandscapeLeft", Orientation::landscapeLeft},
        {"Landscape", Orientation::landscapeLeft},
        {"LandscapeRight", Orientation::landscapeRight},
        {"AutoRotation", Orientation::automatic}};
    const auto found = orientations.find(name);
    if (settings::runtimeValue().isRunning() && found != orientations.end())
        stage::platform().screen.setOrientation(found->second);
}

std::string IMManager::ConverISOLocaleToIMLocale() {
    const std::string& culture = LocalizationManager::Instance()->cultureInfo;
    if (culture == "zh-Hans" || culture == "zh-CN") return "zh_CN";
    if (culture == "zh-Hant") return "zh_TW";
    // Only whole names are compared: "de" stays "de", while "fr" becomes "en".
    return culture == "ar" || culture == "de" || culture == "es" ? culture : "en";
}

} // namespace app
