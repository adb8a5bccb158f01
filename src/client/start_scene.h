// What stands in the scene when the client starts.
#pragma once
#include "stage/core/ref.h"
#include <functional>

namespace stage {
class SceneObject;
}

namespace client {

inline constexpr const char* startScene = "Start";
// With what `addMore` puts into it.
void addStartScene(std::function<void()> addMore = {});

// Fits how many pixels are drawn to the device, on an object of any scene.
void fitPictures(const stage::Ref<stage::SceneObject>& object);

} // namespace client
