// Each effect that has passes of its own: whether it would change the picture, and how it does.
#pragma once
#include "stage/graphics/internal/post_pass.h"
#include "stage/graphics/post_volume.h"

namespace stage {

bool shows(const LightShaft& effect);
bool shows(const DepthOfField& effect);
bool shows(const RadiaBlur& effect);
bool shows(const Blur& effect);
bool shows(const Water& effect);
bool shows(const Ice& effect);
bool shows(const Glitch& effect);

// Changes the picture in place. The view and the depth that shaders know are those of the camera.
void draw(const LightShaft& effect, const Asset<RenderTarget>& picture);
void draw(const DepthOfField& effect, const Asset<RenderTarget>& picture);
void draw(const RadiaBlur& effect, const Asset<RenderTarget>& picture);
void draw(const Blur& effect, const Asset<RenderTarget>& picture);
void draw(const Water& effect, const Asset<RenderTarget>& picture);
void draw(const Ice& effect, const Asset<RenderTarget>& picture);
void draw(const Glitch& effect, const Asset<RenderTarget>& picture);

// How much of the light from all sides reaches what is opaque, in red; in green, how much of the lamps' does.
Scratch occlusionOf(const AmbientOcclusion& effect, const RenderTarget& depth);

} // namespace stage
