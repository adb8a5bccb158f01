// What strips and copies of meshes look like to one camera: filled anew for each picture.
#pragma once
#include "stage/graphics/mesh.h"

namespace stage {

struct EffectVertices {
    std::vector<Vector3> positions;
    std::vector<ByteColor> colors;
    std::vector<Vector2> uv;
    std::vector<Vector3> normals; // or none

    void fill(Mesh& mesh, std::span<const std::uint32_t> triangles) const;

    static ByteColor colorOf(const Color& color) {
        // In an order that needs no branches; what is no number is 0.
        const auto byte = [](float channel) {
            return std::uint8_t(std::min(std::max(0.f, channel), 1.f) * 255 + 0.5f);
        };
        return {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
    }

    // The same memory for all: only one effect is filled at a time.
    static EffectVertices& empty();
};

} // namespace stage
