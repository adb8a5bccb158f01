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

Vector3 axes(const MinMaxAxes& curves, float at, ParticlePick pick) {
    const auto [seed, first] = pick;
    return {curves[0].at(at, pick), curves[1].at(at, ParticlePick{seed, first + 1}),
            curves[2].at(at, ParticlePick{seed, first + 2})};
}
// Around z alone unless they are separate.
Vector3 turns(const MinMaxAxes& curves, bool separate, float at, ParticlePick pick) {
    return {separate ? curves[0].at(at, pick) : 0, separate ? curves[1].at(at, pick) : 0, curves[2].at(at, pick)};
}
float within(Vector2 range, float value) { return clamp((value - range.x) / (range.y - range.x), 0, 1); }
std::vector<float> speeds(std::span<const Vector3> motions, Vector2 range) {
    std::vector<float> shares;
    for (const Vector3& motion : motions) shares.push_back(within(range, length(motion)));
    return shares;
}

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
    const std::size_t first = m_particles.count();
    for (int i = 0; i < count; ++i) add(spaces, {m_time, i, count}, 0);
    look(first); // games may emit thousands one by one
    measure(first);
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
    m_turned = false;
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
        look();
    }
    measure();
    tally();
}

void ParticleSystem::move(const Spaces& spaces, float seconds) {
    Particles& all = m_particles;
    all.grow(seconds);
    if (main.gravityModifier.mode != MinMaxCurve::Mode::constant || main.gravityModifier.at(0) != 0) {
        const Vector3 down = spaces.fromWorld.vector({0, -gravity, 0}) * seconds;
        main.gravityModifier.each(all.life, all.picks(gravityPick),
                                  [&](std::size_t i, float weight) { all.velocity[i] += down * weight; });
    }
    if (forceOverLifetime.enabled)
        for (std::size_t i = 0; i < all.count(); ++i) push(i, spaces, seconds);
    all.areDriven = velocityOverLifetime.enabled || inheritVelocity.enabled || limitVelocityOverLifetime.enabled;
    if (all.areDriven)
        for (std::size_t i = 0; i < all.count(); ++i) all.driven[i] = motionOf(i, spaces);
    if (limitVelocityOverLifetime.enabled)
        for (std::size_t i = 0; i < all.count(); ++i) limit(i, spaces, seconds);
    all.move(seconds);
    if (rotationOverLifetime.enabled || rotationBySpeed.enabled) {
        m_turned = true;
        for (std::size_t i = 0; i < all.count(); ++i) turn(i, seconds);
    }
}

void ParticleSystem::push(std::size_t i, const Spaces& spaces, float seconds) {
    ParticlePick pick = m_particles.pick(i, forcePick);
    if (forceOverLifetime.randomized) pick.seed ^= std::uint32_t(m_random.between(0, INT_MAX));
    const Vector3 force = axes(forceOverLifetime.force, m_particles.life[i], pick);
    m_particles.velocity[i] += spaces.from(forceOverLifetime.space).vector(force) * seconds;
}

Vector3 ParticleSystem::motionOf(std::size_t i, const Spaces& spaces) const {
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
    if (radial != 0 || !(orbital == Vector3())) {
        const Vector3 center = spaces.fromLocal.point(axes(module.orbitalOffset, life, pick(offsetPick)));
        const Vector3 away = m_particles.position[i] - center;
        motion += normalized(away) * radial + cross(spaces.fromLocal.vector(orbital), away);
    }
    return motion * module.speedModifier.at(life, pick(modifierPick));
}

void ParticleSystem::limit(std::size_t i, const Spaces& spaces, float seconds) {
    const ParticleLimitVelocity& module = limitVelocityOverLifetime;
    const float life = m_particles.life[i];
    const float keeps = std::pow(1 - clamp(module.dampen, 0, 1), seconds * 30);
    // What is left of a speed above its limit.
    const auto slowed = [&](float speed, float most) {
        return std::abs(speed) > most ? std::copysign(most + (std::abs(speed) - most) * keeps, speed) : speed;
    };
    Vector3& motion = m_particles.driven[i];
    Vector3 after = motion;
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
        after *= clamp(1 - drag * seconds, 0, 1);
    }
    m_particles.velocity[i] += after - motion;
    motion = after;
}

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

