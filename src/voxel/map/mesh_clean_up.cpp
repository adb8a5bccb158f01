/*
 * Reduces the vertices of a mesh in two ways. Both read the mesh into Content, change only its
 * index list, let dropUnused remove the vertices that no index names any more, and write the rest
 * out. removeOverlapedVertex redirects equal vertices to one of them and writes into the same
 * mesh; simplifyMesh collapses vertices onto neighbours through Simplifier and fills a new mesh.
 * Dropping has to come last, since both ways work with the old vertex numbers.
 */
#include "voxel/map/mesh_clean_up.h"
#include "stage/core/log.h"
#include <algorithm>
#include <array>
#include <map>
#include <utility>

namespace voxel {
namespace {

using stage::Vector3;

struct Vertex {
    Vector3 position, normal;
    stage::Vector4 tangent;
    stage::Vector2 uv;
    stage::Color color = stage::Color::white;

    // All of it in the middle between others, the weights being w.
    static Vertex between(const Vertex& a, const Vertex& b, const Vertex& c, const Vector3& w) {
        // The weights should add up to 1. They may be negative, which continues the triangle's
        // values beyond its edges.
        const auto mix = [&](auto Vertex::* part) { return a.*part * w.x + b.*part * w.y + c.*part * w.z; };
        return {mix(&Vertex::position), mix(&Vertex::normal), mix(&Vertex::tangent), mix(&Vertex::uv),
                mix(&Vertex::color)};
    }
    bool looksLike(const Vertex& other) const {
        const auto close = [&](auto Vertex::* part) {
            const auto apart = this->*part - other.*part;
            // Compares the squared distance, so the parts may differ by up to about 0.001 in
            // length.
            return dot(apart, apart) < 1e-6f;
        };
        return close(&Vertex::position) && close(&Vertex::normal) && close(&Vertex::tangent) && close(&Vertex::uv) &&
               close(&Vertex::color);
    }
};

// All triangles as one list, with what they are drawn from.
struct Content {
    std::vector<Vertex> vertices;
    std::vector<std::uint32_t> indices;

    explicit Content(const stage::Mesh& mesh) : vertices(mesh.vertexCount()), indices(mesh.indices()) {
        const auto take = [&](auto Vertex::* part, const auto& values) {
            // A channel that the mesh lacks is empty here, and the vertices keep their default for
            // it, such as white for the colour.
            for (std::size_t i = 0; i < values.size(); ++i) vertices[i].*part = values[i];
        };
        take(&Vertex::position, mesh.positions());
        take(&Vertex::normal, mesh.normals());
        take(&Vertex::tangent, mesh.tangents());
        take(&Vertex::uv, mesh.uv(0));
        take(&Vertex::color, mesh.colors());
    }

    void dropUnused() {
        // Maps old numbers to new ones, ~0u meaning none yet. New numbers follow first use:
        // indices 5, 2, 5 become 0, 1, 0.
        std::vector<std::uint32_t> places(vertices.size(), ~0u);
        std::vector<Vertex> used;
        for (std::uint32_t& index : indices) {
            if (places[index] == ~0u) {
                places[index] = std::uint32_t(used.size());
                used.push_back(vertices[index]);
            }
            index = places[index];
        }
        vertices = std::move(used);
    }

    void write(stage::Mesh& mesh) const {
        const auto all = [&](auto Vertex::* part) {
            std::vector<std::decay_t<decltype(Vertex().*part)>> values;
            for (const Vertex& vertex : vertices) values.push_back(vertex.*part);
            return values;
        };
        // Content holds its own copy, so clearing loses nothing. Positions go in before the
        // triangles that refer to them. Channels that were absent at reading are now written with
        // their defaults.
        mesh.clear();
        mesh.setPositions(all(&Vertex::position));
        mesh.setTriangles(indices);
        mesh.setUv(0, all(&Vertex::uv));
        mesh.setNormals(all(&Vertex::normal));
        mesh.setTangents(all(&Vertex::tangent));
        mesh.setColors(all(&Vertex::color));
    }
};

// Moves vertices onto their neighbours, one after the other, where no triangle changes its place or its look by that.
class Simplifier {
public:
    explicit Simplifier(Content& content)
        : m_vertices(content.vertices)
        , m_indices(content.indices)
        , m_around(content.vertices.size()) {
        // Rounds down to the triangle's first index: index 7 belongs to the triangle at 6.
        for (std::size_t i = 0; i < m_indices.size(); ++i) m_around[m_indices[i]].push_back(i / 3 * 3);
        std::vector<std::uint32_t> waiting(m_vertices.size());
        for (std::size_t i = 0; i < waiting.size(); ++i) waiting[i] = std::uint32_t(i);
        // Works as a stack. After a move the neighbours have other triangles around them, so they
        // are tried again, even if they failed before. This ends because each move takes two
        // triangles away.
        while (!waiting.empty()) {
            const std::uint32_t vertex = waiting.back();
            waiting.pop_back();
            const auto neighbours = neighboursOf(vertex);
            if (moveOntoOneOf(vertex, neighbours)) waiting.insert(waiting.end(), neighbours.begin(), neighbours.end());
        }
        // Removed triangles stay in the list as marks until now, since m_around refers to
        // triangles by their position in it. All three corners are marked, so whole triangles
        // vanish.
        std::erase(m_indices, gone);
    }

private:
    static constexpr std::uint32_t gone = ~0u;

    // Each as often as it has a triangle with the vertex.
    std::vector<std::uint32_t> neighboursOf(std::uint32_t vertex) const {
        std::vector<std::uint32_t> neighbours;
        for (const std::size_t triangle : m_around[vertex])
            for (std::size_t i = triangle; i < triangle + 3; ++i)
                if (m_indices[i] != vertex) neighbours.push_back(m_indices[i]);
        // The order puts equal entries side by side, for the steps of two and the binary search
        // below.
        std::ranges::sort(neighbours);
        return neighbours;
    }

