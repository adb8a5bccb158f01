// The pictures of the standard controls and basic shapes, drawn by code.
#pragma once

namespace stage {

// Lets resources find them: "Textures/builtin_images/UISprite", "Textures/Ui/Circle".
void addStandardSprites();

} // namespace stage
