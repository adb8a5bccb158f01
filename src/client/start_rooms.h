// Every room that takes part in the running app is started here.
#pragma once

namespace stage {
class App;
}

namespace client {

void startRooms(stage::App& app);

} // namespace client
