// What shiny surfaces inside a box reflect.
#pragma once
#include "stage/core/describe.h"
#include "stage/core/maths.h"
#include "stage/graphics/texture.h"
#include "stage/scene/component.h"

namespace stage {

class ReflectionProbe : public Component {
public:
    enum class Mode { baked, realtime, custom };

    Mode mode = Mode::baked;
    int resolution = 128;
    float intensity = 1;
    int importance = 1;
    bool hdr = true;
    bool boxProjection = false;
    Vector3 boxSize{10, 10, 10}, boxCenter;
    Asset<Texture> customTexture; // a cube
    Asset<Texture> bakedTexture;

    // The one in force.
    const Asset<Texture>& texture() const { return mode == Mode::custom ? customTexture : bakedTexture; }

    DESCRIBE(ReflectionProbe, mode, resolution, intensity, importance, hdr, boxProjection, boxSize, boxCenter,
             customTexture, bakedTexture)
};

} // namespace stage
