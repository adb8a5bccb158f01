/*
 * Works out which of the two custom streams a renderer takes, and how many numbers of each, then
 * adds up their movement and multiplies their colours for a particle.
 */
#include "stage/effects/particle_custom_data.h"
#include "stage/effects/particle_spaces.h"

namespace stage {

// The streams refer to the data, which must outlive this object.
ParticleCustomLook::ParticleCustomLook(const ParticleCustomData& data, std::span<const std::int32_t> vertexStreams)
    : m_streams{{data.customData1, customPick}, {data.customData2, customPick + 4}} {
    constexpr int first = 31, each = 4; // custom1X, custom1XY and so on
    if (!data.enabled) return;
    // Stream 36 gives the second one with 2 numbers: 5 / 4 is 1, and 5 % 4 + 1 is 2. Others are
    // passed over.
    for (const std::int32_t stream : vertexStreams)
        if (stream >= first && stream < first + 2 * each)
            m_streams[(stream - first) / each].numbers = (stream - first) % each + 1;
}

Vector4 ParticleCustomLook::tint(const ParticleLook& particle) const {
    Color all = Color::white;
    for (const auto& stream : m_streams)
        if (stream.is(Mode::color))
            all = all * stream.values.color.at(particle.life, ParticlePick{particle.seed, stream.pick});
    // White becomes 0, 0, 0 and 1, like a missing channel.
    return {all.r - 1, all.g - 1, all.b - 1, all.a};
}

Vector2 ParticleCustomLook::movement(const ParticleLook& particle) const {
    float all[2] = {};
    for (const auto& [values, pick, numbers] : m_streams)
        if (values.mode == Mode::vector)
            for (int i = 0; i < std::min({numbers, values.vectorComponentCount, 2}); ++i)
                all[i] += values.curves[i].at(particle.life, ParticlePick{particle.seed, pick + i});
    return {all[0], all[1]};
}

} // namespace stage
