/*
 * Keeps the record in use and starts its frames. Until another is chosen, it is one that is made
 * when first asked for.
 */
#include "stage/device/platform.h"
#include "stage/device/host_shell.h"
#include "stage/device/web_view.h"

namespace stage {
namespace {

Platform& own() {
    static Platform platform;
    return platform;
}
Platform* current = nullptr;

} // namespace

Platform::Platform() : hostShell(std::make_shared<HostShell>()), webView(std::make_shared<WebView>()) {}

void Platform::advance(double seconds) {
    clock.advance(seconds);
    screen.advance();
    // Comes last, as it needs the new time step and the new scale.
    input.advance(clock.unscaledDelta, screen.scale());
}

Platform& platform() { return current ? *current : own(); }
Platform& usePlatform(Platform& platform) {
    Platform& former = stage::platform();
    // Only the address is kept, so the record must outlive its use.
    current = &platform;
    return former;
}

} // namespace stage
