/*
 * Shows one merged mesh, with its levels of detail, in place of several objects of the scene. The
 * constructor marks the sources as merged and makes a renderer for each level, ApplyLODMesh fills
 * these one by one, and Release undoes it all. There is no destructor that does so, so Release has
 * to be called before the batch is dropped.
 */
#include "graphics/instancing/batch_render_object.h"
#include "render_host/materials/material_block_component.h"
#include "render_host/materials/material_manager.h"
#include "render_host/materials/render_manager.h"
#include "stage/core/text.h"
#include "stage/graphics/lod_group.h"

namespace graphics {

BatchRenderObject::BatchRenderObject(int id, const std::vector<int>& objectIds, int lodsNum) : batchId(id) {
    for (const int objectId : objectIds) {
        const auto object = render_host::tryGetRenderGameObject(objectId);
        // Sources that are missing or hidden are not noted, so Release does not touch them either.
        if (!object || !object->activeSelf()) continue;
        render_host::setMerged(objectId, this, true);
        batchRenderObjectIds.push_back(objectId);
    }
    const std::string name = stage::format("_objId_{0}_batchNum={1}", id, objectIds.size());
    renderObject = stage::newObject(name);
    if (lodsNum < 2) {
        addLevel(renderObject);
        return;
    }
    std::vector<stage::LodLevel> levels;
    for (int i = 0; i < std::min(lodsNum, 8); ++i) {
        addLevel(stage::newObject(stage::format("{0}_lod{1}", name, i), renderObject));
        // Three levels get the limits 0.5, 0.1 and 0.05.
        levels.push_back({i ? 0.1f / float(i) : 0.5f, {m_levels.back().renderer}}); // each finer than the next
    }
    renderObject->add<stage::LodGroup>()->setLevels(std::move(levels));
}

// Levels are found by their place in the list, so they have to be added in the order of their
// numbers.
void BatchRenderObject::addLevel(const stage::Ref<stage::SceneObject>& object) {
    object->add<stage::MeshHolder>();
    object->add<render_host::MaterialBlockComponent>()->matParamSet.isMesh = true;
    m_levels.push_back({.renderer = object->add<stage::MeshRenderer>(),
                        .material = render_host::MaterialManager::Instance().defaultMaterial()});
}

void BatchRenderObject::Release() {
    for (const int id : batchRenderObjectIds) render_host::setMerged(id, this, false);
    for (const Level& level : m_levels) {
        if (!level.renderer) continue;
        if (const auto manager = render_host::RenderManager::Instance()) manager->UnregisterRenderer(level.renderer);
        if (const auto mesh = level.renderer->mesh()) mesh->destroy();
    }
    if (renderObject) stage::destroy(renderObject);
}

void BatchRenderObject::ApplyLODMesh(const stage::Asset<stage::Mesh>& mesh, int lod, bool castsShadow) {
    const auto& renderer = GetRenderer(lod);
    const auto holder = renderer->object()->component<stage::MeshHolder>();
    // The level owns its mesh and destroys the former one, so a mesh must not be shared between
    // levels.
    if (const auto former = holder->sharedMesh()) former->destroy();
    holder->setSharedMesh(mesh);
    level(lod).castsShadow = castsShadow;
    refresh(level(lod));
    render_host::RenderManager::Instance()->UpdateRenderMesh(renderer->object());
    // The group's size depends on its meshes, and a batch with a single level has no group.
    if (const auto group = renderObject->component<stage::LodGroup>()) group->recalculateBounds();
}

void BatchRenderObject::SetActive(bool active) {
    activeSelf = active;
    for (const Level& level : m_levels) refresh(level);
}

// A hidden level with a shadow stays enabled but draws the shadow alone; a hidden one without is
// switched off entirely.
void BatchRenderObject::refresh(const Level& level) const {
    using enum stage::ShadowCasting;
    level.renderer->setEnabled(activeSelf || level.castsShadow);
    level.renderer->setShadowCasting(!level.castsShadow ? off : activeSelf ? on : only);
}

} // namespace graphics
