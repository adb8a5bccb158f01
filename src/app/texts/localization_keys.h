// The keys of the texts that the app itself shows.
#pragma once
#include "stage/core/each.h"
#include "stage/core/text.h"

namespace app::AppLocalizationKey {

using Key = const char*;

// Most keys are their own names in lower case.
template <std::size_t size> struct InLowerCase {
    // The size comes from the literal and includes its closing zero. The member has to be public,
    // or the type could not serve as a template argument.
    char text[size];
    // Not explicit, so that a bare literal can be given to keyOf. The conversion is done entirely
    // while compiling.
    consteval InLowerCase(const char (&name)[size]) {
        // In ASCII a capital lies 32 below its small letter: 'K' is 75 and 'k' is 107. Digits,
        // underscores and the closing zero are copied, so KEY_QUIT_2 becomes "key_quit_2".
        for (std::size_t i = 0; i < size; ++i) text[i] = name[i] >= 'A' && name[i] <= 'Z' ? name[i] + 32 : name[i];
    }
};
// The pointer leads into the template argument itself, which lives as long as the program, so a
// Key may be kept anywhere.
template <InLowerCase name> inline constexpr Key keyOf = name.text;
// Makes one declarator of the list below, such as KEY_LOGIN = keyOf<"KEY_LOGIN">. Renaming a
// constant there therefore also changes the key that is looked up.
#define LOCALIZATION_KEY(name) name = keyOf<#name>
// clang-format off
inline constexpr Key EACH(LOCALIZATION_KEY,
    KEY_NETWORK_CLOSE_UNKNOWN, KEY_NETWORK_CLOSE_SERVER_UNKNOWN, KEY_NETWORK_CLOSE_SERVER_STOP,
    KEY_NETWORK_CLOSE_SERVER_HEART_BEAT, KEY_NETWORK_CLOSE_SERVER_RECV_ERROR, KEY_NETWORK_CLOSE_REPLACE,
    KEY_NETWORK_CLOSE_KICKED, KEY_NETWORK_CLOSE_AUTH_ERROR, KEY_NETWORK_CLOSE_VERSION_ERROR,
    KEY_NETWORK_CLOSE_CLIENT_TIMEOUT, KEY_NETWORK_CLOSE_CLIENT_HEART_BEAT, KEY_NETWORK_CLOSE_CLIENT_RECV_ERROR,
    KEY_NETWORK_CLOSE_SERVER_ERROR, KEY_NETWORK_CLOSE_CLIENT_PLAYER_SPAWN_FAILED,
    KEY_NETWORK_CLOSE_REFUSE_ALL_ERROR, KEY_NETWORK_CLOSE_CLIENT_TRAFFIC_EXCEED, KEY_NETWORK_ERROR,
    KEY_NETWORK_HTTP_ERROR, KEY_REPLACE_GAME, KEY_UPLOAD_AVATAR_FAILED, KEY_NETWORK_CLIENT_ERROR,
    KEY_WEB_LOAD_FAILED, KEY_LOGOUT_FAILED, KEY_LOGIN_FAILED, KEY_LOGIN, KEY_QUIT, KEY_MSG_SWITCH_ACCOUNT,
    KEY_MSG_SWITCH_ACCOUNT_Y, KEY_MSG_SWITCH_ACCOUNT_N, KEY_REJOIN, KEY_NOPE, KEY_MAIN_CITY,
    KEY_MAIN_CITY_GET_ROOM_FAILED, KEY_MAIN_CITY_CLOSE, KEY_GAME_DOWNLOAD_FAILED, KEY_RECONNECT_GAME_FAILED_1006,
    KEY_GAME_LOADING, KEY_LOADING, KEY_LOADING_RESOURCES, KEY_DOWNLOADING_PERCENT, KEY_LETS_PLAY,
    KEY_DOWNVOTE_REASON, KEY_QUIT_2, KEY_INVITE_FRIENDS, KEY_USER_NAME_PREFIX, KEY_PRIVACY_POLICY, KEY_FINISH,
    KEY_CHOOSE_YOUR_GENDER, KEY_DOWNLOAD_RES, KEY_WAIT_FOR_SYNC_WORLD, KEY_WAIT_ROOM, KEY_CONNECT_TO_ROOM,
    KEY_REJOIN_GAME, KEY_VIVOX_GAME, KEY_VIVOX_GROUP, KEY_VIVOX_ALL, KEY_FAIL_TO_LOGIN_VIVOX, KEY_CREATE_PLAYER,
    KEY_ACCEPT, KEY_DECLINE, KEY_VIEW_ALL_GROUP_INVITATION, KEY_AVATAR_GROUP_SUFFIX, KEY_GROUP_INVITATION,
    KEY_GROUP_INVITATIONS, KEY_INVITE_TO_GAME, KEY_INVITE_TO_ROOM, KEY_PLAYING_GAME, KEY_CURRENT_PLAYERS, KEY_FREE,
    KEY_JOIN_ONES_GROUP, KEY_INVITE, KEY_ONES_GROUP, KEY_MESSAGE, KEY_DO_YOU_LIKE_GAME, KEY_QUIT_GAME, KEY_AUTO_SET,
    KEY_GRAPHICS_QUALITY, KEY_SETTING, KEY_QUALITY_LOW, KEY_QUALITY_MEDIUM, KEY_QUALITY_HIGH, KEY_AUTO_SET_REMIND,
    KEY_SETTING_CHANGED_ALERT, KEY_DAY_HOUR, KEY_HOUR_MINITE, KEY_MINITE_SECONDS, KEY_SECONDS, KEY_SQUAD_INVITE,
    KEY_TERMS_AND_PRIVACY, KEY_VOICE_SWITCH, KEY_VOICE_NO_GROUP, KEY_VOICE_GAME, KEY_VOICE_VORKO);
// clang-format on
#undef LOCALIZATION_KEY

// From here on the key differs from the constant's name in lower case, so each is written out.
// Moving one into the list above would change its key.
inline constexpr Key KEY_NETWORK_CLOSE_RECONNECT = "key_network_lost_connection";
// What counts is the spelling in the table of texts. Were it changed only here, the lookup would
// miss and the key itself would be shown.
inline constexpr Key KEY_MSG_LOGOUT = "key_msg_lotout";
inline constexpr Key KEY_NETWORK_RECONNCT = "reconnect";
inline constexpr Key KEY_NETWORK_RETRY = "retry";
// A different entry from KEY_YES_BTN, whose key is "key_yes", so the two may have different texts.
inline constexpr Key KEY_YES = "yes";
inline constexpr Key KEY_NO = "no";
inline constexpr Key KEY_CANCEL = "key_app_cancel";
inline constexpr Key KEY_OK = "ok";
inline constexpr Key KEY_VIVOX_GET_LOGIN_TOKEN = "key_get_vivox_token_error";
inline constexpr Key KEY_VIVOX_LOGIN = "key_get_vivox_login";
inline constexpr Key KEY_VIVOX_JOIN_CHANNEL_TOKEN = "key_get_vivox_join_channel_token";
inline constexpr Key KEY_VIVOX_LOGOUT = "key_get_vivox_logout";
// Capitals do no harm: Localization looks this up as "start_game_failed".
inline constexpr Key START_GAME_FAILED = "START_GAME_FAILED";
inline constexpr Key START_GAME_TIMEOUT = "START_GAME_TIMEOUT";
inline constexpr Key GAME_DOWNLOAD_FAILED = "GAME_DOWNLOAD_FAILED";
inline constexpr Key GAME_START = "game.start";
inline constexpr Key KEY_PRIVACY_TERMS = "key_terms";
inline constexpr Key KEY_INVITATION_CONTENT = "invitation_content";
// Sought as "choose your avatar". Where there is no text, the key comes back with its capitals and
// spaces as written here.
inline constexpr Key KEY_CHOOSE_YOUR_AVATAR = "Choose your Avatar";
inline constexpr Key KEY_YES_BTN = "key_yes";
inline constexpr Key KEY_NO_BTN = "key_no";

// For an error of the backend.
inline std::string getErrorCodeKey(std::int32_t code) { return stage::format("error_code_{0}", code); }

} // namespace app::AppLocalizationKey
