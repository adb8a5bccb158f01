/*
 * Runs timed changes on scene objects. tween() puts each one into a list kept per app, and nothing
 * moves until stepTweens() walks that list, hands every setter its eased way and keeps those that
 * go on. The other functions only wrap tween() with a setter that blends from a start fixed at the
 * call to the target.
 */
#include "stage/scene/tween.h"
#include "stage/device/platform.h"
#include "stage/scene/of_app.h"
#include <utility>

namespace stage {
namespace {

struct Tween final : Stoppable {
    Ref<SceneObject> object;
    double start, seconds;
    std::function<void(float)> set;

    Tween(const Ref<SceneObject>& object, double seconds, std::function<void(float)> set)
        : object(object)
        , start(platform().clock.time)
        , seconds(seconds)
        , set(std::move(set)) {}

    // Answers whether it goes on.
    bool step(double now) {
        if (ended || !object) return false;
        const double linear = seconds > 0 ? (now - start) / seconds : 1;
        // Slows towards the end: halfway in time, 0.5 * (2 - 0.5) gives 0.75 of the way. With no
        // seconds at all, linear is 1 and the first step lands on the target.
        const float way = linear < 1 ? float(linear * (2 - linear)) : 1;
        // Asks for `ended` once more, as the setter itself may have stopped this tween.
        return guard("a tween", [&] { set(way); }) && linear < 1 && !ended;
    }
};

struct Tweens {
    std::vector<std::shared_ptr<Tween>> running;
};

} // namespace

Running tween(const Ref<SceneObject>& object, double seconds, std::function<void(float)> set) {
    return Running(ofApp<Tweens>().running.emplace_back(std::make_shared<Tween>(object, seconds, std::move(set))));
}

Running tweenNumber(const Ref<SceneObject>& object, float from, float to, double seconds,
                    std::function<void(float)> set) {
    return tween(object, seconds, [=, set = std::move(set)](float way) { set(way < 1 ? lerp(from, to, way) : to); });
}

Running tweenScale(const Ref<SceneObject>& object, const Vector3& to, double seconds) {
    return tween(object, seconds, [object, from = object->localScale(), to](float way) {
        object->setLocalScale(way < 1 ? lerp(from, to, way) : to);
    });
}

Running tweenPosition(const Ref<SceneObject>& object, const Vector3& to, double seconds, Snap snap) {
    return tween(object, seconds, [object, from = object->localPosition(), to, snap](float way) {
        const Vector3 at = way < 1 ? lerp(from, to, way) : to;
        const auto whole = [](float part, float) { return stage::round(part); };
        object->setLocalPosition(snap == Snap::toWholeUnits ? at.merged(at, whole) : at);
    });
}

// Empties the list before the loop, so that a tween begun by a setter cannot upset the walk; it
// has its first step in the next call.
void stepTweens() {
    auto& running = ofApp<Tweens>().running;
    for (const auto& tween : std::exchange(running, {})) // setters may begin new ones
        if (tween->step(platform().clock.time))
            running.push_back(tween);
        else
            tween->end();
}

} // namespace stage
