// What a particle system is set to, module by module. Members bear the names of the sandbox engine's particle component
// and keep its numbers, so that its values are copied as they are. What does nothing yet is marked as only kept.
//
// Rotations are radians, the angles of shapes degrees. Start values and rates read their curves at the system's time by
// its duration, all others at the particle's age by its lifetime.
#pragma once
#include "stage/core/describe.h"
#include "stage/effects/ranges.h"
#include "stage/graphics/renderer.h"
#include <array>

namespace stage {

// x, y and z. Where one curve is enough it is the first; for rotations it is z.
using MinMaxAxes = std::array<MinMaxCurve, 3>;

enum class ParticleSpace : std::int32_t { local, world, custom }; // custom counts as world
enum class ParticleScaling : std::int32_t { hierarchy, local, shape };
enum class ParticleStopAction : std::int32_t { none, disable, destroy, callback };
// Old particles rest at the end of their life, or live a part of it again and again, until new ones need their place.
enum class ParticleRingBuffer : std::int32_t { disabled, pauseUntilReplaced, loopUntilReplaced };

// Of effects that nobody sees. Those that loop rest, and catch up with what they have missed; others go on, as they
// must come to their end. So nobody notices, and `automatic` does the same.
enum class ParticleCulling : std::int32_t { automatic, pauseAndCatchup, pause, alwaysSimulate };

struct ParticleMain {
    float duration = 5;
    bool loop = true, prewarm = false, playOnAwake = true;
    MinMaxCurve startDelay, startLifeTime = 5, startSpeed = 5;
    bool startSize3D = false, startRotation3D = false;
    MinMaxAxes startSize{1, 1, 1}, startRotation;
    float flipRotation = 0; // the share that turns the other way
    MinMaxGradient startColor;
    MinMaxCurve gravityModifier;
    ParticleSpace simulationSpace = ParticleSpace::local;
    float simulationSpeed = 1;
    bool useUnscaledTime = false;
    ParticleScaling scalingMode = ParticleScaling::local;
    std::int32_t maxParticles = 1000;
    bool autoRandomSeed = true;
    std::int32_t randomSeed = 0;
    ParticleStopAction stopAction = ParticleStopAction::none;
    ParticleRingBuffer ringBufferMode = ParticleRingBuffer::disabled;
    Vector2 ringBufferLoopRange{0, 1};

    ParticleCulling cullingMode = ParticleCulling::automatic;

    std::int32_t emitterVelocityMode = 0; // only kept

    DESCRIBE(ParticleMain, duration, loop, prewarm, playOnAwake, startDelay, startLifeTime, startSpeed, startSize3D,
             startRotation3D, startSize, startRotation, flipRotation, startColor, gravityModifier, simulationSpace,
             simulationSpeed, useUnscaledTime, scalingMode, maxParticles, autoRandomSeed, randomSeed, stopAction,
             emitterVelocityMode, ringBufferMode, cullingMode, ringBufferLoopRange)
};

struct ParticleBurst {
    float time = 0;
    MinMaxCurve count = 30;
    std::int32_t cycleCount = 1; // 0: without end
    float repeatInterval = 0.01f;
    float probability = 1;

    DESCRIBE(ParticleBurst, time, count, cycleCount, repeatInterval, probability)
};

struct ParticleEmission {
    bool enabled = true;
    MinMaxCurve rateOverTime = 10, rateOverDistance;
    std::vector<ParticleBurst> bursts;

    DESCRIBE(ParticleEmission, enabled, rateOverTime, rateOverDistance, bursts)
};

enum class ParticleShapeType : std::int32_t {
    sphere = 0,
    hemisphere = 2,
    cone = 4,
    box = 5,
    mesh = 6,
    coneVolume = 8,
    circle = 10,
    singleSidedEdge = 12,
    meshRenderer = 13,
    skinnedMeshRenderer = 14,
    boxShell = 15,
    boxEdge = 16,
    donut = 17,
    rectangle = 18
};
enum class ParticleMeshShape : std::int32_t { vertex, edge, triangle };
enum class ParticleSpread : std::int32_t { random, loop, pingPong, burstSpread };

// Switched off, particles start in the middle and go along z; so do those of any other type.
struct ParticleShape {
    bool enabled = true;
    ParticleShapeType shapeType = ParticleShapeType::cone;
    Vector3 position, rotation, scale = Vector3::one;
    float randomDirectionAmount = 0, sphericalDirectionAmount = 0, randomPositionAmount = 0;
    bool alignToDirection = false; // turned the way they start
    float radius = 1, radiusThickness = 1, donutRadius = 0.2f;
    float angle = 25, length = 5;
    Vector3 boxThickness;
    float arc = 360;
    ParticleSpread arcMode = ParticleSpread::random;
    float arcSpread = 0;
    MinMaxCurve arcSpeed = 1;
    ParticleSpread radiusMode = ParticleSpread::random;
    float radiusSpread = 0;
    MinMaxCurve radiusSpeed = 1;

