// Many small things that are born, move and fade together. ParticleRenderer shows them.
#pragma once
#include "stage/effects/particle_source.h"
#include "stage/effects/stepped.h"

namespace stage {

struct Particle {
    Vector3 position, velocity; // in the system's space
    Vector3 motion;             // all that moved it in the last step, as a velocity
    float age = 0, lifetime = 0;
    std::uint32_t seed = 0; // of all that differs by particle
    Vector3 startSize, rotation;
    Color startColor;
    // As it looks now.
    Vector3 size;
    ByteColor color;
    std::uint16_t column = 0, row = 0; // in the texture sheet, from the top

    // From 0 to 1, another for each number and always the same.
    float pick(std::uint32_t number) const {
        std::uint32_t bits = (seed ^ number * 0x9E3779B9) * 0x85EBCA6B;
        bits = (bits ^ bits >> 15) * 0xC2B2AE35;
        return float((bits ^ bits >> 16) >> 8) / float((1 << 24) - 1);
    }
    float life() const { return age / lifetime; } // from 0 to 1
    float speed() const { return length(motion); }
    bool turned() const { return rotation.x != 0 || rotation.y != 0 || rotation.z != 0; }
};

// How far particles go, in their space.
struct ParticleReach {
    Vector3 low{infinity, infinity, infinity}, high{-infinity, -infinity, -infinity};
    float largest = 0, fastest = 0; // the fastest squared

    // False for one that is nowhere: it is dropped.
    bool take(const Particle& particle) {
        const Vector3& size = particle.size;
        if (!std::isfinite((particle.position + size + particle.rotation).sum())) return false;
        low = min(low, particle.position);
        high = max(high, particle.position);
        largest = std::max(largest, std::max(std::max(std::abs(size.x), std::abs(size.y)), std::abs(size.z)));
        fastest = std::max(fastest, dot(particle.motion, particle.motion));
        return true;
    }
};

class ParticleSystem : public Stepped<ParticleSystem> {
public:
    // Of all systems together. Games ask for any number.
    static constexpr int mostParticles = 100'000;

    ParticleMain main;
    ParticleEmission emission;
    ParticleShape shape;
    ParticleVelocity velocityOverLifetime;
    ParticleLimitVelocity limitVelocityOverLifetime;
    ParticleInheritVelocity inheritVelocity;
    ParticleForce forceOverLifetime;
    ParticleColorOverLifetime colorOverLifetime;
    ParticleColorBySpeed colorBySpeed;
    ParticleSizeOverLifetime sizeOverLifetime;
    ParticleSizeBySpeed sizeBySpeed;
    ParticleRotationOverLifetime rotationOverLifetime;
    ParticleRotationBySpeed rotationBySpeed;
    ParticleExternalForces externalForces;
    ParticleNoise noise;
    ParticleCollision collision;
    ParticleTrigger trigger;
    ParticleSubEmitters subEmitters;
    ParticleTextureSheet textureSheetAnimation;
    ParticleLights lights;
    ParticleTrails trails;
    ParticleCustomData customData;

    // These reach the systems below the object too.
    void play();                   // goes on after a pause, else starts anew; one that plays is left alone
    void pause();                  // the particles stand still
    void stop(bool clear = false); // without clearing, the living run out
    void clear();
    bool isAlive() const; // plays, or has particles left

    // Of this system alone. It is stopped at once by `stop`, and when one without loop has come to its end.
    bool isPlaying() const { return m_state == State::playing; }
    bool isPaused() const { return m_state == State::paused; }
    bool isStopped() const { return m_state == State::stopped; }
    void emit(int count);
    float time() const { return m_time; } // within its duration
    void setTime(float seconds);

    std::span<const Particle> particles() const { return std::span(m_particles).subspan(m_gone); } // the oldest first
    int particleCount() const { return int(m_particles.size() - m_gone); }
    // From the space of the particles; and how much larger they are than their size says.
    Matrix4 toWorld() const;
    Vector3 scale() const;
    const ParticleReach& reach() const { return m_reach; }
    // What a custom stream gives for a particle.
    Vector4 customValue(const ParticleCustomStream& stream, const Particle& particle) const;

    void onAdded() override; // brings the renderer
    void step(float seconds);

protected:
    void turnedOn() override;
    void leaving() override;

private:
    enum class State { stopped, playing, paused };
    struct Spaces;

    template <class Action> void each(Action action) const;
    void playAlone();
    void begin();
    int room() const;
    void simulate(float seconds, int mostSteps);
    void move(const Spaces& spaces, float seconds);
    void emitDuring(const Spaces& spaces, float seconds);
    void emitBetween(const Spaces& spaces, float from, float to, float later);
    void add(const Spaces& spaces, const ParticleSource::Turn& turn, float ago);
    Vector3 motionOf(const Particle& particle, const Spaces& spaces) const;
    void push(Particle& particle, const Spaces& spaces, float seconds);
    void limit(Particle& particle, const Spaces& spaces, float seconds) const;
    void turn(Particle& particle, float seconds) const;
    void look(Particle& particle) const;
    void drop(); // all of them
    void tally();

    State m_state = State::stopped;
    bool m_begins = true;  // the next step makes a new start
    bool m_played = false; // since the stop action was taken last
    float m_time = 0, m_delay = 0;
    float m_owed = 0, m_owedByDistance = 0; // parts of particles
    Random m_random{0};
    ParticleSource m_source;
    std::vector<Particle> m_particles;
    std::size_t m_gone = 0;                    // of them, at the front: cheaper than moving all others in each step
    int m_counted = 0;                         // among those of all systems
    Vector3 m_lastPosition, m_emitterVelocity; // in the world
    ParticleReach m_reach;

    DESCRIBE(ParticleSystem, main, emission, shape, velocityOverLifetime, limitVelocityOverLifetime, inheritVelocity,
             forceOverLifetime, colorOverLifetime, colorBySpeed, sizeOverLifetime, sizeBySpeed, rotationOverLifetime,
             rotationBySpeed, externalForces, noise, collision, trigger, subEmitters, textureSheetAnimation, lights,
             trails, customData)
};

} // namespace stage
