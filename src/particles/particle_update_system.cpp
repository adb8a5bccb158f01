/*
 * Thins out the emission of the listed effects by their weight for the main camera. onUpdate
 * starts a scan once the camera has moved far enough; a direct call of UpdateDistanceClip scans at
 * once and restarts the wait.
 */
#include "particles/particle_update_system.h"
#include "stage/graphics/camera.h"

namespace particles {

using stage::ParticleSystem;

void ParticleInfo::UpdateDistanceClip() const {
    if (ParticleType != int(engine::eParticleType::kBaseParticleEffect) || IgnoreDistanceClip ||
        !object()->activeSelf() || !object()->childCount())
        return;
    const auto system = object()->child(0)->component<ParticleSystem>();
    // The weight is applied to the stored RateOverTime, not to the present rate, so repeated scans
    // do not compound.
    if (system && system->object()->activeSelf())
        system->emission.rateOverTime = ParticleManager::calculcateWeight(*system) * RateOverTime;
}

void ParticleUpdateSystem::onUpdate() {
    if (const auto camera = stage::Camera::main()) {
        const stage::Vector3 way = camera->object()->position() - m_lastCameraPos;
        // The squared way is compared, so 10 means about 3.2 units. A scan sets the count to 10
        // and each frame takes one off, so the next comes ten frames later at the earliest.
        if (dot(way, way) > 10 && m_updateTimeCount <= 0) UpdateDistanceClip();
        --m_updateTimeCount;
    }
}

void ParticleUpdateSystem::UpdateDistanceClip() {
    const auto camera = stage::Camera::main();
    if (!camera) return;
    m_updateTimeCount = 10;
    m_lastCameraPos = camera->object()->position();
    std::erase_if(Particles, [](const auto& info) { return !info || !info->object()->childCount(); });
    for (const auto& info : Particles) info->UpdateDistanceClip();
}

void ParticleUpdateSystem::ParticleCount(int& active, int& total) const {
    total = int(Particles.size());
    active =
        int(std::ranges::count_if(Particles, [](const auto& info) { return info && info->object()->activeSelf(); }));
}

} // namespace particles
