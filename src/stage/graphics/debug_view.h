// Shows one thing about surfaces in place of their look, to whoever looks for a fault.
#pragma once
#include "stage/core/maths.h"

namespace stage {

enum class DebugMode {
    none,
    depth,
    viewSpaceNormal,
    worldSpaceNormal,
    albedo,
    metallic,
    smoothness,
    additionalLight, // of all but the sun
    reflectionProbe, // as a mirror would show it
    ambientOcclusion,
    radiance, // all light that arrives
    diffuse,
    specular,
    wireframe,
    overdraw, // the brighter, the more lies there
    mipmap,   // red the finest level of the texture, violet a coarse one
    objectId,
};

// Of all cameras. Another number than those is none.
DebugMode debugMode();
void setDebugMode(DebugMode mode);

// What is black, and what is white: 0 and 1 unless somebody wants to tell close values apart.
Vector2 debugRange();
void setDebugRange(Vector2 range);

} // namespace stage
