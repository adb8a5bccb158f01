// Serves the engine's general calls.
#pragma once

namespace stage {
class App;
}

namespace host_api {

void startHostApi(stage::App& app);

} // namespace host_api