void ParticleSystem::look(std::size_t first) {
    if (first == m_particles.count()) return;
    chooseSizes(first);
    chooseColors(first);
    if (textureSheetAnimation.enabled)
        for (std::size_t i = first; i < m_particles.count(); ++i) chooseTile(i);
}

void ParticleSystem::chooseSizes(std::size_t first) {
    const std::span<Vector3> size = m_particles.size.from(first);
    std::span<const Vector3> before = m_particles.startSize.from(first);
    const auto scale = [&](const auto& module, std::span<const float> times, std::uint32_t pick) {
        const auto picks = m_particles.picks(pick, first);
        if (module.separateAxes)
            for (const int axis : {0, 1, 2})
                module.size[axis].each(times, picks,
                                       [=, to = numbers(size), from = numbers(before)](std::size_t i, float by) {
                                           to[i * 3 + axis] = from[i * 3 + axis] * by;
                                       });
        else
            module.size[0].each(times, picks, [=](std::size_t i, float by) { size[i] = before[i] * by; });
        before = size;
    };
    if (const auto& module = sizeOverLifetime; module.enabled)
        scale(module, m_particles.life.from(first), lifeSizePick);
    if (const auto& module = sizeBySpeed; module.enabled)
        scale(module, speeds(m_particles.motion().from(first), module.range), speedSizePick);
    if (before.data() != size.data()) std::ranges::copy(before, size.begin());
}

void ParticleSystem::chooseColors(std::size_t first) {
    std::span<const Color> before = m_particles.startColor.from(first);
    std::vector<Color> tinted;
    if (const auto& module = colorBySpeed; module.enabled) {
        tinted.assign(before.begin(), before.end());
        before = tinted;
        module.color.each(speeds(m_particles.motion().from(first), module.range),
                          m_particles.picks(speedColorPick, first),
                          [&](std::size_t i, const Color& by) { tinted[i] = tinted[i] * by; });
    }
    static const MinMaxGradient white;
    const MinMaxGradient& color = colorOverLifetime.enabled ? colorOverLifetime.color : white;
    color.each(m_particles.life.from(first), m_particles.picks(lifeColorPick, first),
               [=, now = m_particles.color.from(first).data()](std::size_t i, const Color& by) {
                   now[i] = EffectVertices::colorOf(before[i] * by);
               });
}

void ParticleSystem::chooseTile(std::size_t i) {
    const float life = m_particles.life[i];
    const auto pick = [&](std::uint32_t number) { return m_particles.pick(i, number); };
    const ParticleTextureSheet& sheet = textureSheetAnimation;
    const int columns = clamp(sheet.numTilesX, 1, 32767), rows = clamp(sheet.numTilesY, 1, 32767);
    const bool whole = sheet.animation == ParticleTextureSheet::Animation::wholeSheet;
    const double frames = whole ? double(columns) * rows : columns;
    const float start = sheet.startFrame.at(0, pick(startFramePick));
    double frame = 0;
    if (sheet.timeMode == ParticleTextureSheet::TimeMode::rate) {
        frame = double(m_particles.age[i]) * sheet.fps;
    } else {
        const bool bySpeed = sheet.timeMode == ParticleTextureSheet::TimeMode::speed;
        const float share =
            bySpeed ? within(sheet.speedRange, m_particles.speed(i)) : sheet.frameOverTime.at(life, pick(framePick));
        frame = std::min(share, 0.99999f) * std::max(sheet.cycleCount, 1) * frames;
    }
    frame = std::floor(frame + start * frames);
    frame = clamp(frame - std::floor(frame / frames) * frames, 0, frames - 1);
    const auto row = whole                ? std::int64_t(frame) / columns
                     : sheet.rowMode == 0 ? clamp(sheet.rowIndex, 0, rows - 1)
                                          : toInt(pick(rowPick) * 0.99999f * float(rows));
    m_particles.tile[i] = {std::uint16_t(std::int64_t(frame) % columns), std::uint16_t(row)};
}

