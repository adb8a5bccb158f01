// Meshes with fewer triangles, for things that are small in the picture.
#pragma once
#include "stage/core/maths.h"
#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace stage {

// All that is known of each vertex, its position first.
struct VertexRows {
    std::size_t size;
    std::vector<std::uint8_t> bytes;
    std::vector<std::array<float, 11>> looks; // what shows between vertices, too: normals, colours, places in textures

    const std::uint8_t* at(std::uint32_t vertex) const { return &bytes[vertex * size]; }
};

// The same surface between fewer of its vertices: for each of the errors, from small to large, the triangles of one
// that lies no farther than about that from the first. Seams and hard edges stay, as each side keeps what it has of its
// own: a normal, or a place in a texture. So does what is painted on it. Edges that lie closer together than the
// smallest error are taken for one.
std::vector<std::vector<std::uint32_t>> simplerTriangles(VertexRows vertices, std::vector<std::uint32_t> triangles,
                                                         std::span<const float> errors);

} // namespace stage
