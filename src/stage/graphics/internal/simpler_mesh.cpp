/*
 * Makes ever coarser triangle lists of a mesh by moving corners onto their neighbours; vertices
 * are neither made nor blended, so the lists all index the same ones. Positions are first rounded
 * to a grid, then vertices at one place are joined to corners, which gather the planes of the
 * triangles and open edges there. Passes of moves follow, cheapest first, each checked for open
 * edges, flipped triangles and changed looks. The lists of neighbours are those from before a
 * pass, so empty triangles must be dropped and the lists rebuilt before the next. Each level goes
 * on from the one before.
 */
#include "stage/graphics/internal/simpler_mesh.h"
#include <algorithm>
#include <cstring>

namespace stage {
namespace {

// How far a point is from some planes, on average by their weight.
class Planes {
public:
    // Keeps the sum of weighted products of the plane's four numbers, from which the squared
    // distance of any point can be had later. For normal (0, 1, 0) through height 2 with weight 3,
    // the plane is (0, 1, 0, -2); a point at height 5 then sums to 3 * 9 = 27, and the distance is
    // sqrt(27 / 3) = 3.
    void add(const Vector3& normal, const Vector3& point, double weight) {
        const double plane[] = {normal.x, normal.y, normal.z, -dot(normal, point)};
        for (int i = 0; i < 16; ++i) m_squares[i] += weight * plane[i / 4] * plane[i % 4];
        m_weight += weight;
    }
    // Sums can simply be added, so a corner that takes in another answers for the planes of both,
    // and errors do not pile up unseen over many moves.
    void add(const Planes& more) {
        for (int i = 0; i < 16; ++i) m_squares[i] += more.m_squares[i];
        m_weight += more.m_weight;
    }
    double distanceTo(const Vector3& point) const {
        const double at[] = {point.x, point.y, point.z, 1};
        double sum = 0;
        for (int i = 0; i < 16; ++i) sum += m_squares[i] * at[i / 4] * at[i % 4];
        // Rounding can bring the sum a little below zero, which the root would not bear. Without
        // planes the distance is 0: a corner with no open edge is not held by one.
        return m_weight > 0 ? std::sqrt(std::max(sum, 0.) / m_weight) : 0;
    }

private:
    double m_squares[16] = {}, m_weight = 0;
};

// Vertices at one point are one corner: it moves onto a neighbour as a whole, if each of its vertices has one there.
class Surface {
public:
    // Open edges move by less than `still`: often another mesh goes on there.
    Surface(const VertexRows& vertices, std::vector<std::uint32_t> triangles, float still)
        : m_looks(vertices.looks)
        , m_triangles(std::move(triangles))
        , m_still(still) {
        // The order matters: the corners give the sizes of the plane lists, and the test for open
        // edges below needs the neighbours, which must be found after empty triangles are gone.
        findCorners(vertices);
        m_planes.resize(m_places.size());
        m_edges.resize(m_places.size());
        dropEmpty();
        findNeighbours();
        for (std::size_t i = 0; i < m_triangles.size(); i += 3) {
            const Vector3 turn = across(std::uint32_t(i));
            const float area = length(turn);
            if (!(area > 0)) continue; // games choose positions, and some are no numbers
            const Vector3 normal = turn / area;
            for (int j = 0; j < 3; ++j) {
                m_planes[cornerAt(i + j)].add(normal, at(i), area);
                const std::uint32_t a = cornerAt(i + j), b = cornerAt(i + (j + 1) % 3);
                if (goesOn(a, b, normal)) continue;
                // An open edge gets two planes through its line, one upright on the triangle and
                // the triangle's own. A corner may thus slide along a straight border, but not
                // leave it. Long edges count more, by their squared length.
                const Vector3 way = m_places[b] - m_places[a];
                for (const std::uint32_t end : {a, b})
                    for (const Vector3& side : {normalized(cross(way, normal)), normal})
                        m_edges[end].add(side, m_places[a], dot(way, way));
            }
        }
    }

    const std::vector<std::uint32_t>& triangles() const { return m_triangles; }

    void simplify(float error) {
        // Comes to an end because a move needs a triangle that holds both corners, and that one
        // becomes empty.
        while (moveCorners(error)) {
            dropEmpty();
            findNeighbours();
        }
    }

private:
    // `from` and `to` are corners, not vertices.
    struct Move {
        double error;
        std::uint32_t from, to;
    };

