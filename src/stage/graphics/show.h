// The way from the finished picture to a window.
#pragma once
#include "stage/core/maths.h"

namespace stage {

// Stretches the last finished picture over this part of the window whose context is current; the rest gets black.
void showIn(const Rect& place);

} // namespace stage
