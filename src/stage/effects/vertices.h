// What an effect looks like to one camera: filled anew for each picture.
#pragma once
#include "stage/graphics/mesh.h"

namespace stage {

struct EffectVertices {
    std::vector<Vector3> positions;
    std::vector<ByteColor> colors;
    std::vector<Vector2> uv;
    // Where they are wanted.
    std::vector<Vector3> normals;
    std::vector<Vector4> custom[2];

    // Quads of four vertices each, or the triangles that the indices name.
    void fill(Mesh& mesh, std::span<const std::uint32_t> triangles = {}) const;

    static ByteColor colorOf(const Color& color) {
        const auto byte = [](float channel) { return std::uint8_t(clamp(channel, 0, 1) * 255 + 0.5f); };
        return {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
    }

    // The same memory for all: only one effect is filled at a time. What it held is still in it.
    static EffectVertices& ofSize(std::size_t count);
};

} // namespace stage