    // Vertices that are the same become one.
    void findCorners(const VertexRows& vertices) {
        const auto compare = [&](std::uint32_t a, std::uint32_t b, std::size_t size) {
            return std::memcmp(vertices.at(a), vertices.at(b), size);
        };
        std::vector<std::uint32_t> sorted = m_triangles, twin(vertices.bytes.size() / vertices.size);
        std::ranges::sort(sorted);
        sorted.erase(std::unique(sorted.begin(), sorted.end()), sorted.end());
        // The position comes first in a row, so ordering by bytes puts equal vertices side by
        // side, and also all those at one place. This needs equal places to have equal bytes,
        // which the rounding before provides.
        std::ranges::sort(sorted, [&](auto a, auto b) { return compare(a, b, vertices.size) < 0; });
        m_corner.resize(twin.size());
        for (std::size_t i = 0; i < sorted.size(); ++i) {
            const std::uint32_t vertex = sorted[i];
            const auto isLike = [&](std::size_t size) { return i && compare(vertex, sorted[i - 1], size) == 0; };
            if (!isLike(sizeof(Vector3)))
                std::memcpy(static_cast<void*>(&m_places.emplace_back()), vertices.at(vertex), sizeof(Vector3));
            // Vertices that no triangle uses keep corner 0 here, which is not read.
            m_corner[vertex] = std::uint32_t(m_places.size() - 1);
            // Points to the first of a run of equals, as the one before is already settled. If 4
            // and 9 are equal and 7 shares just their place, 9 becomes 4, while 7 stays a vertex
            // of its own at the same corner.
            twin[vertex] = isLike(vertices.size) ? twin[sorted[i - 1]] : vertex;
        }
        for (std::uint32_t& vertex : m_triangles) vertex = twin[vertex];
    }

    // Takes an index into `m_triangles`, not a vertex.
    std::uint32_t cornerAt(std::size_t i) const { return m_corner[m_triangles[i]]; }
    const Vector3& at(std::size_t i) const { return m_places[cornerAt(i)]; }
    // The triangles there, each by the place of its first vertex.
    std::span<const std::uint32_t> around(std::uint32_t corner) const {
        return std::span(m_around).subspan(m_first[corner], m_first[corner + 1] - m_first[corner]);
    }
    int placeIn(std::uint32_t triangle, std::uint32_t corner) const {
        for (int i = 0; i < 3; ++i)
            if (cornerAt(triangle + i) == corner) return i;
        return -1;
    }
    // Not of length one: it is twice the triangle's area long, and zero for a triangle without
    // any.
    Vector3 across(std::uint32_t triangle) const {
        return cross(at(triangle + 1) - at(triangle), at(triangle + 2) - at(triangle));
    }
    // Whether the surface does behind an edge of a triangle. The other side of a cloth is no more of it.
    bool goesOn(std::uint32_t a, std::uint32_t b, const Vector3& normal) const {
        // Counts the triangles that hold both corners and do not face almost exactly the other
        // way.
        int there = 0;
        for (const std::uint32_t triangle : around(a))
            if (placeIn(triangle, b) >= 0) {
                const Vector3 turn = across(triangle);
                there += dot(turn, normal) > -0.999f * length(turn);
            }
        return there > 1; // one is that triangle
    }

    void dropEmpty() {
        std::size_t end = 0;
        for (std::size_t i = 0; i + 2 < m_triangles.size(); i += 3) {
            const std::uint32_t a = cornerAt(i), b = cornerAt(i + 1), c = cornerAt(i + 2);
            // Compares corners, not vertices: a triangle between two vertices of one place has no
            // area either.
            if (a == b || b == c || c == a) continue;
            for (int j = 0; j < 3; ++j) m_triangles[end++] = m_triangles[i + j];
        }
        m_triangles.resize(end);
    }
    void findNeighbours() {
        // Counts are stored one place further on, so that running sums turn them into starts.
        // Corners used 2, 1 and 3 times give 0, 2, 3, 6, and corner 1 owns the entry from 2 to 3.
        // The filling moves a copy along, since the starts are still needed.
        m_first.assign(m_places.size() + 1, 0);
        for (std::size_t i = 0; i < m_triangles.size(); ++i) ++m_first[cornerAt(i) + 1];
        for (std::size_t i = 0; i < m_places.size(); ++i) m_first[i + 1] += m_first[i];
        m_around.resize(m_triangles.size());
        std::vector<std::uint32_t> next = m_first;
        for (std::size_t i = 0; i < m_triangles.size(); ++i) m_around[next[cornerAt(i)]++] = std::uint32_t(i / 3 * 3);
    }

