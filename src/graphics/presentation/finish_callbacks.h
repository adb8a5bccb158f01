// What the engine says of how the finished picture looks.
#pragma once
#include "bridge/callback.h"

namespace graphics {

struct FinishCallbacks {
    static void updatePostProcessingData(engine::sPostProcessingData data);
    static void forcePostProcessEnable(bool forceEnable);
    static void forceDisableTaauFxaa(bool forceDisableTaau, bool forceDisableFxaa);
    static void forceHDREnable(bool forceEnable);
    static void updateScreenBlur(float intensity);
    static float getRenderScale();
    static void setRenderScale(float scale);
};

} // namespace graphics
