// The module-based particle systems of games: each change of the engine's description is copied as a whole, and the
// system begins anew.
#pragma once
#include "render_host/objects/binding_object_factory.h"
#include "settings/main_thread_actions.h"
#include "stage/effects/particle_renderer.h"

namespace engine {
class sVorkoParticleComponent;
}

namespace particles {

// Copies one module. One that the engine has switched off stays as it is until the object is used again.
struct VorkoParticleModuleBinding {
    const char* name;
    void (*onUpdateVorkoParticle)(const engine::sVorkoParticleComponent& from, stage::ParticleSystem& to);
    void (*switchOff)(stage::ParticleSystem& system);
};
const std::vector<VorkoParticleModuleBinding>& vorkoParticleModuleBindings();

class VorkoParticleManager : public settings::MainThreadManager<VorkoParticleManager>,
                             foundation::SignletonInitOnLoadAttribute {
public:
    static void updateVorkoParticle(int id, const engine::cGameEntity& entity);
    static void updateVorkoParticleRender(int id, const engine::cGameEntity& entity);
};

struct cVorkoParticleFactory : render_host::iSanboxTypeFactoryInterface {
    std::vector<engine::eSandboxType> SanboxTypes() const override { return {engine::kType_cVorkoParticleObject}; }
    bool IsUseDefaultPool() const override { return true; }
    render_host::Object OnCreate(const render_host::Presented& wanted) override;
    void OnWillBeUsed(const render_host::Object& object, const render_host::Presented& wanted) override;
    void OnWillBeUnused(const render_host::Object& object, int id) override;
};

} // namespace particles
