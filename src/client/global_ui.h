// The canvases on which the app shows its own screens, above everything that a game shows.
#pragma once
#include "ui/sandbox/ui_canvas_impl.h"

namespace client {

// The lowest order of what is not the game's. Signs in the world, too, may lie on top of all else.
inline constexpr int aboveGames = ui::UiCanvasImpl::Top + 1;

// Covers the screen and takes touches. Laid out for a phone held upright or lying: its shorter side has 720 units.
stage::Ref<stage::Canvas> addCanvas(const char* name, int order, const stage::Ref<stage::SceneObject>& parent = {});

void addGlobalUi();

} // namespace client
