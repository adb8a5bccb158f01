// The mesh of a graphic while it is being made: by the graphic itself first, then by the effects on its object.
#pragma once
#include "stage/core/maths.h"
#include "stage/graphics/formats.h"
#include <array>
#include <span>
#include <vector>

namespace stage {

ByteColor toBytes(const Color& color);
ByteColor times(const ByteColor& color, const Color& factor);

struct UiVertex {
    Vector3 position;
    Vector3 normal{0, 0, -1};
    Vector4 tangent{1, 0, 0, -1};
    ByteColor color{255, 255, 255, 255};
    Vector4 uv0, uv1, uv2, uv3; // of emoji and sprites, uv0.w is 1, and uv0.z too where only their shape shows
};

class VertexBuilder {
public:
    std::vector<UiVertex> vertices;
    std::vector<std::uint32_t> triangles; // three indices each

    void clear();
    // Corners in the order in which they follow each other round the quad.
    void addQuad(const std::array<UiVertex, 4>& corners);
    // An upright one with its picture: lower left, upper left, upper right, lower right.
    void addQuad(const Rect& place, const Rect& uv, ByteColor color);

    // Three vertices for each triangle, shared by none.
    std::vector<UiVertex> stream() const;
    void addStream(std::span<const UiVertex> stream);
};

} // namespace stage
