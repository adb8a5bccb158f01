// Effects that nobody sees rest, as far as they may.
#include "stage/effects/particle_spaces.h"
#include "stage/graphics/frame_stats.h"
#include <algorithm>
#include <utility>

namespace stage {

// Who draws it sees it: any camera, also one that draws into a texture, and lights for its shadow. Where no pictures
// are drawn at all, time passes as if they were.
bool ParticleSystem::mayRest() const {
    if (frameStats().number <= m_seen + 1) return false;
    const bool loops = isPlaying() && main.loop;
    if (loops && (m_begins || m_unknown > 0)) return false; // or nobody would see what flies into the picture
    switch (main.cullingMode) {
    case ParticleCulling::alwaysSimulate:
        return false;
    case ParticleCulling::pause:
        return true;
    default: // without a loop it has to end in time
        return loops;
    }
}

void ParticleSystem::beSeen() {
    m_seen = frameStats().number;
    const float missed = std::exchange(m_missed, 0);
    if (!(missed > 0)) return;
    follow(0);
    if (!isPlaying()) return;
    if (m_begins) return beginPlaying();
    if (main.cullingMode == ParticleCulling::pause) return;
    // Nothing is left of what was born earlier.
    const float lately = std::min({missed, main.startLifeTime.farthest(), 100.f});
    m_time = std::fmod(m_time + missed - lately, durationOf(main));
    simulate(lately, 20);
}

ParticleReach ParticleSystem::reach() const {
    if (!rests()) return m_reach;
    ParticleReach all = m_everReached;
    if (main.simulationSpace != ParticleSpace::local) all.positions.center += object()->position();
    if (particleCount()) all.positions = all.positions.with(m_reach.positions);
    return all;
}

// From the emitter on, which it always includes.
void ParticleSystem::noteReach() {
    if (!particleCount()) return;
    Bounds now = m_reach.positions;
    if (main.simulationSpace != ParticleSpace::local) now.center -= m_lastPosition;
    m_everReached = {m_everReached.positions.with(now), std::max(m_everReached.largest, m_reach.largest)};
}

} // namespace stage
