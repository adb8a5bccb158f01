// What particles leave behind them, and the ribbons between them.
#include "stage/effects/particle_custom_data.h"
#include "stage/effects/particle_renderer.h"
#include "stage/effects/particle_spaces.h"
#include <algorithm>
#include <numeric>

namespace stage {
namespace {

// Of all systems together. The more trails there are, the fewer points each of them has.
constexpr int mostTrails = 20'000, mostPoints = 200'000;
// Also holds when there are few trails: 100 of them could have 2000 points each by the shared
// limit, but get 1000.
constexpr int mostOfOne = 1000;

constexpr auto ribbon = ParticleTrails::Mode::ribbon;

// At least 1, since `joinTrail` divides by it.
std::uint32_t ribbonsOf(const ParticleTrails& trails) { return std::uint32_t(std::max(trails.ribbonCount, 1)); }

} // namespace

// As they grow

bool ParticleSystem::trailsStay() const { return trails.worldSpace && main.simulationSpace == ParticleSpace::local; }

int ParticleSystem::trailsOfAll() const {
    // The shared number is as old as the last `tally`, so the trails that this system has gained
    // or lost since are added.
    return ofApp<LiveParticles>().trails + int(m_trails.size()) - m_trailsCounted;
}

void ParticleSystem::joinTrail(std::size_t i, float ago) {
    if (!trails.enabled) return;
    std::uint32_t& number = m_particles.trail[i];
    if (trails.mode == ribbon) {
        // Ribbons take turns, and each leap opens a new range of numbers. With 3 ribbons after 2
        // leaps the numbers are 7 to 9; a last trail of 4 gives 1 + 6 + 1 = 8. 0 is left for
        // particles without a ribbon.
        number = 1 + m_leaps * ribbonsOf(trails) + m_lastTrail++ % ribbonsOf(trails);
        return;
    }
    if (!(m_particles.pick(i, trailPick) < trails.ratio) || trailsOfAll() >= mostTrails) return;
    // Rising numbers keep `m_trails` in the order of their particles, which `followTrails` relies
    // on.
    number = ++m_lastTrail;
    ParticleTrail& trail = m_trails.emplace_back();
    trail.number = number;
    const Vector3& position = m_particles.position[i];
    trail.points.follow(trailsStay() ? toWorld().point(position) : position, 0, mostOfOne);
    trail.points.grow(ago);
}

void ParticleSystem::followTrails() {
    if (!trails.enabled || trails.mode == ribbon) m_trails.clear();
    if (m_trails.empty()) return;
    const Particles& all = m_particles;
    const bool stay = trailsStay();
    const Matrix4 toWorld = this->toWorld();
    // The points are shared out evenly: 500 trails get 400 each.
    const int most = std::min(mostPoints / std::max(trailsOfAll(), 1), mostOfOne);
    // Particles and trails both stand in rising order of their numbers, so one walk through the
    // particles serves all trails. A number that is not found means that its particle has gone.
    std::size_t i = 0;
    for (ParticleTrail& trail : m_trails) {
        while (i < all.count() && all.trail[i] < trail.number) ++i;
        trail.ends = i == all.count() || all.trail[i] != trail.number;
        if (!trail.ends) {
            trail.look = all.look(i);
            trail.time = all.lifetime[i] * trails.lifetime.at(all.life[i], all.pick(i, trailTimePick));
            if (trails.sizeAffectsLifetime) trail.time *= all.size[i].x;
            const Vector3& position = all.position[i];
            trail.points.follow(stay ? toWorld.point(position) : position, trails.minVertexDistance, most);
        } else if (trails.dieWithParticles) {
            trail.points.clear();
        }
        // A trail whose particle has gone keeps its last time, so it goes on shortening until no
        // point is left and it is erased below.
        trail.points.cut(trail.time);
    }
    std::erase_if(m_trails, [](const ParticleTrail& trail) { return trail.ends && trail.points.all().empty(); });

    m_trailReach = {};
    // Starts inside out. If no finite point is found, `low` stays above `high` and the bounds stay
    // at their default.
    Vector3 low = Vector3::one * infinity, high = -low;
    for (const ParticleTrail& trail : m_trails) {
        m_trailReach.largest = std::max(m_trailReach.largest, std::abs(trail.look.size.x));
        for (const TrailPoints::Point& point : trail.points.all()) {
            if (!std::isfinite(point.position.sum())) continue;
            low = min(low, point.position);
            high = max(high, point.position);
        }
    }
    if (low.x <= high.x) m_trailReach.positions = Bounds::between(low, high);
}

bool ParticleSystem::holdsRibbon(std::uint32_t number) const {
    // Matches the numbers given in `joinTrail`: with 3 ribbons and 2 leaps those from 7 on are
    // held, while 1 to 6 were left behind.
    return trails.attachRibbonsToTransform && number > m_leaps * ribbonsOf(trails);
}

float ParticleSystem::trailWidth() const {
    const ParticleReach& reach = trails.mode == ribbon ? m_reach : m_trailReach;
    return trails.widthOverTrail.farthest() * (trails.sizeAffectsWidth ? reach.largest : 1) * largest(scale());
}

std::optional<Bounds> ParticleSystem::trailBounds() const {
    const bool ribbons = trails.mode == ribbon;
    if (!trails.enabled || (ribbons ? !particleCount() : m_trails.empty())) return {};
    const ParticleReach& reach = ribbons ? m_reach : m_trailReach;
    // Trails that stay are in the world already; moving them by the object would count its place
    // twice.
    Bounds all = trailsStay() && !ribbons ? reach.positions : toWorld() * reach.positions;
    if (ribbons && trails.attachRibbonsToTransform) all = all.with(object()->position());
    return widened(all, trailWidth() / 2);
}

// As they are drawn

namespace {

// In the order in which a ribbon joins them, ribbon by ribbon. Those without one come first.
std::vector<std::uint32_t> byRibbon(const Particles& particles) {
    std::vector<std::uint32_t> places(particles.count());
    // Filled from the back, so the newest come first: 2, 1, 0 for three particles. The stable sort
    // keeps that order within a ribbon; with a single ribbon there is nothing to sort.
    std::iota(places.rbegin(), places.rend(), 0);
    const auto number = [&](std::uint32_t i) { return particles.trail[i]; };
    if (!std::ranges::is_sorted(places, {}, number)) std::ranges::stable_sort(places, {}, number);
    return places;
}

float textureAt(ParticleTrails::TextureMode mode, const StripKnot& knot, std::size_t number, std::size_t count) {
    using enum ParticleTrails::TextureMode;
    switch (mode) {
    case tile:
        return knot.way;
    case distributePerSegment:
        // `count` is at least 2, as shorter strips are left out before this is called. Five knots
        // get 0, 0.25, 0.5, 0.75 and 1.
        return float(number) / float(count - 1);
    case repeatPerSegment:
        return float(number);
    default:
        return knot.share;
    }
}

Color colorOf(const ByteColor& color) {
    return Color{float(color.r), float(color.g), float(color.b), float(color.a)} * (1 / 255.f);
}

} // namespace

bool ParticleRenderer::fillTrails(const ParticleSystem& system, const Vector3& eye, const Vector3& origin) const {
    const ParticleTrails& module = system.trails;
    const Particles& particles = system.particles();
    if (!module.enabled || system.empty()) return false;

    Strips strips(eye);
    strips.withNormals = module.generateLightingData;
    const float scale = system.scale().x;
    const ParticleCustomLook custom(system.customData, activeVertexStreams);
    std::vector<Vector4> tints;
    std::vector<Vector2> movements;
    std::vector<StripKnot> knots;
    const auto add = [&](float widest, auto lookOf) { // of the particle at a point
        if (knots.size() < 2) return;
        for (std::size_t i = 0; i < knots.size(); ++i) {
            StripKnot& knot = knots[i];
            const ParticleLook& look = lookOf(knot.point);
            const auto pick = [&](std::uint32_t number) { return ParticlePick{look.seed, number}; };
            const float width = module.widthOverTrail.at(knot.share, pick(trailWidthPick)) * scale *
                                (module.sizeAffectsWidth ? look.size.x : 1);
            // A width that is not finite leaves the knot as `tieKnots` made it.
            if (std::isfinite(width)) knot.width = std::min(width, widest);
            const Color color = module.colorOverLifetime.at(look.life, pick(trailColorPick)) *
                                module.colorOverTrail.at(knot.share, pick(trailColorPick + 1));
            knot.color = EffectVertices::colorOf(module.inheritParticleColor ? color * colorOf(look.color) : color);
            knot.texture = textureAt(module.textureMode, knot, i, knots.size());
            // Two for each knot, so that these lists keep step with the two sides of the strip.
            if (custom.tints()) tints.insert(tints.end(), 2, custom.tint(look));
            if (custom.moves()) movements.insert(movements.end(), 2, custom.movement(look));
        }
        strips.add(knots);
    };

    const Matrix4 placed = Matrix4::trs(-origin, {}) * system.toWorld();
    const bool moves = system.main.simulationSpace == ParticleSpace::local;
    for (const ParticleTrail& trail : system.trailsLeft()) {
        const auto& points = trail.points.all();
        tieKnots(knots, points.size(), [&, inSystem = moves && !system.trailsStay()](std::size_t i) {
            // The points are read from the last to the first, so a strip begins at the particle,
            // as a ribbon begins at its newest one.
            const Vector3& position = points[points.size() - 1 - i].position;
            return inSystem ? placed.point(position) : position - origin;
        });
        if (!knots.empty()) // a new one would lie across its way
            add(knots.back().way, [&](std::uint32_t) { return trail.look; });
    }
    if (module.mode == ribbon) {
        const std::vector<std::uint32_t> places = byRibbon(particles);
        // Equal numbers stand side by side after `byRibbon`, so each round takes one run from
        // `first` to `end`. The run with number 0 belongs to no ribbon and is passed over.
        for (std::size_t first = 0, end; first < places.size(); first = end) {
            const std::uint32_t number = particles.trail[places[first]];
            for (end = first + 1; end < places.size() && particles.trail[places[end]] == number;) ++end;
            if (!number) continue;
            const std::size_t before = system.holdsRibbon(number); // the object's own point
            // With the object's point in front, knots 0 and 1 both lead to the newest particle and
            // knot 2 to the next. The object's point thus borrows the look of the newest, having
            // none of its own.
            const auto at = [&](std::size_t i) { return places[first + std::max(i, before) - before]; };
            tieKnots(knots, end - first + before, [&](std::size_t i) {
                if (i < before) return object()->position() - origin;
                const Vector3& position = particles.position[at(i)];
                return moves ? placed.point(position) : position - origin;
            });
            add(infinity, [&](std::uint32_t point) { return particles.look(at(point)); });
        }
    }
    strips.fill(*m_trails);
    m_trails->setUv(1, tints);
    m_trails->setUv(2, movements);
    return m_trails->vertexCount() > 0;
}

} // namespace stage
