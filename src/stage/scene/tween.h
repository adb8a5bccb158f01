// Moves something to its new place over scaled seconds, fast at first. It ends exactly on the target, and with its
// object.
#pragma once
#include "stage/scene/running.h"
#include "stage/scene/scene_object.h"
#include <functional>

namespace stage {

// Gives `set` the way done, from 0 to 1, once a frame.
Running tween(const Ref<SceneObject>& object, double seconds, std::function<void(float way)> set);
Running tweenNumber(const Ref<SceneObject>& object, float from, float to, double seconds,
                    std::function<void(float)> set);
Running tweenScale(const Ref<SceneObject>& object, const Vector3& to, double seconds);
enum class Snap { no, toWholeUnits };
Running tweenPosition(const Ref<SceneObject>& object, const Vector3& to, double seconds,
                      Snap snap = Snap::no); // the local one

void stepTweens();

} // namespace stage
