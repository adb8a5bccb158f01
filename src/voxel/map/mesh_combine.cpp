/*
 * Prepares meshes for combining and keeps the results. One part writes world normals into vertex
 * colours. Another averages the normals of all parts that meet at a place: RecalculateNormals
 * reads each sub-mesh once, assigns its placed vertices to slots of a hash table by rounded
 * position, and sums up there. The last part copies a mesh into plain arrays at start and builds
 * it anew from them when an object with such arrays wakes.
 */
#include "voxel/map/mesh_combine.h"
#include "stage/core/log.h"
#include "stage/graphics/renderer.h"
#include "stage/physics/ray_cast.h"
#include <bit>
#include <map>

namespace voxel {

void MeshCombineUtils::RecalculateVertexColors(const stage::SceneObject& object) {
    const auto holder = object.component<stage::MeshHolder>();
    if (!holder) return stage::logError("Call to RecalculateVertexColors() error: mesh is null!");
    // This is the shared mesh, so the new colours show on whatever else uses it.
    stage::Mesh& mesh = *holder->sharedMesh();
    const auto normals = mesh.normals();
    auto colors = mesh.colors();
    // A mesh without colours or without normals gets none computed.
    for (std::size_t i = 0; i < std::min(colors.size(), normals.size()); ++i) {
        const stage::Vector3 way = normalized(object.rotation() * normals[i]);
        // Red stays; green, blue and alpha take z, x and y, moved from -1..1 to 0..1. A normal
        // straight up gives 0.5, 0.5 and 1.
        colors[i] = {colors[i].r, 0.5f * way.z + 0.5f, 0.5f * way.x + 0.5f, 0.5f * way.y + 0.5f};
    }
    mesh.setColors(colors);
}

// Normals

namespace NormalSolver {
namespace {

// Of a sub-mesh, how often its triangles use each vertex: those count that often.
struct Corners {
    // All three arrays count from the first vertex of the sub-mesh, not of the mesh.
    std::vector<stage::Vector3> positions, normals;
    std::vector<int> uses;