    // On a mesh, or on what another object's renderer shows.
    Asset<Mesh> mesh;
    Ref<MeshRenderer> meshRenderer;
    ParticleMeshShape meshShapeType = ParticleMeshShape::vertex;
    ParticleSpread meshSpawnMode = ParticleSpread::random;
    float meshSpawnSpread = 0;
    MinMaxCurve meshSpawnSpeed = 1;
    bool useMeshMaterialIndex = false;
    std::int32_t meshMaterialIndex = 0;
    float normalOffset = 0;
    bool useMeshColors = true;
    // Lies on the mesh. Where a channel of it is below the threshold, or 0, no particles start.
    Asset<Texture> texture;
    std::int32_t textureClipChannel = 3, textureUVChannel = 0;
    float textureClipThreshold = 0;
    bool textureColorAffectsParticles = true, textureAlphaAffectsParticles = true, textureBilinearFiltering = false;

    DESCRIBE(ParticleShape, enabled, shapeType, position, rotation, scale, alignToDirection, randomDirectionAmount,
             sphericalDirectionAmount, randomPositionAmount, radius, radiusThickness, donutRadius, angle, length,
             boxThickness, arc, arcMode, arcSpread, arcSpeed, radiusMode, radiusSpread, radiusSpeed, mesh, meshRenderer,
             meshShapeType, meshSpawnMode, meshSpawnSpread, meshSpawnSpeed, useMeshMaterialIndex, meshMaterialIndex,
             normalOffset, useMeshColors, texture, textureClipChannel, textureUVChannel, textureClipThreshold,
             textureColorAffectsParticles, textureAlphaAffectsParticles, textureBilinearFiltering)
};

struct ParticleVelocity {
    bool enabled = false;
    MinMaxAxes velocity, orbital, orbitalOffset; // orbital in radians a second
    MinMaxCurve radial, speedModifier = 1;
    ParticleSpace space = ParticleSpace::local;

    DESCRIBE(ParticleVelocity, enabled, velocity, orbital, orbitalOffset, radial, speedModifier, space)
};

struct ParticleInheritVelocity {
    enum class Mode : std::int32_t { initial, current };
    bool enabled = false;
    Mode mode = Mode::initial;
    MinMaxCurve curve;

    DESCRIBE(ParticleInheritVelocity, enabled, mode, curve)
};

struct ParticleLimitVelocity {
    bool enabled = false;
    bool separateAxes = false;
    MinMaxAxes limit{1, 1, 1};
    float dampen = 0; // the share of what is too fast that goes in a thirtieth of a second
    ParticleSpace space = ParticleSpace::local;
    MinMaxCurve drag;
    bool multiplyDragByParticleSize = true, multiplyDragByParticleVelocity = true;

    DESCRIBE(ParticleLimitVelocity, enabled, separateAxes, limit, dampen, space, drag, multiplyDragByParticleSize,
             multiplyDragByParticleVelocity)
};

struct ParticleForce {
    bool enabled = false;
    MinMaxAxes force;
    ParticleSpace space = ParticleSpace::local;
    bool randomized = false; // anew in each step

    DESCRIBE(ParticleForce, enabled, force, space, randomized)
};

struct ParticleColorOverLifetime {
    bool enabled = false;
    MinMaxGradient color;

    DESCRIBE(ParticleColorOverLifetime, enabled, color)
};
struct ParticleColorBySpeed {
    bool enabled = false;
    MinMaxGradient color;
    Vector2 range{0, 1};

    DESCRIBE(ParticleColorBySpeed, enabled, color, range)
};

struct ParticleSizeOverLifetime {
    bool enabled = false;
    bool separateAxes = false;
    MinMaxAxes size{1, 1, 1};

