/*
 * Turns one level of detail into the vertex data of a stage mesh. One way hands over the channels
 * one by one and lets the library compute normals and tangents that the level lacks. The compact
 * way interleaves them into vertices of half floats and works out missing tangents on a scratch
 * mesh, because the target gets its bytes in one go. Both pack bones and weights into uv channel 4
 * with the same function, so that channel has one encoding. The placeholder needs no level.
 */
#include "render_host/meshes/fill_mesh.h"
#include "stage/core/error.h"
#include "stage/graphics/half.h"
#include "stage/graphics/mesh_tools.h"
#include <algorithm>

namespace render_host {
namespace {

using stage::Vector2, stage::Vector3, stage::Vector4;

// Character shaders take a bone and its weight from one number: 3.05 is half of bone 3.
Vector4 packed(const engine::MeshSkin& skin) {
    // Bone 12 at weight 0.25 gives 12.025. Truncating first keeps a fraction in the bone number
    // from being added to the weight. Weights from 0 to 1 take up at most a tenth, so they cannot
    // reach the next bone.
    float influence[4];
    for (int i = 0; i < 4; ++i) influence[i] = std::trunc(skin.bones[i]) + 0.1f * skin.weights[i];
    return {influence[0], influence[1], influence[2], influence[3]};
}

stage::BoneWeights weightsOf(const engine::MeshSkin& skin) {
    stage::BoneWeights weights;
    for (int i = 0; i < 4; ++i) {
        weights.bones[i] = stage::toInt(skin.bones[i]);
        weights.weights[i] = skin.weights[i];
    }
    return weights;
}

// The type comes from to(from[0]) without running it, so an empty list is fine and gives an empty
// one.
template <class To> auto each(const auto& from, To to) {
    std::vector<decltype(to(from[0]))> result(from.size());
    std::transform(from.begin(), from.end(), result.begin(), to);
    return result;
}

// A picture laid along the axis that a normal is closest to.
Vector2 flatPosition(const Vector3& position, const Vector3& normal) {
    // The normal (0, 1, 0) gives x and z. With a tie such as (0.7, 0.7, 0) neither comparison
    // holds, and x and y are taken.
    const float x = std::abs(normal.x), y = std::abs(normal.y), z = std::abs(normal.z);
    if (x > y && x > z) return {position.z, position.y};
    if (y > x && y > z) return {position.x, position.z};
    return {position.x, position.y};
}

// Lays uvs out from the positions instead of reading the level's own, then lets a temporary mesh
// compute the tangents. The check comes first because the loop reads a normal for each position.
std::vector<Vector4> RecalculateTangent(const engine::MeshLevel& level) {
    if (level.normals.empty()) throw stage::FormatError("a character mesh has neither tangents nor normals");
    std::vector<Vector2> uv;
    for (std::size_t i = 0; i < level.positions.size(); ++i)
        uv.push_back(flatPosition(level.positions[i], level.normals[i]));
    stage::Mesh mesh;
    mesh.setPositions(level.positions);
    mesh.setNormals(level.normals);
    mesh.setUv(0, uv);
    mesh.setTriangles(level.indices);
    stage::recalculateTangents(mesh);
    return mesh.tangents();
}

using Half = std::uint16_t;
using Half2 = std::array<Half, 2>;
using Half4 = std::array<Half, 4>;

Half2 halves(const Vector2& v) { return {stage::floatToHalf(v.x), stage::floatToHalf(v.y)}; }
Half4 halves(const Vector4& v) {
    return {stage::floatToHalf(v.x), stage::floatToHalf(v.y), stage::floatToHalf(v.z), stage::floatToHalf(v.w)};
}
Half4 halves(const Vector3& v) { return halves(Vector4{v.x, v.y, v.z, 0}); }

// The bytes go to the mesh as they lie here, so the members must keep the order and formats of the
// layout below.
struct customVerticesData {
    Half4 position{}, normal{}, tangent{};
    stage::ByteColor color{0, 0, 0, 0};
    Half2 uv[3]{};
    Vector4 uv4;
};
// Three times 8 bytes, 4 for the color, 12 for the uvs and 16 for uv4. Padding would shift the
// channels behind it.
static_assert(sizeof(customVerticesData) == 56);

constexpr stage::VertexAttribute layout[] = {
    {stage::VertexChannel::position, stage::VertexFormat::float16, 4},
    {stage::VertexChannel::normal, stage::VertexFormat::float16, 4},
    {stage::VertexChannel::tangent, stage::VertexFormat::float16, 4},
    {stage::VertexChannel::color, stage::VertexFormat::unorm8, 4},
    {stage::VertexChannel::uv0, stage::VertexFormat::float16, 2},
    {stage::VertexChannel::uv1, stage::VertexFormat::float16, 2},
    {stage::VertexChannel::uv2, stage::VertexFormat::float16, 2},
    {stage::VertexChannel::uv4, stage::VertexFormat::float32, 4},
};

} // namespace

void fillMesh(stage::Mesh& mesh, const engine::MeshLevel& level, bool isCharacter) {
    mesh.setPositions(level.positions);
    // Without triangles the mesh keeps its positions and gets nothing else.
    if (level.indices.empty()) return;
    mesh.setTriangles(level.indices);
    mesh.setNormals(level.normals);
    // Needs the triangles, which are therefore set before.
    if (level.normals.empty()) stage::recalculateNormals(mesh);
    for (int channel = 0; channel < 3; ++channel) mesh.setUv(channel, level.uvs[channel]);
    mesh.setColors(level.colors);
    mesh.setUv(4, each(level.skin, packed));
    if (!isCharacter) mesh.setBoneWeights(each(level.skin, weightsOf));
    mesh.setTangents(level.tangents);
    // Comes last, since tangents follow from the normals and uvs set above.
    if (level.tangents.empty()) stage::recalculateTangents(mesh);
}

void fillMeshCompactly(stage::Mesh& mesh, const engine::MeshLevel& level) {
    if (level.indices.empty()) return;
    const auto tangents = level.tangents.empty() ? RecalculateTangent(level) : level.tangents;
    std::vector<customVerticesData> vertices(level.positions.size());
    // A channel that the level lacks keeps the zeros of the struct. One that it has needs an entry
    // for each position, as all are read with the same index.
    for (std::size_t i = 0; i < vertices.size(); ++i) {
        customVerticesData& vertex = vertices[i];
        vertex.position = halves(level.positions[i]);
        vertex.tangent = halves(tangents[i]);
        if (!level.normals.empty()) vertex.normal = halves(level.normals[i]);
        if (!level.colors.empty()) vertex.color = level.colors[i];
        for (int channel = 0; channel < 3; ++channel)
            if (!level.uvs[channel].empty()) vertex.uv[channel] = halves(level.uvs[channel][i]);
        if (!level.skin.empty()) vertex.uv4 = packed(level.skin[i]);
    }
    const auto* bytes = reinterpret_cast<const std::uint8_t*>(vertices.data());
    mesh.setVertices(int(vertices.size()), layout, {bytes, vertices.size() * sizeof(customVerticesData)});
    // One part spans all indices and vertices, as raw indices come without a division of their
    // own.
    const stage::SubMesh whole{.indexCount = int(level.indices.size()), .vertexCount = int(vertices.size())};
    mesh.setRawIndices(level.indices, {&whole, 1});
}

void fillWithPlaceholder(stage::Mesh& mesh) {
    const Vector2 uvs[] = {{0, 0}, {1, 1}, {1, 1}};
    // All three corners lie at the origin.
    mesh.setPositions(std::vector(3, Vector3()));
    mesh.setNormals(std::vector(3, Vector3::up));
    mesh.setUv(0, uvs);
    mesh.setTriangles(std::vector<std::uint32_t>{0, 1, 2});
}

} // namespace render_host
