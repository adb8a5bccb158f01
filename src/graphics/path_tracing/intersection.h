// Where a single ray meets boxes and triangles, for questions that the CPU answers.
#pragma once
#include "stage/core/maths.h"

namespace PathTracing::Intersection {

using stage::Vector2;
using stage::Vector3;
using stage::Vector4;

struct Ray {
    Vector3 origin;
    float tmin = 0;
    Vector3 direction;
    float tmax = stage::infinity;
};

// Shaders know them by the same numbers.
enum RayFlag : unsigned {
    RAY_FLAG_NONE = 0,
    RAY_FLAG_FORCE_OPAQUE = 1,
    RAY_FLAG_FORCE_NON_OPAQUE = 2,
    RAY_FLAG_ACCEPT_FIRST_HIT_AND_END_SEARCH = 4,
    RAY_FLAG_SKIP_CLOSEST_HIT_SHADER = 8,
    RAY_FLAG_CULL_BACK_FACING_TRIANGLES = 16,
    RAY_FLAG_CULL_FRONT_FACING_TRIANGLES = 32,
    RAY_FLAG_CULL_OPAQUE = 64,
    RAY_FLAG_CULL_NON_OPAQUE = 128,
    RAY_FLAG_SKIP_TRIANGLES = 256,
    RAY_FLAG_SKIP_PROCEDURAL_PRIMITIVES = 512,
};

struct HitResult {
    stage::Int3 indices;
    Vector2 barycentric;
    float hitT = -1;
    std::int32_t instanceID = 0, primitiveID = 0, materialID = 0;

    bool IsHit() const { return hitT > 0; }
    void SetMiss() { hitT = -1; }
};

// By the first three rows of a matrix.
struct Rows {
    Vector4 r0, r1, r2;

    constexpr Vector3 TransformPoint(const Vector3& v) const {
        return TransformDirection(v) + Vector3{r0.w, r1.w, r2.w};
    }
    constexpr Vector3 TransformDirection(const Vector3& v) const {
        return {dot(v, r0.xyz()), dot(v, r1.xyz()), dot(v, r2.xyz())};
    }
    // Distances stay those of the ray that is given.
    constexpr Ray TransformRay(const Ray& ray) const {
        return {TransformPoint(ray.origin), ray.tmin, TransformDirection(ray.direction), ray.tmax};
    }
};

// Where the ray comes in, or goes out when it starts inside; -1 for a miss.
inline float IntersectBBox(const Ray& ray, const Vector3& invDir, const Vector3& min, const Vector3& max) {
    const Vector3 t1 = (max - ray.origin) * invDir, t0 = (min - ray.origin) * invDir;
    const Vector3 high = stage::max(t0, t1), low = stage::min(t0, t1);
    const float far = std::fmin(std::fmin(high.x, high.y), std::fmin(high.z, ray.tmax));
    const float near = std::fmax(std::fmax(low.x, low.y), std::fmax(low.z, ray.tmin));
    return far >= near ? near > 0 ? near : far : -1;
}

// A hit nearer than `t` replaces it.
inline bool IntersectTriangle(const Ray& ray, const Vector3& v1, const Vector3& v2, const Vector3& v3,
                              Vector2& barycentric, float& t) {
    const Vector3 e1 = v2 - v1, e2 = v3 - v1, p = cross(ray.direction, e2), s = ray.origin - v1, q = cross(s, e1);
    const float det = dot(p, e1), u = dot(s, p) / det, v = dot(ray.direction, q) / det, at = dot(e2, q) / det;
    if (!(u >= 0 && u <= 1 && v >= 0 && u + v <= 1 && at >= ray.tmin && at <= t)) return false;
    barycentric = {u, v};
    t = at;
    return true;
}

} // namespace PathTracing::Intersection
