/*
 * Forwards the engine's camera callbacks, with object id and entity, to the one CameraManager,
 * which holds the state that these static functions lack.
 */
#include "render_host/cameras/camera_callbacks.h"
#include "bindings/render/classes.h"
#include "render_host/cameras/camera_manager.h"

namespace render_host {

void CameraCallbacks::updateCamera(int objId, engine::cGameEntity entity) {
    CameraManager::Instance().UpdateCamera(objId, entity);
}
void CameraCallbacks::updateCurrentCamera(int objId, engine::cGameEntity entity) {
    CameraManager::Instance().updateCurrentCamera(objId, entity);
}

} // namespace render_host
