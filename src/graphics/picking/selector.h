// Finds out what is seen in one pixel of the main camera's picture: everything there is drawn once more, in the colour
// of its id. -1 where there is nothing.
#pragma once
#include "render_host/s_mirel_render_api.h"
#include "stage/core/maths.h"

namespace graphics::Selector {

// Among the objects of that space and all groups. Where one of a group is to be ignored, all groups are.
int objectAt(stage::Vector2 screenPoint, render_host::eSpace space, const std::set<int>& ignored);
// Among those in groups alone.
int instanceAt(stage::Vector2 screenPoint);

} // namespace graphics::Selector