    explicit Corners(const stage::MeshPart& part) {
        const stage::SubMesh& range = part.mesh->subMesh(part.subMesh);
        positions.resize(range.vertexCount);
        normals.resize(range.vertexCount);
        uses.resize(range.vertexCount);
        part.mesh->read(stage::VertexChannel::position, range.firstVertex, std::span(positions));
        part.mesh->read(stage::VertexChannel::normal, range.firstVertex, std::span(normals));
        // Indices are shifted to match, and one outside the sub-mesh's range throws.
        for (const std::uint32_t index : part.mesh->indices(part.subMesh)) ++uses.at(index - range.firstVertex);
    }
};

} // namespace

// Rounding to a grid lets placed vertices that differ by tiny errors share a key. Two close
// positions can still fall on either side of a rounding limit.
VertexKey::VertexKey(const stage::Vector3& position)
    : _x(std::llrint(position.x * Tolerance))
    , _y(std::llrint(position.y * Tolerance))
    , _z(std::llrint(position.z * Tolerance)) {}

std::int32_t VertexKey::hash() const {
    constexpr std::uint64_t FNV32Init = 2166136261, FNV32Prime = 16777619;
    std::uint64_t hash = FNV32Init;
    for (const std::int64_t part : {_x, _y, _z}) hash = (hash ^ std::uint64_t(part)) * FNV32Prime;
    // Folds the upper half into the lower, so that the bits cut off by the narrowing still count.
    return std::int32_t(hash ^ hash >> 32);
}

// The slot of the key, or the free one where it belongs.
std::uint32_t& SharedNormals::slotOf(const VertexKey& key) {
    std::size_t at = std::uint32_t(key.hash());
    while (true) {
        // Masking works as a remainder because the table's size is a power of two. Taken slots are
        // passed one by one, so the loop needs at least one free slot to end on an unknown key.
        std::uint32_t& slot = m_slots[at++ & (m_slots.size() - 1)];
        if (!slot || m_places[slot - 1].key == key) return slot;
    }
}

std::uint32_t SharedNormals::placeAt(const VertexKey& key, int part) {
    std::uint32_t& slot = slotOf(key);
    if (!slot) {
        // Slots hold the place's number counted from 1, which leaves 0 to mean free.
        m_places.push_back({key, part});
        slot = std::uint32_t(m_places.size());
    }
    return slot;
}

const stage::Vector3* SharedNormals::find(const VertexKey& key) const {
    // slotOf itself writes nothing, so the cast changes no state. An empty table has no slot to
    // look at and is answered beforehand.
    return m_slots.empty() ? nullptr : normalOf(const_cast<SharedNormals*>(this)->slotOf(key));
}

SharedNormals RecalculateNormals(std::span<const stage::MeshPart> parts) {
    std::map<std::pair<const stage::Mesh*, int>, Corners> known;
    std::vector<const Corners*> corners;
    std::size_t vertices = 0;
    for (const stage::MeshPart& part : parts) {
        // Parts often repeat a mesh, which is then read once. The pointers stay valid because a
        // std::map does not move its entries as it grows.
        corners.push_back(&known.try_emplace({part.mesh.get(), part.subMesh}, part).first->second);
        vertices += corners.back()->uses.size();
    }

    SharedNormals result;
    // For 100 vertices this is 201, rounded up to 256. Even if each has its own place, more than
    // half the slots stay free.
    result.m_slots.resize(std::bit_ceil(2 * vertices + 1));
    result.m_places.reserve(vertices / 2); // most places have several
    result.m_placeOfVertex.reserve(vertices);
    for (std::size_t part = 0; part < parts.size(); ++part) {
        const auto& [positions, normals, uses] = *corners[part];
        const stage::Matrix4& placement = parts[part].placement;
        for (std::size_t i = 0; i < uses.size(); ++i) {
            const std::uint32_t number =
                uses[i] ? result.placeAt(VertexKey(placement.point(positions[i])), int(part)) : 0;
            // Unused vertices get a 0, too, so the list stays in step with the vertices of all
            // parts in order.
            result.m_placeOfVertex.push_back(number);
            if (!number) continue;
            auto& place = result.m_places[number - 1];
            place.shared |= place.firstPart != int(part);
            place.normals += uses[i];
            // A vertex used by four triangles weighs four times as much as one used by a single
            // triangle.
            place.sum += placement.vector(normals[i]) * float(uses[i]);
        }
    }
    // A place exists only if a vertex with at least one use made it, so the count is not zero.
    for (auto& place : result.m_places) place.sum = normalized(place.sum / float(place.normals));
    return result;
}

} // namespace NormalSolver

// Meshes that are kept

void SerializeMesh::onWake() {
    // Waking comes before start: an object with stored arrays gets its mesh here, and onStart then
    // leaves the arrays alone.
    if (serialized) object()->component<stage::MeshHolder>()->setSharedMesh(Rebuild());
}

void SerializeMesh::onStart() {
    if (!serialized) Serialize();
}

void SerializeMesh::Serialize() {
    const stage::Mesh& mesh = *object()->component<stage::MeshHolder>()->sharedMesh();
    meshName = mesh.name;
    verticies = mesh.positions();
    normals = mesh.normals();
    tangents = mesh.tangents();
    uv = mesh.uv(0);
    colors = mesh.colors();
    // Triangles are stored as one list, so a division into sub-meshes is not kept.
    triangles = mesh.indices();
    serialized = true;
}

stage::Asset<stage::Mesh> SerializeMesh::Rebuild() {
    const auto mesh = stage::makeAsset<stage::Mesh>();
    mesh->name = meshName;
    mesh->setPositions(verticies);
    mesh->setTriangles(triangles);
    mesh->setNormals(normals);
    mesh->setTangents(tangents);
    mesh->setUv(0, uv);
    mesh->setColors(colors);
    // The collider is fed from the stored arrays, not from the mesh.
    if (const auto collider = object()->component<stage::MeshCollider>()) collider->setTriangles(verticies, triangles);
    // Comes after all channels are set. The component's arrays still hold the content, so Rebuild
    // can be called again.
    mesh->dropCopy();
    return mesh;
}

} // namespace voxel
