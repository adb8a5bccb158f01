// Reads the command line and opens the app's log.
#pragma once

namespace stage {
class App;
}

namespace host {

void startHost(stage::App& app);

} // namespace host
