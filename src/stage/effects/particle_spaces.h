// What the source files of ParticleSystem share. For them only.
#pragma once
#include "stage/effects/particle_system.h"

namespace stage {

// Which of a particle's picks decides what.
enum ParticlePicks : std::uint32_t {
    lifetimePick,
    speedPick,
    sizePick,
    rotationPick = sizePick + 3,
    flipPick = rotationPick + 3,
    colorPick,
    gravityPick,
    velocityPick,
    orbitalPick = velocityPick + 3,
    offsetPick = orbitalPick + 3,
    radialPick = offsetPick + 3,
    modifierPick,
    inheritPick,
    limitPick,
    dragPick = limitPick + 3,
    forcePick,
    lifeColorPick = forcePick + 3,
    speedColorPick,
    lifeSizePick,
    speedSizePick,
    lifeTurnPick,
    speedTurnPick,
    framePick,
    startFramePick,
    rowPick,
    noisePick,
    remapPick = noisePick + 3,
    driftPick = remapPick + 3,
    stirPick,
    bouncePick = stirPick + 3,
    customPick = bouncePick + 3,
    trailPick = customPick + 8,
    trailTimePick,
    trailWidthPick,
    trailColorPick
};

// Of all systems.
struct LiveParticles {
    int count = 0, trails = 0;
    int born = 0; // in this frame: those that die at once take no place, but time
};

inline float largest(const Vector3& v) { return std::max({std::abs(v.x), std::abs(v.y), std::abs(v.z)}); }
// By any size that a game may choose: it still has a middle.
inline Bounds widened(const Bounds& box, float by) {
    return {box.center, box.extents + Vector3::one * clamp(by, 0, 1e30f)};
}

inline float durationOf(const ParticleMain& main) { return clamp(main.duration, 0.05f, 1e6f); }

inline Vector3 axes(const MinMaxAxes& curves, float at, ParticlePick pick) {
    const auto [seed, first] = pick;
    return {curves[0].at(at, pick), curves[1].at(at, ParticlePick{seed, first + 1}),
            curves[2].at(at, ParticlePick{seed, first + 2})};
}
// Around z alone unless they are separate.
inline Vector3 turns(const MinMaxAxes& curves, bool separate, float at, ParticlePick pick) {
    return {separate ? curves[0].at(at, pick) : 0, separate ? curves[1].at(at, pick) : 0, curves[2].at(at, pick)};
}
inline float within(Vector2 range, float value) { return clamp((value - range.x) / (range.y - range.x), 0, 1); }

// How things come into the space of the particles, with the emitter where it was so many seconds ago.
struct ParticleSystem::Spaces {
    Matrix4 fromShape, fromLocal, fromWorld;
    Vector3 drift; // the emitter's own velocity, where particles don't follow it

    explicit Spaces(const ParticleSystem& system, float ago = 0) {
        const SceneObject& object = *system.object();
        const ParticleScaling mode = system.main.scalingMode;
        const Vector3 scale = mode == ParticleScaling::local ? object.localScale() : object.scale();
        if (system.main.simulationSpace == ParticleSpace::local) {
            if (mode == ParticleScaling::shape) fromShape = Matrix4::trs({}, {}, scale);
            fromWorld = Matrix4::inverseTrs(object.position(), object.rotation(), system.scale());
        } else {
            drift = system.m_emitterVelocity;
            const Vector3 position = object.position() - drift * ago;
            fromShape = Matrix4::trs(position, object.rotation(), scale);
            fromLocal = Matrix4::trs(position, object.rotation(), system.scale());
        }
    }
    const Matrix4& from(ParticleSpace space) const { return space == ParticleSpace::local ? fromLocal : fromWorld; }
};

} // namespace stage
