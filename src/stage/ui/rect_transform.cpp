#include "stage/ui/rect_transform.h"
#include "stage/graphics/camera.h"
#include "stage/ui/canvas.h"
#include "stage/ui/canvas_group.h"
#include "stage/ui/canvas_picture.h"
#include "stage/ui/layout.h"
#include <cmath>
#include <utility>

namespace stage {
namespace {

// To the last bit: what is nearly equal would never be announced when it changes in small steps. What is no number
// stays the same, too, or it would be announced for ever.
bool same(float a, float b) { return a == b || (std::isnan(a) && std::isnan(b)); }
bool same(Vector2 a, Vector2 b) { return same(a.x, b.x) && same(a.y, b.y); }

} // namespace

// Its place

void RectTransform::onAdded() {
    // A thing that stands somewhere stays there; in a copy the stored values say where.
    if (!std::exchange(m_known, true)) m_anchoredPosition = object()->localPosition().xy() - anchorPoint();
    place(true);
}

void RectTransform::onParentChanged() {
    const Ref<Canvas> before = m_root;
    markCanvas(true);
    place(false); // who kept its place in the world has heard of its new local one before
    markLayout(*this);
    CanvasGroup::tellBelow(*object());
    if (m_root == before) return;
    // Texts are laid out for its scale, which may also have changed while they were away.
    for (const auto& rect : object()->componentsBelow<RectTransform>(true)) {
        rect->m_root = m_root;
        for (UiComponent* const user : rect->m_users) user->onCanvasChanged();
    }
}

void RectTransform::onChildrenChanged() {
    markCanvas();
    markLayout(*this);
}

// Layouts leave out what is not active.
void RectTransform::turnedOn() { markLayout(*this); }
void RectTransform::turnedOff() { markLayout(*this); }

void RectTransform::onPlaced() {
    if (m_placing) return;
    m_anchoredPosition = object()->localPosition().xy() - anchorPoint();
    markCanvas();
    const Vector2 scale = object()->localScale().xy();
    if (!same(std::exchange(m_scale, scale), scale)) markLayoutForScale(*this);
}

const RectTransform* RectTransform::above() const {
    const auto parent = object()->parent();
    return parent ? parent->component<RectTransform>().get() : nullptr;
}

Vector2 RectTransform::anchorPoint() const {
    const RectTransform* above = this->above();
    if (!above) return {};
    return (m_anchorMin + (m_anchorMax - m_anchorMin) * m_pivot - above->m_pivot) * above->m_size;
}

void RectTransform::place(bool reshaped) {
    if (!object()) return;
    const RectTransform* above = this->above();
    const Vector2 size = m_sizeDelta + (m_anchorMax - m_anchorMin) * (above ? above->m_size : Vector2());
    const Vector2 at = anchorPoint() + m_anchoredPosition;
    reshaped |= !same(size, m_size);
    m_size = size;
    const Vector3 before = object()->localPosition();
    if (!same(before.xy(), at)) {
        m_placing = true;
        object()->setLocalPosition({at.x, at.y, before.z});
        m_placing = false;
    } else if (!reshaped) {
        return;
    }
    markCanvas();
    if (!reshaped) return;
    markLayout(*this);
    // Whoever hears of it may change the tree.
    for (const auto& child : object()->children())
        if (const auto rect = child ? child->component<RectTransform>() : nullptr) rect->place(false);
    for (const Ref<UiComponent> user : std::vector<Ref<UiComponent>>(m_users.begin(), m_users.end())) {
        if (!user || !std::exchange(user->m_hearsOfRect, false)) continue; // what it does inside is no news to it
        guard([&] { return nameOfHook(*user, "onRectChanged"); }, [&] { user->onRectChanged(); });
        if (user) user->m_hearsOfRect = true;
    }
}

void RectTransform::markCanvas(bool anotherRoot) {
    if (m_root) m_root->picture().rearrange();
    if (m_root && !anotherRoot) return;
    m_root = Canvas::rootOf(*object());
    if (m_root) m_root->picture().rearrange();
}

// Stored values

void RectTransform::set(Vector2& value, Vector2 to) {
    if (same(value, to)) return;
    value = to;
    place(&value == &m_pivot);
}

Vector3 RectTransform::anchoredPosition3D() const {
    return {m_anchoredPosition.x, m_anchoredPosition.y, object()->localPosition().z};
}

void RectTransform::setAnchoredPosition3D(const Vector3& position) {
    const Vector3 at = object()->localPosition();
    object()->setLocalPosition({at.x, at.y, position.z});
    setAnchoredPosition(position.xy());
}

void RectTransform::setOffsets(Vector2 min, Vector2 max) {
    const Vector2 size = max - min;
    if (same(size, m_sizeDelta) && same(min, offsetMin())) return;
    m_sizeDelta = size;
    m_anchoredPosition = min + m_pivot * size;
    place(false);
}

void RectTransform::setSize(Axis axis, float size) {
    const RectTransform* above = this->above();
    const Vector2 anchored = (m_anchorMax - m_anchorMin) * (above ? above->m_size : Vector2());
    Vector2 delta = m_sizeDelta;
    along(delta, axis) = size - along(anchored, axis);
    setSizeDelta(delta);
}

void RectTransform::setFromEdge(Axis axis, float distance, float size, float scale) {
    const bool horizontal = axis == Axis::horizontal;
    const float toPivot = horizontal ? distance + size * scale * m_pivot.x : -distance - size * scale * (1 - m_pivot.y);
    bool changed = false;
    const auto write = [&](Vector2& value, float to) {
        changed |= !same(along(value, axis), to);
        along(value, axis) = to;
    };
    write(m_anchorMin, horizontal ? 0 : 1);
    write(m_anchorMax, horizontal ? 0 : 1);
    write(m_sizeDelta, size);
    write(m_anchoredPosition, toPivot);
    if (changed) place(false);
}

void RectTransform::stretch() {
    m_anchorMin = {0, 0};
    m_anchorMax = {1, 1};
    m_anchoredPosition = m_sizeDelta = {};
    place(false);
}

// In space

std::array<Vector3, 4> RectTransform::localCorners() const {
    const Rect r = rect();
    const Vector2 end = r.max();
    return {Vector3{r.x, r.y, 0}, {r.x, end.y, 0}, {end.x, end.y, 0}, {end.x, r.y, 0}};
}

std::array<Vector3, 4> RectTransform::worldCorners() const {
    auto corners = localCorners();
    for (Vector3& corner : corners) corner = object()->localToWorld().point(corner);
    return corners;
}

Ray screenRay(const Camera* camera, Vector2 screenPoint) {
    constexpr float before = 10000; // what stands at z 0
    return camera ? camera->screenRay(screenPoint) : Ray{{screenPoint.x, screenPoint.y, -before}, Vector3::forward};
}

Vector2 worldToScreen(const Camera* camera, const Vector3& point) {
    return camera ? camera->worldToScreen(point).xy() : point.xy();
}

std::optional<Vector3> screenToWorld(const RectTransform& rect, Vector2 screenPoint, const Camera* camera) {
    const Ray ray = screenRay(camera, screenPoint);
    // Below what is stretched, a turned one leans otherwise than its rotation says.
    const Matrix4& placement = rect.object()->localToWorld();
    const Vector3 right = normalized(placement.column(0).xyz()), up = normalized(placement.column(1).xyz());
    const float distance = hit(ray, Plane::through(placement.column(3).xyz(), cross(right, up)));
    if (distance == infinity) return {};
    return ray.at(distance);
}

std::optional<Vector2> screenToLocal(const RectTransform& rect, Vector2 screenPoint, const Camera* camera) {
    const auto point = screenToWorld(rect, screenPoint, camera);
    if (!point) return {};
    const Vector3 scale = rect.object()->scale();
    if (scale.x == 0 || scale.y == 0) return {}; // all of the screen would be one point of it
    return rect.object()->worldToLocal().point(*point).xy();
}

bool containsScreenPoint(const RectTransform& rect, Vector2 screenPoint, const Camera* camera) {
    const auto point = screenToLocal(rect, screenPoint, camera);
    return point && rect.rect().contains(*point);
}

} // namespace stage
