#include "stage/effects/particle_system.h"
#include "stage/device/platform.h"
#include "stage/effects/particle_renderer.h"
#include <algorithm>
#include <climits>
#include <utility>

namespace stage {
namespace {

constexpr float longestStep = 0.1f; // seconds
constexpr float gravity = 9.81f;

struct LiveParticles {
    int count = 0; // of all systems
};

// Which of a particle's picks decides what.
enum Pick : std::uint32_t {
    lifetimePick,
    speedPick,
    sizePick,
    rotationPick = sizePick + 3,
    flipPick = rotationPick + 3,
    colorPick,
    gravityPick,
    velocityPick,
    orbitalPick = velocityPick + 3,
    offsetPick = orbitalPick + 3,
    radialPick = offsetPick + 3,
    modifierPick,
    inheritPick,
    limitPick,
    dragPick = limitPick + 3,
    forcePick,
    lifeColorPick = forcePick + 3,
    speedColorPick,
    lifeSizePick,
    speedSizePick,
    lifeTurnPick,
    speedTurnPick,
    framePick,
    startFramePick,
    rowPick,
    customPick
};

Vector3 axes(const MinMaxAxes& curves, float at, const Particle& particle, std::uint32_t pick) {
    return {curves[0].at(at, particle.pick(pick)), curves[1].at(at, particle.pick(pick + 1)),
            curves[2].at(at, particle.pick(pick + 2))};
}
// All alike unless they are separate.
inline Vector3 sizes(const MinMaxAxes& curves, bool separate, float at, float pick) {
    const float first = curves[0].at(at, pick);
    return separate ? Vector3{first, curves[1].at(at, pick), curves[2].at(at, pick)} : Vector3{first, first, first};
}
Vector3 turns(const MinMaxAxes& curves, bool separate, float at, float pick) {
    return {separate ? curves[0].at(at, pick) : 0, separate ? curves[1].at(at, pick) : 0, curves[2].at(at, pick)};
}
float within(Vector2 range, float value) { return clamp((value - range.x) / (range.y - range.x), 0, 1); }

float durationOf(const ParticleMain& main) { return clamp(main.duration, 0.05f, 1e6f); }

} // namespace

// How things come into the space of the particles.
struct ParticleSystem::Spaces {
    Matrix4 fromShape, fromLocal, fromWorld;
    Vector3 drift; // the emitter's own velocity, where particles don't follow it

