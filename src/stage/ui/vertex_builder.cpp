/*
 * Collects vertices and triangle indices for a mesh and converts its colors. Quads share their
 * corners by index; stream unrolls them into separate triangles, and addStream takes such
 * triangles in again.
 */
#include "stage/ui/vertex_builder.h"

namespace stage {

ByteColor toBytes(const Color& color) {
    // Adding a half rounds to the nearest: 0.5 becomes 128, and 1 becomes 255.5, cut to 255.
    const auto byte = [](float channel) { return std::uint8_t(clamp(channel, 0, 1) * 255 + 0.5f); };
    return {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
}

ByteColor times(const ByteColor& color, const Color& factor) {
    // Factors above 1 are allowed: 200 times 1.5 is 300 and stops at 255.
    const auto part = [](std::uint8_t channel, float by) { return std::uint8_t(clamp(channel * by, 0, 255) + 0.5f); };
    return {part(color.r, factor.r), part(color.g, factor.g), part(color.b, factor.b), part(color.a, factor.a)};
}

void VertexBuilder::clear() {
    vertices.clear();
    triangles.clear();
}

void VertexBuilder::addQuad(const std::array<UiVertex, 4>& corners) {
    // Taken before the insertion, so the corners count from here: after 4 vertices the indices are
    // 4, 5, 6 and 6, 7, 4.
    const auto first = std::uint32_t(vertices.size());
    vertices.insert(vertices.end(), corners.begin(), corners.end());
    for (const std::uint32_t corner : {0, 1, 2, 2, 3, 0}) triangles.push_back(first + corner);
}

void VertexBuilder::addQuad(const Rect& place, const Rect& uv, ByteColor color) {
    const auto corner = [&](float x, float y) {
        UiVertex vertex;
        vertex.position = {place.x + x * place.width, place.y + y * place.height, 0};
        vertex.uv0 = {uv.x + x * uv.width, uv.y + y * uv.height, 0, 0};
        vertex.color = color;
        return vertex;
    };
    addQuad({corner(0, 0), corner(0, 1), corner(1, 1), corner(1, 0)});
}

std::vector<UiVertex> VertexBuilder::stream() const {
    std::vector<UiVertex> stream;
    stream.reserve(triangles.size());
    // An index beyond the vertices throws here.
    for (const std::uint32_t index : triangles) stream.push_back(vertices.at(index));
    return stream;
}

// Appends, so clear comes first where the stream is to replace the mesh. The stream must not lie
// in vertices itself, which may move while growing.
void VertexBuilder::addStream(std::span<const UiVertex> stream) {
    for (const UiVertex& vertex : stream) {
        triangles.push_back(std::uint32_t(vertices.size()));
        vertices.push_back(vertex);
    }
}

} // namespace stage
