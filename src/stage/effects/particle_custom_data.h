// What the streams of numbers and colours that each particle carries do to its look. For those who draw particles.
#pragma once
#include "stage/effects/particle_modules.h"
#include "stage/effects/particles.h"

namespace stage {

// The shader gets colours, which tint a particle, in uv 1, and numbers, which move its texture, in uv 2.
class ParticleCustomLook {
public:
    // A renderer takes a stream when its vertex streams name it, and only so many numbers of it.
    ParticleCustomLook(const ParticleCustomData& data, std::span<const std::int32_t> vertexStreams);

    bool tints() const { return has(Mode::color); }
    bool moves() const { return has(Mode::vector); }
    // As the distance from white: meshes without this channel have zeros and a one there.
    Vector4 tint(const ParticleLook& particle) const;
    Vector2 movement(const ParticleLook& particle) const;

private:
    using Mode = ParticleCustomStream::Mode;
    struct Stream {
        const ParticleCustomStream& values;
        std::uint32_t pick; // the first of its own
        int numbers = 0;

        bool is(Mode mode) const { return numbers && values.mode == mode; }
    };
    bool has(Mode mode) const { return m_streams[0].is(mode) || m_streams[1].is(mode); }

    Stream m_streams[2];
};

} // namespace stage
