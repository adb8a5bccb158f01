#include "client/frames.h"
#include "app/screens/screen_orientation_controller.h"
#include "diagnostics/tools.h"
#include "stage/scene/app.h"
#include <algorithm>
#include <csignal>
#include <thread>

namespace client {

using namespace std::chrono;

namespace {

volatile std::sig_atomic_t asked = 0;

}

void Frames::heedSignals() {
    asked = 0;
    for (const int signal : {SIGINT, SIGTERM}) std::signal(signal, [](int) { asked = 1; });
}
bool Frames::stopped() { return asked; }

void Frames::next() {
    stage::Clock& clock = stage::platform().clock;
    clock.setRealTime(clock.realTime() + m_seconds); // the app's time and the device's are one, also after a stop
    m_app.step(m_seconds);
    if (m_app.ended()) return;
    const std::string running = m_phone->plays() ? m_phone->game()->id : "";
    if (std::exchange(m_game, running) == running || running.empty()) return;
    beginGame(); // one may lead to the next, without the hub between them
    m_played = true;
}

void Frames::wait() {
    constexpr double longest = 1. / 3; // a frame after a long stop must not make up for all of it
    const stage::Screen& screen = stage::platform().screen;
    const float fastest = screen.refreshRate / float(std::max(screen.verticalSync, 1));
    m_seconds = 1. / (screen.targetFrameRate > 0 ? std::min(float(screen.targetFrameRate), fastest) : fastest);
    if (m_options.fast) return;
    // A window that waits for its screen does so to the point, and must not find itself late for it.
    const double part = waitsForScreen && screen.verticalSync > 0 ? 0.9 : 1;
    std::this_thread::sleep_until(m_last + duration<double>(part * m_seconds));
    const auto now = steady_clock::now();
    m_seconds = std::min(duration<double>(now - std::exchange(m_last, now)).count(), longest);
}

void Frames::beginGame() const {
    if (m_options.upright)
        app::ScreenOrientationController::Instance()->SetScreenOrientation(host::eScreenOrientation::kPortrait);
    for (const auto& tool : diagnostics::tools())
        if (tool.name == m_options.tool) tool.open();
}

} // namespace client
