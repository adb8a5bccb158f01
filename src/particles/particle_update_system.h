// Lets the older effects emit less the farther they are from the player's camera.
#pragma once
#include "foundation/singleton.h"
#include "particles/particle_manager.h"

namespace particles {

class ParticleUpdateSystem : public foundation::BehaviourSingleton<ParticleUpdateSystem> {
public:
    std::vector<stage::Ref<ParticleInfo>> Particles; // of all holders that have a child

    void onUpdate() override;
    void UpdateDistanceClip();
    // Of effects: those whose holder is active, and all.
    void ParticleCount(int& active, int& total) const;

private:
    int m_updateTimeCount = 0; // frames
    stage::Vector3 m_lastCameraPos;
};

} // namespace particles
