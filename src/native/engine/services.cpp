// What the engine does for our side beside the game.
#include "native/engine/object.h"

using namespace standin;

namespace {

// Answers the uploads and the request for a list without any network: each entry notes its call
// and puts the callback off with `postCall`, so that it runs in a later `updateSandboxes` and not
// inside the entry. Uploads are always reported as successful. The log entries write straight to
// stderr instead of waiting for a step.
void succeed(BoolCallback callback, int callType) {
    if (callback) postCall([=] { callback(1, callType); });
}

} // namespace

void standin::log(const char* level, Text channel, Text message) {
    // Passing null for `%s` is undefined, hence the empty texts. One call prints the whole line,
    // so lines from several threads do not mix.
    std::fprintf(stderr, "%s [%s] %s\n", level, channel ? channel : "", message ? message : "");
}

extern "C" {

EXPORT void UploadSuitList(Text jsonData, BoolCallback callback, int callType) {
    note("UploadSuitList", jsonData, callback, callType);
    succeed(callback, callType);
}

EXPORT void UploadAvatarHeadSnapshot(const unsigned char* data, int size, BoolCallback callback, int callType) {
    note("UploadAvatarHeadSnapshot", data, size, callback, callType);
    succeed(callback, callType);
}

EXPORT void UploadAvatarBodySnapshot(const unsigned char* data, int size, BoolCallback callback, int callType) {
    note("UploadAvatarBodySnapshot", data, size, callback, callType);
    succeed(callback, callType);
}

// The list is what a test has put under the entry's name.
EXPORT void GetSuitListFromServer(StringNetCallback getSuitCall, int callType) {
    // Asked before the callback is checked, so a call without one still reaches `ask`.
    const Value list = ask(nullptr, "GetSuitListFromServer", {getSuitCall, callType}, Note::yes);
    if (!getSuitCall) return;
    // The lambda owns the text, because the entry has long returned when it runs. The pointer is
    // good only during the callback.
    postCall([=, text = list.none() ? "[]" : list.as<std::string>()] { getSuitCall(text.c_str(), callType, 1); });
}

// Our own log goes here once the engine is loaded, from any thread.
#define LOG_ENTRY(name, level)                                                                                         \
    EXPORT void name(Text channel, Text msg) {                                                                         \
        note(#name, channel, msg);                                                                                     \
        log(level, channel, msg);                                                                                      \
    }
LOG_ENTRY(sandboxLogDebug, "debug")
LOG_ENTRY(sandboxLogInfo, "info")
LOG_ENTRY(sandboxLogWarning, "warning")
LOG_ENTRY(sandboxLogError, "error")
LOG_ENTRY(sandboxLogAssert, "assert")

} // extern "C"
