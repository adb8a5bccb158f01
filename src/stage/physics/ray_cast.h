// Rays against the colliders of the scene. Nothing here moves bodies.
#pragma once
#include "stage/core/describe.h"
#include "stage/scene/scene_object.h"
#include <optional>
#include <span>
#include <vector>

namespace stage {

class Collider;
class TriangleTree;

struct RayHit {
    Vector3 point, normal;
    float distance = 0;
    Ref<Collider> collider;
};

// Surfaces are hit from outside only: a ray that begins in a box leaves it unseen.
class Collider : public Component {
public:
    bool isTrigger = false; // others go through it, see contacts.h; rays hit it all the same

    std::optional<RayHit> cast(const Ray& ray, float farthest = infinity) const;
    // In the world. The point itself when it lies in a box.
    virtual Vector3 nearest(const Vector3& point) const = 0;
    Bounds bounds() const { return object()->localToWorld() * localBounds(); }

protected:
    struct Hit {
        float distance = infinity; // in lengths of the ray's direction
        Vector3 normal;
    };
    virtual Bounds localBounds() const = 0;
    virtual Hit castLocally(const Ray& ray) const = 0;

    void turnedOn() override;
    void turnedOff() override;

    DESCRIBE(Collider, isTrigger)
};

// The nearest hit on all that are on. Unless told otherwise, the layer "Ignore Raycast" is left out.
std::optional<RayHit> castRay(const Ray& ray, float farthest = infinity, std::uint32_t layers = ~(1u << 2));

// The colliders in one part of the scene, for many rays there: finding them asks all, and a scene may have thousands.
// For use at once, as they may go.
class NearColliders {
public:
    NearColliders(const Bounds& part, std::uint32_t layers);

    bool empty() const { return m_all.empty(); }
    std::vector<Ref<Collider>> all() const;
    std::optional<RayHit> castRay(const Ray& ray, float farthest = infinity) const;

private:
    struct Near {
        const Collider* collider;
        Bounds bounds;
    };
    std::vector<Near> m_all;
};

class BoxCollider : public Collider {
public:
    Vector3 center, size = Vector3::one;

    Vector3 nearest(const Vector3& point) const override;

protected:
    Bounds localBounds() const override { return {center, size / 2}; }
    Hit castLocally(const Ray& ray) const override;

    DESCRIBE(BoxCollider, base(Collider), center, size)
};

class MeshCollider : public Collider {
public:
    // Clockwise is the outside. Copies are kept and shared, but sorted only once a ray comes near. An index past the
    // positions is an error.
    void setTriangles(std::span<const Vector3> positions, std::span<const std::uint32_t> indices);

    Vector3 nearest(const Vector3& point) const override;

protected:
    Bounds localBounds() const override;
    Hit castLocally(const Ray& ray) const override;

private:
    std::shared_ptr<TriangleTree> m_triangles;

    DESCRIBE(MeshCollider, base(Collider), m_triangles)
};

} // namespace stage
