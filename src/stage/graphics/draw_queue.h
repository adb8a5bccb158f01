// Where renderers put what they look like, for each picture in which they are seen.
#pragma once
#include "stage/graphics/material.h"
#include "stage/graphics/mesh.h"

namespace stage {

class Camera;

class DrawQueue {
public:
    virtual ~DrawQueue() = default;

    // Who is looking. Shadows are drawn for a camera too, but from the light.
    virtual const Camera& camera() const = 0;
    virtual bool forShadows() const = 0;
    // Which way the light goes there, or whoever is looking looks. Its length is 1.
    virtual Vector3 wayAt(const Vector3& point) const = 0;

    // Placement and values are copied.
    virtual void add(const Asset<Mesh>& mesh, int subMesh, const Asset<Material>& material, const Matrix4& placement,
                     const PropertyBlock* block = nullptr) = 0;
};

} // namespace stage
