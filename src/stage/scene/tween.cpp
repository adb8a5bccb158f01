#include "stage/scene/tween.h"
#include "stage/device/platform.h"
#include <utility>

namespace stage {
namespace {

struct Tween {
    Ref<SceneObject> object;
    double start, seconds;
    std::function<void(float)> set;
};
std::vector<Tween> tweens;

} // namespace

void tween(const Ref<SceneObject>& object, double seconds, std::function<void(float)> set) {
    tweens.push_back({object, platform().clock.time, seconds, std::move(set)});
}

void tweenNumber(const Ref<SceneObject>& object, float from, float to, double seconds, std::function<void(float)> set) {
    tween(object, seconds, [=, set = std::move(set)](float way) { set(way < 1 ? lerp(from, to, way) : to); });
}

void tweenScale(const Ref<SceneObject>& object, const Vector3& to, double seconds) {
    tween(object, seconds, [object, from = object->localScale(), to](float way) {
        object->setLocalScale(way < 1 ? lerp(from, to, way) : to);
    });
}

void tweenPosition(const Ref<SceneObject>& object, const Vector3& to, double seconds, Snap snap) {
    tween(object, seconds, [object, from = object->localPosition(), to, snap](float way) {
        const Vector3 at = way < 1 ? lerp(from, to, way) : to;
        const auto whole = [](float part, float) { return stage::round(part); };
        object->setLocalPosition(snap == Snap::toWholeUnits ? at.merged(at, whole) : at);
    });
}

void stepTweens() {
    const double now = platform().clock.time;
    for (Tween& tween : std::exchange(tweens, {})) { // setters may begin new ones
        if (!tween.object) continue;
        const double linear = tween.seconds > 0 ? (now - tween.start) / tween.seconds : 1;
        const bool ends = linear >= 1;
        const float way = ends ? 1 : float(linear * (2 - linear));
        if (guard("a tween", [&] { tween.set(way); }) && !ends) tweens.push_back(std::move(tween));
    }
}

} // namespace stage
