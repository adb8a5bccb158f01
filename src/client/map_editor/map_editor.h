// The scene in which a map of cells is built by hand: all that the scripts of its editor expect.
#pragma once
#include "stage/graphics/camera.h"

namespace client {

inline constexpr const char* mapEditorScene = "MapEditor";
void addMapEditorScene();

// Into any scene with light: a map with some ground, what edits it, and the panels on the screen. The camera gets
// hands.
void addMapEditor(const stage::Ref<stage::Camera>& camera, int width, int height);

} // namespace client
