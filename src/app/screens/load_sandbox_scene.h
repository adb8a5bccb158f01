// In a scene that comes before the app's own: loads that one in its place.
#pragma once
#include "stage/scene/scenes.h"
#include "stage/scene/script.h"

namespace app {

class LoadSandboxScene : public stage::Script {
public:
    void onStart() override { run(load()); }

private:
    static stage::Routine<> load() {
        co_await stage::nextFrame();
        stage::loadScene("SandboxScene");
    }
};

} // namespace app
