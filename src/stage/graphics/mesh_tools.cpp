/*
 * Derives normals and tangents from a mesh's triangles and joins sub-meshes of several meshes into
 * one. The recalculations gather a sum per vertex through forEachTriangle(), then finish each sum;
 * tangents build on the normals already stored, so those must be there first. combineMeshes()
 * collects and checks the indices before it empties the target, then fills it channel by channel
 * through join(). Vertex data is read back, so the meshes need their CPU copies.
 */
#include "stage/graphics/mesh_tools.h"
#include <algorithm>

namespace stage {
namespace {

// Cuts a quad along the diagonal from its first to its third corner: 0 1 2 3 is visited as 0 1 2
// and 0 2 3, both with the quad's winding. Lines, points and indices left over after the last
// whole face are passed over.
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

// Lines and points count as one corner, and reversing a single index changes nothing.
void turnOver(std::span<std::uint32_t> indices, Topology topology) {
    const std::size_t corners = topology == Topology::triangles ? 3 : topology == Topology::quads ? 4 : 1;
    for (; indices.size() >= corners; indices = indices.subspan(corners)) std::ranges::reverse(indices.first(corners));
}

// How a placement moves what belongs to a vertex.
struct Placed {
    Matrix4 placement;
    Vector3 yz, zx, xy; // for normals: right for stretched things, up to the length

