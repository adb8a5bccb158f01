/*
 * Plays, steps and fills emitters of particles. A frame's `step` scales the time, then rests or
 * follows the emitter's movement, and hands the time to `simulate`. That cuts it into short parts:
 * the living age and move, new ones are born at their own moments, then looks, collisions and
 * trails follow. Bounds and counts are settled once after the last part. The counts go to
 * `LiveParticles`, which all systems share and from which `room` tells how many more may be born.
 * `begin` has to run before the first birth, as it seeds the random numbers; `m_begins` says that
 * this is still due.
 */
#include "stage/device/platform.h"
#include "stage/effects/particle_renderer.h"
#include "stage/effects/particle_spaces.h"
#include "stage/graphics/frame_stats.h"
#include <algorithm>
#include <climits>
#include <numeric>
#include <utility>

namespace stage {
namespace {

constexpr float longestStep = 0.05f; // seconds; speeds change only from step to step

} // namespace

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
    // A paused system keeps its time and its random numbers; a stopped one goes back to 0 and
    // begins anew. Both set `m_starts`, so a way made while it stood does not count as speed.
    if (isStopped()) {
        m_time = 0;
        m_begins = true;
    }
    m_state = State::playing;
    m_played = m_starts = true;
}

void ParticleSystem::pause() {
    each([](ParticleSystem& system) {
        // A stopped system stays stopped while its particles run out. Were it paused here, the
        // next `play` would go on with it instead of starting anew.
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
    each([&](const ParticleSystem& system) { alive = alive || !system.isStopped() || !system.empty(); });
    return alive;
}

void ParticleSystem::setTime(float seconds) {
    if (rests()) beSeen(); // what it has missed lies before that
    // Beginning here clears `m_begins`, so the next step does not prewarm. `play` sets a stopped
    // system back to 0, so a time meant for the playing has to be set after it.
    if (m_begins) begin();
    m_time = clamp(seconds, 0, durationOf(main));
}

void ParticleSystem::emit(int count) {
    if (rests()) beSeen(); // or they would be as old as all that it has missed
    if (m_begins) begin();
    m_unknown = std::max(m_unknown, std::min(main.startLifeTime.farthest(), 30.f));
    const Spaces spaces(*this);
    count = makeRoom(count);
    // Read after `makeRoom`, which may remove old particles and so lower the count.
    const std::size_t first = m_particles.count();
    for (int i = 0; i < count; ++i) add(spaces, {m_time, i, count}, 0);
    look(first); // games may emit thousands one by one
    measure(first);
    tally();
}

void ParticleSystem::onAdded() { object()->need<ParticleRenderer>(); }

void ParticleSystem::turnedOn() {
    Stepped::turnedOn();
    m_seen = frameStats().number;
    if (main.playOnAwake) playAlone();
}

void ParticleSystem::leaving() { drop(); }

void ParticleSystem::drop() {
    m_particles.clear();
    m_trails.clear();
    m_turned = false;
    tally();
}

// Tells the shared counts just the difference since the last call: with 40 told and 55 now, 15 are
// added. `drop` calls it too, so a system that leaves gives back its share of the limit.
void ParticleSystem::tally() {
    const int trails = int(m_trails.size());
    if (m_counted == particleCount() && m_trailsCounted == trails) return;
    auto& live = ofApp<LiveParticles>();
    live.count += particleCount() - std::exchange(m_counted, particleCount());
    live.trails += trails - std::exchange(m_trailsCounted, trails);
}

int ParticleSystem::room() const {
    // The shared count knows this system as of its last `tally`, so what was born since is taken
    // off as well. With 99,990 alive in all, 20 of them told by this system and 25 there now, 5
    // are left.
    const int left = mostParticles - ofApp<LiveParticles>().count - (particleCount() - m_counted);
    return std::max(0, std::min(left, std::max(0, main.maxParticles) - particleCount()));
}

// With a ring buffer the oldest make way; they stand first, since `add` appends. If 100 may live,
// 98 do and 5 are wanted, room is 2, so 3 are removed and 5 can be born. Without it the answer is
// 2.
int ParticleSystem::makeRoom(int wanted) {
    wanted = std::max(0, std::min(wanted, main.maxParticles));
    const int missing = wanted - room();
    if (main.ringBufferMode != ParticleRingBuffer::disabled && missing > 0) {
        std::vector<std::uint32_t> oldest(std::size_t(std::min(missing, particleCount())));
        std::iota(oldest.begin(), oldest.end(), 0);
        m_particles.remove(oldest);
    }
    return std::min(wanted, room());
}

// Stepping

void ParticleSystem::begin() {
    m_begins = false;
    const int seed = main.autoRandomSeed ? chance().between(0, INT_MAX) : main.randomSeed;
    m_random = Random(seed);
    m_noise = NoiseField(seed);
    m_noiseDrift = 0;
    // Drawn after the seeding, so a fixed seed gives the same delay again.
    m_delay = clamp(main.startDelay.at(0, m_random.between(0.f, 1.f)), 0, 1e6f);
    m_owed = m_owedByDistance = 0;
    m_source.readTextureAnew(); // it may have been filled anew
    m_everReached = {};
    // With a delay of 2 seconds, a duration of 5 and lifetimes up to 3 this is 10 seconds.
    // Duration and lifetime together count for 30 at most, the delay in full.
    m_unknown = m_delay + std::min(durationOf(main) + main.startLifeTime.farthest(), 30.f);
}

void ParticleSystem::beginPlaying() {
    begin();
    if (!main.prewarm || !main.loop) return;
    m_delay = 0;
    // One whole duration passes at once, in at most 50 parts: 5 seconds are cut into parts of 0.1,
    // coarser than `longestStep`.
    simulate(std::min(durationOf(main), 100.f), 50);
}

void ParticleSystem::stepAll(float seconds) {
    // Set back once before any system steps, as births in `emitBetween` are counted over all
    // systems for the frame.
    ofApp<LiveParticles>().born = 0;
    Stepped::stepAll(seconds);
}

// Modules are large, and of most a step reads only whether they are on: it would wait for each.
void ParticleSystem::fetch() const {
    if (rests()) return;
    for (const void* const part : std::initializer_list<const void*>{&main,
                                                                     &main.startSpeed,
                                                                     &main.gravityModifier,
                                                                     &main.simulationSpeed,
                                                                     &main.ringBufferMode,
                                                                     &emission,
                                                                     &emission.bursts,
                                                                     &shape,
                                                                     &velocityOverLifetime,
                                                                     &limitVelocityOverLifetime,
                                                                     &inheritVelocity,
                                                                     &forceOverLifetime,
                                                                     &colorOverLifetime,
                                                                     &colorBySpeed,
                                                                     &sizeOverLifetime,
                                                                     &sizeBySpeed,
                                                                     &rotationOverLifetime,
                                                                     &rotationBySpeed,
                                                                     &noise,
                                                                     &collision,
                                                                     &textureSheetAnimation,
                                                                     &m_state,
                                                                     &m_particles,
                                                                     &m_particles.driven,
                                                                     &m_particles.size,
                                                                     &m_lastPosition})
        __builtin_prefetch(part);
}

// How the emitter moves. Whoever makes, starts or switches one on places it only then: that way does not count.
// Neither does a leap: particles would be strewn along it.
void ParticleSystem::follow(float seconds) {
    constexpr float fastest = 500; // what goes farther in a second leaps
    const Vector3 position = object()->position();
    const std::int64_t frame = platform().clock.frame;
    // After a skipped frame the way covers more time than `seconds`, so the quotient would be too
    // high. A step in frame 10 and the next in frame 12 gives no speed.
    if (std::exchange(m_starts, false) || frame > m_lastStep + 1)
        m_emitterVelocity = {};
    else if (seconds > 0)
        m_emitterVelocity = (position - m_lastPosition) / seconds;
    // The velocity is per simulated second; times the simulation speed it is per second of the
    // clock. At speed 2, 10 units in 0.01 seconds give 500 here and 1000 after the product, which
    // is a leap.
    if (length(m_emitterVelocity) * main.simulationSpeed > fastest) m_emitterVelocity = {};
    if (m_emitterVelocity == Vector3() && !(position == m_lastPosition)) { // neither ribbons nor trails lead there
        // A new count of leaps gives later particles other ribbon numbers in `joinTrail`, so no
        // ribbon spans the gap. Particles in local space move along with the object and need no
        // break.
        if (main.simulationSpace != ParticleSpace::local) ++m_leaps;
        if (trailsStay())
            for (ParticleTrail& trail : m_trails) trail.points.clear();
    }
    m_lastPosition = position;
    m_lastStep = frame;
}

void ParticleSystem::step(float seconds) {
    if (main.useUnscaledTime) seconds = platform().clock.unscaledDelta;
    seconds = clamp(seconds * main.simulationSpeed, 0, 10);
    if (mayRest()) {
        m_missed += seconds;
        return;
    }
    m_missed = 0;
    // Runs for paused systems too, so that the last position and frame stay up to date.
    follow(seconds);
    if (isPaused()) return;

    if (isPlaying() && m_begins) beginPlaying();
    if (isPlaying() || !empty()) simulate(seconds, 10);
    // The stop action waits until the last particle and trail have gone. `m_played` is cleared
    // first, so it is taken once for a playing; `destroy` comes last, as nothing here is touched
    // after it.
    if (!m_played || !isStopped() || !empty()) return;
    m_played = false;
    if (main.stopAction == ParticleStopAction::disable) object()->setActive(false);
    if (main.stopAction == ParticleStopAction::destroy) destroy(object());
}

void ParticleSystem::simulate(float seconds, int mostSteps) {
    // 0.12 seconds become 3 parts of 0.04. Where `mostSteps` cuts in, the parts grow longer
    // instead: 10 seconds in 10 steps make parts of 1 second.
    const int steps = clamp(toInt(std::ceil(seconds / longestStep)), 1, mostSteps);
    const float part = seconds / float(steps);
    for (int i = 1; i <= steps; ++i) {
        const Spaces spaces(*this, part * float(steps - i));
        // The living move before new ones are born, since `add` moves a newborn by its own age.
        // The other way round it would move twice in its first part.
        grow(part);
        move(spaces, part);
        emitDuring(spaces, part);
        look();
        collide(spaces, part);
        followTrails();
    }
    measure();
    noteReach();
    tally();
    m_unknown -= seconds;
}

// How far they go. One that is nowhere is dropped.
void ParticleSystem::measure(std::size_t first) {
    Particles& all = m_particles;
    if (first && first == all.count()) return;
    const auto positions = boxRound(all.position.from(first)), sizes = boxRound(all.size.from(first));
    if (positions && sizes && (!m_turned || boxRound(all.rotation.from(first)))) {
        // Sizes may be negative, so the lowest counts as well: from -3 to 2 the largest is 3.
        const Vector3 most = max(sizes->max(), -sizes->min());
        m_reach = {first ? m_reach.positions.with(*positions) : *positions,
                   std::max({most.x, most.y, most.z, first ? m_reach.largest : 0}), m_turned};
        return;
    }
    std::vector<std::uint32_t> nowhere;
    // One infinite or undefined component makes the whole sum so, even where opposite infinities
    // meet. One test thus covers position, size and rotation.
    for (auto i = std::uint32_t(first); i < all.count(); ++i)
        if (!std::isfinite((all.position[i] + all.size[i] + all.rotation[i]).sum())) nowhere.push_back(i);
    all.remove(nowhere);
    measure(first);
}

// Emitting

void ParticleSystem::emitDuring(const Spaces& spaces, float seconds) {
    const float waited = std::min(m_delay, seconds);
    m_delay -= waited;
    // Goes round once for each stretch up to the end of the duration. With a duration of 5, a time
    // of 4.97 and 0.05 left, it emits from 4.97 to 5 with 0.02 still to come, then from 0 to 0.02.
    // Without loop the state turns to stopped, which ends this too.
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
    const auto births = [this](int wanted) {
        int& born = ofApp<LiveParticles>().born;
        const int count = makeRoom(std::min(wanted, mostParticles - born));
        born += count;
        return count;
    };
    // Each is born at its own time within the step.
    const auto flow = [&](float& owed, float amount) {
        if (!(amount > 0)) return;
        // What is short of a whole particle is carried on. With 0.5 owed and 2 more over 0.05
        // seconds, the total is 2.5: two are born, at 0.0125 and 0.0375, and 0.5 stays owed.
        // Births refused for want of room are not made up later.
        const float before = owed, total = std::min(before + amount, 1e6f);
        owed = total - std::floor(total);
        const int count = births(toInt(total));
        for (int i = 0; i < count; ++i) {
            const float when = clamp((float(i + 1) - before) / amount, 0, 1) * span;
            add(spaces, {from + when}, later + span - when);
        }
    };
    const float pick = m_random.between(0.f, 1.f);
    flow(m_owed, emission.rateOverTime.at(at, pick) * span);
    flow(m_owedByDistance, emission.rateOverDistance.at(at, pick) * length(m_emitterVelocity) * span);

    for (const ParticleBurst& burst : emission.bursts) {
        const double first = clamp(burst.time, 0, 1e6f), interval = clamp(burst.repeatInterval, 0.01f, 1e6f);
        // Starts at the first cycle not before `from` and ends before `to`, so a burst on the
        // border of two steps fires once. For a burst at 0.5 repeated after 1 second, `from` 1.2
        // gives cycle 1, at 1.5. A cycle count of 0 or less sets no limit.
        for (double cycle = std::max(0.0, std::ceil((from - first) / interval));
             first + cycle * interval < to && (burst.cycleCount <= 0 || cycle < burst.cycleCount); ++cycle) {
            if (m_random.between(0.f, 1.f) > burst.probability) continue;
            const int count = births(toInt(burst.count.at(at, m_random.between(0.f, 1.f)) + 0.5f));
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
    // Whoever would have died before the end of the step is not added at all. A lifetime of 0 or
    // one that is not a number fails here as well, before the division by it.
    if (!(ago < lifetime)) return;
    const std::optional<ParticleStart> start = m_source.next(shape, *object(), turn, m_random);
    if (!start) return;

    Particles& all = m_particles;
    const std::size_t i = all.count();
    all.add();
    all.seed[i] = seed;
    all.age[i] = ago;
    all.lifetime[i] = lifetime;
    all.life[i] = ago / lifetime;

    Vector3 velocity = spaces.fromLocal.vector(start->direction * main.startSpeed.at(at, pick(speedPick)));
    if (inheritVelocity.enabled && inheritVelocity.mode == ParticleInheritVelocity::Mode::initial)
        velocity += spaces.drift * inheritVelocity.curve.at(at, pick(inheritPick));
    all.velocity[i] = all.driven[i] = velocity;
    // Set back to where the emitter was at the birth: with a drift of 10 a second and an age of
    // 0.02, by 0.2.
    all.position[i] = spaces.fromShape.point(start->position) - spaces.drift * ago;

    all.startSize[i] = main.startSize3D ? axes(main.startSize, at, pick(sizePick))
                                        : Vector3::one * main.startSize[0].at(at, pick(sizePick));
    const Vector3 rotation = main.startRotation3D ? axes(main.startRotation, at, pick(rotationPick))
                                                  : turns(main.startRotation, false, at, pick(rotationPick));
    all.rotation[i] = pick(flipPick) < main.flipRotation ? -rotation : rotation;
    m_turned = m_turned || rotation.x != 0 || rotation.y != 0 || rotation.z != 0;
    if (shape.enabled && shape.alignToDirection) align(i, start->direction);
    all.startColor[i] = main.startColor.at(at, pick(colorPick)) * start->color;
    // Before the move, so that the trail begins at the birthplace. The particle is the last one,
    // so `move` from `i` on touches no other.
    joinTrail(i, ago);
    if (ago > 0) move(spaces, ago, i); // as all others did
}

// Their z axis looks along the way. That turns them within the axes that the renderer gives them.
void ParticleSystem::align(std::size_t i, const Vector3& direction) {
    const auto renderer = object()->component<ParticleRenderer>();
    if (renderer && renderer->alignment == ParticleAlignment::velocity) return; // which does it
    const bool inObject = renderer && renderer->alignment == ParticleAlignment::local;
    const Quaternion turn = Quaternion::look(inObject ? direction : object()->rotation() * direction);
    // Adds to the start rotation, so `add` has to set that first. The angles are turned from
    // degrees to radians, and z counts the other way round.
    m_particles.rotation[i] += turn.euler() * Vector3{1, 1, -1} * degree;
    m_turned = true;
}

} // namespace stage
