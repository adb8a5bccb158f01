#include "stage/graphics/frame_stats.h"

namespace stage {
namespace {

FrameStats finished, counted;
std::chrono::steady_clock::time_point frameStart;

} // namespace

const FrameStats& frameStats() { return finished; }
FrameStats& countedStats() { return counted; }
void beginStats() { frameStart = std::chrono::steady_clock::now(); }

void finishStats() {
    const std::chrono::duration<double> whole = std::chrono::steady_clock::now() - frameStart;
    counted.frameTime = whole.count() - counted.renderTime;
    finished = counted;
    counted = {.number = finished.number + 1};
}

} // namespace stage
