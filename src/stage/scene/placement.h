// Where an object stands in the space of another.
#pragma once
#include "stage/scene/scene_object.h"

namespace stage {

// Usually it lies below that one. Then the way does not lead through the world, from where nothing comes back that is
// scaled to nothing there.
Matrix4 placementIn(const SceneObject& other, const SceneObject& object);

} // namespace stage
