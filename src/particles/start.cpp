/*
 * Connects the effects to the rest of the client once at start: the camera's clip distance, the
 * engine's callbacks, the factories that present effects, and two templates built in code. The
 * templates are registered as assets under their path, so they are loaded like any other prefab.
 */
#include "particles/start.h"
#include "bindings/render_api/classes.h"
#include "particles/particle_callbacks.h"
#include "particles/particle_update_system.h"
#include "particles/presenters.h"
#include "particles/vorko_particle_manager.h"
#include "render_host/cameras/camera_manager.h"
#include "stage/effects/particle_renderer.h"
#include "stage/scene/resources.h"
#define ENGINE_LIST "engine_api/classes/render_api.def"
#include "bindings/serve.h"

namespace particles {
namespace {

void addTemplate(const std::string& name, const std::string& material, bool emits) {
    // The builder is kept by the asset table and may run after this call has returned, so it
    // captures name and material by value.
    stage::addAsset(typeid(stage::Template), "Prefabs/Particle/" + name, [=] {
        const auto root = stage::newTemplate(name);
        const auto system = root->add<stage::ParticleSystem>();
        system->colorOverLifetime.enabled = true;
        if (!emits) system->emission.rateOverTime = 1;
        root->component<stage::ParticleRenderer>()->setSharedMaterial(stage::loadAsset<stage::Material>(material));
        return std::make_shared<stage::Template>(root);
    });
}

} // namespace

void startParticles(stage::App&) {
    // The distance is stored in either case. Without `atOnce` the new value takes effect at the
    // next scan that the camera's movement starts.
    render_host::CameraManager::Instance().effectsSeenUpTo.add([](float distance, bool atOnce) {
        ParticleManager::setClipDistance(distance);
        if (const auto updates = atOnce ? ParticleUpdateSystem::Instance() : nullptr) updates->UpdateDistanceClip();
    });
    engine::serve<ParticleCallbacks>();
    VorkoParticleManager::rememberMainThread();
    foundation::SingletonCreator::declare<VorkoParticleManager>();
    render_host::BindingObjectFactory::declare<cVorkoParticleFactory, cBaseParticleObject, cTrailObject, cLineObject>();
    addTemplate("base_particle", "FX/Materials/Blended", true);
    addTemplate("error_particle", "FX/Materials/Blended", false); // a puff a second
}

} // namespace particles
