// Records and enumerations of the particle effects.
#pragma once
#include "engine_api/records/values.h"

namespace kestrevan::sandbox::binding {

enum class eParticleVelocitySpace : std::int32_t { kLocal, kWorld };

struct sParticleBurstData { // each array holds `count` elements
    std::int32_t count;
    const float *times, *countX, *countY, *cycles, *intervals, *probability;
};
struct sVelocityOverLifeTime {
    sMinMaxCurveVector3 particleVelocityCurve;
    eParticleVelocitySpace particleVelocitySpace;
    sMinMaxCurveVector3 orbital, offset;
    float radial, speedModifier;
};

} // namespace kestrevan::sandbox::binding
