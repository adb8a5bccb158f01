// Buttons by which testers open the tools.
#pragma once
#include "diagnostics/quick_taps.h"

namespace diagnostics {

class ProfilerTrigger : public QuickTaps {
protected:
    void Open() override; // the performance monitor
};

class FSProfilerTrigger : public QuickTaps {
protected:
    void Open() override; // the profiler, for which the engine begins to collect
};

} // namespace diagnostics
