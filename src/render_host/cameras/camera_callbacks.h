// What the engine says of its cameras.
#pragma once
#include "bridge/callback.h"

namespace render_host {

struct CameraCallbacks {
    static void updateCamera(int objId, engine::cGameEntity entity);
    static void updateCurrentCamera(int objId, engine::cGameEntity entity);
};

} // namespace render_host
