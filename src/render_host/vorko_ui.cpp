/*
 * Passes the engine's calls about Vorko UI elements on to two managers, naming each element by its
 * id. VorkoUIManager gets creation, parents, visibility and material parameters, while
 * VorkoUIFollowManager gets the object that an element follows.
 */
#include "bindings/render/classes.h"
#include "render_host/s_mirel_render_api.h"
#include "ui/vorko/vorko_ui_follow_manager.h"
#include "ui/vorko/vorko_ui_manager.h"

namespace render_host {

using ui::VorkoUIFollowManager;
using ui::VorkoUIManager;

void sMirelRenderApi::createVorkoUI(int elementId, int parentId, engine::cGameEntity entity) {
    VorkoUIManager::Instance()->createVorkoUI(elementId, parentId, entity);
}
void sMirelRenderApi::postCreateVorkoUI(int elementId, engine::cGameEntity entity) {
    VorkoUIManager::Instance()->postCreateVorkoUI(elementId, entity);
}
void sMirelRenderApi::removeVorkoUI(int elementId) {
    VorkoUIManager::Instance()->removeVorkoUI(elementId);
    // The follow manager is told of targets separately, so it has to be told of the removal as
    // well, or it would still have the element's id.
    VorkoUIFollowManager::Instance()->removeVorkoUI(elementId);
}
void sMirelRenderApi::setVorkoUIActive(int elementId, bool active) {
    VorkoUIManager::Instance()->setVorkoUIActive(elementId, active);
}
void sMirelRenderApi::setVorkoUIParent(int elementId, int parentId, int siblingIndex) {
    VorkoUIManager::Instance()->setVorkoUIParent(elementId, parentId, siblingIndex);
}
void sMirelRenderApi::setVorkoUIExternalParent(int elementId, int objId) {
    VorkoUIManager::Instance()->setVorkoUIExternalParent(elementId, objId);
}
// An objId for which no object is found ends the following, so the element does not stay tied to
// its former target.
void sMirelRenderApi::setVorkoUIFollowTarget(int elementId, int objId) {
    if (const Object target = tryGetRenderGameObject(objId))
        VorkoUIFollowManager::Instance()->setFollowTarget(elementId, target);
    else
        VorkoUIFollowManager::Instance()->unsetFollowTarget(elementId);
}
void sMirelRenderApi::updateMaterialParamSetForVorkoUI(int elementId, engine::sMaterialParamSet set) {
    VorkoUIManager::Instance()->updateMaterialParamSetForVorkoUI(elementId, set);
}

} // namespace render_host
