// The particles of a system, the oldest first. What is of a kind lies side by side, so that going through thousands
// takes little time.
#pragma once
#include "stage/core/maths.h"
#include "stage/graphics/formats.h"
#include <algorithm>
#include <cstddef>
#include <optional>
#include <span>
#include <vector>

namespace stage {

// From 0 to 1, another for each number and always the same for a particle. Worked out when it is needed, which is
// seldom.
struct ParticlePick {
    std::uint32_t seed, number;

    operator float() const {
        std::uint32_t bits = (seed ^ number * 0x9E3779B9) * 0x85EBCA6B;
        bits = (bits ^ bits >> 15) * 0xC2B2AE35;
        return float((bits ^ bits >> 16) >> 8) / float((1 << 24) - 1);
    }
};

// One value of each particle.
template <class T> class ParticleValues {
public:
    std::size_t size() const { return m_all.size() - m_gone; }
    T* begin() { return m_all.data() + m_gone; }
    T* end() { return m_all.data() + m_all.size(); }
    const T* begin() const { return m_all.data() + m_gone; }
    const T* end() const { return m_all.data() + m_all.size(); }
    T& operator[](std::size_t i) { return begin()[i]; }
    const T& operator[](std::size_t i) const { return begin()[i]; }
    std::span<T> from(std::size_t first) { return {begin() + first, end()}; }
    std::span<const T> from(std::size_t first) const { return {begin() + first, end()}; }

    void add() { m_all.emplace_back(); }
    void clear() {
        m_all.clear();
        m_gone = 0;
    }
    // The places in their order. Those before close up to those behind: as a rule it is the oldest that go.
    void remove(std::span<const std::uint32_t> places) {
        T* free = begin() + places.back() + 1;
        for (std::size_t i = places.size(); i-- > 0;)
            free = std::move_backward(begin() + (i ? places[i - 1] + 1 : 0), begin() + places[i], free);
        m_gone += places.size();
        if (m_gone <= m_all.size() / 2) return;
        m_all.erase(m_all.begin(), m_all.begin() + std::ptrdiff_t(m_gone));
        m_gone = 0;
    }

private:
    std::vector<T> m_all;
    std::size_t m_gone = 0; // at the front: cheaper than moving all others each time
};

// What others go by who show more of a particle than itself.
struct ParticleLook {
    std::uint32_t seed = 0;
    float life = 0;
    Vector3 size;
    ByteColor color{};
};

struct Particles {
    struct Tile {
        std::uint16_t column = 0, row = 0; // in the texture sheet, from the top
    };

    ParticleValues<std::uint32_t> seed; // of all that differs by particle
    ParticleValues<float> age, lifetime;
    ParticleValues<float> life;                 // age by lifetime, from 0 to 1
    ParticleValues<Vector3> position, velocity; // in the system's space
    ParticleValues<Vector3> driven;             // see `motion`
    bool areDriven = false;                     // by more than their own velocity
    ParticleValues<Vector3> startSize, rotation;
    ParticleValues<Color> startColor;
    // As they look now.
    ParticleValues<Vector3> size;
    ParticleValues<ByteColor> color;
    ParticleValues<Tile> tile;
    ParticleValues<std::uint32_t> trail; // the number of its trail, or of the ribbon that it belongs to; 0: none

    std::size_t count() const { return seed.size(); }
    ParticlePick pick(std::size_t i, std::uint32_t number) const { return {seed[i], number}; }
    auto picks(std::uint32_t number, std::size_t first = 0) const {
        return [=, seeds = seed.begin() + first](std::size_t i) { return ParticlePick{seeds[i], number}; };
    }
    // All that moved them in the last step, as a velocity.
    const ParticleValues<Vector3>& motion() const { return areDriven ? driven : velocity; }
    float speed(std::size_t i) const { return length(motion()[i]); }
    ParticleLook look(std::size_t i) const { return {seed[i], life[i], size[i], color[i]}; }

    void add(); // one, all zero
    void clear();
    void remove(std::span<const std::uint32_t> places);
    // Each becomes older, and goes at the end of its life. With a part of life that repeats none goes: those that have
    // come to its end are at its begin again.
    void grow(float seconds, std::optional<Vector2> repeated = {});
    void move(float seconds, std::size_t first = 0);

private:
    void eachValue(auto action) {
        action(seed), action(age), action(lifetime), action(life), action(position), action(velocity), action(driven),
            action(startSize), action(rotation), action(startColor), action(size), action(color), action(tile),
            action(trail);
    }
};

// x, y and z of all, for what is done to each alike.
auto numbers(auto&& vectors) {
    const std::span all(vectors);
    return std::span(&all.data()->x, all.size() * 3);
}

// The box round the points; none when one of them is nowhere.
std::optional<Bounds> boxRound(std::span<const Vector3> points);

} // namespace stage
