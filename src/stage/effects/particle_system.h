// Many small things that are born, move and fade together. ParticleRenderer shows them.
#pragma once
#include "stage/effects/noise_field.h"
#include "stage/effects/particle_source.h"
#include "stage/effects/particles.h"
#include "stage/effects/stepped.h"
#include "stage/effects/strips.h"

namespace stage {

// How far particles go, in their space.
struct ParticleReach {
    Bounds positions;
    float largest = 0;
    bool turned = false; // some of them
};

// What a particle leaves behind it. It may stay for a while when that has gone.
struct ParticleTrail {
    std::uint32_t number = 0; // as in `Particles::trail`
    TrailPoints points;
    float time = 0;    // how long each of them stays
    ParticleLook look; // its particle's, or what it was last
    bool ends = false; // that has gone
};

class ParticleSystem final : public Stepped<ParticleSystem> {
public:
    // Of all systems together, alive and born in a frame. Games ask for any number.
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

    const Particles& particles() const { return m_particles; }
    int particleCount() const { return int(m_particles.count()); }
    bool empty() const { return !particleCount() && m_trails.empty(); } // of what they have left behind, too
    // From the space of the particles; and how much larger they are than their size says.
    Matrix4 toWorld() const;
    Vector3 scale() const;
    // While it rests, as far as they ever went.
    ParticleReach reach() const;

    const std::vector<ParticleTrail>& trailsLeft() const { return m_trails; } // none for ribbons
    bool trailsStay() const;                   // in the world, else they are in the space of the particles
    std::optional<Bounds> trailBounds() const; // in the world, of ribbons too
    float trailWidth() const;                  // the most that any has in the world
    // Whether the ribbon of that number, as in `Particles::trail`, begins at the object. None does after a leap.
    bool holdsRibbon(std::uint32_t number) const;

    bool rests() const { return m_missed > 0; } // as nobody sees it
    void beSeen();                              // by whoever draws it: brings it up to date

    void onAdded() override; // brings the renderer
    static void stepAll(float seconds);
    void fetch() const;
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
    void beginPlaying();
    bool mayRest() const;
    void noteReach();
    void follow(float seconds);
    int room() const;
    int makeRoom(int wanted); // answers for how many there is
    void simulate(float seconds, int mostSteps);
    void grow(float seconds);
    void collide(const Spaces& spaces, float seconds);
    void emitDuring(const Spaces& spaces, float seconds);
    void emitBetween(const Spaces& spaces, float from, float to, float later);
    void add(const Spaces& spaces, const ParticleSource::Turn& turn, float ago);
    void align(std::size_t i, const Vector3& direction);
    // Of all from the first on.
    void move(const Spaces& spaces, float seconds, std::size_t first = 0);
    void look(std::size_t first = 0);
    void chooseSizes(std::size_t first);
    void chooseColors(std::size_t first);
    void measure(std::size_t first = 0);
    // Of one particle.
    void push(std::size_t i, const Spaces& spaces, float seconds);
    Vector3 motionOf(std::size_t i, const Spaces& spaces, float seconds) const;
    void redirect(std::size_t i, const Vector3& motion);
    void limit(std::size_t i, const Spaces& spaces, float seconds);
    Vector3 noiseAt(std::size_t i) const; // with its strength
    void stir(std::size_t i, float seconds);
    bool bounce(std::size_t i, const Vector3& normal); // false: it dies of it
    void turn(std::size_t i, float seconds);
    void chooseTile(std::size_t i);
    int trailsOfAll() const; // systems
    void joinTrail(std::size_t i, float ago);
    void followTrails();
    void drop(); // all of them
    void tally();

    State m_state = State::stopped;
    bool m_begins = true;  // the next step makes a new start
    bool m_played = false; // since the stop action was taken last
    float m_time = 0, m_delay = 0;
    float m_owed = 0, m_owedByDistance = 0; // parts of particles
    Random m_random{0};
    ParticleSource m_source;
    Particles m_particles;
    bool m_turned = false;                      // one of them may be
    std::vector<ParticleTrail> m_trails;        // in the order of their particles
    std::uint32_t m_lastTrail = 0, m_leaps = 0; // a ribbon ends where the emitter leaps
    ParticleReach m_trailReach;
    int m_counted = 0, m_trailsCounted = 0; // among those of all systems
    NoiseField m_noise;
    float m_noiseDrift = 0;

    bool m_starts = true;                      // its movement counts from the next step on
    std::int64_t m_lastStep = 0;               // its frame
    Vector3 m_lastPosition, m_emitterVelocity; // in the world
    ParticleReach m_reach, m_everReached;

    std::uint32_t m_seen = 0; // the last picture in which it was
    float m_missed = 0;       // seconds, while it rests
    float m_unknown = 0;      // seconds until it has shown how far it reaches

    DESCRIBE(ParticleSystem, main, emission, shape, velocityOverLifetime, limitVelocityOverLifetime, inheritVelocity,
             forceOverLifetime, colorOverLifetime, colorBySpeed, sizeOverLifetime, sizeBySpeed, rotationOverLifetime,
             rotationBySpeed, externalForces, noise, collision, trigger, subEmitters, textureSheetAnimation, lights,
             trails, customData)
};

} // namespace stage
