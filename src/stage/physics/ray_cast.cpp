/*
 * Finds where rays meet the colliders that are turned on. Colliders enter a list kept per app when
 * they turn on and leave it when they turn off; castRay and NearColliders go through that list.
 * Collider::cast does the shared work, testing the world box first and then taking the ray into
 * local space, where boxes and meshes answer in their own way. The hit is turned back into world
 * terms there.
 */
#include "stage/physics/ray_cast.h"
#include "stage/physics/triangle_tree.h"
#include "stage/scene/of_app.h"
#include <algorithm>

namespace stage {
namespace {

struct Colliders {
    // Plain pointers that own nothing: turnedOff must take a collider out before it goes.
    std::vector<Collider*> on;
};

bool isOn(const Collider& collider, std::uint32_t layers) {
    const int layer = collider.object()->layer;
    // A layer outside 0 to 31 belongs to no mask, and shifting by it would be undefined. With the
    // mask ~(1u << 2), layer 2 gives 0 and layer 3 gives 1.
    return layer >= 0 && layer <= 31 && (layers >> layer & 1);
}

void keepNearer(std::optional<RayHit>& nearest, const Collider& collider, const Ray& ray, float farthest) {
    // The best distance so far becomes the limit, which spares work on farther colliders. A hit at
    // exactly that distance still comes back, and the strict comparison then keeps the earlier
    // one.
    if (const auto hit = collider.cast(ray, nearest ? nearest->distance : farthest))
        if (!nearest || hit->distance < nearest->distance) nearest = hit;
}

} // namespace

void Collider::turnedOn() { ofApp<Colliders>().on.push_back(this); }
void Collider::turnedOff() { std::erase(ofApp<Colliders>().on, this); }

std::optional<RayHit> Collider::cast(const Ray& ray, float farthest) const {
    const Ray straight{ray.origin, normalized(ray.direction)};
    // A box that is missed lies at infinity, however far the ray goes.
    if (const float near = hit(straight, bounds()); !(near <= farthest) || near == infinity) return {};
    const Matrix4 toLocal = object()->worldToLocal();
    // A local direction that is as long as it comes keeps the distances of the world.
    const Hit hit = castLocally({toLocal.point(straight.origin), toLocal.vector(straight.direction)});
    // In an object scaled by 2, a surface 6 away lies 3 away locally, but the direction is 0.5
    // long there, so the distance is 3 / 0.5 = 6 again. The negated comparison also turns away a
    // distance that is not a number.
    if (!(hit.distance <= farthest) || hit.distance == infinity) return {};
    // Normals go through the transposed inverse, which keeps them upright on surfaces that are
    // scaled unevenly.
    return RayHit{straight.at(hit.distance), normalized(toLocal.transposed().vector(hit.normal)), hit.distance,
                  const_cast<Collider*>(this)};
}

std::optional<RayHit> castRay(const Ray& ray, float farthest, std::uint32_t layers) {
    std::optional<RayHit> nearest;
    for (const Collider* collider : ofApp<Colliders>().on)
        if (isOn(*collider, layers)) keepNearer(nearest, *collider, ray, farthest);
    return nearest;
}

NearColliders::NearColliders(const Bounds& part, std::uint32_t layers) {
    for (const Collider* collider : ofApp<Colliders>().on) {
        if (!isOn(*collider, layers)) continue;
        // The box is kept as it is now; a collider that moves later is still judged by it.
        if (const Bounds bounds = collider->bounds(); bounds.overlaps(part)) m_all.push_back({collider, bounds});
    }
}

std::vector<Ref<Collider>> NearColliders::all() const {
    std::vector<Ref<Collider>> all;
    for (const Near& near : m_all) all.emplace_back(const_cast<Collider*>(near.collider));
    return all;
}

std::optional<RayHit> NearColliders::castRay(const Ray& ray, float farthest) const {
    std::optional<RayHit> nearest;
    const Ray straight{ray.origin, normalized(ray.direction)};
    // Saves the full cast for boxes out of reach. With an infinite limit missed boxes pass too,
    // and Collider::cast drops them.
    for (const auto& [collider, bounds] : m_all)
        if (hit(straight, bounds) <= farthest) keepNearer(nearest, *collider, straight, farthest);
    return nearest;
}

// Boxes

Collider::Hit BoxCollider::castLocally(const Ray& ray) const {
    const Bounds box = localBounds();
    const float distance = hit(ray, box);
    if (!(distance > 0) || distance == infinity) return {};
    // It comes in through the side that it is nearest to.
    const Vector3 in = ray.at(distance) - box.center;
    Hit result{distance, {}};
    float nearest = -infinity;
    // With extents of 1, a ray along +x that enters at (-1, 0.5, 0) has 0 beyond on x and -0.5 on
    // y, so the normal is (-1, 0, 0). Sides that the ray would leave through are passed over.
    for (float Vector3::* axis : {&Vector3::x, &Vector3::y, &Vector3::z}) {
        const float beyond = std::abs(in.*axis) - box.extents.*axis;
        if (!(beyond > nearest) || in.*axis * ray.direction.*axis > 0) continue;
        nearest = beyond;
        result.normal = {};
        result.normal.*axis = ray.direction.*axis > 0 ? -1 : 1;
    }
    return result;
}

Vector3 BoxCollider::nearest(const Vector3& point) const {
    return object()->localToWorld().point(localBounds().nearest(object()->worldToLocal().point(point)));
}

// Meshes

void MeshCollider::setTriangles(std::span<const Vector3> positions, std::span<const std::uint32_t> indices) {
    // Makes a new tree instead of changing the old one, which others may share.
    m_triangles = std::make_shared<TriangleTree>(positions, indices);
}

Bounds MeshCollider::localBounds() const { return m_triangles ? m_triangles->bounds() : Bounds(); }

Collider::Hit MeshCollider::castLocally(const Ray& ray) const {
    const TriangleTree::Hit hit = m_triangles ? m_triangles->cast(ray) : TriangleTree::Hit();
    if (!hit.triangle) return {};
    const auto& [a, b, c] = *hit.triangle;
    // Not of length 1; Collider::cast normalizes it.
    return {hit.distance, cross(b - a, c - a)};
}

Vector3 MeshCollider::nearest(const Vector3& point) const {
    // Without triangles, the object's own position stands in.
    return m_triangles ? m_triangles->nearest(point, object()->localToWorld()) : object()->position();
}

} // namespace stage
