/*
 * Turns a camera's values and its object's pose into matrices, and points into other spaces and
 * back. Screen points go by way of viewport points, and those go through view space, where the
 * camera looks along negative z; depths change sign on the way so that they grow forwards. Nothing
 * is cached, so each call follows the present pose, target and viewport.
 */
#include "stage/graphics/camera.h"
#include "stage/device/platform.h"
#include "stage/scene/scene_object.h"

namespace stage {

Ref<Camera> Camera::main() {
    for (Camera* camera : all())
        if (camera->object()->tag == "MainCamera") return camera;
    return {};
}

Rect Camera::pixels() const {
    const Int2 whole = target ? Int2{target->width(), target->height()} : platform().screen.size();
    const auto width = float(whole.x), height = float(whole.y);
    const Vector2 low{clamp(viewport.x, 0, 1) * width, clamp(viewport.y, 0, 1) * height};
    const Vector2 high{clamp(viewport.max().x, 0, 1) * width, clamp(viewport.max().y, 0, 1) * height};
    // Rounds the edges, not the size, so that neighbours sharing an edge neither overlap nor leave
    // a gap: at 101 pixels, halves both use the rounded 50.5.
    return {round(low.x), round(low.y), round(high.x) - round(low.x), round(high.y) - round(low.y)};
}

float Camera::aspect() const {
    if (fixedAspect) return *fixedAspect;
    const Rect area = pixels();
    // An empty area gives 1, which avoids a division by zero.
    return area.width > 0 && area.height > 0 ? area.width / area.height : 1;
}

Matrix4 Camera::view() const { return Matrix4::view(object()->position(), object()->rotation()); }

Matrix4 Camera::projection() const {
    if (fixedProjection) return *fixedProjection;
    if (!orthographic) return Matrix4::perspective(fieldOfView, aspect(), near, far);
    const float height = orthographicSize, width = height * aspect();
    return Matrix4::orthographic(-width, width, -height, height, near, far);
}

Matrix4 Camera::culling() const { return fixedCulling ? *fixedCulling : projection() * view(); }

Vector3 Camera::worldToViewport(const Vector3& point) const {
    // Takes the position off first and then only turns the difference, which keeps small distances
    // exact far from the origin.
    const Vector3 seen = view().vector(point - object()->position()), flat = projection().projected(seen);
    return {flat.x / 2 + 0.5f, flat.y / 2 + 0.5f, -seen.z};
}

Vector3 Camera::viewportToWorld(const Vector3& point) const {
    // The line through all points that show there, walked until the depth is right.
    const Matrix4 back = projection().inverse();
    const Vector2 flat{point.x * 2 - 1, point.y * 2 - 1};
    const Vector3 from = back.projected({flat.x, flat.y, -1}), to = back.projected({flat.x, flat.y, 1});
    // The share of the way from near to far plane: with near 0.3, a depth of 0.3 gives 0 and so
    // the near point itself. Going by z serves perspective and orthographic views alike.
    const Vector3 seen = from + (to - from) * ((-point.z - from.z) / (to.z - from.z));
    return Matrix4::trs(object()->position(), object()->rotation()).point({seen.x, seen.y, -seen.z});
}

Vector3 Camera::worldToScreen(const Vector3& point) const {
    const Vector3 at = worldToViewport(point);
    const Rect area = pixels();
    return {area.x + at.x * area.width, area.y + at.y * area.height, at.z};
}

Vector3 Camera::screenToWorld(const Vector3& point) const {
    const Rect area = pixels();
    return viewportToWorld({(point.x - area.x) / area.width, (point.y - area.y) / area.height, point.z});
}

Ray Camera::screenRay(Vector2 point) const {
    constexpr float away = 1000; // so far that coarse coordinates do not turn it
    const Vector3 start = screenToWorld({point.x, point.y, near});
    return {start, normalized(screenToWorld({point.x, point.y, near + away}) - start)};
}

void Camera::copyFrom(const Camera& other) {
    // Assigns only the values' part, so this camera's place in the list of cameras is left alone.
    static_cast<CameraValues&>(*this) = other;
    object()->setPlacement(other.object()->position(), other.object()->rotation());
    object()->setLocalScale(other.object()->localScale());
}

} // namespace stage
