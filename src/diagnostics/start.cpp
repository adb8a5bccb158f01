#include "diagnostics/start.h"
#include "diagnostics/monitor/display_debug_text.h"

namespace diagnostics {

// What a tool needs from the start is begun here, a line for each.
void startDiagnostics(stage::App&) { serveDebugTexts(); }

} // namespace diagnostics