    // The vertex that takes its place: of a triangle that both have a part in.
    static constexpr std::uint32_t none = ~0u;
    std::uint32_t heirOf(std::uint32_t vertex, std::uint32_t to) const {
        // Both vertices must be in one triangle, and so on one side of a seam. If a side has no
        // edge that leads to `to`, there is no heir and the whole corner stays, which keeps seams
        // from tearing.
        for (const std::uint32_t triangle : around(m_corner[vertex]))
            for (int i = 0; i < 3; ++i)
                if (m_triangles[triangle + i] == vertex)
                    if (const int place = placeIn(triangle, to); place >= 0) return m_triangles[triangle + place];
        return none;
    }
    // Whether the triangles round a corner still look the same half way to their other ends, once it has moved. What is
    // as near as the error is too small to see.
    bool looksAlike(const Move& move, std::uint32_t vertex, std::uint32_t heir, float error) const {
        const Vector3& from = m_places[move.from];
        // Visits just the triangles that use this vertex, so each side of a seam is judged by its
        // own looks.
        const auto each = [&](auto use) {
            for (const std::uint32_t triangle : around(move.from))
                if (const int place = placeIn(triangle, move.from); m_triangles[triangle + place] == vertex)
                    use(triangle, triangle + (place + 1) % 3, triangle + (place + 2) % 3);
        };
        float farthest = 0;
        each([&](std::uint32_t, std::size_t end, std::size_t) {
            if (distance(from, at(end)) <= error) return;
            // Places are taken relative to the half way point, which makes it the origin in the
            // sums below. `change` starts at 1, above the limit, so an edge for which no new
            // triangle is found forbids the move.
            const Vector3 half = (from + at(end)) / 2, a = m_places[move.to] - half;
            float inside = -infinity, change = 1;
            each([&](std::uint32_t triangle, std::size_t next, std::size_t last) {
                if (placeIn(triangle, move.to) >= 0) return;
                const Vector3 b = at(next) - half, c = at(last) - half, normal = cross(b - a, c - a);
                // The weights that make up the half way point from the three corners. They add up
                // to 1, and one below zero means that it lies outside the triangle.
                const Vector3 shares =
                    Vector3{dot(cross(b, c), normal), dot(cross(c, a), normal), dot(cross(a, b), normal)} /
                    dot(normal, normal);
                const float least = std::min({shares.x, shares.y, shares.z});
                // The triangle with the greatest least share holds the point or comes nearest to
                // it. Shares that are no numbers, from a triangle without area, fail this too.
                if (!(least > inside)) return;
                inside = least;
                change = 0;
                for (std::size_t i = 0; i < m_looks[vertex].size(); ++i) {
                    const float now = shares.x * m_looks[heir][i] + shares.y * m_looks[m_triangles[next]][i] +
                                      shares.z * m_looks[m_triangles[last]][i];
                    // If a look is 0 at the vertex and 1 at the other end, it was 0.5 half way.
                    // With 0.56 there after the move, the change of 0.06 is over the limit of
                    // 0.05.
                    const float before = (m_looks[vertex][i] + m_looks[m_triangles[end]][i]) / 2;
                    change = std::max(change, std::abs(now - before));
                }
            });
            farthest = std::max(farthest, change);
        });
        return farthest < 0.05f;
    }
    bool possible(const Move& move, float error) const {
        bool stays = false; // small things become simpler, but do not vanish
        std::uint32_t known = none;
        for (const std::uint32_t triangle : around(move.from)) {
            const int place = placeIn(triangle, move.from);
            const std::uint32_t vertex = m_triangles[triangle + place], heir = heirOf(vertex, move.to);
            // `known` saves repeating the costly check while triangles in a row share one vertex;
            // the answer would be the same.
            if (heir == none || !(vertex == known || looksAlike(move, vertex, heir, error))) return false;
            known = vertex;
            if (placeIn(triangle, move.to) >= 0) continue; // it vanishes
            const Vector3 &b = at(triangle + (place + 1) % 3), &c = at(triangle + (place + 2) % 3);
            const Vector3 before = cross(b - m_places[move.from], c - m_places[move.from]),
                          after = cross(b - m_places[move.to], c - m_places[move.to]);
            // Lets a triangle turn by about 72 degrees at most, where the cosine is 0.3. One that
            // would lose its area gives 0 > 0 and is refused as well.
            if (!(dot(before, after) > 0.3f * length(before) * length(after))) return false; // it would turn over
            stays = true;
        }
        return stays;
    }

