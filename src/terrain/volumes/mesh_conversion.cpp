/*
 * Unpacks the library's compact vertices into the separate channels of a mesh. `convert` empties
 * the mesh, sets its vertex count, picks the unpacking by volume type and adds the triangles last.
 * Ground and water share one template, while coloured cubes take a simpler path that ignores
 * height and channels.
 */
#include "terrain/volumes/mesh_conversion.h"
#include "stage/graphics/formats.h"
#include <bit>
#include <cmath>

namespace terrain::MeshConversion {
namespace {

using stage::ByteColor;
using stage::Vector2;
using stage::Vector3;

// Fixed point with steps of 1/256 and an offset of 32: 8192 gives 0, and 8704 gives 2, or 4 at
// scale 2.
float place(std::uint16_t packed, float scale) { return (float(packed) / 256 - 32) * scale; }

template <class Vertex>
void convertSmooth(std::span<const Vertex> from, float scale, stage::Mesh& mesh, Channels channels) {
    constexpr bool ground = std::is_same_v<Vertex, native::TerrainVertex>;
    using enum stage::VertexChannel;
    const std::size_t count = from.size();
    // `rewrite` is given no length here; `convert` has set the vertex count beforehand.
    const auto positions = mesh.rewrite<Vector3>(position);
    for (std::size_t i = 0; i < count; ++i)
        positions[i] = {place(from[i].x, scale), place(from[i].y, scale), place(from[i].z, scale)};
    if (channels == Channels::positions) return;

    const auto normals = mesh.rewrite<Vector3>(normal);
    const auto colors = mesh.rewrite<ByteColor>(color);
    const auto first = mesh.rewrite<Vector2>(uv0), second = mesh.rewrite<Vector2>(uv1),
               fourth = mesh.rewrite<Vector2>(uv3), fifth = mesh.rewrite<Vector2>(uv4);
    for (std::size_t i = 0; i < count; ++i) {
        const Vertex& vertex = from[i];
        normals[i] = decodeNormal(vertex.normal);
        fourth[i] = {place(vertex.x2, scale), place(vertex.y2, scale)};
        // The bits of `faces` are kept, not its numeric value, so a reader must take the float's
        // bits back as an integer.
        fifth[i] = {place(vertex.z2, scale), std::bit_cast<float>(std::uint32_t(vertex.faces))};
        if constexpr (ground) {
            const auto& m = vertex.m;
            colors[i] = {m[0], m[1], m[2], m[3]};
            // Scales 0 to 255 down to 0 to 1, so 51 becomes 0.2.
            first[i] = Vector2{float(m[4]), float(m[5])} / 255;
            second[i] = Vector2{float(m[6]), float(m[7])} / 255;
        } else {
            colors[i] = {vertex.m0, 0, 0, 0};
            // Water has no values for these channels, so they are filled with zeros.
            first[i] = second[i] = {};
        }
    }
}

void convertCubes(std::span<const ColoredCubesVertex> from, stage::Mesh& mesh) {
    std::vector<Vector3> positions;
    std::vector<ByteColor> colors;
    for (const auto& vertex : from) {
        // Shifts by half a cell: (3, 0, 7) becomes (2.5, -0.5, 6.5).
        positions.push_back(Vector3{float(vertex.x), float(vertex.y), float(vertex.z)} - Vector3{0.5f, 0.5f, 0.5f});
        const auto byte = [](int channel) { return std::uint8_t(channel); };
        const QuantizedColor& color = vertex.color;
        colors.push_back({byte(color.red()), byte(color.green()), byte(color.blue()), byte(color.alpha())});
    }
    mesh.setPositions(positions);
    mesh.setColors(colors);
}

} // namespace

Vector3 decodeNormal(std::uint16_t packed) {
    const float a = float(packed >> 8) * 2 / 255 - 1, b = float(packed & 255) * 2 / 255 - 1;
    const float z = 1 - std::abs(a) - std::abs(b);
    if (z >= 0) return {a, b, z};
    const auto sign = [](float v) { return v >= 0 ? 1.f : -1.f; };
    // A negative z means the lower half, folded over the diagonals of the square. 65535 gives a =
    // b = 1 and z = -1, which unfolds to (0, 0, -1). In both halves the absolute values add up to
    // 1.
    return {(1 - std::abs(b)) * sign(a), (1 - std::abs(a)) * sign(b), z};
}

void convert(const TerrafelDLL::RawMesh& from, eVolumeType kind, int height, stage::Mesh& mesh, Channels channels) {
    // Height 0 gives 1 and height 3 gives 8.
    const float scale = std::ldexp(1.f, height);
    mesh.clear();
    mesh.setVertexCount(int(from.vertexCount));
    switch (kind) {
    case eVolumeType::kTerrainVolume:
        convertSmooth(from.as<native::TerrainVertex>(), scale, mesh, channels);
        break;
    case eVolumeType::kTerrainWaterVolume:
        convertSmooth(from.as<native::TerrainWaterVertex>(), scale, mesh, channels);
        break;
    case eVolumeType::kColoredCubesVolume:
        convertCubes(from.as<ColoredCubesVertex>(), mesh);
        break;
    }
    // Copies the indices out of the library's memory and widens them from 16 to 32 bits.
    mesh.setTriangles(std::vector<std::uint32_t>(from.indices.begin(), from.indices.end()));
}

} // namespace terrain::MeshConversion
