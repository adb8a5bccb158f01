// How the numbers of frame_stats.h come about.
#pragma once
#include "stage/graphics/frame_stats.h"
#include <chrono>
#include <utility>

namespace stage {

// Of the frame being drawn.
FrameStats& countedStats();
void beginStep();
void beginStats();
void finishStats();

// Time during which the driver works, not we.
class DriverTime {
public:
    DriverTime() : m_outer(std::exchange(running, true)) {}
    ~DriverTime() {
        running = m_outer;
        if (m_outer) return; // which counts it
        countedStats().renderTime += std::chrono::duration<double>(std::chrono::steady_clock::now() - m_start).count();
    }
    DriverTime(const DriverTime&) = delete;

private:
    static inline bool running = false;
    const bool m_outer;
    const std::chrono::steady_clock::time_point m_start = std::chrono::steady_clock::now();
};

} // namespace stage
