/*
 * Copies a mesh resource out of the engine level by level. The number of levels is settled first,
 * a placeholder ends the work early, and then come the bones and the streams of each delivered
 * level. Counts are held against fixed limits before memory is set aside for them, and indices
 * against the vertex count, so that a mesh which breaks these rules ends in a format error.
 */
#include "bindings/resources/mesh_data.h"
#include "bindings/convert.h"
#include "bindings/resources/classes.h"
#include "stage/core/error.h"
#include <algorithm>

namespace engine {
namespace {

// More than any phone could show. A damaged mesh may name any number, whatever it brings.
constexpr int mostLevels = 64, mostBones = 1 << 14, mostElements = 1 << 23;

// Zero and negative counts pass. The callers deal with them by an early return, a clamp or a loop
// that does not run.
void check(std::int64_t count, int most, std::string_view things) {
    if (count > most) throw stage::FormatError(stage::format("no mesh has {0} {1}", count, things));
}

// The engine copies straight into the result and counts its length in Units. Empty when it does not hand the stream
// over.
template <class Element, class Unit = char, class Copy> std::vector<Element> readStream(std::int64_t count, Copy copy) {
    check(count, mostElements, "corners");
    std::vector<Element> stream(count);
    // A skin element has 8 floats, so 100 vertices give a length of 800 in float units. The limit
    // on elements keeps the byte count within an int: 8388608 elements of 32 bytes are 268435456.
    if (!copy(reinterpret_cast<Unit*>(stream.data()), int(count * sizeof(Element) / sizeof(Unit)))) stream.clear();
    return stream;
}

// Gives an empty level when there are no vertices, and positions alone when there are no
// triangles.
MeshLevel readLevel(const sMeshResource& mesh, int level) {
    MeshLevel data;
    const int vertices = mesh.vertexCount(level);
    if (vertices < 1) return data;
    data.positions = readStream<stage::Vector3>(vertices, [&](auto... to) { return mesh.getVertices(level, to...); });
    if (data.positions.empty())
        throw stage::FormatError(stage::format("level {0} of the mesh gives no positions", level));

    // In 64 bits, so that the product below reaches the check intact: 1000000000 triangles have
    // 3000000000 corners, more than an int holds.
    const std::int64_t triangles = mesh.triangleCount(level);
    if (triangles < 1) return data;
    data.indices =
        readStream<std::uint32_t, int>(triangles * 3, [&](auto... to) { return mesh.getIndices(level, to...); });
    // With 4 vertices, index 3 passes and 4 does not. The cast loses nothing, as the count is at
    // least 1 here.
    const auto namesVertex = [&](std::uint32_t index) { return index < std::uint32_t(vertices); };
    if (data.indices.empty() || !std::all_of(data.indices.begin(), data.indices.end(), namesVertex))
        throw stage::FormatError(stage::format("level {0} of the mesh gives no triangles of its vertices", level));

    if (mesh.hasNormal(level))
        data.normals = readStream<stage::Vector3>(vertices, [&](auto... to) { return mesh.getNormals(level, to...); });
    // The bound is the size of `uvs`; the two must change together.
    for (int channel = 0; channel < 3; ++channel)
        if (mesh.hasUV(level, channel))
            data.uvs[channel] =
                readStream<stage::Vector2>(vertices, [&](auto... to) { return mesh.getUVs(level, channel, to...); });
    if (mesh.hasColor(level))
        data.colors = readStream<stage::ByteColor>(vertices, [&](auto... to) { return mesh.getColors(level, to...); });
    for (stage::ByteColor& color : data.colors) std::swap(color.r, color.b); // they come blue first
    if (mesh.hasSkin(level))
        data.skin = readStream<MeshSkin, float>(vertices,
                                                [&](auto... to) { return mesh.getVerticesBoneWeights(level, to...); });
    if (mesh.hasTangent(level))
        data.tangents =
            readStream<stage::Vector4>(vertices, [&](auto... to) { return mesh.getTangents(level, to...); });
    return data;
}

} // namespace

MeshData readMesh(const sMeshResource& resource) {
    MeshData data;
    const int delivered = resource.lodCount(), levels = std::max(resource.lodCountMeta(), 0);
    check(levels, mostLevels, "levels of detail");
    // With 2 levels delivered of 4, the last two stay empty. A placeholder gets its levels too,
    // all of them empty.
    data.levels.resize(levels);
    data.placeholder = resource.vertexCount(0) < 1 || resource.triangleCount(0) < 1;
    if (data.placeholder) return data;

    // Without this the loop below would write behind the end of `levels`.
    if (delivered > levels)
        throw stage::FormatError(stage::format("the mesh gives {0} levels of {1}", delivered, levels));
    if (resource.hasSkin(0)) data.bones = readBones(resource);
    for (int level = 0; level < delivered; ++level) data.levels[level] = readLevel(resource, level);
    data.extent = convert(resource.extent());
    return data;
}

// A bone's position in the result is its index in the engine.
std::vector<MeshBone> readBones(const sMeshResource& resource) {
    std::vector<MeshBone> bones;
    const int count = resource.boneCount();
    check(count, mostBones, "bones");
    for (int bone = 0; bone < count; ++bone)
        bones.push_back(
            {resource.boneName(bone), resource.parentBoneIndex(bone), convert(resource.boneBindPose(bone))});
    return bones;
}

} // namespace engine
