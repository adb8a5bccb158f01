/*
 * Counts into one record while a frame runs and publishes a copy when it ends. The two begin
 * functions note the clock and the driver's time so far, and finishStats takes the differences.
 */
#include "stage/graphics/internal/frame_counting.h"

namespace stage {
namespace {

FrameStats finished{.number = 0}, counted;
std::chrono::steady_clock::time_point stepStart, frameStart;
double driverBeforeStep = 0, driverBefore = 0; // since the last frame

double secondsSince(std::chrono::steady_clock::time_point start) {
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

} // namespace

const FrameStats& frameStats() { return finished; }
FrameStats& countedStats() { return counted; }
void beginStep() {
    stepStart = std::chrono::steady_clock::now();
    driverBeforeStep = counted.renderTime;
}
void beginStats() {
    frameStart = std::chrono::steady_clock::now();
    driverBefore = counted.renderTime;
}

void finishStats() {
    // With 10 ms gone by and renderTime grown from 2 to 5 ms, 7 ms remain.
    counted.frameTime = secondsSince(frameStart) - (counted.renderTime - driverBefore);
    counted.stepTime = secondsSince(stepStart) - (counted.renderTime - driverBeforeStep);
    finished = counted;
    // All but the number starts from zero, renderTime too, so beginnings noted before this line
    // don't fit the next record.
    counted = {.number = finished.number + 1};
}

} // namespace stage
