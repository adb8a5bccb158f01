// Hills, caves and lakes: the smooth terrain of games.
#pragma once

namespace stage {
class App;
}

namespace terrain {
void startTerrain(stage::App& app);
}
