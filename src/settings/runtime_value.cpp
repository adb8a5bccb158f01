/*
 * Answers from the platform, and from state that lives as long as the app.
 */
#include "settings/runtime_value.h"
#include "stage/scene/app.h"
#include "stage/scene/resources.h"

namespace settings {

// The outermost pixels count as outside: at a width of 1920, x must lie above 0 and below 1919.
bool RuntimeValue::isMouseInGameWindow() {
    const auto [x, y] = stage::platform().input.pointer();
    const auto [width, height] = ScreenSize();
    return x > 0 && y > 0 && x < width - 1 && y < height - 1;
}

// The field changes first, so listeners that ask `isRunning` get the new state.
void RuntimeValue::setRunning(bool running) {
    m_sIsRunning = running;
    OnRunningStateChanged(running);
}

// Once loaded, the asset is kept and its folder isn't checked again.
const MultiClientDebugConfig* RuntimeValue::MultiClientDebugConfigData() {
    if (!multiClientDebugConfig) {
        const auto asset = stage::loadData<MultiClientDebugConfig>("MultiClientDebugConfig");
        if (!asset) return nullptr;
        multiClientDebugConfig = asset->data;
        if (!stage::hasFolder(multiClientDebugConfig->ResPath)) multiClientDebugConfig->ResPath.clear();
    }
    return &*multiClientDebugConfig;
}

RuntimeValue& runtimeValue() { return stage::ofApp<RuntimeValue>(); }

} // namespace settings