    // The cheapest first; those round a corner that has moved wait for the next time. Answers whether any has.
    bool moveCorners(float error) {
        std::vector<Move> moves;
        for (std::size_t i = 0; i < m_triangles.size(); ++i) {
            // The next index within the same triangle: for i = 5 it is 5 - 2 + 0 = 3. Each edge is
            // offered both ways, and twice where two triangles share it; the second offer finds
            // its corners waiting.
            const std::uint32_t from = cornerAt(i), to = cornerAt(i - i % 3 + (i + 1) % 3);
            for (const auto& [a, b] : {std::pair(from, to), std::pair(to, from)})
                if (const double moved = m_planes[a].distanceTo(m_places[b]);
                    moved <= error && m_edges[a].distanceTo(m_places[b]) <= m_still)
                    moves.push_back({moved, a, b});
        }
        std::ranges::sort(moves, {}, &Move::error);
        std::vector<bool> waits(m_places.size());
        bool any = false;
        std::vector<std::pair<std::uint32_t, std::uint32_t>> heirs;
        for (const Move& move : moves) {
            if (waits[move.from] || waits[move.to] || !possible(move, error)) continue;
            heirs.clear();
            // All heirs are looked up before an index is written, because the search reads the
            // very triangles that are about to change. Marking all their corners keeps later moves
            // of this pass away from lists and shapes that no longer hold.
            for (const std::uint32_t triangle : around(move.from)) {
                const std::uint32_t vertex = m_triangles[triangle + placeIn(triangle, move.from)];
                heirs.emplace_back(vertex, heirOf(vertex, move.to));
                for (int i = 0; i < 3; ++i) waits[cornerAt(triangle + i)] = true;
            }
            // The i-th heir belongs to the i-th triangle round the corner. Writing to
            // `m_triangles` leaves `m_around` as it was, so the two stay in step.
            for (std::size_t i = 0; i < heirs.size(); ++i) {
                const std::uint32_t triangle = around(move.from)[i];
                std::replace(&m_triangles[triangle], &m_triangles[triangle] + 3, heirs[i].first, heirs[i].second);
            }
            m_planes[move.to].add(m_planes[move.from]);
            m_edges[move.to].add(m_edges[move.from]);
            any = true;
        }
        return any;
    }

    // Belongs to the `VertexRows` given at the start, which must outlive the surface.
    const std::vector<std::array<float, 11>>& m_looks;
    std::vector<std::uint32_t> m_triangles, m_corner; // of each vertex
    std::vector<Vector3> m_places;                    // of the corners
    std::vector<Planes> m_planes, m_edges;            // that met there in the first surface; of its open edges
    std::vector<std::uint32_t> m_first, m_around;     // see `around`
    const float m_still;
};

} // namespace

std::vector<std::vector<std::uint32_t>> simplerTriangles(VertexRows vertices, std::vector<std::uint32_t> triangles,
                                                         std::span<const float> errors) {
    // `errors` must not be empty and its first must be above zero, as it divides here. An error of
    // 0.16 gives a grain of 0.01, and 1.234 becomes 1.23.
    const float grain = errors.front() / 16;
    for (std::size_t at = 0; at < vertices.bytes.size(); at += vertices.size) {
        float place[3];
        std::memcpy(place, &vertices.bytes[at], sizeof place);
        for (float& part : place) part = std::nearbyint(part / grain) * grain + 0; // no zero below zero
        std::memcpy(&vertices.bytes[at], place, sizeof place);
    }
    // Open edges are held to the smallest error at all levels, however coarse.
    Surface surface(vertices, std::move(triangles), errors.front());
    std::vector<std::vector<std::uint32_t>> levels;
    // The surface is not set back between levels, so the errors have to rise: a smaller one after
    // a larger would get the coarser triangles again.
    for (const float error : errors) {
        surface.simplify(error);
        levels.push_back(surface.triangles());
    }
    return levels;
}

} // namespace stage
