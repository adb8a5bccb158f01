#include "stage/graphics/mesh_tools.h"
#include <algorithm>

namespace stage {
namespace {

void forEachTriangle(const Mesh& mesh, auto visit) {
    for (int part = 0; part < mesh.subMeshCount(); ++part) {
        const auto indices = mesh.indices(part);
        const Topology topology = mesh.subMesh(part).topology;
        if (topology == Topology::triangles)
            for (std::size_t i = 0; i + 2 < indices.size(); i += 3) visit(indices[i], indices[i + 1], indices[i + 2]);
        if (topology == Topology::quads)
            for (std::size_t i = 0; i + 3 < indices.size(); i += 4) {
                visit(indices[i], indices[i + 1], indices[i + 2]);
                visit(indices[i], indices[i + 2], indices[i + 3]);
            }
    }
}

// For normals: right for stretched things, up to the length.
Vector3 turnedNormal(const Matrix4& m, const Vector3& n) {
    const Vector3 x = m.column(0).xyz(), y = m.column(1).xyz(), z = m.column(2).xyz();
    const Vector3 turned = n.x * cross(y, z) + n.y * cross(z, x) + n.z * cross(x, y);
    return normalized(m.mirrors() ? -turned : turned);
}

// Appends the values of a range, or as many of the standard one.
template <class T>
void take(std::vector<T>& into, const std::vector<T>& values, const SubMesh& range, const T& standard = {}) {
    if (values.empty())
        into.resize(into.size() + range.vertexCount, standard);
    else
        into.insert(into.end(), values.begin() + range.firstVertex,
                    values.begin() + range.firstVertex + range.vertexCount);
}

} // namespace

void recalculateNormals(Mesh& mesh) {
    const auto positions = mesh.positions();
    std::vector<Vector3> normals(positions.size());
    forEachTriangle(mesh, [&](std::uint32_t a, std::uint32_t b, std::uint32_t c) {
        const Vector3 normal = cross(positions[b] - positions[a], positions[c] - positions[a]);
        for (const std::uint32_t corner : {a, b, c}) normals[corner] += normal;
    });
    for (Vector3& normal : normals) {
        const float size = length(normal);
        normal = size > 0 ? normal / size : normal;
    }
    mesh.setNormals(normals);
}

void recalculateTangents(Mesh& mesh) {
    const auto positions = mesh.positions(), normals = mesh.normals();
    const auto uv = mesh.uv(0);
    if (normals.empty() || uv.empty()) return;
    std::vector<Vector3> alongU(positions.size()), alongV(positions.size());
    forEachTriangle(mesh, [&](std::uint32_t a, std::uint32_t b, std::uint32_t c) {
        const Vector3 p = positions[b] - positions[a], q = positions[c] - positions[a];
        const Vector2 s = uv[b] - uv[a], t = uv[c] - uv[a];
        const float area = s.x * t.y - s.y * t.x;
        if (area == 0) return;
        for (const std::uint32_t corner : {a, b, c}) {
            alongU[corner] += (p * t.y - q * s.y) / area;
            alongV[corner] += (q * s.x - p * t.x) / area;
        }
    });
    std::vector<Vector4> tangents;
    for (std::size_t i = 0; i < positions.size(); ++i) {
        const Vector3& n = normals[i];
        const Vector3 t = normalized(alongU[i] - n * dot(n, alongU[i]));
        tangents.push_back({t.x, t.y, t.z, dot(cross(n, t), alongV[i]) < 0 ? -1.f : 1.f});
    }
    mesh.setTangents(tangents);
}

void combineMeshes(Mesh& into, std::span<const MeshPart> parts, Combine how) {
    const auto any = [&](VertexChannel channel) {
        return std::any_of(parts.begin(), parts.end(),
                           [&](auto& part) { return part.mesh && part.mesh->has(channel); });
    };
    std::vector<Vector3> positions, normals;
    std::vector<Vector4> tangents, uv[5];
    std::vector<Color> colors;
    std::vector<std::vector<std::uint32_t>> lists;
    std::vector<Topology> topologies;
    for (const MeshPart& part : parts) {
        if (!part.mesh) continue;
        const Mesh& mesh = *part.mesh;
        const SubMesh& range = mesh.subMesh(part.subMesh);
        const auto start = positions.size();
        take(positions, mesh.positions(), range);
        take(normals, mesh.normals(), range);
        take(tangents, mesh.tangents(), range);
        take(colors, mesh.colors(), range, Color::white);
        for (int i = 0; i < 5; ++i) take(uv[i], mesh.uv<Vector4>(i), range);
        if (how == Combine::merged)
            for (auto i = start; i < positions.size(); ++i) {
                positions[i] = part.placement.point(positions[i]);
                normals[i] = turnedNormal(part.placement, normals[i]);
                const Vector3 along = normalized(part.placement.vector(tangents[i].xyz()));
                tangents[i] = {along.x, along.y, along.z, tangents[i].w};
            }
        if (how == Combine::separate || lists.empty()) {
            lists.emplace_back();
            topologies.push_back(range.topology);
        }
        if (range.topology != topologies.back())
            throw ArgumentError("triangles, quads, lines and points cannot be merged with each other");
        for (const std::uint32_t index : mesh.indices(part.subMesh))
            lists.back().push_back(index - range.firstVertex + std::uint32_t(start));
    }

    into.clear();
    into.setPositions(positions);
    if (any(VertexChannel::normal)) into.setNormals(normals);
    if (any(VertexChannel::tangent)) into.setTangents(tangents);
    if (any(VertexChannel::color)) into.setColors(colors);
    for (int i = 0; i < 5; ++i)
        if (any(VertexChannel(int(VertexChannel::uv0) + i))) into.setUv(i, uv[i]);
    into.setSubMeshCount(int(lists.size()));
    for (std::size_t i = 0; i < lists.size(); ++i) into.setIndices(lists[i], topologies[i], int(i));
}

} // namespace stage
