// Values of cameras, lights and probes that only the pipeline reads: components of their own, added when asked for.
#pragma once
#include "stage/core/describe.h"
#include "stage/graphics/spherical_harmonics.h"
#include "stage/scene/scene_object.h"

namespace stage {

class CameraAdditionalData : public Component {
public:
    enum class RenderType { base, overlay }; // an overlay draws on top of what base cameras have drawn
    enum class TransparentShadow { Off, UsePipelineSettings };
    enum class ShadowCascades { none, two, four };

    RenderType renderType = RenderType::base;
    int rendererIndex = -1;      // -1: the default one
    bool postProcessing = false; // in a texture too; what it draws to the screen always has it
    bool overrideShadowDistance = false;
    float shadowDistance = 50;
    bool overrideShadowCascade = false;
    ShadowCascades shadowCascadeOption = ShadowCascades::none;
    float shadowCascade2Split = 0.25f;
    Vector3 shadowCascade4Split{0.067f, 0.2f, 0.467f};
    bool overrideShadowResolutionFactor = false;
    float shadowResolutionFactor = 1;
    TransparentShadow m_TransparentShadow = TransparentShadow::UsePipelineSettings;

    DESCRIBE(CameraAdditionalData, renderType, rendererIndex, postProcessing, overrideShadowDistance, shadowDistance,
             overrideShadowCascade, shadowCascadeOption, shadowCascade2Split, shadowCascade4Split,
             overrideShadowResolutionFactor, shadowResolutionFactor, m_TransparentShadow)
};

class LightAdditionalData : public Component {
public:
    enum class BakeType { realtime, mixed, baked };

    BakeType bakeType = BakeType::realtime;
    bool useInverseSquareFallOff = true;
    float falloffExponent = 1;
    float specularIntensity = 1;
    float sourceRadius = 0;
    bool m_UsePipelineSettings = true;

    DESCRIBE(LightAdditionalData, bakeType, useInverseSquareFallOff, falloffExponent, specularIntensity, sourceRadius,
             m_UsePipelineSettings)
};

// The box of a probe may have a light of its own, in place of the environment's ambient light. Colours are given as
// they look.
class ReflectionProbeAdditionalData : public Component {
public:
    enum class EnvironmentLightType { reflectionProbe, gradient, color };

    float blend = 0; // how far outside the box it still shows, ever less
    EnvironmentLightType environmentLightType = EnvironmentLightType::reflectionProbe;
    float environmentLightIntensity = 1;
    Color skyColor, equatorColor, groundColor; // gradient
    Color ambientColor;                        // color
    SphericalHarmonics sphericalHarmonics;     // reflectionProbe; while there are none, it has no light of its own

    DESCRIBE(ReflectionProbeAdditionalData, blend, environmentLightType, environmentLightIntensity, skyColor,
             equatorColor, groundColor, ambientColor, sphericalHarmonics)
};

template <class Data> Ref<Data> additionalData(const Component& component) {
    SceneObject& object = *component.object();
    const Ref<Data> data = object.component<Data>();
    return data ? data : object.add<Data>();
}

} // namespace stage
