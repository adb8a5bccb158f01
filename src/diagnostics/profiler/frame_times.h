// How long frames take, averaged so that people can read it.
#pragma once
#include "stage/graphics/frame_stats.h"

namespace diagnostics {

class FrameTimes {
public:
    double client = 0, render = 0; // seconds; the client's time includes what the driver took

    // The last frame. The first one shows at once.
    void count() {
        const stage::FrameStats& frame = stage::frameStats();
        m_client += frame.stepTime + frame.renderTime;
        m_render += frame.renderTime;
        ++m_frames;
        const bool full = m_frames > 30 || m_client > 0.3;
        if (!full && client > 0) return;
        client = m_client / m_frames;
        render = m_render / m_frames;
        if (full) restart();
    }
    void restart() { m_frames = 0, m_client = m_render = 0; }

private:
    int m_frames = 0;
    double m_client = 0, m_render = 0;
};

} // namespace diagnostics
