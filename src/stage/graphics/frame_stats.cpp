#include "stage/graphics/frame_stats.h"
#include <utility>

namespace stage {
namespace {

FrameStats finished, counted;

} // namespace

const FrameStats& frameStats() { return finished; }
FrameStats& countedStats() { return counted; }
void finishStats() { finished = std::exchange(counted, {}); }

} // namespace stage