    DESCRIBE(ParticleSizeOverLifetime, enabled, separateAxes, size)
};
struct ParticleSizeBySpeed {
    bool enabled = false;
    bool separateAxes = false;
    MinMaxAxes size{1, 1, 1};
    Vector2 range{0, 1};

    DESCRIBE(ParticleSizeBySpeed, enabled, separateAxes, size, range)
};

struct ParticleRotationOverLifetime {
    bool enabled = false;
    bool separateAxes = false;
    MinMaxAxes angularVelocity;

    DESCRIBE(ParticleRotationOverLifetime, enabled, separateAxes, angularVelocity)
};
struct ParticleRotationBySpeed {
    bool enabled = false;
    bool separateAxes = false;
    MinMaxAxes angularVelocity;
    Vector2 range{0, 1};

    DESCRIBE(ParticleRotationBySpeed, enabled, separateAxes, angularVelocity, range)
};

struct ParticleTextureSheet {
    enum class Animation : std::int32_t { wholeSheet, singleRow };
    enum class RowMode : std::int32_t { custom, random, meshIndex };
    enum class TimeMode : std::int32_t { lifetime, speed, rate };
    bool enabled = false;
    std::int32_t numTilesX = 1, numTilesY = 1;
    Animation animation = Animation::wholeSheet;
    RowMode rowMode = RowMode::random; // that of the mesh is the first: there is only one
    std::int32_t rowIndex = 0;
    TimeMode timeMode = TimeMode::lifetime;
    MinMaxCurve frameOverTime{1, Curve({{0, 0, 1, 1}, {1, 1, 1, 1}})}; // as a share of all frames
    MinMaxCurve startFrame;
    Vector2 speedRange{0, 1};
    float fps = 30;
    std::int32_t cycleCount = 1;

    // Only kept.
    std::int32_t mode = 0, uvChannelMask = -1;

    DESCRIBE(ParticleTextureSheet, enabled, numTilesX, numTilesY, animation, rowMode, rowIndex, timeMode, frameOverTime,
             startFrame, speedRange, fps, cycleCount, mode, uvChannelMask)
};

// Two streams of numbers for the shader, in uv 1 and 2.
struct ParticleCustomStream {
    enum class Mode : std::int32_t { disabled, vector, color };
    Mode mode = Mode::disabled;
    std::int32_t vectorComponentCount = 4;
    std::array<MinMaxCurve, 4> curves;
    MinMaxGradient color;

    DESCRIBE(ParticleCustomStream, mode, vectorComponentCount, curves, color)
};
struct ParticleCustomData {
    bool enabled = false;
    ParticleCustomStream customData1, customData2;

    DESCRIBE(ParticleCustomData, enabled, customData1, customData2)
};

// A smooth field that moves, turns and sizes them: from -1 to 1 along each axis, and the same for the same seed.
struct ParticleNoise {
    bool enabled = false;
    bool separateAxes = false;
    MinMaxAxes strength{1, 1, 1};
    float frequency = 0.5f; // how fine the field is
    bool damping = true;    // divides the strength by the frequency
    MinMaxCurve scrollSpeed;
    // Each further octave has so much of the last one's strength, and so many times its frequency.
    std::int32_t octaveCount = 1;
    float octaveMultiplier = 0.5f, octaveScale = 2;
    bool remapEnabled = false;
    MinMaxAxes remap; // what the field's values become, from the lowest to the highest
    // Of the strength: units a second, degrees a second and a share of the size.
    MinMaxCurve positionAmount = 1, rotationAmount, sizeAmount;

    std::int32_t quality = 2; // only kept

    DESCRIBE(ParticleNoise, enabled, separateAxes, remapEnabled, damping, strength, remap, frequency, octaveMultiplier,
             octaveScale, octaveCount, quality, scrollSpeed, positionAmount, rotationAmount, sizeAmount)
};

enum class ParticleCollisionType : std::int32_t { planes, world };
enum class ParticleCollisionMode : std::int32_t { collision3D, collision2D };

// With the colliders of the scene. Planes and colliders in 2D are never there.
struct ParticleCollision {
    bool enabled = false;
    ParticleCollisionType type = ParticleCollisionType::planes;
    ParticleCollisionMode mode = ParticleCollisionMode::collision3D;
    std::int32_t collidesWith = -1; // layers, a bit each
    MinMaxCurve bounce = 1;         // the share of the speed into the surface that comes back
    MinMaxCurve dampen;             // the share of all speed that is lost
    MinMaxCurve lifetimeLoss;
    float minKillSpeed = 0, maxKillSpeed = 10000; // those that are slower or faster afterwards die
    float radiusScale = 1;                        // of half their size

