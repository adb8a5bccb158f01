/*
 * Works out which sun and which ambient light are in force, anew at each call, from the settings
 * of the one environment that the app holds.
 */
#include "stage/graphics/environment.h"
#include "stage/graphics/internal/sky.h"
#include "stage/graphics/light.h"
#include "stage/scene/of_app.h"

namespace stage {

Environment& environment() { return ofApp<Environment>(); }

Ref<Light> Environment::activeSun() const {
    // A chosen sun that is off means no sun at all; the search below does not replace it.
    if (sun) return sun->on() ? sun : nullptr;
    Light* brightest = nullptr;
    // Among equally bright ones the first stays, since only a greater intensity takes over.
    for (Light* light : Light::all())
        if (light->type == LightType::directional && (!brightest || light->intensity > brightest->intensity))
            brightest = light;
    return brightest;
}

SphericalHarmonics Environment::ambient() const {
    switch (ambientMode) {
    case AmbientMode::gradient:
        return SphericalHarmonics::of(toLinear(ambientSky), toLinear(ambientEquator), toLinear(ambientGround));
    case AmbientMode::custom:
        return customAmbient;
    case AmbientMode::sky:
        if (sky && sky->shader()) {
            SphericalHarmonics all = lightOf(sky);
            // The harmonics are linear light, so the intensity is made linear before it scales
            // them.
            for (auto& color : all.at)
                for (float& number : color) number *= toLinear(ambientIntensity);
            return all;
        }
        // Sky mode without a material or its shader joins the plain colour here.
        [[fallthrough]];
    default:
        return SphericalHarmonics::of(toLinear(ambientColor));
    }
}

} // namespace stage
