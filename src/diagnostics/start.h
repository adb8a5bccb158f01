// The developer's tools over a running game: what the client and the engine do, and what they say.
#pragma once

namespace stage {
class App;
}

namespace diagnostics {
void startDiagnostics(stage::App& app);
}