// How far they go. One that is nowhere is dropped.
void ParticleSystem::measure(std::size_t first) {
    Particles& all = m_particles;
    if (first && first == all.count()) return;
    const auto positions = boxRound(all.position.from(first)), sizes = boxRound(all.size.from(first));
    if (positions && sizes && (!m_turned || boxRound(all.rotation.from(first)))) {
        const Vector3 most = max(sizes->max(), -sizes->min());
        m_reach = {first ? m_reach.positions.with(*positions) : *positions,
                   std::max({most.x, most.y, most.z, first ? m_reach.largest : 0}), m_turned};
        return;
    }
    std::vector<std::uint32_t> nowhere;
    for (auto i = std::uint32_t(first); i < all.count(); ++i)
        if (!std::isfinite((all.position[i] + all.size[i] + all.rotation[i]).sum())) nowhere.push_back(i);
    all.remove(nowhere);
    measure(first);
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
    const auto seed = std::uint32_t(m_random.between(INT_MIN, INT_MAX));
    const auto pick = [&](std::uint32_t number) { return ParticlePick{seed, number}; };
    const float at = clamp(turn.time / durationOf(main), 0, 1);
    const float lifetime = main.startLifeTime.at(at, pick(lifetimePick));
    const ParticleStart start = m_source.next(shape, *object(), turn, m_random);
    if (!(ago < lifetime)) return;

    Particles& all = m_particles;
    const std::size_t i = all.count();
    all.add();
    all.seed[i] = seed;
    all.age[i] = ago;
    all.lifetime[i] = lifetime;
    all.life[i] = ago / lifetime;

    Vector3 velocity = spaces.fromLocal.vector(start.direction * main.startSpeed.at(at, pick(speedPick)));
    if (inheritVelocity.enabled && inheritVelocity.mode == ParticleInheritVelocity::Mode::initial)
        velocity += spaces.drift * inheritVelocity.curve.at(at, pick(inheritPick));
    all.velocity[i] = all.driven[i] = velocity;
    all.position[i] = spaces.fromShape.point(start.position) + (velocity - spaces.drift) * ago;

    all.startSize[i] = main.startSize3D ? axes(main.startSize, at, pick(sizePick))
                                        : Vector3::one * main.startSize[0].at(at, pick(sizePick));
    const Vector3 rotation = main.startRotation3D ? axes(main.startRotation, at, pick(rotationPick))
                                                  : turns(main.startRotation, false, at, pick(rotationPick));
    all.rotation[i] = pick(flipPick) < main.flipRotation ? -rotation : rotation;
    m_turned = m_turned || rotation.x != 0 || rotation.y != 0 || rotation.z != 0;
    all.startColor[i] = main.startColor.at(at, pick(colorPick));
}

Vector4 ParticleSystem::customValue(const ParticleCustomStream& stream, std::size_t particle) const {
    const float life = m_particles.life[particle];
    const std::uint32_t first = customPick + (&stream == &customData.customData2 ? 4 : 0);
    if (stream.mode == ParticleCustomStream::Mode::color) {
        const Color color = stream.color.at(life, m_particles.pick(particle, first));
        return {color.r, color.g, color.b, color.a};
    }
    float values[4] = {};
    if (stream.mode == ParticleCustomStream::Mode::vector)
        for (int i = 0; i < clamp(stream.vectorComponentCount, 0, 4); ++i)
            values[i] = stream.curves[i].at(life, m_particles.pick(particle, first + i));
    return {values[0], values[1], values[2], values[3]};
}

} // namespace stage
