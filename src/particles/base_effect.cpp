// The values of a base effect, module by module, as the engine names those that have changed.
#include "bindings/convert.h"
#include "particles/curves.h"
#include "particles/particle_update_system.h"
#include "render_host/meshes/mesh_resource_container.h"
#include "render_host/textures/platform_texture_container.h"
#include "stage/effects/particle_renderer.h"
#include "stage/graphics/lod_group.h"

namespace particles {
namespace {

using engine::convert;
using stage::MinMaxCurve;
using stage::ParticleSystem;
using Component = engine::sBaseParticleComponent;
constexpr auto axesOf = &ParticleManager::FromsMinMaxCurveVector3;

MinMaxCurve range(const native::sVector2& v) { return {v.x, v.y}; }

// Leaves what is there when the engine's number names nothing.
template <class To, std::size_t size> void choose(To& to, const To (&table)[size], auto number) {
    // The place in the table is the engine's number, so the order of the entries matters: with
    // three of them, 0 to 2 choose, while -1 and 3 change nothing.
    if (int(number) >= 0 && std::size_t(number) < size) to = table[int(number)];
}

// Takes the first entry of the mesh's levels. Gives null for an unknown id and for a mesh without
// levels.
stage::Asset<stage::Mesh> finestMesh(int id) {
    const auto mesh = render_host::findMesh(id);
    return mesh && !mesh->m_lodMeshes.empty() ? mesh->m_lodMeshes.begin()->second : nullptr;
}

void UpdateBaseAttrs(ParticleSystem& system, const Component& from) {
    if (const auto color = convert(from._colorOverLifeTime())) system.colorOverLifetime.color = *color;

    auto& size = system.sizeOverLifetime;
    const auto sizes = from._sizeOverLifeTime();
    size.enabled = true;
    // The flag is a number, and only 1 separates the axes. All three curves are passed on either
    // way.
    size.separateAxes = sizes.isSeparated == 1;
    size.size = axesOf(sizes);

    auto& inherit = system.inheritVelocity;
    using Inherit = stage::ParticleInheritVelocity::Mode;
    const auto mode = Inherit(from._inheritVelocityMode());
    // Two modes turn the module on. Any other number turns it off and leaves its mode and curve as
    // they were.
    inherit.enabled = mode == Inherit::initial || mode == Inherit::current;
    if (inherit.enabled) {
        inherit.mode = mode;
        inherit.curve = ExtensionMethods::convert(from._inheritVelocityMultiplierCurve());
    }

    auto& limit = system.limitVelocityOverLifetime;
    limit.enabled = from._limitVelocityEnabled();
    if (limit.enabled) {
        limit.limit[0] = from._limitVelocitySpeed();
        limit.dampen = from._limitVelocityDampen();
    }

    auto& sheet = system.textureSheetAnimation;
    const auto tiles = from._tiles();
    sheet.enabled = from._textureSheetAniEnabled();
    // Written so that NaN fails as well. With less than one tile in either direction the module
    // stays on with its former grid. This leaves the whole method, so anything that must be
    // applied in any case belongs above it.
    if (!sheet.enabled || !(tiles.x >= 1 && tiles.y >= 1)) return;
    sheet.numTilesX = stage::toInt(tiles.x);
    sheet.numTilesY = stage::toInt(tiles.y);
    sheet.frameOverTime = ExtensionMethods::convert(from._frameOverTime());
    sheet.cycleCount = stage::toInt(from._cycle());
}

void UpdateMainModule(ParticleSystem& system, const Component& from) {
    auto& main = system.main;
    main.prewarm = from._prewarm();
    main.scalingMode = from._scalingMode() == engine::eParticleScalingMode::Hierarchy
                           ? stage::ParticleScaling::hierarchy
                           : stage::ParticleScaling::shape;
    main.simulationSpace = from._simulationInWorldSpace() ? stage::ParticleSpace::world : stage::ParticleSpace::local;
    main.startLifeTime = range(from._lifeTime());
    main.startSpeed = range(from._speed());
    main.startDelay = range(from._startDelay());
    main.startSize[0] = ExtensionMethods::convert(from._startSize());
    main.simulationSpeed = from._simulationSpeed();

    if (!system.isPlaying()) {
        system.stop();
    } else {
        // A running system has its duration changed only between a stop and a new start, and a
        // tiny difference is not worth that: going from 5 to 5.0005 is ignored, from 5 to 5.01
        // stops it first.
        if (const float duration = from._duration(); std::abs(main.duration - duration) > 0.001f) {
            system.stop(true);
            main.duration = duration;
        }
        system.play();
    }

    const auto rotation = from._startRotation();
    main.startRotation3D = rotation.isSeparated == 1;
    const auto turns = axesOf(rotation);
    // All three axes are converted, even when they are not separate. Angular velocity goes through
    // the same conversion.
    for (int i = 0; i < 3; ++i) main.startRotation[i] = ParticleManager::ChangeDataToPIValue(turns[i]);
}

void UpdateEmission(ParticleSystem& system, const Component& from) {
    // The ParticleInfo is looked for on the parent. Without it the method ends before anything is
    // set, bursts included.
    const Object holder = system.object()->parent();
    const auto info = holder ? holder->component<ParticleInfo>() : nullptr;
    if (!info) return;
    // The plain rate is kept in ParticleInfo, while the system gets it times the weight: 20 at a
    // weight of 0.5 gives 10. The rate over distance takes no weight.
    info->RateOverTime = float(from._emissionRate());
    info->IgnoreDistanceClip = from._ignoreDistanceClip();
    const float weight = info->IgnoreDistanceClip ? 1 : ParticleManager::calculcateWeight(system);
    system.emission.rateOverTime = info->RateOverTime * weight;
    system.emission.rateOverDistance = float(from._rateOverDistance());

    const auto data = from._burstData();
    // The list is built anew from arrays that run side by side; without clearing, each update
    // would add the same bursts again.
    system.emission.bursts.clear();
    for (int i = 0; i < data.count; ++i) {
        const auto at = [i](const float* array) { return engine::element(array, i); };
        const auto count = [&](const float* counts) { return float(stage::toInt<std::int16_t>(at(counts))); };
        const float probability = at(data.probability);
        system.emission.bursts.push_back({at(data.times),
                                          {count(data.countX), count(data.countY)},
                                          stage::toInt(at(data.cycles)),
                                          std::max(0.01f, at(data.intervals)),
                                          probability > 0 && probability < 1 ? probability : 1});
    }
}

void UpdateForceOverLifetime(ParticleSystem& system, const Component& from) {
    system.forceOverLifetime.enabled = true;
    system.forceOverLifetime.space = stage::ParticleSpace::world;
    system.forceOverLifetime.force = axesOf(from._accelerateCurve());
}

void UpdateVelocityOverLifetime(ParticleSystem& system, const Component& from) {
    auto& velocity = system.velocityOverLifetime;
    const auto data = from._velocityOverLifeTime();
    velocity.enabled = true;
    velocity.velocity = axesOf(data.particleVelocityCurve);
    // 0 is local and 1 is world; another number keeps the space that was set before.
    choose(velocity.space, {stage::ParticleSpace::local, stage::ParticleSpace::world}, data.particleVelocitySpace);
    velocity.orbital = axesOf(data.orbital);
    velocity.orbitalOffset = axesOf(data.offset);
    velocity.radial = data.radial;
    velocity.speedModifier = data.speedModifier;
}

void UpdateRotationOverLifetime(ParticleSystem& system, const Component& from) {
    auto& rotation = system.rotationOverLifetime;
    // Here the axes are separate without a flag to ask, unlike size and start rotation.
    rotation.enabled = rotation.separateAxes = true;
    const auto turns = axesOf(from._particlesAngularVelocityCurve());
    for (int i = 0; i < 3; ++i) rotation.angularVelocity[i] = ParticleManager::ChangeDataToPIValue(turns[i]);
}

void UpdateParticleRenderer(ParticleSystem& system, const Component& from) {
    const auto renderer = system.object()->component<stage::ParticleRenderer>();
    if (!renderer) return;
    const bool enabled = from._renderModeEnabled();
    renderer->sortingFudge = from._sortFudge();
    // Dropped first, so that a renderer that leaves mesh mode does not hold on to its old mesh.
    // The last line of the method sets one again once the mode is known.
    renderer->mesh = {};
    renderer->setEnabled(enabled);
    // A renderer that is off falls back to the mode with the value 0 and keeps its three scales;
    // particle sizes, alignment and pivot are set regardless.
    renderer->renderMode = enabled ? stage::ParticleRenderMode(from._renderMode()) : stage::ParticleRenderMode();
    if (enabled) {
        renderer->lengthScale = from._lengthScale();
        renderer->cameraVelocityScale = from._cameraScale();
        renderer->velocityScale = from._speedScale();
    }
    renderer->minParticleSize = from._minParticleSize();
    renderer->maxParticleSize = from._maxParticleSize();
    renderer->alignment = stage::ParticleAlignment(from._renderAlignment());
    renderer->pivot = convert(from._pivot());
    if (renderer->renderMode == stage::ParticleRenderMode::mesh) renderer->mesh = finestMesh(from._platformMeshId());
}

// What another object shows, for particles to start on.
stage::Ref<stage::MeshRenderer> launchRenderer(int id, bool skinned) {
    const auto* entry = render_host::tryGetRenderObject(id);
    if (!entry || !entry->gameObject) return {};
    if (entry->renderingClass == render_host::eRenderingClass::kLodMesh) {
        const auto group = entry->gameObject->component<stage::LodGroup>();
        // With levels of detail, the first renderer of the first level counts. Skinned renderers
        // are not looked for there, so asking for one gives null.
        const bool some = !skinned && group && !group->levels().empty() && !group->levels()[0].renderers.empty();
        return some ? group->levels()[0].renderers[0].as<stage::MeshRenderer>() : nullptr;
    }
    if (skinned) return entry->gameObject->component<stage::SkinnedRenderer>();
    return entry->gameObject->component<stage::MeshRenderer>();
}

void UpdateParticleShapeModule(ParticleSystem& system, const Component& from) {
    using enum stage::ParticleShapeType;
    using enum stage::ParticleSpread;
    auto& shape = system.shape;
    choose(shape.shapeType, {box, sphere, cone, circle, mesh, meshRenderer, skinnedMeshRenderer},
           from._emitterShapeType());
    // Goes by the shape as it is now, not by the engine's number, since an unknown number has left
    // the former shape in place.
    const bool onRenderer = shape.shapeType == meshRenderer || shape.shapeType == skinnedMeshRenderer;
    if (shape.shapeType == mesh || onRenderer) {
        using enum stage::ParticleMeshShape;
        choose(shape.meshShapeType, {vertex, edge, triangle}, from._launchType());
        choose(shape.meshSpawnMode, {random, loop, pingPong}, from._launchMode());
        // A renderer that is not found clears the former one, while a mesh that is not found
        // leaves the former mesh.
        if (onRenderer)
            shape.meshRenderer = launchRenderer(from._launchRendererId(), shape.shapeType == skinnedMeshRenderer);
        else if (const auto launched = finestMesh(from._launchMeshId()))
            shape.mesh = launched;
        shape.useMeshMaterialIndex = from._useSingleMaterial();
        if (shape.useMeshMaterialIndex) shape.meshMaterialIndex = from._meshMaterialIndex();
        shape.useMeshColors = from._useMeshColors();
        shape.normalOffset = from._normalOffset();
        // As with the mesh, the former texture stays when the id finds none.
        if (const auto texture = render_host::PlatformTextureContainer::Instance().findTexture(from._launchTextureId()))
            shape.texture = texture;
    }
    shape.scale = convert(from._emitShapeSize());
    // The angles may come in either order: 90 and 30 give first = 30 and last = 90, so the object
    // is turned by 30 and the arc is 60. The braces make std::minmax return values; with two plain
    // arguments it would return references to temporaries that are gone.
    const auto [first, last] = std::minmax({from._angleFrom(), from._angleTo()});
    // The start of the arc is a turn of the whole object about z, which overwrites the local
    // rotation it had.
    system.object()->setLocalRotation(stage::Quaternion::euler({0, 0, first}));
    shape.arc = last - first;
    shape.radius = from._radius();
    shape.radiusThickness = from.api_getRadiusThickness();
    choose(shape.arcMode, {random, burstSpread, loop, pingPong}, from._arcMode());
    shape.arcSpread = from.api_getArcSpread();
}

} // namespace

void ParticleManager::UpdateBaseParticleProperty(ParticleSystem& system, const Component& from, int updateMode) {
    // clearAll and emit have no entry in the table below, so `everything` neither clears nor
    // emits.
    constexpr int everything = -1, clearAll = 8, emit = 9;
    // In the order in which all of them are applied.
    constexpr struct {
        int mode;
        void (*update)(ParticleSystem& system, const Component& from);
    } updates[] = {
        {0, UpdateBaseAttrs},
        {3, UpdateEmission},
        {4, UpdateForceOverLifetime},
        {2, UpdateMainModule},
        {1, UpdateParticleRenderer},
        {6, UpdateRotationOverLifetime},
        {5, UpdateVelocityOverLifetime},
        {11, UpdateParticleShapeModule},
    };
    // A single mode runs one entry, while `everything` runs them from top to bottom, so emission
    // and force are set before the main module, which can stop and start the system. A number
    // without a use, such as 7, does nothing.
    for (const auto& [mode, update] : updates)
        if (updateMode == mode || updateMode == everything) update(system, from);
    if (updateMode == clearAll) system.clear();
    if (updateMode == emit) system.emit(from._emitCount());
}

} // namespace particles
