/*
 * Answers which triangle a ray meets first and which place on a mesh is nearest to a point. The
 * constructor copies the usable triangles; the first question sorts them into a tree of boxes, and
 * later ones reuse it. Nodes lie in one array with the left child right behind its parent, so just
 * the right child's index is stored. Both searches skip a box that cannot beat the best find so
 * far.
 */
#include "stage/physics/triangle_tree.h"
#include "stage/core/error.h"
#include <algorithm>

namespace stage {
namespace {

using Triangle = TriangleTree::Triangle;

// A node with this many triangles or fewer is a leaf.
constexpr int fewest = 4;

Bounds boundsOf(const Triangle& t) { return Bounds::between(min(min(t[0], t[1]), t[2]), max(max(t[0], t[1]), t[2])); }

// Works with u and v still multiplied by volume, so misses cost no division. For corners (0,0,0),
// (1,0,0), (0,1,0) and a ray from (0.25,0.25,2) along (0,0,-1): volume is 1, u and v are 0.25, and
// the distance is 2.
float cast(const Triangle& t, const Ray& ray) {
    const Vector3 a = t[1] - t[0], b = t[2] - t[0];
    const Vector3 p = cross(ray.direction, b);
    const float volume = dot(a, p);
    if (!(volume > 0)) return infinity; // its back, or its edge
    const Vector3 from = ray.origin - t[0];
    const float u = dot(from, p);
    if (!(u >= 0 && u <= volume)) return infinity;
    const Vector3 q = cross(from, a);
    const float v = dot(ray.direction, q);
    if (!(v >= 0 && u + v <= volume)) return infinity;
    const float distance = dot(b, q) / volume;
    // Below 0 the triangle lies behind the ray's origin.
    return distance >= 0 ? distance : infinity;
}

Vector3 nearestOn(const Vector3& a, const Vector3& b, const Vector3& point) {
    const Vector3 way = b - a;
    const float size = dot(way, way);
    // Held to the ends: from (0,0,0) to (4,0,0), the point (6,3,0) gives 24 / 16 = 1.5, which
    // becomes 1 and so the end b. Two equal corners give a, without dividing by 0.
    return size > 0 ? a + way * clamp(dot(point - a, way) / size, 0, 1) : a;
}

Vector3 nearestOn(const Triangle& t, const Vector3& point) {
    const Vector3 normal = cross(t[1] - t[0], t[2] - t[0]);
    const float size = dot(normal, normal);
    bool above = size > 0; // the triangle, not just its plane
    // Inside all three edges, the point drops straight onto the plane; otherwise the nearest place
    // is on an edge. A triangle without area goes to the edges too.
    for (int i = 0; i < 3; ++i) above = above && dot(cross(t[(i + 1) % 3] - t[i], point - t[i]), normal) >= 0;
    if (above) return point - normal * (dot(point - t[0], normal) / size);
    Vector3 best = nearestOn(t[2], t[0], point);
    for (int i = 0; i < 2; ++i) {
        const Vector3 other = nearestOn(t[i], t[i + 1], point);
        if (distance(other, point) < distance(best, point)) best = other;
    }
    return best;
}

} // namespace

TriangleTree::TriangleTree(std::span<const Vector3> positions, std::span<const std::uint32_t> indices) {
    // One or two indices left over at the end are ignored: 7 indices make two triangles.
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
        Triangle triangle;
        for (int corner = 0; corner < 3; ++corner) {
            if (indices[i + corner] >= positions.size())
                throw IndexError("a triangle names a position that is missing");
            triangle[corner] = positions[indices[i + corner]];
        }
        const Bounds bounds = boundsOf(triangle);
        // An infinite or undefined corner would spoil the common box and the order that sorting
        // relies on.
        if (!std::isfinite(bounds.center.sum() + bounds.extents.sum())) continue;
        m_bounds = m_triangles.empty() ? bounds : m_bounds.with(bounds);
        m_triangles.push_back(triangle);
    }
}

