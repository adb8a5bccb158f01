// What strips and copies of meshes look like to one camera: filled anew for each picture.
#pragma once
#include "stage/core/lanes.h"
#include "stage/graphics/mesh.h"

namespace stage {

struct EffectVertices {
    std::vector<Vector3> positions;
    std::vector<ByteColor> colors;
    std::vector<Vector2> uv;
    std::vector<Vector3> normals; // or none

    void fill(Mesh& mesh, std::span<const std::uint32_t> triangles) const;

    static ByteColor colorOf(const Color& color) {
        // What is no number is 0.
        const Color c = min(max(Color::clear, color), Color::white) * 255;
        using Whole = std::uint8_t __attribute__((vector_size(4)));
        const Whole whole = __builtin_convertvector((Lanes{c.r, c.g, c.b, c.a}) + 0.5f, Whole);
        return {whole[0], whole[1], whole[2], whole[3]};
    }

    // The same memory for all: only one effect is filled at a time.
    static EffectVertices& empty();
};

} // namespace stage
