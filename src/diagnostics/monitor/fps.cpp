/*
 * Divides the frames counted by the real time passed, once that reaches half a second: 30 frames
 * in 0.5 seconds give 60.
 */
#include "diagnostics/monitor/fps.h"
#include "stage/device/platform.h"

namespace diagnostics {

void FPS::Update() {
    constexpr double m_MesureInterval = 0.5;
    ++m_Frames;
    const double now = stage::platform().clock.realTime();
    if (now - m_LastMesureTime < m_MesureInterval) return;
    m_FPS = float(m_Frames / (now - m_LastMesureTime));
    m_Frames = 0;
    m_LastMesureTime = now;
}

} // namespace diagnostics
