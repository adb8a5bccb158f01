// The presenter factories of the older effects.
#pragma once
#include "particles/particle_manager.h"
#include "render_host/objects/binding_object_factory.h"

namespace particles {

// Base of the trail and line factories too: they replace the type and the creation, but inherit
// the refusal of the default pool and the way back through Recycle. A change to either of these
// reaches all three.
struct cBaseParticleObject : render_host::iSanboxTypeFactoryInterface {
    std::vector<engine::eSandboxType> SanboxTypes() const override { return {engine::kType_cBaseParticleObject}; }
    bool IsUseDefaultPool() const override { return false; }
    Object OnCreate(const render_host::Presented& wanted) override {
        return ParticleManager::CreateParticle(wanted.entity);
    }
    // The id is not passed on, so Recycle has to tell from the object alone where it belongs.
    void OnWillBeUnused(const Object& object, int) override { Recycle(object); }
    // Back to the pools. Whatever is no holder is destroyed.
    static void Recycle(const Object& object);
};

// Creation already fills the trail from the entity, so nothing has to be copied before its first
// use.
struct cTrailObject : cBaseParticleObject {
    std::vector<engine::eSandboxType> SanboxTypes() const override { return {engine::kType_cTrailObject}; }
    Object OnCreate(const render_host::Presented& wanted) override {
        return ParticleManager::CreateTrailEffectObject(wanted.entity);
    }
};

struct cLineObject : cBaseParticleObject {
    std::vector<engine::eSandboxType> SanboxTypes() const override { return {engine::kType_cLineObject}; }
    Object OnCreate(const render_host::Presented& wanted) override {
        return ParticleManager::CreateLineEffectObject(wanted.entity);
    }
};

} // namespace particles
