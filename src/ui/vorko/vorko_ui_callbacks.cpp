/*
 * Receives the engine's calls about elements and hands them on to two managers. VorkoUIManager
 * takes creation, removal, parents, activity and materials; VorkoUIFollowManager takes what an
 * element follows. Nothing is kept here, and elements are named by the engine's id throughout.
 */
#include "ui/vorko/vorko_ui_callbacks.h"
#include "bindings/render/classes.h"
#include "render_host/objects/rendering_object.h"
#include "ui/vorko/vorko_ui_follow_manager.h"
#include "ui/vorko/vorko_ui_manager.h"

namespace ui {

void VorkoUICallbacks::createVorkoUI(int elementId, int parentId, engine::cGameEntity entity) {
    VorkoUIManager::Instance()->createVorkoUI(elementId, parentId, entity);
}
void VorkoUICallbacks::postCreateVorkoUI(int elementId, engine::cGameEntity entity) {
    VorkoUIManager::Instance()->postCreateVorkoUI(elementId, entity);
}
// Both managers keep something under the id. If the second weren't told, a later element with the
// same id would take over the old target and offset.
void VorkoUICallbacks::removeVorkoUI(int elementId) {
    VorkoUIManager::Instance()->removeVorkoUI(elementId);
    VorkoUIFollowManager::Instance()->removeVorkoUI(elementId);
}
void VorkoUICallbacks::setVorkoUIActive(int elementId, bool active) {
    VorkoUIManager::Instance()->setVorkoUIActive(elementId, active);
}
void VorkoUICallbacks::setVorkoUIParent(int elementId, int parentId, int siblingIndex) {
    VorkoUIManager::Instance()->setVorkoUIParent(elementId, parentId, siblingIndex);
}
void VorkoUICallbacks::setVorkoUIExternalParent(int elementId, int objId) {
    VorkoUIManager::Instance()->setVorkoUIExternalParent(elementId, objId);
}
void VorkoUICallbacks::setVorkoUIFollowTarget(int elementId, int objId) {
    // An id that finds no object ends the following, so the engine can use the same call to set
    // and to clear a target.
    if (render_host::tryGetRenderGameObject(objId))
        VorkoUIFollowManager::Instance()->setFollowTarget(elementId, objId);
    else
        VorkoUIFollowManager::Instance()->unsetFollowTarget(elementId);
}
void VorkoUICallbacks::updateMaterialParamSetForVorkoUI(int elementId, engine::sMaterialParamSet set) {
    VorkoUIManager::Instance()->updateMaterialParamSetForVorkoUI(elementId, set);
}

} // namespace ui
