// Mesh entities. Each is shown by a plain mesh object or by a group of levels of detail, and may change from one to the
// other while it lives.
#include "bindings/convert.h"
#include "bindings/resources/classes.h"
#include "bindings/scene/classes.h"
#include "bindings/scene/find_object.h"
#include "render_host/materials/material_block_component.h"
#include "render_host/materials/material_manager.h"
#include "render_host/materials/render_manager.h"
#include "render_host/objects/binding_object_factory.h"
#include "render_host/objects/lod.h"
#include "render_host/objects/mesh_object_pool.h"
#include "render_host/s_mirel_render_api.h"

namespace render_host {
namespace {

using LodUtil::getLodRangeScreenSizesFromMeshObject;
using LodUtil::getLodRangeScreenSizesWithExpectedSize;

// Whether the entity is to have levels now. While there is no mesh yet, the form stays as it is.
bool wantsLevels(const RenderingObject::MeshDescriptor& wanted, const engine::cGameEntity& entity,
                 eRenderingClass now) {
    // Both conditions are tested before the mesh is looked up: with either one off, the answer is
    // plain whatever the mesh has.
    if (!wanted.lodEnabledInSandbox || !sMirelRenderApi::isEnvLODEnabled()) return false;
    const auto mesh = findMesh(wanted.meshId);
    // Without a mesh the levels cannot be counted, so a group stays a group and a plain object
    // stays plain until a mesh is found.
    if (!mesh) return now == eRenderingClass::kLodMesh;
    // A group needs meshes for its levels and screen sizes to switch them by. Lacking either one,
    // the entity is shown plain.
    return !mesh->m_lodMeshes.empty() && !getLodRangeScreenSizesFromMeshObject(entity).empty();
}

// How a mesh object looks, whatever it shows.
struct Look {
    std::vector<stage::Asset<stage::Material>> materials;
    stage::PropertyBlock block; // empty when the material is the object's own
    stage::PropertyBlock materialPropertyBlock;
    MaterialBlockComponent::MaterialParameterSet set;
    stage::ShadowCasting shadowCasting;
    int lightingLayer;
    bool enabled;

