// The engine asks for light to be baked, and keeps what comes of it.
#pragma once
#include "bridge/callback.h"

namespace PathTracing {

struct BakingCallbacks {
    static void startBake(int objID);
    static void cancelBake();
};

} // namespace PathTracing
