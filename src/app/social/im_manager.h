// Lines and requests from the chat service: shown in the game, handed to the engine, or answered by the hub's pages.
// The service is the host shell's; nothing starts it here.
#pragma once
#include "foundation/singleton.h"
#include "host/sandbox_events.h"
#include "stage/core/json.h"
#include "stage/device/screen.h"

namespace app {

class IMManager : public foundation::BehaviourSingleton<IMManager> {
public:
    // What it tells.
    enum CallbackType : std::uint32_t {
        callback_newMsg = 1,
        callback_unreadMsgs = 2,
        callback_closeUI = 4,
        callback_openUI = 5,
        callback_clickAvatar = 12,
        callback_messageSent = 18,
        callback_inviteFriend = 20,
        callback_friendRequestList = 30,
        callback_acceptFriendRequest = 31,
        callback_rejectFriendRequest = 32,
        callback_executeAction = 10002
    };
    enum ActionType { action_friendRequest = 19, action_friendStatus = 30 };
    enum IMChannel { IMchannel_room = 1, IMchannel_private = 2 };
    enum Channel { channel_room = 1, channel_private = 2, channel_squad = 3 };
    enum ContentType { msg_voice = 2, msg_image = 3, msg_system = 5 };

    // From now on the service's messages come here.
    void Connect();
    static void CloseIM();

    // From any thread. What cannot be read is dropped.
    static void callbackHandler(std::uint32_t type, const std::string& json);
    static void callbackHandlerWithJSONNode(std::uint32_t type, const stage::Json& value);
    static void onReceiveNativeMsg(const stage::Json& value) { callbackHandlerWithJSONNode(callback_newMsg, value); }
    static void onSentNativeMsg(const stage::Json& value) { callbackHandlerWithJSONNode(callback_messageSent, value); }

    // How the screen lay when the running game began. The service turns it for its own pages, and when they close, it
    // is the game's again.
    stage::Orientation gameOrientation = stage::Orientation::landscapeLeft;
    static void screenRotate(const std::string& name);

    std::string m_worldChannelID;
    void SetWorldChannelID(std::string id) { m_worldChannelID = std::move(id); }
    static std::string ConverISOLocaleToIMLocale(); // of the app's language

    void onUpdate() override;

protected:
    void OnFinalize() override;

private:
    bool m_connected = false;
};

} // namespace app
