#include "client/start_scene.h"
#include "foundation/command_queue.h"
#include "host/flow_control.h"
#include "host/sandbox_manager.h"
#include "stage/scene/scenes.h"

namespace client {

void addStartScene() {
    // In this order: the first loads the engine, which the others reach through the second.
    stage::addScene(startScene, [] {
        stage::newObject("FlowControl")->add<host::FlowControl>();
        stage::newObject("SandboxManager")->add<host::SandboxManager>();
        stage::newObject("SingletonCreator")->add<foundation::SingletonCreator>();
        stage::newObject("MirelApiCallingManager")->add<foundation::MirelApiCallingManager>();
    });
}

} // namespace client
