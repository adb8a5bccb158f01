// How long our own work takes. The app's clock does not tell: it may stand still within a frame.
#pragma once
#include <chrono>

namespace stage {

class Stopwatch {
public:
    double seconds() const { return std::chrono::duration<double>(std::chrono::steady_clock::now() - m_start).count(); }

private:
    const std::chrono::steady_clock::time_point m_start = std::chrono::steady_clock::now();
};

} // namespace stage
