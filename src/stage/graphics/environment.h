// Sky, sun, ambient light and fog: one environment for all scenes. Colours are given as they look.
#pragma once
#include "stage/core/maths.h"
#include "stage/graphics/material.h"
#include "stage/graphics/spherical_harmonics.h"
#include <optional>

namespace stage {

class Light;

enum class AmbientMode { sky, gradient, color, custom };

struct Environment {
    Asset<Material> sky;
    Ref<Light> sun; // none: the brightest directional light

    AmbientMode ambientMode = AmbientMode::sky; // sky without a sky counts as color
    Color ambientSky{0.21f, 0.23f, 0.26f}, ambientEquator{0.11f, 0.13f, 0.13f}, ambientGround{0.05f, 0.04f, 0.04f};
    Color ambientColor{0.21f, 0.23f, 0.26f};
    float ambientIntensity = 1; // of the sky's light alone; as it looks, like a colour
    SphericalHarmonics customAmbient;

    Asset<Texture> reflection; // kept for shaders that mirror it
    float reflectionIntensity = 1;

    bool fog = false;
    Color fogColor{0.5f, 0.5f, 0.5f};
    float fogStart = 0, fogEnd = 300;

    std::optional<float> shadowDistance; // none: as far as the quality of pictures allows

    // The sun in force, none on a dark day.
    Ref<Light> activeSun() const;
    // The ambient light in force. It is the same everywhere but in rooms that have their own, see `ReflectionProbe`.
    SphericalHarmonics ambient() const;
};

Environment& environment();

} // namespace stage
