// The canvases on which the app shows its own screens, above everything that a game shows.
#pragma once
#include "stage/ui/canvas.h"

namespace client {

// Covers the screen and takes touches. Laid out for a phone held upright or lying: its shorter side has 720 units.
stage::Ref<stage::Canvas> addCanvas(const char* name, int order, const stage::Ref<stage::SceneObject>& parent = {});

void addGlobalUi();

} // namespace client
