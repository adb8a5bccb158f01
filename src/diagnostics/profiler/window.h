#pragma once

namespace diagnostics {
// "FrameStatsNewCanvas".
void addProfilerWindow();
} // namespace diagnostics
