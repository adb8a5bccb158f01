#include "diagnostics/start.h"

namespace diagnostics {

// What a tool needs from the start is begun here, a line for each.
void startDiagnostics(stage::App&) {}

} // namespace diagnostics
