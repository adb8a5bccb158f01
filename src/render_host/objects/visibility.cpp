// Whether objects are seen, and by which cameras and lights.
#include "bindings/render/classes.h"
#include "bindings/scene/find_object.h"
#include "render_host/cameras/camera_manager.h"
#include "render_host/s_mirel_render_api.h"
#include "stage/core/log.h"
#include "stage/graphics/renderer.h"
#include "stage/scene/layers.h"

namespace render_host {
namespace {

// Indexed by the value of `eSpace`, so the order must be that of the enum.
constexpr const char* spaceLayers[] = {"WorldSpace", "ArchetypeSpace", "GizmoSpace", "NullSpace"};

std::uint32_t defaultSpace() {
    return stage::layerMask({"Default", "Player", "Voxel", "BlockingSightView", "WorldUI"});
}

} // namespace

// The wish is noted even if the object is already in that state, since an effect may have put
// itself away. Listeners are told each time, too, whether or not anything changed.
void sMirelRenderApi::setObjectVisible(int objId, bool visible) {
    RenderingObject* const entry = tryGetRenderObject(objId);
    if (!entry || !entry->gameObject) return;
    entry->isVisible = visible;
    const Object object = entry->gameObject;
    if (object->activeSelf() != visible) {
        object->setActive(visible);
        if (object->component<stage::Camera>()) CameraManager::Instance().MainCameraMayHaveChanged();
    }
    objectNews().shownOrHidden(object);
}

// Several sceneries may hold the same object. If A and B have both merged it and A lets go, B is
// still in the set and the renderers stay off; they come on again when the set is empty.
void setMerged(int objId, const void* scenery, bool merged) {
    RenderingObject* const entry = tryGetRenderObject(objId);
    if (!entry || !entry->gameObject) return;
    if (merged)
        entry->mergedInto.insert(scenery);
    else if (!entry->mergedInto.erase(scenery))
        return; // another object has got the id since
    for (const Object& shown : sMirelRenderApi::getLodMeshObjectsWithSelf(entry->gameObject))
        if (const auto renderer = shown->component<stage::Renderer>()) renderer->setEnabled(entry->mergedInto.empty());
}

// `shadowVisible` counts only for a visible object: one out of sight is set to cast shadows
// without being drawn. The result goes to the renderers alone; the entry's own `shadowCasting` is
// left as it is, and `Uncovered` relies on that to show the object again.
void sMirelRenderApi::updateObjectCulled(int objId, bool visible, bool shadowVisible) {
    const Object object = tryGetRenderGameObject(objId);
    if (!object) return stage::logError("CullingManager:{0}is not found!", objId);
    const auto casting = !visible        ? stage::ShadowCasting::only
                         : shadowVisible ? stage::ShadowCasting::on
                                         : stage::ShadowCasting::off;
    for (const Object& shown : getLodMeshObjectsWithSelf(object))
        if (const auto renderer = shown->component<stage::Renderer>()) renderer->setShadowCasting(casting);
}

void sMirelRenderApi::updateObjectsCulled(int* objId, std::uint8_t* visible, std::uint8_t* shadowVisible, int num) {
    for (int i = 0; i < num; ++i) updateObjectCulled(objId[i], visible[i], shadowVisible[i]);
}

// Spaces

void sMirelRenderApi::setObjectSpace(int objId, int space) {
    const RenderingObject* entry = tryGetRenderObject(objId);
    if (!entry || !entry->gameObject) return;
    int layer = ConvertSpaceToLayer(eSpace(space));
    // Things in the world have layers of their own, so the engine's entity is asked; without an
    // entity it is layer 0. The other spaces have one layer each.
    if (eSpace(space) == eSpace::WorldSpace) {
        const engine::cGameEntity entity = engine::findObject(entry->sandboxGuid);
        layer = entity ? entity._sRenderComponent()._layer() : 0;
    }
    setLayerRecursive(entry->gameObject, layer);
}

// All layers up to that of `WorldSpace` count as the world. Above it only exact matches are told
// apart, and whatever is left over is `NullSpace`.
eSpace sMirelRenderApi::getSapceFromLayer(int layer) {
    if (layer <= stage::layerNumber("WorldSpace")) return eSpace::WorldSpace;
    for (const eSpace space : {eSpace::ArchetypeSpace, eSpace::GizmoSpace})
        if (layer == ConvertSpaceToLayer(space)) return space;
    return eSpace::NullSpace;
}

int sMirelRenderApi::ConvertSpaceToLayer(eSpace space) {
    // The engine sends plain numbers that are cast to the enum, so the range is checked before the
    // table is read. An unknown space gives layer 0.
    const bool known = space >= eSpace::WorldSpace && space <= eSpace::NullSpace;
    return known ? stage::layerNumber(spaceLayers[int(space)]) : 0;
}

// The world is seen through the several layers of `defaultSpace`, any other space through its one
// layer. An unknown space gives an empty mask, which sees nothing.
std::uint32_t sMirelRenderApi::cullingMaskFromSpace(eSpace space) {
    if (space == eSpace::WorldSpace) return defaultSpace();
    const bool known = space > eSpace::WorldSpace && space <= eSpace::NullSpace;
    return known ? stage::layerMask({spaceLayers[int(space)]}) : 0;
}

// Bit n stands for the space of value n: 5 is 1 + 4, so it joins the masks of the world and
// `GizmoSpace`. Bits above the fourth are ignored.
std::uint32_t sMirelRenderApi::cullingMaskFromSpaceBit(int bits) {
    std::uint32_t mask = 0;
    for (int space = 0; space < 4; ++space)
        if (bits & 1 << space) mask |= cullingMaskFromSpace(eSpace(space));
    return mask;
}

} // namespace render_host
