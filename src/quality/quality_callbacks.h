// What the engine asks and says of how good the picture is.
#pragma once
#include "bridge/callback.h"

namespace quality {

struct QualityCallbacks {
    static int getBenchmarkQualityLevel();
    static int getBenchmarkSuggestQualityLevel();
    static int getUserConfigQualityLevel();
    static int getBenchmarkHardwareLevel();
    static float getBenchmarkTimeScore();
    static void setQualityLevel(int level, bool isGlobalSet);
    static void showDebugView(int mode);
};

} // namespace quality
