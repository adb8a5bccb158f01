// An environment as avatar scenes bring it, in their JSON. Colours are r, g, b and sometimes a.
#pragma once
#include "stage/core/describe.h"
#include <vector>

namespace graphics {

// Plain data without checks of its own. Each member stands twice, once as a field and once in the
// `DESCRIBE` list, so one that is added or renamed has to change in both places.
struct SkyParam {
    using Floats = std::vector<float>;

    // Numbers start at 0, so one that was not filled in looks the same as a 0 that was given.
    float timeOfDay = 0, skyMieG = 0, skyMieScale = 0, skyExposure = 0, sunSize = 0, sunLightIntensity = 0;
    // Lists start empty and have no fixed length. Check the size before taking a component, above
    // all the fourth.
    Floats sunLightColor, sunCorrectCol;
    float sunCorrectIns = 0;
    Floats sunGlowColor;
    float sunGlowIns = 0, moonSize = 0;
    Floats moonCorrectCol;
    float moonCorrectIns = 0, outerSpaceIntensity = 0;
    Floats skyInscatterBaseColor, zenithColor, horizonColor, bottomColor;
    float horizonFallOff = 0, lightShadowStrength = 0, skyReflectionIntensity = 0;
    // Not colours, though of the same type: angles and direction sizes, whose length nothing here
    // enforces either.
    Floats sunEuler, moonEuler, sunDirectionSize, moonDirectionSize;
    Floats envorientLight_sky, envorientLight_equator, envorientLight_ground;
    float shadowDistance = 0, fogEnd = 0, fogStart = 0;
    Floats fogColor;
    float heightFogDensity = 0, heightFallOff = 0, heightFogOffset = 0, heightFogStartRadius = 0, heightFogFade = 0;
    float heightFogEndRadius = 0, heightFogScattering = 0, heightFogScatteringIntensity = 0;
    Floats heightFogColor;

    DESCRIBE(SkyParam, timeOfDay, skyMieG, skyMieScale, skyExposure, sunSize, sunLightIntensity, sunLightColor,
             sunCorrectCol, sunCorrectIns, sunGlowColor, sunGlowIns, moonSize, moonCorrectCol, moonCorrectIns,
             outerSpaceIntensity, skyInscatterBaseColor, zenithColor, horizonColor, bottomColor, horizonFallOff,
             lightShadowStrength, skyReflectionIntensity, sunEuler, moonEuler, sunDirectionSize, moonDirectionSize,
             envorientLight_sky, envorientLight_equator, envorientLight_ground, shadowDistance, fogEnd, fogStart,
             fogColor, heightFogDensity, heightFallOff, heightFogOffset, heightFogStartRadius, heightFogFade,
             heightFogEndRadius, heightFogScattering, heightFogScatteringIntensity, heightFogColor)
};

} // namespace graphics
