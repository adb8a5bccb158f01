/*
 * Supplies the objects that show meshes and keeps released ones in pools by their number of
 * levels, where 0 means a plain object with its own renderer. A mesh change updates the object in
 * place if that number stays the same. Otherwise a successor takes over its identity, placement
 * and hanging objects, and the old one is released. Every object is reset when it is made and
 * again when it is released, so what comes from a pool carries no mesh or material of its former
 * use.
 */
#include "render_host/objects/mesh_object_pool.h"
#include "render_host/materials/material_block_component.h"
#include "render_host/materials/material_manager.h"
#include "render_host/materials/render_manager.h"
#include "render_host/objects/hanging.h"
#include "render_host/objects/lod.h"
#include "render_host/objects/sandbox_object_manager.h"
#include "render_host/s_mirel_render_api.h"
#include "stage/core/log.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"

namespace render_host {
namespace {

Object createMeshObject(const Object& parent) {
    const Object object = stage::newObject("Mesh", parent);
    object->add<stage::MeshHolder>();
    object->add<stage::MeshRenderer>();
    object->add<MaterialBlockComponent>();
    // The reset uses all three components, so it must follow them.
    resetMeshRenderObject(object);
    return object;
}

Object createLodObject(int levels) {
    const Object object = stage::copy(stage::loadAsset<stage::Template>("Prefabs/Mesh/MeshObjectPrefab")->root.get());
    std::vector<stage::LodLevel> all;
    // Heights of 1, 0.99, 0.98 and so on only keep the levels in falling order until updateObject
    // sets the real ones. Each level gets exactly one renderer, on which the other methods rely.
    for (int i = 0; i < levels; ++i)
        all.push_back({1 - 0.01f * float(i), {createMeshObject(object)->component<stage::MeshRenderer>()}});
    object->component<stage::LodGroup>()->setLevels(std::move(all));
    return object;
}

int levelsOf(const Object& object) {
    const auto group = object->component<stage::LodGroup>();
    return group ? int(group->levels().size()) : 0;
}

} // namespace

// The result is also the index into m_Pools, so it must not exceed mostLevels. An unknown mesh
// counts as having no levels.
int MeshObjectPool::levelsFor(int meshId, bool enableLod) {
    const auto mesh = findMesh(meshId);
    return enableLod && mesh ? std::min(int(mesh->m_lodMeshes.size()), mostLevels) : 0;
}

Object MeshObjectPool::getOrCreateObjectByLod(int levels) {
    // Objects in one pool have the same number of levels, so a released one fits without
    // rebuilding.
    if (const Object released = m_Pools[levels].TryGet()) return released;
    return levels ? createLodObject(levels) : createMeshObject(this->object());
}

Object MeshObjectPool::Create(int meshId, bool enableLod) {
    return getOrCreateObjectByLod(levelsFor(meshId, enableLod));
}

// An object with levels needs a known mesh with at least as many: at() throws when one is missing.
void MeshObjectPool::updateObject(const Object& object, const engine::cGameEntity& entity, int meshId) {
    const auto group = object->component<stage::LodGroup>();
    if (!group) return sMirelRenderApi::updateMeshObjectMesh(object, meshId);

    std::vector<stage::LodLevel> levels = group->levels();
    std::vector<float> sizes = LodUtil::getLodRangeScreenSizesFromMeshObject(entity);
    if (sizes.size() != levels.size()) {
        stage::logWarning("lod count and screen size count doesn't match, may be due to corrupted lodCountMeta.");
        sizes = LodUtil::getLodRangeScreenSizesWithExpectedSize(sizes, int(levels.size()));
    }
    const auto mesh = findMesh(meshId);
    for (std::size_t i = 0; i < levels.size(); ++i) {
        const Object shown = levels[i].renderers[0]->object();
        shown->component<stage::MeshHolder>()->setSharedMesh(mesh->m_lodMeshes.at(int(i)));
        RenderManager::Instance()->UpdateRenderMesh(shown);
        levels[i].height = sizes[i];
    }
    // The levels were changed in a copy and take effect here. The bounds come after, since they
    // depend on the new meshes.
    group->setLevels(std::move(levels));
    group->recalculateBounds();
}

void MeshObjectPool::releaseObject(const Object& object) {
    const std::vector<Object> levels = sMirelRenderApi::getLodMeshObjects(object);
    if (levels.empty() && !object->component<stage::MeshHolder>()) return stage::destroy(object); // it got bones
    for (const Object& shown : levels) resetMeshRenderObject(shown);
    if (levels.empty()) resetMeshRenderObject(object);
    object->layer = 0;
    // The number of levels picks the same pool from which getOrCreateObjectByLod takes.
    if (m_Pools[levels.size()].TryRelease(object))
        object->setParent(this->object(), stage::Keep::worldPlacement);
    else
        stage::destroy(object);
}

// Callers must go on with the returned object, as the one passed in may have been released. A
// plain object that gets a mesh with three levels, for instance, is replaced by one from
// m_Pools[3].
Object MeshObjectPool::switchOrUpdateMeshObject(const Object& object, const engine::cGameEntity& entity, int meshId,
                                                bool enableLod) {
    const int levels = levelsFor(meshId, enableLod);
    if (levels == levelsOf(object)) {
        updateObject(object, entity, meshId);
        return object;
    }

    const Object successor = getOrCreateObjectByLod(levels);
    try {
        successor->name = object->name;
        // The old object must carry this mark, for its type and guid are read without a check.
        const auto former = object->component<SandboxObjectManager>();
        const auto mark = successor->need<SandboxObjectManager>();
        mark->ObjectType = former->ObjectType;
        mark->objectGuid = former->objectGuid;
        successor->setPlacement(object->position(), object->rotation());
        successor->setLocalScale(object->localScale());
        updateObject(successor, entity, meshId);
        // Follows the update so that the objects of the levels get the layer too.
        setLayerRecursive(successor, object->layer);
    } catch (...) {
        releaseObject(successor); // the entity keeps what it had
        throw;
    }
    // Must come before the release, or the hanging objects would go to the pool or be destroyed
    // with the old object.
    Hanging::moveAll(object, successor);
    releaseObject(object);
    return successor;
}

// Brings an object with mesh holder, renderer and material block back to the state of a new one.
// It needs all three components.
void resetMeshRenderObject(const Object& object) {
    const auto renderer = object->component<stage::MeshRenderer>();
    if (RenderManager::HasInstance()) RenderManager::Instance()->UnregisterRenderer(renderer);
    object->component<stage::MeshHolder>()->setSharedMesh(nullptr);
    object->layer = 0;

    const auto component = object->component<MaterialBlockComponent>();
    // Replaced as a whole, so that no parameter of the former use stays behind.
    component->matParamSet = {};
    component->matParamSet.isMesh = true;
    component->matParamSet.m_materialType = engine::eMaterialType::kPlastic;
    stage::PropertyBlock& block = component->materialPropertyBlock;
    block.clear();
    block.set("_MainColor", stage::Color::white);

    renderer->setSharedMaterials({MaterialManager::Instance().defaultMaterial()});
    // Handed over only after the block was cleared and given its color.
    renderer->setBlock(block);
    renderer->setShadowCasting(stage::ShadowCasting::on);
    renderer->setLightingLayer(0);
    renderer->setEnabled(true);
}

} // namespace render_host
