// Holders of the older effects and copies of their templates, kept for the next effect for ten seconds.
#pragma once
#include "foundation/pools/pool_group.h"
#include "foundation/singleton.h"
#include "render_host/objects/rendering_object.h"

namespace particles {

class ParticlePoolManager : public foundation::BehaviourSingleton<ParticlePoolManager> {
public:
    using Object = render_host::Object;
    using Pool = std::shared_ptr<Quorip::PrefabPool>;

    Pool ParticleHolderPool;

    bool IsPoolExisted(const std::string& name) const { return m_particlePools.contains(name); }
    // Once for each name.
    void CreatePool(const std::string& name, const Object& prefab);
    Pool CreatePool(const Object& prefab);
    // None without a pool of that name.
    Object SpawnParticle(const std::string& name);
    void Recycle(const std::string& name, const Object& object);

protected:
    void OnInitialize() override;

private:
    std::shared_ptr<Quorip::PoolGroup> m_poolGroup;
    std::map<std::string, Pool> m_particlePools;
    std::shared_ptr<stage::SceneObject> holder;
};

} // namespace particles
