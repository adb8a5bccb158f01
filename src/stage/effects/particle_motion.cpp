// What moves and turns the particles of a system.
#include "stage/effects/particle_spaces.h"
#include "stage/physics/ray_cast.h"
#include <algorithm>
#include <climits>

namespace stage {

constexpr float gravity = 9.81f;

// Ages the trails and the particles and scrolls the noise. The ring buffer mode picks the range of
// life handed on: {1, 1} for those that pause, the loop's range for those that loop, none
// otherwise.
void ParticleSystem::grow(float seconds) {
    for (ParticleTrail& trail : m_trails) trail.points.grow(seconds);
    if (main.ringBufferMode == ParticleRingBuffer::pauseUntilReplaced)
        m_particles.grow(seconds, Vector2{1, 1});
    else if (main.ringBufferMode == ParticleRingBuffer::loopUntilReplaced)
        m_particles.grow(seconds, main.ringBufferLoopRange);
    else
        m_particles.grow(seconds);
    // Speed is added up step by step, so a curve that changes alters how fast the field scrolls
    // and does not make it jump.
    if (noise.enabled)
        m_noiseDrift += noise.scrollSpeed.at(m_time / durationOf(main), m_random.between(0.f, 1.f)) * seconds;
}

// Gravity and force change velocity, which lasts. motionOf then builds driven anew from it, limit
// cuts that, noise is laid on top and so escapes the limit, and resting ones are stopped before
// positions move. Particles before first are not moved here.
void ParticleSystem::move(const Spaces& spaces, float seconds, std::size_t first) {
    Particles& all = m_particles;
    if (!main.gravityModifier.isZero()) {
        const Vector3 down = spaces.fromWorld.vector({0, -gravity, 0}) * seconds;
        const std::span<Vector3> velocities = all.velocity.from(first);
        main.gravityModifier.each(all.life.from(first), all.picks(gravityPick, first),
                                  [&](std::size_t i, float weight) { velocities[i] += down * weight; });
    }
    if (forceOverLifetime.enabled)
        for (std::size_t i = first; i < all.count(); ++i) push(i, spaces, seconds);
    const bool someRest = main.ringBufferMode == ParticleRingBuffer::pauseUntilReplaced;
    // Resting ones count too: a zero in driven holds them still and leaves their velocity as it
    // is. limit and stir write to driven, so the modules that call for them must be in this list.
    all.areDriven = velocityOverLifetime.enabled || inheritVelocity.enabled || limitVelocityOverLifetime.enabled ||
                    noise.enabled || someRest;
    if (all.areDriven)
        for (std::size_t i = first; i < all.count(); ++i) all.driven[i] = motionOf(i, spaces, seconds);
    if (limitVelocityOverLifetime.enabled)
        for (std::size_t i = first; i < all.count(); ++i) limit(i, spaces, seconds);
    if (noise.enabled) {
        m_turned = m_turned || !noise.rotationAmount.isZero();
        for (std::size_t i = first; i < all.count(); ++i) stir(i, seconds);
    }
    if (someRest)
        for (std::size_t i = first; i < all.count(); ++i)
            if (all.life[i] >= 1) all.driven[i] = {};
    all.move(seconds, first);
    if (rotationOverLifetime.enabled || rotationBySpeed.enabled) {
        m_turned = true;
        for (std::size_t i = first; i < all.count(); ++i) turn(i, seconds);
    }
}

// The change to the seed stays in the local pick: a randomized force draws a new number at each
// call, so its strength can differ from step to step.
void ParticleSystem::push(std::size_t i, const Spaces& spaces, float seconds) {
    ParticlePick pick = m_particles.pick(i, forcePick);
    if (forceOverLifetime.randomized) pick.seed ^= std::uint32_t(m_random.between(0, INT_MAX));
    const Vector3 force = axes(forceOverLifetime.force, m_particles.life[i], pick);
    m_particles.velocity[i] += spaces.from(forceOverLifetime.space).vector(force) * seconds;
}

// Sums, in the particles' space, the own velocity and what the modules add. Nothing is stored, so
// velocity does not gather these parts. The speed modifier scales the whole sum, the own velocity
// included.
Vector3 ParticleSystem::motionOf(std::size_t i, const Spaces& spaces, float seconds) const {
    Vector3 motion = m_particles.velocity[i];
    const float life = m_particles.life[i];
    const auto pick = [&](std::uint32_t number) { return m_particles.pick(i, number); };
    if (inheritVelocity.enabled && inheritVelocity.mode == ParticleInheritVelocity::Mode::current)
        motion += spaces.drift * inheritVelocity.curve.at(life, pick(inheritPick));
    const ParticleVelocity& module = velocityOverLifetime;
    if (!module.enabled) return motion;
    motion += spaces.from(module.space).vector(axes(module.velocity, life, pick(velocityPick)));
    const Vector3 orbital = axes(module.orbital, life, pick(orbitalPick));
    const float radial = module.radial.at(life, pick(radialPick));
    const float modifier = module.speedModifier.at(life, pick(modifierPick));
    if (radial != 0 || !(orbital == Vector3())) {
        const Vector3 center = spaces.fromLocal.point(axes(module.orbitalOffset, life, pick(offsetPick)));
        // The direction outwards changes on the way, so it is taken from the middle of the step,
        // reckoned with the motion summed so far.
        const Vector3 halfway = m_particles.position[i] + motion * (modifier * seconds / 2);
        const Vector3 away = halfway - center, round = spaces.fromLocal.vector(orbital);
        motion += normalized(away) * radial;
        // Straight to where the circle has led by then: along its tangent they would fly outwards.
        const Vector3 tangent = cross(round, away);
        // Half the step's angle, in radians. The chord of an arc lies that far off the tangent and
        // is shorter than the arc by sin(half) / half: for a step of 1 radian 0.479 / 0.5, about
        // 0.96. At zero that would be 0 / 0, so the tangent is taken as it is.
        const float half = length(round) * modifier * seconds / 2;
        motion += half != 0 ? Quaternion::axisAngle(round, half / degree) * tangent * (std::sin(half) / half) : tangent;
    }
    return motion * modifier;
}

// Another motion, by its own velocity: what else drives it goes on.
void ParticleSystem::redirect(std::size_t i, const Vector3& motion) {
    const ParticleVelocity& module = velocityOverLifetime;
    // motionOf multiplies velocity by this, so a change is divided by it: to get from 6 to 2 at a
    // modifier of 2, velocity loses 2. At zero no velocity could bring the motion about, and it
    // stays as it was.
    const float modifier =
        module.enabled ? module.speedModifier.at(m_particles.life[i], m_particles.pick(i, modifierPick)) : 1;
    if (modifier != 0) m_particles.velocity[i] += (motion - m_particles.motion()[i]) / modifier;
    m_particles.driven[i] = motion;
}

void ParticleSystem::limit(std::size_t i, const Spaces& spaces, float seconds) {
    const ParticleLimitVelocity& module = limitVelocityOverLifetime;
    const float life = m_particles.life[i];
    // The power makes the damping independent of the step: at dampen 0.5 one step of 1/30 s keeps
    // half of the excess, and two of 1/60 s keep 0.707 each, together half as well.
    const float keeps = std::pow(1 - clamp(module.dampen, 0, 1), seconds * 30);
    // What is left of a speed above its limit.
    const auto slowed = [&](float speed, float most) {
        return std::abs(speed) > most ? std::copysign(most + (std::abs(speed) - most) * keeps, speed) : speed;
    };
    Vector3 after = m_particles.driven[i];
    if (module.separateAxes) {
        const Matrix4& toSpace = spaces.from(module.space);
        const Vector3 most = axes(module.limit, life, m_particles.pick(i, limitPick));
        const Vector3 there = toSpace.inverse().vector(after);
        after = toSpace.vector({slowed(there.x, most.x), slowed(there.y, most.y), slowed(there.z, most.z)});
    } else if (const float speed = length(after); speed > 0) {
        const float most = module.limit[0].at(life, m_particles.pick(i, limitPick));
        after *= slowed(speed, std::max(0.f, most)) / speed;
    }
    float drag = module.drag.at(life, m_particles.pick(i, dragPick));
    if (drag > 0) {
        const float size = m_particles.size[i].x;
        if (module.multiplyDragByParticleSize) drag *= size * size * pi / 4;
        if (module.multiplyDragByParticleVelocity) drag *= length(after);
        // Dividing cannot turn the motion round, however long the step: drag 10 over 0.5 s leaves
        // a sixth, where 1 - 5 would send it backwards.
        after *= 1 / (1 + drag * seconds);
    }
    redirect(i, after);
}

Vector3 ParticleSystem::noiseAt(std::size_t i) const {
    constexpr int mostOctaves = 8;
    const float life = m_particles.life[i];
    const auto pick = [&](std::uint32_t number) { return m_particles.pick(i, number); };
    const auto remapped = [&](int axis, float value) {
        // A noise of -1 reads the curve at 0, one of 0 at its middle and one of 1 at its end.
        return noise.remap[noise.separateAxes ? axis : 0].at((value + 1) / 2, pick(remapPick + axis));
    };
    const Vector3 place = m_particles.position[i] - Vector3::forward * m_noiseDrift;
    Vector3 sum;
    float share = 1, frequency = noise.frequency;
    // With octaveMultiplier 0.5 and octaveScale 2, three octaves weigh 1, 0.5 and 0.25 at one, two
    // and four times the frequency. The sum is not divided by the weights.
    for (int octave = 0; octave < clamp(noise.octaveCount, 1, mostOctaves); ++octave) {
        // Shifted, or all would have their corners in one place.
        Vector3 value = m_noise.at(place * frequency + Vector3::one * (float(octave) * 17.3f));
        if (noise.remapEnabled) value = {remapped(0, value.x), remapped(1, value.y), remapped(2, value.z)};
        sum += value * share;
        share *= noise.octaveMultiplier;
        frequency *= noise.octaveScale;
    }
    const Vector3 strength = noise.separateAxes ? axes(noise.strength, life, pick(noisePick))
                                                : Vector3::one * noise.strength[0].at(life, pick(noisePick));
    return sum * strength / (noise.damping && noise.frequency > 0 ? noise.frequency : 1);
}

// Adds to driven and not to velocity, so noise pushes for this step and does not build up. Without
// separate axes it turns particles about z alone.
void ParticleSystem::stir(std::size_t i, float seconds) {
    const Vector3 stirred = noiseAt(i);
    const float life = m_particles.life[i];
    m_particles.driven[i] += stirred * noise.positionAmount.at(life, m_particles.pick(i, stirPick));
    if (noise.rotationAmount.isZero()) return;
    const Vector3 turned = noise.separateAxes ? stirred : Vector3::forward * stirred.z;
    m_particles.rotation[i] +=
        turned * (noise.rotationAmount.at(life, m_particles.pick(i, stirPick + 1)) * degree * seconds);
}

// The modules' speeds add up, one read by life and the other by the particle's speed, so move has
// the step's motion settled before it calls this.
void ParticleSystem::turn(std::size_t i, float seconds) {
    Vector3 speed;
    if (const auto& module = rotationOverLifetime; module.enabled)
        speed +=
            turns(module.angularVelocity, module.separateAxes, m_particles.life[i], m_particles.pick(i, lifeTurnPick));
    if (const auto& module = rotationBySpeed; module.enabled)
        speed += turns(module.angularVelocity, module.separateAxes, within(module.range, m_particles.speed(i)),
                       m_particles.pick(i, speedTurnPick));
    m_particles.rotation[i] += speed * seconds;
}

// Colliders

void ParticleSystem::collide(const Spaces& spaces, float seconds) {
    constexpr float thinnest = 0.002f; // a ray that begins on a surface would not see it
    constexpr float ahead = 16;        // radii: one that glides over a surface meets it far in front
    if (!collision.enabled || collision.type != ParticleCollisionType::world ||
        collision.mode != ParticleCollisionMode::collision3D)
        return;
    Particles& all = m_particles;
    const Matrix4 toWorld = this->toWorld();
    const Vector3 scale = this->scale();
    // New ones have not come as far.
    const auto wayOf = [&](std::size_t i) { return toWorld.vector(all.motion()[i]) * std::min(seconds, all.age[i]); };
    const auto radiusOf = [&](std::size_t i) {
        const Vector3 size = all.size[i] * scale;
        return std::max(std::max({std::abs(size.x), std::abs(size.y), std::abs(size.z)}) / 2 * collision.radiusScale,
                        thinnest);
    };

    const auto positions = boxRound(all.position);
    if (!positions || !all.count()) return; // one is nowhere, and will be dropped
    float farthest = 0;
    // The box has to hold the rays cast below, which run over the last way and 16 radii beyond. A
    // collider it leaves out is not found later.
    for (std::size_t i = 0; i < all.count(); ++i) farthest = std::max(farthest, length(wayOf(i)) + radiusOf(i) * ahead);
    Bounds part = toWorld * *positions;
    part.extents += Vector3::one * farthest;
    const NearColliders near(part, std::uint32_t(collision.collidesWith));
    if (near.empty()) return;

    std::vector<std::uint32_t> dead;
    for (std::uint32_t i = 0; i < all.count(); ++i) {
        Vector3 place = toWorld.point(all.position[i]);
        // Back by the way it has just come, so collide belongs after move.
        const Vector3 start = place - wayOf(i);
        const float radius = radiusOf(i);
        bool lives = true;
        for (int contacts = 0; contacts < 3 && lives; ++contacts) { // in a corner there are several
            const Vector3 way = place - start;
            const float step = length(way);
            const auto hit = step > 0 ? near.castRay({start, way}, step + radius * ahead) : std::nullopt;
            // How deep the ball is in the surface: at radius 0.5, a center 0.2 in front gives 0.3
            // and one 0.1 behind gives 0.6.
            const float inside = hit ? radius - dot(place - hit->point, hit->normal) : 0;
            if (!(inside > 0)) break;
            place += hit->normal * (inside + thinnest / 10);
            all.position[i] = spaces.fromWorld.point(place);
            lives = bounce(i, normalized(spaces.fromWorld.vector(hit->normal)));
        }
        if (!lives) dead.push_back(i);
    }
    all.remove(dead);
}

// Wants a unit normal in the particles' space and returns whether the particle lives on. One that
// already moves off the surface is left as it is.
bool ParticleSystem::bounce(std::size_t i, const Vector3& normal) {
    const float life = m_particles.life[i];
    const auto share = [&](const MinMaxCurve& curve, std::uint32_t number) {
        return curve.at(life, m_particles.pick(i, bouncePick + number));
    };
    // The noise goes on as it was.
    const Vector3 stirred =
        noise.enabled ? noiseAt(i) * noise.positionAmount.at(life, m_particles.pick(i, stirPick)) : Vector3();
    const Vector3 motion = m_particles.motion()[i] - stirred;
    const float into = -dot(motion, normal);
    if (!(into > 0)) return true;
    // Bounce 0 lets it slide, 1 mirrors it. Motion (3, -4) onto a floor has into 4: bounce 0.5
    // gives (3, 2), and dampen 0.1 then leaves (2.7, 1.8).
    const Vector3 after =
        (motion + normal * (into * (1 + share(collision.bounce, 0)))) * (1 - share(collision.dampen, 1));
    redirect(i, after + stirred);
    m_particles.age[i] += m_particles.lifetime[i] * share(collision.lifetimeLoss, 2);
    const float speed = length(after);
    return speed >= collision.minKillSpeed && speed <= collision.maxKillSpeed;
}

} // namespace stage
