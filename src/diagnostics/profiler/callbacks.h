#pragma once

namespace diagnostics {

// Let the engine open the profiler and its like, and ask what the device is and does.
void serveProfilerHostCallbacks();
void serveProfilerRenderCallbacks();

} // namespace diagnostics
