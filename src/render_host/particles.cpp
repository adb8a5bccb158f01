/*
 * Passes the engine's calls about particles, trails and lines on to the two particle managers,
 * with ids turned into objects on the way where the manager wants an object. What happens to an id
 * without an object differs: some calls are dropped here, others go on with a null object or with
 * the bare id, and the manager has to deal with that.
 */
#include "bindings/render/classes.h"
#include "particles/particle_manager.h"
#include "particles/vorko_particle_manager.h"
#include "render_host/materials/render_manager.h"
#include "render_host/s_mirel_render_api.h"

namespace render_host {

using particles::ParticleManager;
using particles::VorkoParticleManager;

// An id without an object is passed over without a word, as in the next three calls.
void sMirelRenderApi::updateParticle(int objId, engine::cGameEntity entity, int updateMode) {
    if (const Object object = tryGetRenderGameObject(objId))
        ParticleManager::UpdateParticle(object, entity, updateMode);
}
void sMirelRenderApi::updateParticleState(int objId, int state, float time) {
    if (const Object object = tryGetRenderGameObject(objId)) ParticleManager::UpdateParticleState(object, state, time);
}
void sMirelRenderApi::updateTrailEffect(int objId, engine::cGameEntity entity) {
    if (const Object object = tryGetRenderGameObject(objId)) ParticleManager::UpdateTrailEffect(object, entity);
}
void sMirelRenderApi::updateLineEffect(int objId, engine::cGameEntity entity) {
    if (const Object object = tryGetRenderGameObject(objId)) ParticleManager::UpdateLineEffect(object, entity);
}
// There is one scale but three sizes for each id: the third id takes scale 2 and sizes 6 to 8. Ids
// without an object are not skipped, so the manager gets null for them.
void sMirelRenderApi::updateParticleTransform(int count, int* ids, float* scales, float* sizes) {
    for (int i = 0; i < count; ++i, sizes += 3)
        ParticleManager::updateParticleTransform(tryGetRenderGameObject(ids[i]), scales[i],
                                                 {sizes[0], sizes[1], sizes[2]});
}
// Here too the manager may get null.
void sMirelRenderApi::particleEmit(int objId, int count) {
    ParticleManager::particleEmit(tryGetRenderGameObject(objId), count);
}

// The id goes on as it is, as the manager does its own lookup.
void sMirelRenderApi::updateVorkoParticle(int objId, engine::cGameEntity entity) {
    VorkoParticleManager::updateVorkoParticle(objId, entity);
}
void sMirelRenderApi::updateVorkoParticleRender(int objId, engine::cGameEntity entity) {
    VorkoParticleManager::updateVorkoParticleRender(objId, entity);
}
void sMirelRenderApi::updateVorkoParticleMesh(int objId, int meshId) {
    const Object object = tryGetRenderGameObject(objId);
    const auto renderer = object ? object->component<stage::ParticleRenderer>() : nullptr;
    const auto mesh = findMesh(meshId);
    // Takes the first of the mesh's levels. The check for an empty list must come before `begin()`
    // is read. If the renderer or the mesh is not there, the old mesh stays.
    if (renderer && mesh && !mesh->m_lodMeshes.empty()) renderer->mesh = mesh->m_lodMeshes.begin()->second;
}
void sMirelRenderApi::updateVorkoParticleMaterialParamSet(int objId, engine::sMaterialParamSet set) {
    updateMaterialParamSetForOthers(objId, set);
}

} // namespace render_host
