// The monitor's window as a template, "PerformanceMonitorCanvas".
#pragma once

namespace diagnostics {
void addPerformanceMonitor();
}
