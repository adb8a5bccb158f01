// The time of a frame stands still within it; real time and the wall clock run on, unless a test sets them.
#pragma once
#include <cstdint>
#include <optional>

namespace stage {

class Clock {
public:
    double time = 0; // scaled seconds since the start
    float delta = 0; // scaled seconds of this frame
    double unscaledTime = 0;
    float unscaledDelta = 0;
    std::int64_t frame = 0; // 1 in the first frame
    float scale = 1;

    void advance(double seconds);

    // Seconds since the clock was made.
    double realTime() const;
    // Milliseconds since 1970, UTC.
    std::int64_t wallTime() const;

    void setRealTime(double seconds) { m_realTime = seconds; }
    void setWallTime(std::int64_t milliseconds) { m_wallTime = milliseconds; }

private:
    std::int64_t m_start = now();
    std::optional<double> m_realTime;
    std::optional<std::int64_t> m_wallTime;

    static std::int64_t now(); // nanoseconds
};

} // namespace stage
