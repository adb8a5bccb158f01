// The table of objects, and the way of a plain one: created, named, selected, released.
#include "bindings/convert.h"
#include "render_host/materials/material_manager.h"
#include "render_host/materials/render_manager.h"
#include "render_host/objects/binding_object_factory.h"
#include "render_host/objects/hanging.h"
#include "render_host/objects/place_manager.h"
#include "render_host/s_mirel_render_api.h"
#include "render_host/textures/texture_manager.h"
#include "stage/core/log.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"

namespace render_host {

using engine::convert;

namespace {

// Selected ids are kept apart from the entries, so an id can be marked before it has an entry.
struct Table {
    std::unordered_map<int, RenderingObject> renderObjects;
    std::set<int> selectedRenderObjIds;
};

} // namespace

std::unordered_map<int, RenderingObject>& RenderObjects() { return stage::ofApp<Table>().renderObjects; }
ObjectNews& objectNews() { return stage::ofApp<ObjectNews>(); }
std::set<int>& SelectedRenderObjIds() { return stage::ofApp<Table>().selectedRenderObjIds; }

// Null for an unknown id. The pointer stays good while other entries come and go, but not once its
// own entry is erased.
RenderingObject* tryGetRenderObject(int objId) {
    auto& all = RenderObjects();
    const auto found = all.find(objId);
    return found == all.end() ? nullptr : &found->second;
}

// Null has two meanings here: no such entry, or an entry without an object.
Object tryGetRenderGameObject(int objId) {
    const RenderingObject* object = tryGetRenderObject(objId);
    return object ? object->gameObject : nullptr;
}

// Throws only when the entry is missing; an object that is null in its entry is returned as it is.
Object assertiveGetRenderGameObject(int objId) {
    if (const RenderingObject* object = tryGetRenderObject(objId)) return object->gameObject;
    throw stage::KeyMissing(stage::format("there is no render object {0}", objId));
}

void requireFreeId(int objId) {
    if (tryGetRenderObject(objId)) throw stage::KeyTaken(stage::format("there is a render object {0} already", objId));
}

RenderingObject& addRenderObject(RenderingObject object) {
    // Needed because emplace would keep the former entry and return it without a word.
    requireFreeId(object.sandboxId);
    const int id = object.sandboxId;
    return RenderObjects().emplace(id, std::move(object)).first->second;
}

// Goes down through all children, so whatever hangs below the object changes its layer too.
void setLayerRecursive(const Object& object, int layer) {
    object->layer = layer;
    for (const Object& child : object->children()) setLayerRecursive(child, layer);
}

void sMirelRenderApi::createObject(engine::cGameEntity entity, int id, engine::sVector3 position,
                                   engine::sQuaternion rotation, engine::sVector3 size) {
    // Tested before the factory makes an object that could not be entered.
    requireFreeId(id);
    const auto object = BindingObjectFactory::Instance()->CreateObject(
        {entity, id, convert(position), convert(rotation), convert(size)});
    addRenderObject({.sandboxId = id, .gameObject = object});
}

void sMirelRenderApi::createObjectFromPrefab(engine::Text prefabPath, engine::sVector3 position,
                                             engine::sQuaternion rotation) {
    const auto prefab = stage::loadAsset<stage::Template>(prefabPath.value_or(""));
    if (!prefab) return stage::logError("Failed to find prefab at <{0}>", prefabPath);
    // It has no id by which the engine could release it: it goes with the place.
    PlaceManager& places = PlaceManager::Instance();
    // A prefab may come before the first place. With no current place, CreateScene makes the new
    // one current, so the copy has a parent.
    if (!places.CurrentScene()) places.CreateScene("SandBox");
    places.MoveToCurrentPlace(stage::copy(prefab->root.get(), convert(position), convert(rotation)));
}

void sMirelRenderApi::updateObjectName(int objId, engine::Text name) {
    if (const auto object = tryGetRenderGameObject(objId)) object->name = name.value_or("");
}

void sMirelRenderApi::updateObjectSelectionState(int objId, bool isSelected) {
    // The set takes the id whether or not there is an entry; the flag and the log line need one.
    if (isSelected)
        SelectedRenderObjIds().insert(objId);
    else
        SelectedRenderObjIds().erase(objId);
    if (RenderingObject* object = tryGetRenderObject(objId)) {
        object->isSelected = isSelected;
        stage::log("**** render object {0} : {1}", isSelected ? "selected" : "deselected", objId);
    }
}

void sMirelRenderApi::releaseObject(engine::sGuid, int objId) {
    const RenderingObject* object = tryGetRenderObject(objId);
    // A second release of the same id ends here without harm.
    if (!object) return;
    // Holds the object by itself, apart from the entry. An entry without an object skips this part
    // but is still cleared from the tables below.
    if (const Object shown = object->gameObject) {
        MaterialManager::Instance().RemoveEntityMaterial(shown->id());
        // Asked first, so that a release does not call for a manager that is not there.
        if (RenderManager::HasInstance())
            RenderManager::Instance()->UnregisterRenderer(shown->component<stage::Renderer>());
        // What hangs on the object is ended while it still belongs to this entity, before its
        // presenter may pool or destroy it.
        Hanging::endAll(shown);
        // The id is free afterwards, even when its presenter fails.
        stage::guard("the release of an object",
                     [&] { BindingObjectFactory::Instance()->DestoryObject(shown, objId); });
    }
    TextureManager::Instance().ReleaseNonSharedTextureArray(objId);
    // Told while the entry is still in the table.
    objectNews().released(objId);
    SelectedRenderObjIds().erase(objId);
    // Comes last, as the pointer taken at the top points into this entry.
    RenderObjects().erase(objId);
}

} // namespace render_host
