#include "client/start_scene.h"
#include "stage/core/log.h"
#include "stage/scene/scenes.h"

namespace client {

void addStartScene() {
    stage::addScene(startScene, [] { stage::log("The start-up flows are not built yet: the scene stays empty."); });
}

} // namespace client
