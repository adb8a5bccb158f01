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
    std::vector<std::uint32_t> triangles;

    void fill(Mesh& mesh) const;

    // From where on the vertices of an effect are placed: far from the world's middle, its own coordinates are too
    // coarse for small ones. It is the same for all cameras, as one may look while the picture of another waits, and
    // lies on a wide grid, so that what materials do by coordinates stays where it is.
    static Vector3 originNear(const Vector3& place) {
        constexpr float apart = 256;
        return place.merged(place, [](float at, float) { return round(at / apart) * apart; });
    }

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
