/*
 * Keeps pools of effect copies, one for each template name and one for bare holders, all in one
 * group. OnInitialize has to run first, since it makes the group that each new pool joins.
 * SpawnParticle hands out copies, and Recycle resets them before they go back.
 */
#include "particles/particle_pool_manager.h"
#include "particles/particle_manager.h"
#include "stage/effects/particle_renderer.h"

namespace particles {

void ParticlePoolManager::OnInitialize() {
    m_poolGroup = Quorip::PoolManager::groups().Create("ParticleGroup");
    holder = stage::newTemplate("ParticleHolder");
    // Part of the template, so the holders spawned from it come with their info.
    holder->add<ParticleInfo>();
    ParticleHolderPool = CreatePool(holder.get());
}

void ParticlePoolManager::CreatePool(const std::string& name, const Object& prefab) {
    if (!IsPoolExisted(name)) m_particlePools[name] = CreatePool(prefab);
}

ParticlePoolManager::Pool ParticlePoolManager::CreatePool(const Object& prefab) {
    const auto pool = std::make_shared<Quorip::PrefabPool>(prefab);
    pool->preloadAmount = 0;
    pool->cullDespawned = true;
    pool->cullAbove = 0;
    pool->cullDelay = 10;
    pool->cullMaxPerPass = 50;
    m_poolGroup->CreatePool(pool);
    return pool;
}

ParticlePoolManager::Object ParticlePoolManager::SpawnParticle(const std::string& name) {
    // The test also keeps operator[] from adding an empty pool under an unknown name.
    return IsPoolExisted(name) ? m_particlePools[name]->SpawnInstance() : nullptr;
}

void ParticlePoolManager::Recycle(const std::string& name, const Object& object) {
    if (!object) return;
    if (!IsPoolExisted(name)) {
        stage::log("!m_particlePools.ContainsKey({0})", name);
        return stage::destroy(object);
    }
    const Pool& pool = m_particlePools[name];
    object->setParent(pool->parent, stage::Keep::localPlacement);
    // The next effect looks as the template does, until it is told otherwise.
    if (const auto renderer = object->component<stage::ParticleRenderer>()) {
        const auto original = pool->prefab->component<stage::ParticleRenderer>();
        // The prefab's renderer is used untested: an object must come back to the pool whose
        // prefab it was copied from.
        renderer->setSharedMaterials(original->sharedMaterials());
        renderer->activeVertexStreams = original->activeVertexStreams;
        renderer->setBlock({});
    }
    if (const auto system = object->component<stage::ParticleSystem>()) {
        // The system is stopped before the template's values are written over its own.
        system->stop(true);
        stage::copyFields(pool->prefab->component<stage::ParticleSystem>()->described(), system->described());
    }
    pool->DespawnInstance(object);
}

} // namespace particles
