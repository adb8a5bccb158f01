// Numbers and texts that say how a play went.
#pragma once
#include "stage/core/describe.h"

namespace app {

struct SandboxPlayGameUtil {
    static constexpr std::int32_t CODE_PREPARE_GAME_FAILED = 0, CODE_PREPARE_GAME_DOWNLOAD_FAILED = 1,
                                  CODE_PREPARE_GAME_BUSY = 2, CODE_PREPARE_GAME_INVALID_PARAMS = 3,
                                  CODE_PREPARE_GAME_LOADING_FAILED = 4, CODE_JOIN_GAME_INVALID_STATE = 10,
                                  CODE_JOIN_GAME_INVALID_PARAMS = 11, CODE_CANCEL_PREPARE = 20;
    MEMBER_ENUMERATION(ePlayGameEvent, kFailed, kPlayGameSuccess, kPlayGameBusy, kDownloading, kDownloadingFailed,
                       kDownloadingSuccess, kPrepareGameFailed, kPrepareGameSuccess, kJoinGameFaield, kInvalidGame,
                       kPrepareGameCancel, kReadingMap, kLeaveGame)

    // Key of the text that tells the player why a game was not prepared.
    static constexpr const char* prepareKey(std::int32_t code) {
        return code == CODE_PREPARE_GAME_DOWNLOAD_FAILED ? "GAME_DOWNLOAD_FAILED" : "START_GAME_FAILED";
    }
};

// The host shell knows its dialogs by these.
namespace UtilErrorCode {
inline constexpr const char* CODE_NETWORK_ERROR = "20020000";
inline constexpr const char* CODE_LOADGAME_FAIL = "20020100";
} // namespace UtilErrorCode

} // namespace app
