/*
 * Carries the engine's description of a particle system over to the stage's own. An update stops
 * the system, runs each module binding and plays it again; a binding copies what both sides name
 * alike and then the remainder by hand. The renderer is updated separately. Objects are used again
 * for other effects, so the factory switches the modules off before each use and clears the
 * material values and the renderer after it.
 */
#include "particles/vorko_particle_manager.h"
#include "bindings/convert.h"
#include "particles/curves.h"
#include "render_host/materials/material_block_component.h"
#include "stage/core/log.h"

namespace particles {
namespace {

using render_host::MaterialBlockComponent;
using stage::ParticleSystem;

// ---- One value

void importCustomData(stage::ParticleCustomStream& stream, const engine::sVorkoCustomData& data) {
    using Mode = stage::ParticleCustomStream::Mode;
    // The mode is set first because it decides what else is read: a colour, a set of curves, or
    // nothing.
    stream.mode = Mode(data.mode());
    if (stream.mode == Mode::color) stream.color = ParticleUtils::convert(data.color());
    if (stream.mode != Mode::vector) return;
    stream.vectorComponentCount = data.vectorComponentCount();
    // The count comes from the engine, the room for curves from the stream. The smaller of the two
    // ends the loop, so a large count does not write past the array.
    for (int i = 0; i < std::min(stream.vectorComponentCount, int(stream.curves.size())); ++i)
        stream.curves[i] = ParticleUtils::convert(data.getCurveAt(i));
}

stage::ParticleShapeType convertShapeType(int type) {
    // The engine numbers its shapes without gaps, the stage does not. Type 3 becomes 5 and type 15
    // becomes 20; a number outside the table, such as -1 or 16, becomes 4, the same as type 2.
    constexpr int shapes[] = {0, 2, 4, 5, 6, 8, 10, 12, 13, 14, 15, 16, 17, 18, 19, 20};
    return stage::ParticleShapeType(type >= 0 && type < int(std::size(shapes)) ? shapes[type] : 4);
}

// The order of the branches matters. The shape type is an enum as well, so it must be caught
// before the plain cast, which would skip the table. The converters for particles go before the
// general ones.
template <class To> void take(To& to, const auto& value) {
    if constexpr (std::is_same_v<To, stage::ParticleShapeType>)
        to = convertShapeType(int(value));
    else if constexpr (std::is_same_v<To, stage::ParticleCustomStream>)
        importCustomData(to, value);
    else if constexpr (std::is_arithmetic_v<To> || std::is_enum_v<To>)
        to = static_cast<To>(value);
    else if constexpr (requires { ParticleUtils::convert(value); })
        to = ParticleUtils::convert(value);
    else
        to = engine::convert(value);
}

// ---- Whatever both sides have under one name

#define ENGINE_CLASS(Name, Base)                                                                                       \
    template <class To> void copySame([[maybe_unused]] const engine::Name& from, [[maybe_unused]] To& to) {
// The list included below is expanded with these macros: each class opens a copySame overload for
// itself, its members become the body, and this closes it.
#define ENGINE_END }
// A member is copied only if the target has a field of the same name; otherwise the line vanishes
// when compiled. A field added to the stage under the engine's name is therefore copied without
// further code, as long as take can convert it. The getter is invoked without arguments, so
// indexed ones are left to copyRest.
#define ENGINE_MEMBER(T, host, entry, params, args)                                                                    \
    if constexpr (requires { to.host; }) take(to.host, std::invoke([&] params { return from.host args; }));
#define ENGINE_RECORD_MEMBER ENGINE_MEMBER
#include "engine_api/classes/particles.def"

// ---- The rest

// `single` is the one that counts where the axes are not separate.
void copyAxes(stage::MinMaxAxes& axes, bool separate, auto at, int single = 0) {
    // With one value for all axes only `single` is written and the other two keep what they had.
    // For a rotation that is not separate, value 0 goes to axis 2; for a size it goes to axis 0.
    if (!separate) axes[single] = ParticleUtils::convert(at(0));
    for (int i = 0; separate && i < 3; ++i) axes[i] = ParticleUtils::convert(at(i));
}
constexpr int z = 2;
#define AT(getter) [&](int index) { return from.getter(index); }

// Chosen for modules that copySame covers completely. Overloads for other modules must stand above
// copyModule: one declared after it would not be found there, and this empty one would be taken
// without any error.
void copyRest(const auto&, auto&) {}
void copyRest(const engine::sParticleMainModule& from, stage::ParticleMain& to) {
    copyAxes(to.startSize, to.startSize3D, AT(getStartSizeAt));
    copyAxes(to.startRotation, to.startRotation3D, AT(getStartRotationAt), z);
    // The engine still knows the object and will release it.
    if (to.stopAction == stage::ParticleStopAction::destroy) to.stopAction = stage::ParticleStopAction::disable;
}
void copyRest(const engine::sParticleEmissionModule& from, stage::ParticleEmission& to) {
    // The same system is updated again and again, and bursts are appended, so the old ones must go
    // first.
    to.bursts.clear();
    for (int i = 0; i < from.burstCount(); ++i) to.bursts.push_back(ParticleUtils::convert(from.getBurstAt(i)));
}
void copyRest(const engine::sParticleForceOverLifetimeModule& from, stage::ParticleForce& to) {
    // Force has no switch for separate axes, so all three are copied.
    copyAxes(to.force, true, AT(getForceAt));
}
void copyRest(const engine::sParticleLimitVelocityOverLifetimeModule& from, stage::ParticleLimitVelocity& to) {
    copyAxes(to.limit, to.separateAxes, AT(getLimitAt));
}
void copyRest(const engine::sParticleNoiseModule& from, stage::ParticleNoise& to) {
    copyAxes(to.strength, to.separateAxes, AT(getStrengthAt));
    // Strength and remap share one switch, so both are either split by axis or single.
    copyAxes(to.remap, to.separateAxes, AT(getRemapthAt));
}
void copyRest(const engine::sParticleRotationBySpeedModule& from, stage::ParticleRotationBySpeed& to) {
    copyAxes(to.angularVelocity, to.separateAxes, AT(getAngularVelocityAt), z);
}
void copyRest(const engine::sParticleRotationOverLifetimeModule& from, stage::ParticleRotationOverLifetime& to) {
    copyAxes(to.angularVelocity, to.separateAxes, AT(getAngularVelocityAt), z);
}
void copyRest(const engine::sParticleSizeBySpeedModule& from, stage::ParticleSizeBySpeed& to) {
    copyAxes(to.size, to.separateAxes, AT(getSizeAt));
}
void copyRest(const engine::sParticleSizeOverLifetimeModule& from, stage::ParticleSizeOverLifetime& to) {
    copyAxes(to.size, to.separateAxes, AT(getSizeAt));
}
void copyRest(const engine::sParticleVelocityOverLifetimeModule& from, stage::ParticleVelocity& to) {
    // Each of the three is copied only when the engine sends exactly three curves. With any other
    // length the values already in the system stay.
    if (from.velocityLength() == 3) copyAxes(to.velocity, true, AT(getVelocityAt));
    if (from.orbitalLength() == 3) copyAxes(to.orbital, true, AT(getOrbitalAt));
    if (from.orbitalOffsetLength() == 3) copyAxes(to.orbitalOffset, true, AT(getOrbitalOffsetAt));
}
#undef AT

template <auto ours> void copyModule(const auto& from, ParticleSystem& system) {
    auto& to = system.*ours;
    // A module without such a switch is copied every time.
    if constexpr (requires { from.enabled(); })
        if (!from.enabled()) return;
    // copyRest reads the switches for separate axes from the target, so copySame has to set them
    // first. In the other order the axes would follow the previous description.
    copySame(from, to);
    copyRest(from, to);
}
template <auto ours> void switchOff(ParticleSystem& system) {
    if constexpr (requires { (system.*ours).enabled; }) {
        // The default value may itself be switched on, so the switch is cleared after the reset.
        // Modules without a switch are not touched here and are overwritten by the next copy.
        system.*ours = {}; // nothing of its last effect comes back
        (system.*ours).enabled = false;
    }
}

} // namespace

const std::vector<VorkoParticleModuleBinding>& vorkoParticleModuleBindings() {
#define MODULE(name, theirs, ours)                                                                                     \
    {#name,                                                                                                            \
     [](const engine::sVorkoParticleComponent& from, ParticleSystem& to) {                                             \
         copyModule<&ParticleSystem::ours>(from.theirs(), to);                                                         \
     },                                                                                                                \
     switchOff<&ParticleSystem::ours>}
    // Built at the first call and shared from then on. The factory and the updates both walk this
    // table, so a module added here is copied as well as switched off.
    static const std::vector<VorkoParticleModuleBinding> bindings{
        MODULE(VorkoParticleCollisionModule, collisionModule, collision),
        MODULE(VorkoParticleColorBySpeedModule, colorBySpeedModule, colorBySpeed),
        MODULE(VorkoParticleParticleColorOverLifetimeModule, colorOverLifetimeModule, colorOverLifetime),
        MODULE(VorkoParticleCustomDataModule, customDataModule, customData),
        MODULE(VorkoParticleEmissionModule, emissionModule, emission),
        MODULE(VorkoParticleExternalForcesModule, externalForcesModule, externalForces),
        MODULE(VorkoParticleForceOverLifetimeModule, forceOverLifetimeModule, forceOverLifetime),
        MODULE(VorkoParticleInheritVelocityModule, inheritVelocityModule, inheritVelocity),
        MODULE(VorkoParticleLightsModule, lightsModule, lights),
        MODULE(VorkoParticleLimitVelocityOverLifetimeModule, limitVelocityOverLifetimeModule,
               limitVelocityOverLifetime),
        MODULE(VorkoParticleMainModule, mainModule, main),
        MODULE(VorkoParticleNoiseModule, noiseModule, noise),
        MODULE(VorkoParticleRotationBySpeedModule, rotationBySpeedModule, rotationBySpeed),
        MODULE(VorkoParticleRotationOverLifetimeModule, rotationOverLifetimeModule, rotationOverLifetime),
        MODULE(VorkoParticleShapeModule, shapeModule, shape),
        MODULE(VorkoParticleSizeBySpeedModule, sizeBySpeedModule, sizeBySpeed),
        MODULE(VorkoParticleSizeOverLifetimeModule, sizeOverLifetimeModule, sizeOverLifetime),
        MODULE(VorkoParticleSubEmittersModule, subEmittersModule, subEmitters),
        MODULE(VorkoParticleTextureSheetAnimationModule, textureSheetAnimationModule, textureSheetAnimation),
        MODULE(VorkoParticleTrailModule, trailModule, trails),
        MODULE(VorkoParticleTriggerModule, triggerModule, trigger),
        MODULE(VorkoParticleVelocityOverLifetimeModule, velocityOverLifetimeModule, velocityOverLifetime),
    };
#undef MODULE
    return bindings;
}

// ---- The engine's changes

void VorkoParticleManager::updateVorkoParticle(int id, const engine::cGameEntity& entity) {
    const auto* const entry = render_host::tryGetRenderObject(id);
    // An id that is unknown or has no object yet is passed over silently; only an object of the
    // wrong kind is logged.
    if (!entry || !entry->gameObject) return;
    const auto object = entry->gameObject;
    const auto system = object->component<ParticleSystem>();
    if (!system) return stage::logError("Particle object has no ParticleSystem: {0}", entity.name());
    object->setActive(entry->isVisible); // when it ended it may have put itself away
    system->stop(true);
    // Without a component no module is changed, but the system still starts again with the
    // settings it has.
    if (const auto component = entity._sVorkoParticleComponent())
        for (const auto& binding : vorkoParticleModuleBindings()) binding.onUpdateVorkoParticle(component, *system);
    system->play();
}

void VorkoParticleManager::updateVorkoParticleRender(int id, const engine::cGameEntity& entity) {
    const auto object = render_host::tryGetRenderGameObject(id);
    const auto renderer = object ? object->component<stage::ParticleRenderer>() : nullptr;
    const auto from = entity._sParticleRenderComponent();
    if (!renderer || !from) return;
    renderer->setEnabled(from.enabled());
    copySame(from, *renderer);
    // Without custom streams the rest of the renderer is already up to date, and its stream list
    // is not replaced.
    if (!from.useCustomVertexStreams()) return;
    std::vector<std::int32_t> streams;
    for (int i = 0; i < from.activeVertexStreamsCount(); ++i)
        streams.push_back(std::int32_t(from.getCustomVertexStreamAt(i)));
    // Custom streams that are switched on but empty fall back to a usual set, so the shader still
    // gets its basic inputs.
    if (streams.empty()) streams = {0, 1, 3, 4}; // position, normal, colour, uv
    renderer->activeVertexStreams = std::move(streams);
}

// The entity is ignored because the pool hands the object to many effects in turn. Name and scale
// are set at each use instead.
render_host::Object cVorkoParticleFactory::OnCreate(const render_host::Presented&) {
    const auto object = stage::newObject("ParticleSystem");
    object->add<ParticleSystem>(); // with its renderer
    object->add<MaterialBlockComponent>();
    return object;
}

void cVorkoParticleFactory::OnWillBeUsed(const render_host::Object& object, const render_host::Presented& wanted) {
    object->name = wanted.entity.name().value_or("");
    object->setLocalScale(wanted.size);
    const auto system = object->component<ParticleSystem>();
    // copyModule skips modules that the engine has switched off, so one left on by the previous
    // effect would go on working if it were not switched off here.
    for (const auto& binding : vorkoParticleModuleBindings()) binding.switchOff(*system);
}

void cVorkoParticleFactory::OnWillBeUnused(const render_host::Object& object, int) {
    object->component<ParticleSystem>()->stop(true);
    object->component<MaterialBlockComponent>()->materialPropertyBlock.clear();
    // The next one starts anew: shadows, lamps and order would stay.
    stage::destroy(object->component<stage::ParticleRenderer>());
    // updateVorkoParticleRender gives up on an object without a renderer, so a fresh one must be
    // in place before the next use.
    object->add<stage::ParticleRenderer>();
}

} // namespace particles
