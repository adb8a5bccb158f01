/*
 * Passes the engine's requests on to the particle managers. Most functions first turn an object id
 * into an object, and an id that finds none is ignored, either by a test here or by the function
 * called. Nothing is remembered between calls, so each request looks its object up again.
 */
#include "particles/particle_callbacks.h"
#include "bindings/render/classes.h"
#include "particles/particle_manager.h"
#include "particles/vorko_particle_manager.h"
#include "render_host/materials/render_manager.h"
#include "render_host/s_mirel_render_api.h"

namespace particles {

using render_host::Object;
using render_host::tryGetRenderGameObject;

void ParticleCallbacks::updateParticle(int objId, engine::cGameEntity entity, int updateMode) {
    if (const Object object = tryGetRenderGameObject(objId))
        ParticleManager::UpdateParticle(object, entity, updateMode);
}
void ParticleCallbacks::updateParticleState(int objId, int state, float time) {
    if (const Object object = tryGetRenderGameObject(objId)) ParticleManager::UpdateParticleState(object, state, time);
}
void ParticleCallbacks::updateTrailEffect(int objId, engine::cGameEntity entity) {
    if (const Object object = tryGetRenderGameObject(objId)) ParticleManager::UpdateTrailEffect(object, entity);
}
void ParticleCallbacks::updateLineEffect(int objId, engine::cGameEntity entity) {
    if (const Object object = tryGetRenderGameObject(objId)) ParticleManager::UpdateLineEffect(object, entity);
}
void ParticleCallbacks::updateParticleTransform(int count, int* ids, float* scales, float* sizes) {
    // The sizes pointer moves three floats per object, so object 2 reads entries 6 to 8. An id
    // that finds nothing still uses up its share, which keeps the rest aligned. A count of 0
    // touches no array.
    for (int i = 0; i < count; ++i, sizes += 3)
        ParticleManager::updateParticleTransform(tryGetRenderGameObject(ids[i]), scales[i],
                                                 {sizes[0], sizes[1], sizes[2]});
}
void ParticleCallbacks::particleEmit(int objId, int count) {
    // No test is needed here, because particleEmit does nothing for a null holder; UpdateParticle
    // and its like use theirs at once.
    ParticleManager::particleEmit(tryGetRenderGameObject(objId), count);
}

void ParticleCallbacks::updateVorkoParticle(int objId, engine::cGameEntity entity) {
    VorkoParticleManager::updateVorkoParticle(objId, entity);
}
void ParticleCallbacks::updateVorkoParticleRender(int objId, engine::cGameEntity entity) {
    VorkoParticleManager::updateVorkoParticleRender(objId, entity);
}
void ParticleCallbacks::updateVorkoParticleMesh(int objId, int meshId) {
    const Object object = tryGetRenderGameObject(objId);
    const auto renderer = object ? object->component<stage::ParticleRenderer>() : nullptr;
    const auto mesh = render_host::findMesh(meshId);
    // Takes the first entry of the mesh's levels. If the renderer, the mesh or its levels are
    // missing, the renderer keeps the mesh it had.
    if (renderer && mesh && !mesh->m_lodMeshes.empty()) renderer->mesh = mesh->m_lodMeshes.begin()->second;
}
void ParticleCallbacks::updateVorkoParticleMaterialParamSet(int objId, engine::sMaterialParamSet set) {
    render_host::sMirelRenderApi::updateMaterialParamSetForOthers(objId, set);
}

} // namespace particles