    // Copies the look out of the object, so that it outlasts a change of objects. The object needs
    // its MeshRenderer and its MaterialBlockComponent.
    explicit Look(const Object& object) {
        const auto renderer = object->component<stage::MeshRenderer>();
        const auto component = object->component<MaterialBlockComponent>();
        materials = renderer->sharedMaterials();
        block = renderer->block();
        materialPropertyBlock = component->materialPropertyBlock;
        set = component->matParamSet;
        set.isVisible = false; // what shows it next has not been seen yet
        shadowCasting = renderer->shadowCasting();
        lightingLayer = renderer->lightingLayer();
        enabled = renderer->enabled();
    }
    // Writes the same look to the renderer and the component alike. The component's two fields
    // must agree with what the renderer shows, or later material changes would start from another
    // state.
    void applyTo(const Object& object) const {
        const auto renderer = object->component<stage::MeshRenderer>();
        const auto component = object->component<MaterialBlockComponent>();
        renderer->setSharedMaterials(materials);
        renderer->setBlock(block);
        renderer->setShadowCasting(shadowCasting);
        renderer->setLightingLayer(lightingLayer);
        renderer->setEnabled(enabled);
        component->materialPropertyBlock = materialPropertyBlock;
        component->matParamSet = set;
    }
};

// Shows the mesh of the entry in the wanted form, unless it has bones, which move one mesh alone. Place, layer and look
// stay.
void show(RenderingObject& entry, const engine::cGameEntity& entity, bool withLevels) {
    const Object former = entry.gameObject;
    if (former->component<stage::SkinnedRenderer>()) withLevels = false;
    // Read before the switch, because afterwards the entry may hold another object. The first of
    // the shown objects stands for all of them: the levels of an entity share one look.
    const Look look(sMirelRenderApi::getLodMeshObjectsWithSelf(former)[0]);
    const bool visible = former->activeSelf();

    // The pool hands back the same object when its form still fits, and another one otherwise.
    // Only the second case needs the steps after the early return.
    entry.gameObject =
        MeshObjectPool::Instance()->switchOrUpdateMeshObject(former, entity, entry.mesh().meshId, withLevels);
    // Follows withLevels as corrected for bones above, not the caller's wish, so an object with
    // bones is entered as a simple mesh even when levels were asked for.
    entry.renderingClass = withLevels ? eRenderingClass::kLodMesh : eRenderingClass::kSimpleMesh;
    if (entry.gameObject == former) return;
    // Materials are kept under the id of the object, and the new object has another id. Without
    // the move they would stay with an object that no longer shows this entity.
    MaterialManager::Instance().MoveEntityMaterial(former->id(), entry.gameObject->id());
    // One look goes to every object shown: for a group of three levels, each level gets the
    // materials, shadows and lighting layer of the former object.
    for (const Object& shown : sMirelRenderApi::getLodMeshObjectsWithSelf(entry.gameObject)) look.applyTo(shown);
    // A hidden entity must stay hidden when its form changes, whatever state the new object came
    // in.
    entry.gameObject->setActive(visible);
}

// The number is carried over as it is, so both enumerations must count alike from Off to
// ShadowsOnly. A value outside that range becomes on.
stage::ShadowCasting convert(engine::eShadowMode mode) {
    const bool known = mode >= engine::eShadowMode::Off && mode <= engine::eShadowMode::ShadowsOnly;
    return known ? stage::ShadowCasting(mode) : stage::ShadowCasting::on;
}

} // namespace

// Levels need the consent of the resource system in general and for the current map.
bool sMirelRenderApi::isEnvLODEnabled() {
    const auto resources = engine::sResourceSystem::instance();
    auto sandbox = engine::sBindingApi::instance().bindingSandbox();
    return resources.isAutoLODEnabled() && resources.isLODEnabledForCurrentMap(&sandbox);
}

void sMirelRenderApi::createMeshInstance(engine::sGuid guid, int meshId, int id, bool enableLod, bool receiveDecal,
                                         engine::sVector3 pos, engine::sQuaternion rot, engine::sVector3 size) {
    // Tested before anything is made. addRenderObject tests it again, but by then the object would
    // exist without an entry to release it by.
    requireFreeId(id);
    // Keeps the wish as the engine gave it, not the form that came of it. If levels are wanted but
    // the first mesh has none, the object starts plain, and a later mesh with levels can still
    // turn it into a group.
    const RenderingObject::MeshDescriptor wanted{meshId, enableLod};
    const engine::cGameEntity entity = engine::findObject(guid);
    // There is no form yet, so a group is given as the present one: when levels are wanted and
    // allowed but the mesh is not found, the entity starts as a group.
    const bool withLevels = wantsLevels(wanted, entity, eRenderingClass::kLodMesh);
    const auto object =
        BindingObjectFactory::Instance()->CreateObject({entity, id, engine::convert(pos), engine::convert(rot),
                                                        engine::convert(size), Presented::Mesh{meshId, withLevels}});
    toggleReceiveDecalOnObject(object, receiveDecal);
    addRenderObject({.sandboxId = id,
                     .gameObject = object,
                     .renderingClass = withLevels ? eRenderingClass::kLodMesh : eRenderingClass::kSimpleMesh,
                     .sandboxGuid = guid,
                     .meshDescriptor = wanted});
}

void sMirelRenderApi::setObjectMesh(int objId, int meshId) {
    RenderingObject* entry = tryGetRenderObject(objId);
    if (!entry) return;
    // Stored first, because both wantsLevels and show read the mesh id from the entry.
    entry->mesh().meshId = meshId;
    const engine::cGameEntity entity = engine::findObject(entry->sandboxGuid);
    show(*entry, entity, wantsLevels(entry->mesh(), entity, entry->renderingClass));
}

void sMirelRenderApi::enableObjectLOD(int objId, bool enable) {
    RenderingObject* entry = tryGetRenderObject(objId);
    if (!entry) return;
    // Stored even when the form need not change now, since the next setObjectMesh decides by it.
    entry->mesh().lodEnabledInSandbox = enable;
    if (enable != (entry->renderingClass == eRenderingClass::kLodMesh))
        show(*entry, engine::findObject(entry->sandboxGuid), enable);
}

void sMirelRenderApi::setObjectCastShadows(int objId, engine::eShadowMode mode, bool) {
    RenderingObject* const entry = tryGetRenderObject(objId);
    if (!entry || !entry->gameObject) return;
    // Kept in the entry as well as set on the renderers, so the entry tells the mode without
    // asking an object.
    entry->shadowCasting = convert(mode);
    for (const Object& shown : getLodMeshObjectsWithSelf(entry->gameObject))
        if (const auto renderer = shown->component<stage::Renderer>()) renderer->setShadowCasting(entry->shadowCasting);
}

void sMirelRenderApi::updateMeshLODRangeScreenSizes(int objId) {
    RenderingObject* entry = tryGetRenderObject(objId);
    if (!entry || entry->renderingClass != eRenderingClass::kLodMesh) return;
    const auto mesh = findMesh(entry->mesh().meshId);
    const auto group = entry->gameObject->component<stage::LodGroup>();
    auto sizes = getLodRangeScreenSizesFromMeshObject(engine::findObject(entry->sandboxGuid));
    // Heights are assigned by position, so there must be one size for each level of the mesh. If
    // the counts differ, the group keeps the heights it has.
    if (!mesh || !group || sizes.size() != mesh->m_lodMeshes.size()) return;
    auto levels = group->levels();
    // With ten levels in the mesh and eight in the group, ten sizes pass the test above and are
    // then fitted to eight, one for each height set below.
    sizes = getLodRangeScreenSizesWithExpectedSize(sizes, int(levels.size())); // a mesh may have more than are shown
    for (std::size_t i = 0; i < levels.size(); ++i) levels[i].height = sizes[i];
    // The heights were changed in a local list, so it has to be handed back to take effect.
    group->setLevels(std::move(levels));
}

void sMirelRenderApi::calibrateMeshLODBounds(int objId) {
    if (const auto object = tryGetRenderGameObject(objId))
        if (const auto group = object->component<stage::LodGroup>()) group->recalculateBounds();
}

// Shows the first level of the mesh only. An unknown mesh, or one without levels, gives null,
// which takes the former mesh off. An object with neither a holder nor a skinned renderer is left
// alone.
void sMirelRenderApi::updateMeshObjectMesh(const Object& object, int meshId) {
    const auto found = findMesh(meshId);
    const auto mesh = found && !found->m_lodMeshes.empty() ? found->m_lodMeshes.at(0) : nullptr;
    if (const auto holder = object->component<stage::MeshHolder>())
        holder->setSharedMesh(mesh);
    else if (const auto skinned = object->component<stage::SkinnedRenderer>())
        skinned->setSharedMesh(mesh);
    else
        return;
    // Told after the swap, so that the manager finds the new mesh on the object.
    RenderManager::Instance()->UpdateRenderMesh(object);
}

} // namespace render_host
