#include "stage/device/platform.h"
#include <utility>

namespace stage {
namespace {

Platform& own() {
    static Platform platform;
    return platform;
}
Platform* current = nullptr;

} // namespace

void Platform::advance(double seconds) {
    clock.advance(seconds);
    input.advance(clock.unscaledDelta);
    screen.advance();
}

Platform& platform() { return current ? *current : own(); }
Platform& usePlatform(Platform& platform) {
    Platform& former = stage::platform();
    current = &platform;
    return former;
}

} // namespace stage