    explicit Placed(const Matrix4& m) : placement(m) {
        const Vector3 x = m.column(0).xyz(), y = m.column(1).xyz(), z = m.column(2).xyz();
        // Without the sign a mirroring placement would turn normals inwards: with x scaled by -1,
        // cross(y, z) is still (1, 0, 0), though a normal along x has to become (-1, 0, 0).
        const float side = m.mirrors() ? -1.f : 1.f;
        yz = side * cross(y, z);
        zx = side * cross(z, x);
        xy = side * cross(x, y);
    }
    // With x scaled by 2, yz, zx and xy have the lengths 1, 2 and 2, so (1, 1, 0) turns towards
    // (1, 2, 0) and stays at a right angle to the stretched surface.
    Vector3 normal(const Vector3& n) const { return normalized(n.x * yz + n.y * zx + n.z * xy); }
    Vector4 tangent(const Vector4& tangent) const {
        const Vector3 along = normalized(placement.vector(tangent.xyz()));
        return {along.x, along.y, along.z, tangent.w};
    }
};

// A channel of the parts, one after the other, each value as `place` puts it. Parts without it get the standard value.
template <class T>
void join(Mesh& into, VertexChannel channel, std::span<const MeshPart> parts, const T& standard, auto place) {
    const auto has = [channel](const MeshPart& part) { return part.mesh->has(channel); };
    if (std::none_of(parts.begin(), parts.end(), has)) return;
    std::span<T> rest = into.rewrite<T>(channel);
    for (const MeshPart& part : parts) {
        const SubMesh& range = part.mesh->subMesh(part.subMesh);
        // The slices follow the same order and vertex counts by which combineMeshes() shifts the
        // indices; the two must agree.
        const std::span<T> own = rest.first(std::size_t(range.vertexCount));
        rest = rest.subspan(own.size());
        if (has(part))
            part.mesh->read(channel, range.firstVertex, own);
        else
            std::fill(own.begin(), own.end(), standard);
        place(own, part);
    }
}

} // namespace

void recalculateNormals(Mesh& mesh) {
    const auto positions = mesh.positions();
    std::vector<Vector3> normals(positions.size());
    forEachTriangle(mesh, [&](std::uint32_t a, std::uint32_t b, std::uint32_t c) {
        // Kept at its length, twice the triangle's area, so that large triangles weigh more in the
        // sum.
        const Vector3 normal = cross(positions[b] - positions[a], positions[c] - positions[a]);
        for (const std::uint32_t corner : {a, b, c}) normals[corner] += normal;
    });
    for (Vector3& normal : normals) {
        const float size = length(normal);
        // A vertex without triangles, or whose normals cancel out, keeps zero instead of being
        // divided by it.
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
        // Solves p = s.x * U + s.y * V and q = t.x * U + t.y * V for the directions in which u and
        // v grow. With s = (2, 0) and t = (0, 1) the area is 2, U is p / 2 and V is q. At zero
        // there is no solution, and the triangle adds nothing.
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
        // Taking out the part along the normal leaves a tangent at a right angle to it.
        const Vector3 t = normalized(alongU[i] - n * dot(n, alongU[i]));
        tangents.push_back({t.x, t.y, t.z, dot(cross(n, t), alongV[i]) < 0 ? -1.f : 1.f});
    }
    mesh.setTangents(tangents);
}

void combineMeshes(Mesh& into, std::span<const MeshPart> parts, Combine how) {
    std::vector<MeshPart> there;
    std::copy_if(parts.begin(), parts.end(), std::back_inserter(there), [](auto& part) { return bool(part.mesh); });
    for (MeshPart& part : there)
        if (part.mesh.get() == &into) part.mesh = into.copy(); // it is about to be written
    std::vector<SubMesh> subMeshes;
    std::vector<std::uint32_t> indices;
    std::size_t indexCount = 0;
    for (const MeshPart& part : there) indexCount += std::size_t(part.mesh->subMesh(part.subMesh).indexCount);
    indices.reserve(indexCount);
    int vertices = 0;
    for (const MeshPart& part : there) {
        const SubMesh& range = part.mesh->subMesh(part.subMesh);
        if (how == Combine::separate || subMeshes.empty())
            subMeshes.push_back({range.topology, int(indices.size()), 0, vertices, 0});
        SubMesh& filled = subMeshes.back();
        if (range.topology != filled.topology)
            throw ArgumentError("triangles, quads, lines and points cannot be merged with each other");
        for (const std::uint32_t index : part.mesh->indices(part.subMesh)) {
            // Unsigned, so an index below firstVertex wraps to a huge number and one comparison
            // guards both ends. With firstVertex 12, vertexCount 6 and 100 vertices before this
            // part, index 14 becomes 102, while 10 is refused.
            const std::uint32_t own = index - std::uint32_t(range.firstVertex);
            if (own >= std::uint32_t(range.vertexCount))
                throw ArgumentError("the mesh '" + part.mesh->name + "' uses vertices outside of a sub-mesh's range");
            indices.push_back(own + std::uint32_t(vertices));
        }
        if (how == Combine::merged && part.placement.mirrors()) // or they would look inwards
            turnOver(std::span(indices).last(std::size_t(range.indexCount)), range.topology);
        filled.indexCount += range.indexCount;
        filled.vertexCount += range.vertexCount;
        vertices += range.vertexCount;
    }

    // The errors above leave the target as it was; writing starts here. The vertex count has to be
    // set before join() asks for channel memory.
    into.clear();
    into.setVertexCount(vertices);
    const auto placed = [how](auto operation) {
        return [=](auto values, const MeshPart& part) {
            if (how != Combine::merged) return;
            const Placed placed(part.placement);
            for (auto& value : values) value = operation(placed, value);
        };
    };
    const auto asItIs = [](auto, const MeshPart&) {};
    join(into, VertexChannel::position, there, Vector3(),
         placed([](const Placed& at, const Vector3& position) { return at.placement.point(position); }));
    join(into, VertexChannel::normal, there, Vector3(),
         placed([](const Placed& at, const Vector3& normal) { return at.normal(normal); }));
    join(into, VertexChannel::tangent, there, Vector4(),
         placed([](const Placed& at, const Vector4& tangent) { return at.tangent(tangent); }));
    join(into, VertexChannel::color, there, Vector4{1, 1, 1, 1}, asItIs);
    // Relies on uv0 to uv4 standing one after the other in VertexChannel.
    for (int i = 0; i < 5; ++i) join(into, VertexChannel(int(VertexChannel::uv0) + i), there, Vector4(), asItIs);
    into.setRawIndices(indices, subMeshes);
    into.recalculateBounds();
}

} // namespace stage
