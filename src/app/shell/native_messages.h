// What the host shell tells the client: 18 kinds of messages, each of which becomes one message of the engine.
#pragma once
#include "stage/core/describe.h"
#include "stage/net/http.h"

namespace app {

ENUMERATION(eNativeMessage, msg_native_init, msg_native_login, msg_native_header, msg_native_logout,
            msg_native_play_team_game, msg_native_pre_download_game, msg_native_cancel_pre_download_game,
            msg_native_play_homestead, msg_native_play_squad, msg_native_join_room, msg_native_tick_room,
            msg_native_exterior_mgr, msg_native_play_local_smap, msg_native_LAN_connect_server,
            msg_native_get_photo_save_info, msg_native_on_back_press, msg_native_on_language_change,
            msg_native_LAN_get_server_list)

// Members that are no texts are left out.
stage::HttpHeaders readHeaders(const stage::OptText& json);

namespace NativeMessageToFlatBuffers {

// Hands the message to the engine before it returns. Case does not matter, and the kind's number serves as well.
// Whatever cannot be read is an error, and nothing is sent.
void onMessage(const stage::OptText& msg, const stage::OptText& msgInfo);

} // namespace NativeMessageToFlatBuffers
} // namespace app
