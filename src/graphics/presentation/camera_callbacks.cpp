/*
 * Forwards the engine's camera updates to the shared CameraManager, one call for one call, with
 * the object id and entity unchanged.
 */
#include "graphics/presentation/camera_callbacks.h"
#include "bindings/render/classes.h"
#include "graphics/presentation/camera_manager.h"

namespace graphics {

void CameraCallbacks::updateCamera(int objId, engine::cGameEntity entity) {
    CameraManager::Instance().UpdateCamera(objId, entity);
}
void CameraCallbacks::updateCurrentCamera(int objId, engine::cGameEntity entity) {
    CameraManager::Instance().updateCurrentCamera(objId, entity);
}

} // namespace graphics
