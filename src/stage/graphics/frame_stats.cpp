#include "stage/graphics/internal/frame_counting.h"

namespace stage {
namespace {

FrameStats finished, counted;
std::chrono::steady_clock::time_point frameStart;
double driverBefore = 0; // since the last frame

} // namespace

const FrameStats& frameStats() { return finished; }
FrameStats& countedStats() { return counted; }
void beginStats() {
    frameStart = std::chrono::steady_clock::now();
    driverBefore = counted.renderTime;
}

void finishStats() {
    const std::chrono::duration<double> whole = std::chrono::steady_clock::now() - frameStart;
    counted.frameTime = whole.count() - (counted.renderTime - driverBefore);
    finished = counted;
    counted = {.number = finished.number + 1};
}

} // namespace stage