    explicit Spaces(const ParticleSystem& system) {
        const SceneObject& object = *system.object();
        const ParticleScaling mode = system.main.scalingMode;
        const Vector3 scale = mode == ParticleScaling::local ? object.localScale() : object.scale();
        if (system.main.simulationSpace == ParticleSpace::local) {
            if (mode == ParticleScaling::shape) fromShape = Matrix4::trs({}, {}, scale);
            fromWorld = Matrix4::inverseTrs(object.position(), object.rotation(), system.scale());
        } else {
            fromShape = Matrix4::trs(object.position(), object.rotation(), scale);
            fromLocal = Matrix4::trs(object.position(), object.rotation(), system.scale());
            drift = system.m_emitterVelocity;
        }
    }
    const Matrix4& from(ParticleSpace space) const { return space == ParticleSpace::local ? fromLocal : fromWorld; }
};

Vector3 ParticleSystem::scale() const {
    switch (main.scalingMode) {
    case ParticleScaling::hierarchy:
        return object()->scale();
    case ParticleScaling::local:
        return object()->localScale();
    default:
        return Vector3::one;
    }
}

Matrix4 ParticleSystem::toWorld() const {
    if (main.simulationSpace != ParticleSpace::local) return {};
    return Matrix4::trs(object()->position(), object()->rotation(), scale());
}

// Playing

template <class Action> void ParticleSystem::each(Action action) const {
    for (const Ref<ParticleSystem>& system : object()->componentsBelow<ParticleSystem>(true)) action(*system);
}

void ParticleSystem::play() {
    each([](ParticleSystem& system) { system.playAlone(); });
}

void ParticleSystem::playAlone() {
    if (isPlaying()) return;
    if (isStopped()) {
        m_time = 0;
        m_begins = true;
    }
    m_state = State::playing;
    m_played = true;
}

void ParticleSystem::pause() {
    each([](ParticleSystem& system) {
        if (system.isPlaying()) system.m_state = State::paused;
    });
}

void ParticleSystem::stop(bool clear) {
    each([](ParticleSystem& system) { system.m_state = State::stopped; });
    if (clear) this->clear();
}

void ParticleSystem::clear() {
    each([](ParticleSystem& system) {
        system.drop();
        system.m_reach = {};
    });
}

bool ParticleSystem::isAlive() const {
    bool alive = false;
    each([&](const ParticleSystem& system) { alive = alive || !system.isStopped() || system.particleCount(); });
    return alive;
}

void ParticleSystem::setTime(float seconds) {
    if (m_begins) begin();
    m_time = clamp(seconds, 0, durationOf(main));
}

void ParticleSystem::emit(int count) {
    if (m_begins) begin();
    const Spaces spaces(*this);
    count = clamp(count, 0, room());
    for (int i = 0; i < count; ++i) add(spaces, {m_time, i, count}, 0);
    tally();
}

void ParticleSystem::onAdded() {
    if (!object()->component<ParticleRenderer>()) object()->add<ParticleRenderer>();
}

void ParticleSystem::turnedOn() {
    Stepped::turnedOn();
    m_lastPosition = object()->position();
    if (main.playOnAwake) playAlone();
}

void ParticleSystem::leaving() { drop(); }

void ParticleSystem::drop() {
    m_particles.clear();
    m_gone = 0;
    tally();
}

void ParticleSystem::tally() {
    if (m_counted != particleCount())
        ofApp<LiveParticles>().count += particleCount() - std::exchange(m_counted, particleCount());
}

int ParticleSystem::room() const {
    const int left = mostParticles - ofApp<LiveParticles>().count - (particleCount() - m_counted);
    return std::max(0, std::min(left, std::max(0, main.maxParticles) - particleCount()));
}

// Stepping

void ParticleSystem::begin() {
    m_begins = false;
    m_random = Random(main.autoRandomSeed ? chance().between(0, INT_MAX) : main.randomSeed);
    m_delay = clamp(main.startDelay.at(0, m_random.between(0.f, 1.f)), 0, 1e6f);
    m_owed = m_owedByDistance = 0;
}

void ParticleSystem::step(float seconds) {
    if (main.useUnscaledTime) seconds = platform().clock.unscaledDelta;
    const Vector3 position = object()->position();
    if (seconds > 0) m_emitterVelocity = (position - m_lastPosition) / seconds;
    m_lastPosition = position;
    if (isPaused()) return;

    if (isPlaying() && m_begins) {
        begin();
        if (main.prewarm && main.loop) {
            m_delay = 0;
            simulate(std::min(durationOf(main), 100.f), 50);
        }
    }
    if (isPlaying() || particleCount()) simulate(clamp(seconds * main.simulationSpeed, 0, 10), 10);
    if (!m_played || !isStopped() || particleCount()) return;
    m_played = false;
    if (main.stopAction == ParticleStopAction::disable) object()->setActive(false);
    if (main.stopAction == ParticleStopAction::destroy) destroy(object());
}

void ParticleSystem::simulate(float seconds, int mostSteps) {
    const Spaces spaces(*this);
    const int steps = clamp(toInt(std::ceil(seconds / longestStep)), 1, mostSteps);
    for (int i = 0; i < steps; ++i) {
        move(spaces, seconds / float(steps));
        emitDuring(spaces, seconds / float(steps));
    }
    tally();
}

void ParticleSystem::move(const Spaces& spaces, float seconds) {
    const Vector3 down = spaces.fromWorld.vector({0, -gravity, 0});
    const bool falls = main.gravityModifier.mode != MinMaxCurve::Mode::constant || main.gravityModifier.at(0) != 0;
    const bool drifts = velocityOverLifetime.enabled || inheritVelocity.enabled;
    const bool turns = rotationOverLifetime.enabled || rotationBySpeed.enabled;
    const bool pushed = forceOverLifetime.enabled, limited = limitVelocityOverLifetime.enabled;
    ParticleReach reach;
    // From the back, so that the living gather there.
    std::size_t kept = m_particles.size();
    for (std::size_t i = kept; i-- > m_gone;) {
        Particle& particle = m_particles[i];
        particle.age += seconds;
        if (!(particle.age < particle.lifetime)) continue;
        if (falls) {
            const float weight = main.gravityModifier.at(particle.life(), particle.pick(gravityPick));
            particle.velocity += down * (weight * seconds);
        }
        if (pushed) push(particle, spaces, seconds);
        particle.motion = drifts ? motionOf(particle, spaces) : particle.velocity;
        if (limited) limit(particle, spaces, seconds);
        particle.position += particle.motion * seconds;
        if (turns) turn(particle, seconds);
        look(particle);
        if (!reach.take(particle)) continue;
        if (--kept != i) m_particles[kept] = particle;
    }
    m_gone = kept;
    if (m_gone > m_particles.size() / 2) {
        m_particles.erase(m_particles.begin(), m_particles.begin() + std::ptrdiff_t(m_gone));
        m_gone = 0;
    }
    m_reach = reach;
}

void ParticleSystem::push(Particle& particle, const Spaces& spaces, float seconds) {
    Particle chosen = particle;
    if (forceOverLifetime.randomized) chosen.seed ^= std::uint32_t(m_random.between(0, INT_MAX));
    const Vector3 force = axes(forceOverLifetime.force, particle.life(), chosen, forcePick);
    particle.velocity += spaces.from(forceOverLifetime.space).vector(force) * seconds;
}

Vector3 ParticleSystem::motionOf(const Particle& particle, const Spaces& spaces) const {
    Vector3 motion = particle.velocity;
    const float life = particle.life();
    if (inheritVelocity.enabled && inheritVelocity.mode == ParticleInheritVelocity::Mode::current)
        motion += spaces.drift * inheritVelocity.curve.at(life, particle.pick(inheritPick));
    const ParticleVelocity& module = velocityOverLifetime;
    if (!module.enabled) return motion;
    motion += spaces.from(module.space).vector(axes(module.velocity, life, particle, velocityPick));
    const Vector3 orbital = axes(module.orbital, life, particle, orbitalPick);
    const float radial = module.radial.at(life, particle.pick(radialPick));
    if (radial != 0 || !(orbital == Vector3())) {
        const Vector3 center = spaces.fromLocal.point(axes(module.orbitalOffset, life, particle, offsetPick));
        const Vector3 away = particle.position - center;
        motion += normalized(away) * radial + cross(spaces.fromLocal.vector(orbital), away);
    }
    return motion * module.speedModifier.at(life, particle.pick(modifierPick));
}

void ParticleSystem::limit(Particle& particle, const Spaces& spaces, float seconds) const {
    const ParticleLimitVelocity& module = limitVelocityOverLifetime;
    const float life = particle.life();
    const float keeps = std::pow(1 - clamp(module.dampen, 0, 1), seconds * 30);
    // What is left of a speed above its limit.
    const auto slowed = [&](float speed, float most) {
        return std::abs(speed) > most ? std::copysign(most + (std::abs(speed) - most) * keeps, speed) : speed;
    };
    Vector3 after = particle.motion;
    if (module.separateAxes) {
        const Matrix4& toSpace = spaces.from(module.space);
        const Vector3 most = axes(module.limit, life, particle, limitPick);
        const Vector3 there = toSpace.inverse().vector(after);
        after = toSpace.vector({slowed(there.x, most.x), slowed(there.y, most.y), slowed(there.z, most.z)});
    } else if (const float speed = length(after); speed > 0) {
        after *= slowed(speed, std::max(0.f, module.limit[0].at(life, particle.pick(limitPick)))) / speed;
    }
    float drag = module.drag.at(life, particle.pick(dragPick));
    if (drag > 0) {
        if (module.multiplyDragByParticleSize) drag *= particle.size.x * particle.size.x * pi / 4;
        if (module.multiplyDragByParticleVelocity) drag *= length(after);
        after *= clamp(1 - drag * seconds, 0, 1);
    }
    particle.velocity += after - particle.motion;
    particle.motion = after;
}

void ParticleSystem::turn(Particle& particle, float seconds) const {
    const float life = particle.life();
    if (const auto& module = rotationOverLifetime; module.enabled)
        particle.rotation +=
            turns(module.angularVelocity, module.separateAxes, life, particle.pick(lifeTurnPick)) * seconds;
    if (const auto& module = rotationBySpeed; module.enabled)
        particle.rotation += turns(module.angularVelocity, module.separateAxes, within(module.range, particle.speed()),
                                   particle.pick(speedTurnPick)) *
                             seconds;
}

void ParticleSystem::look(Particle& particle) const {
    const float life = particle.life();
    particle.size = particle.startSize;
    if (const auto& module = sizeOverLifetime; module.enabled)
        particle.size = particle.size * sizes(module.size, module.separateAxes, life, particle.pick(lifeSizePick));
    if (const auto& module = sizeBySpeed; module.enabled)
        particle.size = particle.size * sizes(module.size, module.separateAxes, within(module.range, particle.speed()),
                                              particle.pick(speedSizePick));

    Color color = particle.startColor;
    if (colorOverLifetime.enabled) color = color * colorOverLifetime.color.at(life, particle.pick(lifeColorPick));
    if (const auto& module = colorBySpeed; module.enabled)
        color = color * module.color.at(within(module.range, particle.speed()), particle.pick(speedColorPick));
    particle.color = EffectVertices::colorOf(color);

    const ParticleTextureSheet& sheet = textureSheetAnimation;
    if (!sheet.enabled) return;
    const int columns = clamp(sheet.numTilesX, 1, 32767), rows = clamp(sheet.numTilesY, 1, 32767);
    const bool whole = sheet.animation == ParticleTextureSheet::Animation::wholeSheet;
    const double frames = whole ? double(columns) * rows : columns;
    const float start = sheet.startFrame.at(0, particle.pick(startFramePick));
    double frame = 0;
    if (sheet.timeMode == ParticleTextureSheet::TimeMode::rate) {
        frame = double(particle.age) * sheet.fps;
    } else {
        const bool bySpeed = sheet.timeMode == ParticleTextureSheet::TimeMode::speed;
        const float share = bySpeed ? within(sheet.speedRange, particle.speed())
                                    : sheet.frameOverTime.at(life, particle.pick(framePick));
        frame = std::min(share, 0.99999f) * std::max(sheet.cycleCount, 1) * frames;
    }
    frame = std::floor(frame + start * frames);
    frame = clamp(frame - std::floor(frame / frames) * frames, 0, frames - 1);
    particle.column = std::uint16_t(std::int64_t(frame) % columns);
    particle.row = std::uint16_t(whole                ? std::int64_t(frame) / columns
                                 : sheet.rowMode == 0 ? clamp(sheet.rowIndex, 0, rows - 1)
                                                      : toInt(particle.pick(rowPick) * 0.99999f * float(rows)));
}

// Emitting

void ParticleSystem::emitDuring(const Spaces& spaces, float seconds) {
    const float waited = std::min(m_delay, seconds);
    m_delay -= waited;
    for (float left = seconds - waited; left > 0 && isPlaying();) {
        const float end = durationOf(main), from = m_time;
        const bool ends = left >= end - from;
        m_time = ends ? end : from + left;
        left = ends ? left - std::max(end - from, 0.f) : 0;
        emitBetween(spaces, from, m_time, left);
        if (ends && !main.loop) m_state = State::stopped;
        if (ends && main.loop) m_time = 0;
    }
}

void ParticleSystem::emitBetween(const Spaces& spaces, float from, float to, float later) {
    const float span = to - from, at = from / durationOf(main);
    if (!emission.enabled || !(span > 0)) return;
    // Each is born at its own time within the step.
    const auto flow = [&](float& owed, float amount) {
        if (!(amount > 0)) return;
        const float before = owed, total = std::min(before + amount, 1e6f);
        owed = total - std::floor(total);
        const int births = std::min(toInt(total), room());
        for (int i = 0; i < births; ++i) {
            const float when = clamp((float(i + 1) - before) / amount, 0, 1) * span;
            add(spaces, {from + when}, later + span - when);
        }
    };
    const float pick = m_random.between(0.f, 1.f);
    flow(m_owed, emission.rateOverTime.at(at, pick) * span);
    flow(m_owedByDistance, emission.rateOverDistance.at(at, pick) * length(m_emitterVelocity) * span);

    for (const ParticleBurst& burst : emission.bursts) {
        const double first = clamp(burst.time, 0, 1e6f), interval = clamp(burst.repeatInterval, 0.01f, 1e6f);
        for (double cycle = std::max(0.0, std::ceil((from - first) / interval));
             first + cycle * interval < to && (burst.cycleCount <= 0 || cycle < burst.cycleCount); ++cycle) {
            if (m_random.between(0.f, 1.f) > burst.probability) continue;
            const int count = clamp(toInt(burst.count.at(at, m_random.between(0.f, 1.f)) + 0.5f), 0, room());
            const float when = float(first + cycle * interval);
            for (int i = 0; i < count; ++i) add(spaces, {when, i, count}, later + std::max(to - when, 0.f));
        }
    }
}

void ParticleSystem::add(const Spaces& spaces, const ParticleSource::Turn& turn, float ago) {
    Particle particle;
    particle.seed = std::uint32_t(m_random.between(INT_MIN, INT_MAX));
    const float at = clamp(turn.time / durationOf(main), 0, 1);
    particle.lifetime = main.startLifeTime.at(at, particle.pick(lifetimePick));
    particle.age = ago;
    const ParticleStart start = m_source.next(shape, *object(), turn, m_random);
    if (!(particle.age < particle.lifetime)) return;

    const float speed = main.startSpeed.at(at, particle.pick(speedPick));
    particle.velocity = spaces.fromLocal.vector(start.direction * speed);
    if (inheritVelocity.enabled && inheritVelocity.mode == ParticleInheritVelocity::Mode::initial)
        particle.velocity += spaces.drift * inheritVelocity.curve.at(at, particle.pick(inheritPick));
    particle.motion = particle.velocity;
    particle.position = spaces.fromShape.point(start.position) + (particle.velocity - spaces.drift) * ago;

    particle.startSize = main.startSize3D ? axes(main.startSize, at, particle, sizePick)
                                          : sizes(main.startSize, false, at, particle.pick(sizePick));
    particle.rotation = main.startRotation3D ? axes(main.startRotation, at, particle, rotationPick)
                                             : turns(main.startRotation, false, at, particle.pick(rotationPick));
    if (particle.pick(flipPick) < main.flipRotation) particle.rotation = -particle.rotation;
    particle.startColor = main.startColor.at(at, particle.pick(colorPick));
    look(particle);
    if (m_reach.take(particle)) m_particles.push_back(particle);
}

Vector4 ParticleSystem::customValue(const ParticleCustomStream& stream, const Particle& particle) const {
    const float life = particle.life();
    const std::uint32_t pick = customPick + (&stream == &customData.customData2 ? 4 : 0);
    if (stream.mode == ParticleCustomStream::Mode::color) {
        const Color color = stream.color.at(life, particle.pick(pick));
        return {color.r, color.g, color.b, color.a};
    }
    float values[4] = {};
    if (stream.mode == ParticleCustomStream::Mode::vector)
        for (int i = 0; i < clamp(stream.vectorComponentCount, 0, 4); ++i)
            values[i] = stream.curves[i].at(life, particle.pick(pick + i));
    return {values[0], values[1], values[2], values[3]};
}

} // namespace stage
