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

Vector4 turnedTangent(const Matrix4& m, const Vector4& tangent) {
    const Vector3 along = normalized(m.vector(tangent.xyz()));
    return {along.x, along.y, along.z, tangent.w};
}

// A channel of the parts, one after the other. Parts without it get the standard value.
template <class T>
std::vector<T> joined(VertexChannel channel, std::span<const MeshPart> parts, std::size_t vertices,
                      const T& standard = {}) {
    const auto has = [channel](const MeshPart& part) { return part.mesh->has(channel); };
    if (std::none_of(parts.begin(), parts.end(), has)) return {};
    std::vector<T> values(vertices, standard);
    std::size_t start = 0;
    for (const MeshPart& part : parts) {
        const SubMesh& range = part.mesh->subMesh(part.subMesh);
        part.mesh->read(channel, range.firstVertex, std::span(values).subspan(start, range.vertexCount));
        start += range.vertexCount;
    }
    return values;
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
    std::vector<MeshPart> there;
    std::copy_if(parts.begin(), parts.end(), std::back_inserter(there), [](auto& part) { return bool(part.mesh); });
    std::vector<SubMesh> subMeshes;
    std::vector<std::uint32_t> indices;
    int vertices = 0;
    for (const MeshPart& part : there) {
        const SubMesh& range = part.mesh->subMesh(part.subMesh);
        if (how == Combine::separate || subMeshes.empty())
            subMeshes.push_back({range.topology, int(indices.size()), 0, vertices, 0});
        SubMesh& filled = subMeshes.back();
        if (range.topology != filled.topology)
            throw ArgumentError("triangles, quads, lines and points cannot be merged with each other");
        for (const std::uint32_t index : part.mesh->indices(part.subMesh)) {
            const std::uint32_t own = index - std::uint32_t(range.firstVertex);
            if (own >= std::uint32_t(range.vertexCount))
                throw ArgumentError("the mesh '" + part.mesh->name + "' uses vertices outside of a sub-mesh's range");
            indices.push_back(own + std::uint32_t(vertices));
        }
        filled.indexCount += range.indexCount;
        filled.vertexCount += range.vertexCount;
        vertices += range.vertexCount;
    }

    auto positions = joined<Vector3>(VertexChannel::position, there, vertices);
    auto normals = joined<Vector3>(VertexChannel::normal, there, vertices);
    auto tangents = joined<Vector4>(VertexChannel::tangent, there, vertices);
    const auto colors = joined<Color>(VertexChannel::color, there, vertices, Color::white);
    std::vector<Vector4> uv[5];
    for (int i = 0; i < 5; ++i) uv[i] = joined<Vector4>(VertexChannel(int(VertexChannel::uv0) + i), there, vertices);
    const auto placeAll = [&](auto& values, auto placed) {
        if (how != Combine::merged || values.empty()) return;
        auto value = values.begin();
        for (const MeshPart& part : there) {
            const Matrix4 placement = part.placement;
            const auto end = value + part.mesh->subMesh(part.subMesh).vertexCount;
            for (; value != end; ++value) *value = placed(placement, *value);
        }
    };
    placeAll(positions, [](const Matrix4& m, const Vector3& position) { return m.point(position); });
    placeAll(normals, turnedNormal);
    placeAll(tangents, turnedTangent);

    into.clear();
    into.setPositions(positions);
    into.setNormals(normals);
    into.setTangents(tangents);
    into.setColors(colors);
    for (int i = 0; i < 5; ++i) into.setUv(i, uv[i]);
    into.setRawIndices(indices, subMeshes);
    into.recalculateBounds();
}

} // namespace stage