    // Only kept.
    std::int32_t quality = 0, maxCollisionShapes = 256;
    float colliderForce = 0;
    bool enableDynamicColliders = true, multiplyColliderForceByCollisionAngle = true,
         multiplyColliderForceByParticleSpeed = false, multiplyColliderForceByParticleSize = false,
         sendCollisionMessages = false;

    DESCRIBE(ParticleCollision, enabled, type, mode, quality, collidesWith, maxCollisionShapes, dampen, bounce,
             lifetimeLoss, minKillSpeed, maxKillSpeed, radiusScale, colliderForce, enableDynamicColliders,
             multiplyColliderForceByCollisionAngle, multiplyColliderForceByParticleSpeed,
             multiplyColliderForceByParticleSize, sendCollisionMessages)
};

// In the particles' own material, from each one backwards, or from the youngest to the oldest.
struct ParticleTrails {
    enum class Mode : std::int32_t { perParticle, ribbon };
    // Once along it; by its length; once, too, but as much between any two points; once between any two points.
    enum class TextureMode : std::int32_t { stretch, tile, distributePerSegment, repeatPerSegment };

    bool enabled = false;
    Mode mode = Mode::perParticle;

    // Of single particles.
    float ratio = 1;          // the share of those that have one
    MinMaxCurve lifetime = 1; // of their own
    bool sizeAffectsLifetime = false;
    float minVertexDistance = 0.2f;
    bool worldSpace = false;      // it stays where it is, though its particle goes along with the system
    bool dieWithParticles = true; // else it runs out

    // Ribbons, which particles join in turn.
    std::int32_t ribbonCount = 1;
    bool attachRibbonsToTransform = false; // they begin at the object
    bool splitSubEmitterRibbons = false;   // only kept: no particles come from others

    TextureMode textureMode = TextureMode::stretch;
    MinMaxCurve widthOverTrail = 1;
    bool sizeAffectsWidth = true, inheritParticleColor = true;
    MinMaxGradient colorOverLifetime, colorOverTrail; // of the particle; along the trail
    bool generateLightingData = false;                // for materials that are lit
    float shadowBias = 0.5f;                          // in widths: how far it steps out of its own shadow

    DESCRIBE(ParticleTrails, enabled, mode, ribbonCount, textureMode, ratio, minVertexDistance, shadowBias, lifetime,
             widthOverTrail, worldSpace, dieWithParticles, splitSubEmitterRibbons, attachRibbonsToTransform,
             sizeAffectsWidth, sizeAffectsLifetime, inheritParticleColor, generateLightingData, colorOverLifetime,
             colorOverTrail)
};

// Only kept

struct ParticleExternalForces {
    bool enabled = false;
    MinMaxCurve multiplierCurve = 1;
    std::int32_t influenceFilter = 0, influenceMask = -1;

    DESCRIBE(ParticleExternalForces, enabled, multiplierCurve, influenceFilter, influenceMask)
};

struct ParticleTrigger {
    bool enabled = false;
    std::int32_t inside = 1, outside = 0, enter = 0, exit = 0;
    float radiusScale = 1;

    DESCRIBE(ParticleTrigger, enabled, inside, outside, enter, exit, radiusScale)
};

struct ParticleSubEmitters {
    bool enabled = false;

    DESCRIBE(ParticleSubEmitters, enabled)
};

struct ParticleLights {
    bool enabled = false;
    bool useRandomDistribution = true, useParticleColor = true, sizeAffectsRange = true, alphaAffectsIntensity = true;
    MinMaxCurve range = 1, intensity = 1;
    std::int32_t maxLights = 20;

    DESCRIBE(ParticleLights, enabled, useRandomDistribution, useParticleColor, sizeAffectsRange, alphaAffectsIntensity,
             range, intensity, maxLights)
};

} // namespace stage
