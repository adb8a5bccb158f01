/*
 * Copies the light component of an engine entity onto the stage light of the object that shows it,
 * and places lights and renderers on layers. updateLight finds the object by its id and passes it
 * on with its entity to updateLightObject, which writes the stage light first and its additional
 * data after it. The two layer calls work on ids alone and don't read the entity. An id that shows
 * no object is passed over without an error.
 */
#include "bindings/convert.h"
#include "bindings/environment/classes.h"
#include "render_host/objects/utils.h"
#include "render_host/s_mirel_render_api.h"
#include "stage/graphics/additional_data.h"
#include "stage/graphics/light.h"
#include "stage/graphics/renderer.h"

namespace render_host {

void sMirelRenderApi::updateLightObject(const Object& object, const engine::cGameEntity& entity) {
    const engine::sLightComponent from = entity._sLightComponent();
    const auto light = object->need<stage::Light>();

    const engine::eLightType type = from._lightType();
    // A type that is neither directional nor spot becomes a point light.
    light->type = type == engine::eLightType::kDirection ? stage::LightType::directional
                  : type == engine::eLightType::kSpot    ? stage::LightType::spot
                                                         : stage::LightType::point;
    light->color = engine::convert(from._color());
    light->intensity = from._brightness();
    light->range = from._distance();
    light->spotAngle = from._outerAngle();
    light->innerSpotAngle = from._innerAngle();
    light->bounceIntensity = 0;
    // The shadows of the sun follow the environment.
    if (light->type != stage::LightType::directional) light->shadows = stage::LightShadows(from._shadows());
    light->shadowStrength = from._shadowStrength();
    light->shadowBias = from._depthBias();
    light->shadowNormalBias = from._normalBias();
    light->shadowNearPlane = from._nearPlane();
    light->setEnabled(from._enabled());

    const auto data = stage::additionalData<stage::LightAdditionalData>(*light);
    data->falloffExponent = from.api_getFalloffExponent();
    data->useInverseSquareFallOff = from._useInverseSquareFalloff();
    data->sourceRadius = from._sourceRadius();
    data->specularIntensity = from._specularIntensity();
    data->bakeType = stage::LightAdditionalData::BakeType(from._bakeType());
    data->m_UsePipelineSettings = from._usePipelineSettings();
    // The additional data is switched on and off together with the light itself.
    data->setEnabled(from._enabled());
}

void sMirelRenderApi::updateLight(engine::cGameEntity, int objId) {
    if (const Object object = tryGetRenderGameObject(objId)) updateLightObject(object, Utils::getObject(object));
}

void sMirelRenderApi::updateLightCullingMask(int objId, int space) {
    if (const auto light = Utils::getComponent<stage::Light>(objId))
        light->cullingMask = cullingMaskFromSpace(eSpace(space));
}

void sMirelRenderApi::updateLightingGroup(int objID, int group) {
    const Object object = tryGetRenderGameObject(objID);
    if (!object) return;
    // A group outside the 32 layers goes to the nearest one: -1 becomes 0 and 40 becomes 31.
    const int layer = std::clamp(group, 0, 31);
    // An object with a light gives the layer to that light and is done. Otherwise the layer goes
    // to the renderers of the object and its LOD meshes.
    if (const auto light = object->component<stage::Light>()) return light->setLightingLayer(layer);
    for (const Object& shown : getLodMeshObjectsWithSelf(object))
        if (const auto renderer = shown->component<stage::Renderer>()) renderer->setLightingLayer(layer);
}

} // namespace render_host
