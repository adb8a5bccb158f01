/*
 * Moves frame time on by the seconds the caller passes, and reads real and wall time from the
 * system unless a set value replaces them.
 */
#include "stage/core/clock.h"
#include <chrono>

namespace stage {

using namespace std::chrono;

void Clock::advance(double seconds) {
    ++frame;
    unscaledDelta = float(seconds);
    delta = float(seconds * scale);
    unscaledTime += seconds;
    time += seconds * scale;
}

// The steady clock does not jump when the system's date is changed.
double Clock::realTime() const { return m_realTime.value_or(double(now() - m_start) * 1e-9); }

std::int64_t Clock::wallTime() const {
    return m_wallTime.value_or(duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count());
}

std::int64_t Clock::now() { return duration_cast<nanoseconds>(steady_clock::now().time_since_epoch()).count(); }

} // namespace stage