void TriangleTree::sort() {
    // Having nodes marks the tree as sorted. This moves triangles without a lock, so two threads
    // must not ask a new tree at once.
    if (m_nodes.empty() && !m_triangles.empty()) addNode(0, int(m_triangles.size()));
}

// Covers count triangles from first, at least one, and reorders them within that range. Ten
// triangles split into 5 and 5, then 2 and 3 each: the root is node 0, its left child 1, its right
// child 4.
int TriangleTree::addNode(int first, int count) {
    const auto begin = m_triangles.begin() + first, end = begin + count;
    Bounds bounds = boundsOf(*begin);
    for (auto at = begin; at != end; ++at) bounds = bounds.with(boundsOf(*at));
    const int node = int(m_nodes.size());
    m_nodes.push_back({bounds, first, count});
    if (count <= fewest) return node;

    const Vector3 size = bounds.extents;
    float Vector3::* const axis = size.x >= size.y && size.x >= size.z ? &Vector3::x
                                  : size.y >= size.z                   ? &Vector3::y
                                                                       : &Vector3::z;
    // Three times the middle along the longest axis; the order is the same without dividing.
    const auto place = [axis](const Triangle& t) { return t[0].*axis + t[1].*axis + t[2].*axis; };
    std::ranges::nth_element(begin, begin + count / 2, end, {}, place);
    addNode(first, count / 2);
    const int right = addNode(first + count / 2, count - count / 2);
    // By index, as the calls above may have moved the array. A right of 0 means a leaf, since node
    // 0 is the root and nobody's child.
    m_nodes[node].right = right;
    return node;
}

TriangleTree::Hit TriangleTree::cast(const Ray& ray) {
    Hit nearest;
    sort();
    if (!m_nodes.empty()) cast(m_nodes[0], ray, nearest);
    return nearest;
}

void TriangleTree::cast(const Node& node, const Ray& ray, Hit& nearest) const {
    // A missed box lies at infinity, which is never less.
    if (!(hit(ray, node.bounds) < nearest.distance)) return;
    if (node.right) {
        // Relies on node being the element in m_nodes itself, not a copy. The nearer child goes
        // first, so its hit may rule out the other.
        const Node *first = &node + 1, *second = &m_nodes[node.right];
        if (hit(ray, second->bounds) < hit(ray, first->bounds)) std::swap(first, second);
        cast(*first, ray, nearest);
        cast(*second, ray, nearest);
        return;
    }
    for (int i = node.first; i < node.first + node.count; ++i) {
        // The qualifier is needed: the member functions of the same name hide the free one.
        const float distance = stage::cast(m_triangles[i], ray);
        if (distance < nearest.distance) nearest = {distance, &m_triangles[i]};
    }
}

Vector3 TriangleTree::nearest(const Vector3& point, const Matrix4& placement) {
    sort();
    // Stays the answer when there are no triangles.
    Vector3 best = placement.point(m_bounds.center);
    float shortest = infinity;
    const auto walk = [&](const auto& self, const Node& node) -> void {
        // No triangle can be nearer than the placed box around it, so this skips nothing better.
        if (distance((placement * node.bounds).nearest(point), point) >= shortest) return;
        if (node.right) {
            self(self, *(&node + 1));
            self(self, m_nodes[node.right]);
            return;
        }
        for (int i = node.first; i < node.first + node.count; ++i) {
            Triangle moved = m_triangles[i];
            // Distances are compared after placement, because uneven scale can change which
            // triangle is nearest.
            for (Vector3& corner : moved) corner = placement.point(corner);
            const Vector3 there = nearestOn(moved, point);
            if (const float away = distance(there, point); away < shortest) {
                shortest = away;
                best = there;
            }
        }
    };
    if (!m_nodes.empty()) walk(walk, m_nodes[0]);
    return best;
}

} // namespace stage
