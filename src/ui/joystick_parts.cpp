#include "ui/joystick_parts.h"
#include "stage/graphics/camera.h"
#include "stage/scene/scene_object.h"

namespace ui {

using stage::Vector2;

stage::Ref<stage::Camera> joystickCamera(const stage::Canvas& canvas) {
    return canvas.mode() == stage::CanvasMode::camera ? canvas.worldCamera() : nullptr;
}

Vector2 JoystickParts::inputAt(Vector2 finger, Vector2 radius, const stage::Canvas& canvas) const {
    if (radius.x <= 0 || radius.y <= 0) return {};
    const auto camera = joystickCamera(canvas);
    const Vector2 middle = stage::worldToScreen(camera.get(), background->object()->position());
    const Vector2 away = (finger - middle) / (radius * canvas.scaleFactor());
    return {axisOptions == AxisOptions::Vertical ? 0 : away.x, axisOptions == AxisOptions::Horizontal ? 0 : away.y};
}

Vector2 JoystickParts::ScreenPointToAnchoredPosition(const stage::RectTransform& base, Vector2 finger,
                                                     const stage::Camera* camera) const {
    const auto point = stage::screenToLocal(base, finger, camera);
    return point ? *point - background->anchorMax() * base.sizeDelta() + base.pivot() * base.sizeDelta() : Vector2();
}

} // namespace ui
