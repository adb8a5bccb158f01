// An object with levels of detail shows its meshes on objects below it, one a level.
#include "render_host/objects/lod.h"
#include "render_host/s_mirel_render_api.h"

namespace render_host {

// Relies on each level having its renderer at index 0; at() throws for a level without one. An
// object without a group gives an empty list.
std::vector<Object> sMirelRenderApi::getLodMeshObjects(const Object& object) {
    std::vector<Object> shown;
    if (const auto group = object->component<stage::LodGroup>())
        for (const stage::LodLevel& level : group->levels()) shown.push_back(level.renderers.at(0)->object());
    return shown;
}

// For callers that treat plain objects and those with levels alike: the list is never empty.
std::vector<Object> sMirelRenderApi::getLodMeshObjectsWithSelf(const Object& object) {
    std::vector<Object> shown = getLodMeshObjects(object);
    if (shown.empty()) shown.push_back(object);
    return shown;
}

// With two levels, 1 gives the second object and 2 gives none. A plain object gives none from 0
// upwards.
Object sMirelRenderApi::getLodMeshObjectFromLodGroupObject(const Object& object, int level) {
    const std::vector<Object> shown = getLodMeshObjects(object);
    if (level < 0) throw stage::IndexError("there are no levels of detail below 0");
    return level < int(shown.size()) ? shown[level] : nullptr;
}

// The result -1 stands for an unknown id, an object without levels or a missing main camera.
int sMirelRenderApi::getMeshObjectCurrentLODLevel(int objId) {
    const Object object = tryGetRenderGameObject(objId);
    const auto group = object ? object->component<stage::LodGroup>() : nullptr;
    return group ? LodUtil::getCurrentLOD(*group) : -1;
}

} // namespace render_host
