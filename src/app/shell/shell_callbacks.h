// What the engine has for the phone around the client.
#pragma once
#include "bridge/callback.h"

namespace app {

struct ShellCallbacks {
    static void engineMessageToNative(engine::Text msg, engine::Text messageInfo);
    static void showPlayerCard(engine::Text userId);
    // Not called by the engine.
    static void reportJson(engine::Text eventKey, engine::Text eventJson);
};

void serveAlbum();

} // namespace app
