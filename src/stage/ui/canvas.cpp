#include "stage/ui/canvas.h"
#include "stage/device/platform.h"
#include "stage/graphics/camera.h"
#include "stage/scene/of_app.h"
#include "stage/ui/canvas_picture.h"
#include "stage/ui/canvas_scaler.h"

namespace stage {
namespace {

struct Canvases {
    std::vector<Canvas*> on;
};

// Which one is the root may change for all that is nested.
void rearrangeAll() {
    for (Canvas* canvas : Canvas::all()) canvas->picture().rearrange();
}

} // namespace

Canvas::Canvas() = default;
Canvas::~Canvas() = default;

const std::vector<Canvas*>& Canvas::all() { return ofApp<Canvases>().on; }

void Canvas::turnedOn() {
    UiComponent::turnedOn();
    ofApp<Canvases>().on.push_back(this);
    rearrangeAll();
    fit();
}

void Canvas::turnedOff() {
    UiComponent::turnedOff();
    std::erase(ofApp<Canvases>().on, this);
    m_picture = nullptr;
    rearrangeAll();
}

Canvas* Canvas::nearest(const SceneObject& object) {
    for (const SceneObject* at = &object; at; at = at->parent().get())
        if (const auto canvas = at->component<Canvas>(); canvas && canvas->on()) return canvas.get();
    return nullptr;
}

Canvas* Canvas::rootOf(const SceneObject& object) {
    Canvas* root = nullptr;
    for (const SceneObject* at = &object; at; at = at->parent().get())
        if (const auto canvas = at->component<Canvas>(); canvas && canvas->on()) root = canvas.get();
    return root;
}

Ref<Canvas> Canvas::root() const {
    Canvas* const root = object() ? rootOf(*object()) : nullptr;
    return root ? root : const_cast<Canvas*>(this);
}

Ref<Canvas> Canvas::sortedWith() const {
    Ref<Canvas> at = const_cast<Canvas*>(this);
    while (!at->isRoot() && !at->m_overrideSorting) at = nearest(*at->object()->parent());
    return at;
}

bool Canvas::isOverlay() const {
    const auto root = this->root();
    return root->m_mode != CanvasMode::world && (root->m_mode != CanvasMode::camera || !root->m_worldCamera);
}

Ref<Camera> Canvas::pointerCamera() const {
    if (isOverlay()) return {};
    const auto camera = worldCamera();
    return camera ? camera : Camera::main();
}

float Canvas::textPixelsPerUnit() const {
    const auto root = this->root();
    return root->m_mode == CanvasMode::world ? root->m_dynamicPixelsPerUnit : root->m_scaleFactor;
}

CanvasPicture& Canvas::picture() {
    if (!m_picture) m_picture = std::make_unique<CanvasPicture>(*this);
    return *m_picture;
}

// A nested one that is sorted on its own is drawn apart from the masks above it, too.
void Canvas::enterObject(CanvasState& state) {
    if (!m_overrideSorting || state.canvas == this) return;
    state.canvas = this;
    state.masks = 0;
    state.softMask = nullptr;
    state.clip = {};
}

// Its place

void Canvas::fit() {
    if (m_fitting || !on() || !isRoot()) return;
    const auto parent = object()->parent();
    if (parent && !parent->active()) return; // it was nested, and is just being switched off
    m_fitting = true;

    const auto scaler = object()->component<CanvasScaler>();
    const bool scaled = scaler && scaler->on();
    const bool inWorld = m_mode == CanvasMode::world;
    const float factor = scaled && !inWorld ? scaler->factor() : 1;
    const float reference = !scaled   ? 100
                            : inWorld ? scaler->values().referencePixelsPerUnit
                                      : scaler->referencePixelsPerUnit();
    const float dynamic = scaled ? scaler->values().dynamicPixelsPerUnit : 1;
    const bool rescaled =
        factor != m_scaleFactor || reference != m_referencePixelsPerUnit || dynamic != m_dynamicPixelsPerUnit;
    m_scaleFactor = factor;
    m_referencePixelsPerUnit = reference;
    m_dynamicPixelsPerUnit = dynamic;

    if (isOverlay()) {
        const Int2 screen = platform().screen.size();
        cover({float(screen.x), float(screen.y)}, {}, {}, 1);
    } else if (m_mode == CanvasMode::camera) {
        const Camera& camera = *m_worldCamera;
        const SceneObject& eye = *camera.object();
        const Vector2 pixels = camera.pixels().size();
        const float height = camera.orthographic ? 2 * camera.orthographicSize
                                                 : 2 * m_planeDistance * std::tan(camera.fieldOfView / 2 * degree);
        const float unitsPerPixel = pixels.y > 0 ? height / pixels.y : 1;
        const Vector3 lowerLeft = eye.position() + eye.forward() * m_planeDistance -
                                  (eye.right() * pixels.x + eye.up() * pixels.y) * (unitsPerPixel / 2);
        cover(pixels, lowerLeft, eye.rotation(), unitsPerPixel);
    }
    m_fitting = false;
    if (!rescaled) return;
    for (const auto& component : object()->componentsBelow<UiComponent>(true))
        if (component) component->onCanvasChanged();
}

// A screen of so many pixels, which lies in the world.
void Canvas::cover(Vector2 pixels, const Vector3& lowerLeft, const Quaternion& rotation, float unitsPerPixel) {
    rect().setSize(Axis::horizontal, pixels.x / m_scaleFactor);
    rect().setSize(Axis::vertical, pixels.y / m_scaleFactor);

    const auto parent = object()->parent();
    const auto part = [](float whole, float above) { return above == 0 ? 0 : whole / above; };
    const float unit = unitsPerPixel * m_scaleFactor;
    const Vector3 scale = Vector3{unit, unit, unit}.merged(parent ? parent->scale() : Vector3::one, part);
    const Vector2 toPivot = rect().pivot() * pixels * unitsPerPixel;
    const Vector3 position = lowerLeft + rotation * Vector3{toPivot.x, toPivot.y, 0};
    object()->setLocalScale(scale);
    object()->setPlacement(position, rotation);
}

// Values

void Canvas::change(auto& value, const auto& to) {
    if (value == to) return;
    value = to;
    if (!on()) return;
    rearrangeAll();
    fit();
}

void Canvas::setMode(CanvasMode mode) { change(m_mode, mode); }
void Canvas::setWorldCamera(const Ref<Camera>& camera) { change(m_worldCamera, camera); }
void Canvas::setSortingOrder(int order) { change(m_sortingOrder, order); }
void Canvas::setOverrideSorting(bool override) { change(m_overrideSorting, override); }
void Canvas::setPlaneDistance(float distance) { change(m_planeDistance, distance); }
void Canvas::setPixelPerfect(bool perfect) { change(m_pixelPerfect, perfect); }

} // namespace stage
