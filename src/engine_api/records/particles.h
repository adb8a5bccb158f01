// Records and enumerations of the particle effects.
#pragma once
#include "engine_api/records/values.h"

namespace kestrevan::sandbox::binding {

// Of the particle, trail and line effects.
enum class eParticleType : std::int32_t {
    kParticleUnknown,
    kParticleFire,
    kParticleFallen,
    kParticleFountain,
    kParticleFireworks,
    kParticleExplosion,
    kParticleEmoji,
    kParticleCustom,
    kParticleOther,
    kBaseParticleEffect,
    // The number of kinds, 10, with kParticleUnknown counted in. New kinds go before it, and those
    // already there keep their numbers only if they are added right here.
    kParticleCount
};
// Starts at 1, so 0 stands for no template in this list.
enum class eParticleEffectTemplate : std::int32_t { kBonfire = 1, kFlamethrower, kMatchstick, kSprayGun };
// Not numbered like eParticleShapeType: Box is 0 here and 3 there, Sphere 1 here and 0 there. Cone
// is 2 in both, which can hide a mix-up.
enum class eEmitterShapeType : std::int32_t { Box, Sphere, Cone, Ring, Mesh, MeshRenderer, SkinnedMeshRenderer };
enum class eLaunchType : std::int32_t { Vertex, Edge, Triangle };
enum class eLaunchMode : std::int32_t { Random, Loop, PingPong };
// BurstSpread stands second here but last in eParticleShapeMultiModeValue, so Loop is 2 here and 1
// there. eLaunchMode does agree with that list as far as it goes.
enum class eArcMode : std::int32_t { Random, BurstSpread, Loop, PingPong };
// `none` is the last, 5; a zeroed field means billboard.
enum class eParticleRenderMode : std::int32_t {
    billboard,
    stretch,
    horizontalBillboard,
    verticalBillboard,
    mesh,
    none
};
// The same order as eParticleRenderSpace, from view at 0 to velocity at 4.
enum class eParticleRenderAlignment : std::int32_t { View, World, Local, Facing, Velocity };
// Runs against eParticleScaleMode, where hierarchy is 0 and shape is 2.
enum class eParticleScalingMode : std::int32_t { Shape, Hierarchy };
enum class eParticleInheritVelocityMode : std::int32_t { initial, current };
enum class eParticleMaterial : std::int32_t { Additive, Blended, DissolveAdd, DissolveBlend, BlendAmbient };
enum class eEffectAlignment : std::int32_t { View, TransformZ };
enum class eLineMode : std::int32_t { Position, Object };
enum class eParticleVelocitySpace : std::int32_t { kLocal, kWorld };

// Element i of all six arrays together describes burst i: with a count of 2, places 0 and 1 of
// each are read. The record only points at the arrays, so a copy shares them, and they must live
// for as long as it is read.
struct sParticleBurstData { // each array holds `count` elements
    std::int32_t count;
    const float *times, *countX, *countY, *cycles, *intervals, *probability;
};
struct sVelocityOverLifeTime {
    // Curves for three axes, read in the space named next to them; orbital and offset are curves
    // as well, while radial and speedModifier are single numbers.
    sMinMaxCurveVector3 particleVelocityCurve;
    eParticleVelocitySpace particleVelocitySpace;
    sMinMaxCurveVector3 orbital, offset;
    float radial, speedModifier;
};

// Of the particle system.
enum class eParticleCurveMode : std::int32_t { constant, curve, twoCurves, twoConstants };
// The numbers also work as bits: _in is 1, _out is 2, and both is 3.
enum class eWeightedMode : std::int32_t { none, _in, _out, both };
enum class eGradientMode : std::int32_t { blend, _fixed };
enum class eParticleGradientMode : std::int32_t { color, gradient, twoColors, twoGradients, randomColor };
enum class eParticleCustomDataMode : std::int32_t { disabled, vector, color };
enum class eParticleSimulationSpace : std::int32_t { local, world, custome };
enum class eParticleCullingMode : std::int32_t { automatic, pauseAndCatchup, pause, alwaysSimulate };
enum class eParticleEmitterVelocityMode : std::int32_t { transform, rigidbody };
enum class eParticleRingBufferMode : std::int32_t { disabled, pauseUntilReplaced, loopUntilReplaced };
enum class eParticleScaleMode : std::int32_t { hierarchy, local, shape };
enum class eParticleStopAction : std::int32_t { none, disable, destroy, callback };
enum class eParticleRenderSpace : std::int32_t { view, world, local, facing, velocity };
enum class eParticleSortMode : std::int32_t { none, distance, oldestInFront, youngestInFront };
enum class eSpriteMaskInteraction : std::int32_t { none, visibleInsideMask, visibleOutsideMask };
// Numbered by order alone, from position at 0 to meshIndex at 45, so a stream put in between moves
// all that follow.
enum class eParticleVertexStream : std::int32_t {
    position,
    normal,
    tangent,
    color,
    uV,
    uV2,
    uV3,
    uV4,
    animBlend,
    animFrame,
    center,
    vertexID,
    sizeX,
    sizeXY,
    sizeXYZ,
    rotation,
    rotation3D,
    rotationSpeed,
    rotationSpeed3D,
    velocity,
    speed,
    agePercent,
    invStartLifetime,
    // Within such a family each further component adds one: stableRandomX is 23 and
    // stableRandomXYZW 26.
    stableRandomX,
    stableRandomXY,
    stableRandomXYZ,
    stableRandomXYZW,
    varyingRandomX,
    varyingRandomXY,
    varyingRandomXYZ,
    varyingRandomXYZW,
    custom1X,
    custom1XY,
    custom1XYZ,
    custom1XYZW,
    custom2X,
    custom2XY,
    custom2XYZ,
    custom2XYZW,
    noiseSumX,
    noiseSumXY,
    noiseSumXYZ,
    noiseImpulseX,
    noiseImpulseXY,
    noiseImpulseXYZ,
    meshIndex
};
enum class eParticleShapeType : std::int32_t {
    sphere,
    hemisphere,
    cone,
    box,
    mesh,
    coneVolume,
    circle,
    singleSidedEdge,
    meshRenderer,
    skinnedMeshRenderer,
    boxShell,
    boxEdge,
    donut,
    rectangle,
    sprite,
    spriteRenderer
};
// Agrees with eLaunchType in number: vertex 0, edge 1, triangle 2.
enum class eParticleMeshShapeType : std::int32_t { vertex, edge, triangle };
enum class eParticleShapeMultiModeValue : std::int32_t { random, loop, pingPong, burstSpread };
enum class eParticleShapeTextureChannel : std::int32_t { red, green, blue, alpha };
enum class eParticleCollisionType : std::int32_t { planes, world };
enum class eParticleCollisionMode : std::int32_t { collision3D, collision2D };
// Falls from high at 0 to low at 2, while eParticleNoiseQuality rises from low at 0 to high at 2.
// A number passed from one to the other would turn high into low.
enum class eParticleCollisionQuality : std::int32_t { high, medium, low };
enum class eParticleOverlapAction : std::int32_t { ignore, kill, callback };
enum class eParticleGameObjectFilter : std::int32_t { layerMask, list, layerMaskAndList };
enum class eParticleAnimationMode : std::int32_t { grid, sprites };
enum class eParticleAnimationType : std::int32_t { wholeSheet, singleRow };
enum class eParticleAnimationRowMode : std::int32_t { custom, random, meshIndex };
enum class eParticleAnimationTimeMode : std::int32_t { lifetime, speed, fPS };
enum class eParticleNoiseQuality : std::int32_t { low, medium, high };
enum class eParticleTrailMode : std::int32_t { perParticle, ribbon };
enum class eParticleTrailTextureMode : std::int32_t { stretch, tile, distributePerSegment, repeatPerSegment };

} // namespace kestrevan::sandbox::binding