    bool moveOntoOneOf(std::uint32_t vertex, const std::vector<std::uint32_t>& neighbours) {
        // A vertex amid four triangles has four neighbours, each listed twice. At a border or a
        // texture seam the outer ones appear once, so the vertex stays. With no triangles left,
        // the list is empty and both loops do nothing.
        for (const std::uint32_t neighbour : neighbours) // at a border, one has a single triangle with it
            if (std::ranges::count(neighbours, neighbour) != 2) return false;
        for (std::size_t i = 0; i < neighbours.size(); i += 2) {
            if (!canMove(vertex, neighbours[i], neighbours)) continue;
            move(vertex, neighbours[i]);
            return true;
        }
        return false;
    }

    bool canMove(std::uint32_t vertex, std::uint32_t to, const std::vector<std::uint32_t>& neighbours) const {
        int common = 0; // two, or triangles would come to lie on each other
        const auto beyond = neighboursOf(to);
        for (std::size_t i = 0; i < neighbours.size(); i += 2)
            common += std::ranges::binary_search(beyond, neighbours[i]);
        // The two common neighbours are the far corners of the two triangles on the edge between
        // vertex and target. Those triangles vanish; each remaining one must keep its plane, side
        // and look with the target as its corner.
        return common == 2 && std::ranges::all_of(m_around[vertex], [&](std::size_t triangle) {
                   const std::uint32_t* const corners = &m_indices[triangle];
                   if (std::find(corners, corners + 3, to) != corners + 3) return true; // vanishes
                   // Corners are passed on in turn from the vertex, which keeps the direction of
                   // winding that liesIn relies on.
                   const auto at = std::size_t(std::find(corners, corners + 3, vertex) - corners);
                   return liesIn(m_vertices[corners[at]], m_vertices[corners[(at + 1) % 3]],
                                 m_vertices[corners[(at + 2) % 3]], m_vertices[to]);
               });
    }

    // Whether the triangle, if its first corner moved, would still be a part of what it was, the same side up.
    static bool liesIn(const Vertex& first, const Vertex& b, const Vertex& c, const Vertex& moved) {
        const Vector3 side = b.position - first.position, other = c.position - first.position;
        const Vector3 up = cross(side, other), way = moved.position - first.position;
        const float area = dot(up, up);
        // This is the square of twice the area. Refusing tiny values also keeps the divisions
        // below from zero.
        if (area < 1e-12f) return false;
        // Solves way = onB * side + onC * other. With corners (0, 0), (1, 0), (0, 1) and a target
        // at (0.25, 0.5), onB is 0.25 and onC 0.5. The 0.25 left for the first corner is also the
        // share of the area that remains.
        const float onB = dot(cross(way, other), up) / area, onC = dot(cross(side, way), up) / area;
        if (1 - onB - onC < 1e-4f) return false; // flat, or turned over
        // The position is compared as well, so a target off the triangle's plane fails here.
        return Vertex::between(first, b, c, {1 - onB - onC, onB, onC}).looksLike(moved);
    }

    void move(std::uint32_t vertex, std::uint32_t to) {
        // The vertex's list is taken out first, because the erasing below also touches the lists
        // of the corners, this vertex among them.
        for (const std::size_t triangle : std::exchange(m_around[vertex], {})) {
            std::uint32_t* const corners = &m_indices[triangle];
            if (std::find(corners, corners + 3, to) != corners + 3) {
                for (std::uint32_t& corner : std::span(corners, 3)) {
                    std::erase(m_around[corner], triangle);
                    corner = gone;
                }
            } else {
                *std::find(corners, corners + 3, vertex) = to;
                m_around[to].push_back(triangle);
            }
        }
    }

    // Vertices are only read; a move changes nothing but indices and the lists around them.
    const std::vector<Vertex>& m_vertices;
    std::vector<std::uint32_t>& m_indices;
    std::vector<std::vector<std::size_t>> m_around; // the triangles of each vertex, by their first index
};

} // namespace

void removeOverlapedVertex(stage::Mesh& mesh, const std::string& logName) {
    Content content(mesh);
    std::map<std::array<float, 7>, std::uint32_t> kept; // by position and tangent
    for (std::uint32_t& index : content.indices) {
        // Normal, texture position and colour are not part of the key: where they differ, those of
        // the kept vertex win.
        const auto& [position, normal, tangent, uv, color] = content.vertices[index];
        const std::array key{position.x, position.y, position.z, tangent.x, tangent.y, tangent.z, tangent.w};
        // The first vertex in triangle order is kept, not the one with the lowest number: if 9
        // comes before an equal 4, both become 9.
        index = kept.try_emplace(key, index).first->second;
    }
    const std::size_t before = content.vertices.size();
    content.dropUnused();
    content.write(mesh);
    stage::log("Remove overlaped vertex {0}: {1} -> {2}", logName, before, content.vertices.size());
}

stage::Asset<stage::Mesh> simplifyMesh(const stage::Mesh& mesh, const std::string& logName) {
    Content content(mesh);
    const std::size_t before = content.vertices.size();
    // The constructor does all the work on the content's indices, so it must run before the unused
    // vertices are dropped.
    const Simplifier simplified(content);
    content.dropUnused();
    const auto made = stage::makeAsset<stage::Mesh>();
    made->name = mesh.name;
    content.write(*made);
    stage::log("Simplify {0}: {1} -> {2}", logName, before, content.vertices.size());
    return made;
}

} // namespace voxel
