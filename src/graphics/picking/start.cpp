/*
 * Connects the engine's picking calls to Selector and keeps the ids that a pick may pass over.
 * startPicking has to run before those calls can reach this code.
 */
#include "graphics/picking/start.h"
#include "bindings/gizmo_api/classes.h"
#include "bindings/render_api/classes.h"
#include "graphics/picking/selector.h"
#include "stage/scene/of_app.h"

namespace graphics {
namespace {

// One set for the app, shared by the picks, the updates and the release listener.
std::set<int>& ignoredObjects() {
    struct Kept {
        std::set<int> ids;
    };
    return stage::ofApp<Kept>().ids;
}

int getSelectObjectID(engine::sVector3 screenPosition, bool isUpdate, int spaceType) {
    // The kept ids count only when isUpdate is set; otherwise nothing is ignored.
    return Selector::objectAt({screenPosition.x, screenPosition.y}, render_host::eSpace(spaceType),
                              isUpdate ? ignoredObjects() : std::set<int>());
}

// -1 forgets them all.
void updateIgnoredObjects(int id) {
    if (id == -1)
        ignoredObjects().clear();
    else
        ignoredObjects().insert(id);
}

int getSelectQuadID(engine::sVector3 screenPosition) {
    return Selector::instanceAt({screenPosition.x, screenPosition.y});
}

} // namespace

void startPicking() {
    engine::sMirelRenderApi::getSelectObjectID = getSelectObjectID;
    engine::sMirelRenderApi::updateIgnoredObjects = updateIgnoredObjects;
    engine::sMirelGizmoRenderApi::getSelectQuadID = getSelectQuadID;
    // Without this, a later object that got the same id would be ignored too.
    render_host::objectNews().released.add([](int id) { ignoredObjects().erase(id); });
}

} // namespace graphics
