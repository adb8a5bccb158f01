// What the engine asks of the effects of games.
#pragma once
#include "bridge/callback.h"

namespace particles {

// Static entry points that take objects as ids instead of references, so a caller need not know
// whether the object still exists.
struct ParticleCallbacks {
    static void updateParticle(int objId, engine::cGameEntity entity, int updateMode);
    static void updateParticleState(int objId, int state, float time);
    static void updateTrailEffect(int objId, engine::cGameEntity entity);
    static void updateLineEffect(int objId, engine::cGameEntity entity);
    // For count objects, ids and scales hold one entry each and sizes holds three, in the order x,
    // y, z.
    static void updateParticleTransform(int count, int* ids, float* scales, float* sizes);
    static void particleEmit(int objId, int count);
    static void updateVorkoParticle(int objId, engine::cGameEntity entity);
    static void updateVorkoParticleRender(int objId, engine::cGameEntity entity);
    static void updateVorkoParticleMesh(int objId, int meshId);
    static void updateVorkoParticleMaterialParamSet(int objId, engine::sMaterialParamSet set);
};

} // namespace particles
