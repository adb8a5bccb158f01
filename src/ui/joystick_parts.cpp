/*
 * Turns a finger's place on the screen into a joystick's input, measured in radii of the
 * background, and into the anchored position that brings the background below the finger.
 */
#include "ui/joystick_parts.h"
#include "stage/graphics/camera.h"
#include "stage/scene/scene_object.h"

namespace ui {

using stage::Vector2;

// On the screen, as the player sees it: whatever stands above the background may be scaled.
Vector2 JoystickParts::inputAt(Vector2 finger, Vector2 radius, const stage::Camera* camera) const {
    const auto onScreen = [&](const stage::Vector3& point) {
        return stage::worldToScreen(camera, background->object()->localToWorld().point(point));
    };
    const Vector2 middle = onScreen({});
    // Projects a point one radius away on each axis, so scaling is included. If 80 pixels make a
    // radius, a finger 40 pixels right of the middle gives (0.5, 0).
    const Vector2 pixels{distance(onScreen({radius.x, 0, 0}), middle), distance(onScreen({0, radius.y, 0}), middle)};
    // A background squeezed to nothing would mean dividing by zero, so it gives no input.
    if (!(pixels.x > 0 && pixels.y > 0)) return {};
    const Vector2 away = (finger - middle) / pixels;
    return {axisOptions == AxisOptions::Vertical ? 0 : away.x, axisOptions == AxisOptions::Horizontal ? 0 : away.y};
}

Vector2 JoystickParts::ScreenPointToAnchoredPosition(const stage::RectTransform& base, Vector2 finger,
                                                     const stage::Camera* camera) const {
    const auto point = stage::screenToLocal(base, finger, camera);
    // Anchored minus local position is the offset that turns a point in the base into an anchored
    // one.
    return point ? background->anchoredPosition() + *point - background->object()->localPosition().xy() : Vector2();
}

} // namespace ui
