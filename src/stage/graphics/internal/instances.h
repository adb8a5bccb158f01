// Placement and values of each thing that is drawn, all in one buffer: what does not change is not written again.
#pragma once
#include "stage/graphics/internal/gl.h"
#include "stage/graphics/material.h"

namespace stage {

// Which lights reach it, see light.h.
struct LitBy {
    int layer = 0, lightingLayer = 0;
    bool receivesShadows = true;

    std::uint32_t bits() const {
        return std::uint32_t(layer & 31) | std::uint32_t(lightingLayer & 31) << 5 |
               std::uint32_t(receivesShadows) << 31;
    }
};

class InstanceRecords {
public:
    InstanceRecords() = default;
    // Room for the material's shader.
    InstanceRecords(const Material& material, int count);
    // And filled, see below.
    InstanceRecords(const Material& material, const PropertyBlock& block, std::span<const Matrix4> placements,
                    LitBy light = {});
    InstanceRecords(InstanceRecords&& other) noexcept { *this = std::move(other); }
    InstanceRecords& operator=(InstanceRecords&& other) noexcept;
    ~InstanceRecords();

    // The next `parts` may belong to the same thing: who draws it, draws them all.
    void write(int index, const Matrix4& placement, LitBy light, std::span<const Vector4> values, int parts = 0);
    // All of them, which may be the parts of one thing: a list in the block has an entry for each.
    void write(const Material& material, const PropertyBlock& block, std::span<const Matrix4> placements, LitBy light,
               bool areParts = false);
    int count() const { return m_count; }
    // Where it begins, in slots of four floats; never 0.
    std::uint32_t at(int index) const { return m_start + std::uint32_t(index) * m_slots; }

    // With all that was written.
    static GLuint buffer();
    static GLuint texture(); // as shaders read it

    // While there is one, the place of a record that is let go is not used again: a picture may still show it.
    struct Hold {
        Hold();
        ~Hold();
        Hold(const Hold&) = delete;
    };

private:
    std::uint32_t m_start = 0, m_slots = 0;
    int m_count = 0;
};

} // namespace stage
