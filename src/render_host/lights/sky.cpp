// Sky, sun, fog and wind. Most of it is the environment manager's work; here are the settings of the scene itself.
#include "bindings/convert.h"
#include "bindings/environment/classes.h"
#include "graphics/presentation/environment_manager.h"
#include "render_host/materials/material_manager.h"
#include "render_host/objects/utils.h"
#include "stage/graphics/environment.h"

namespace render_host {

using engine::convert;
using stage::AmbientMode;

namespace {

// An error where the scene has none.
graphics::EnvironmentManager& manager() { return *graphics::EnvironmentManager::Instance(); }

} // namespace

// Makes the light under this id the sun, for the stage's environment and for the manager alike. An
// id without a light changes nothing.
void sMirelRenderApi::updateSkyLight(engine::cGameEntity, int objId) {
    const auto light = Utils::getComponent<stage::Light>(objId);
    if (!light) return;
    // updateLightObject passes over the shadows of directional lights, so it doesn't undo this
    // choice when such a light is updated later.
    light->shadows = stage::LightShadows::soft;
    light->shadowNearPlane = 2;
    stage::environment().sun = light;
    manager().setSun(light);
}

// The sky's material also feeds the reflections: its "_Tex" is what is mirrored and its
// "_Exposure" is how strongly.
void sMirelRenderApi::updateSkyMaterial(engine::sMaterialParamSet set) {
    stage::Environment& environment = stage::environment();
    environment.sky = MaterialManager::Instance().GetMaterialFromParameterSet_BuildIn(set);
    // Without a material the sky is empty by now, while the reflection and its intensity stay as
    // they were.
    if (!environment.sky) return;
    environment.reflection = environment.sky->texture("_Tex");
    environment.reflectionIntensity = environment.sky->number("_Exposure");
}

// Writes through a reference into the environment. A mode that matches none of the three leaves
// the current one in place.
void sMirelRenderApi::skyAmbientModeChanged(engine::eAmbientMode mode) {
    AmbientMode& current = stage::environment().ambientMode;
    if (mode == engine::eAmbientMode::Skybox) current = AmbientMode::sky;
    if (mode == engine::eAmbientMode::Gradient) current = AmbientMode::gradient;
    if (mode == engine::eAmbientMode::Color) current = AmbientMode::color;
}
// This and the next two store the values of one ambient mode each. They don't switch to it: that
// is left to skyAmbientModeChanged, so values and mode may come in either order.
void sMirelRenderApi::skyAmbientModeSkyUpdate(float intensity) { stage::environment().ambientIntensity = intensity; }
void sMirelRenderApi::skyAmbientModeGradientUpdate(engine::sHDRColor sky, engine::sHDRColor equator,
                                                   engine::sHDRColor ground) {
    stage::environment().ambientSky = convert(sky);
    stage::environment().ambientEquator = convert(equator);
    stage::environment().ambientGround = convert(ground);
}
void sMirelRenderApi::skyAmbientModeColorUpdate(engine::sHDRColor ambient) {
    stage::environment().ambientColor = convert(ambient);
}

void sMirelRenderApi::updateSkydomeTexture(int mode, int idfront, int idback, int idleft, int idright, int idup,
                                           int iddown) {
    // Six plain numbers in a row: the compiler would not notice two that are swapped, so the order
    // front, back, left, right, up, down must match the manager's.
    manager().UpdateSkydomeTexture(mode, idfront, idback, idleft, idright, idup, iddown);
}
void sMirelRenderApi::updateSkyBoxShaderColor(engine::sColor tint, float H, float S, float V,
                                              float reflectionIntensity) {
    manager().updateSkyBoxShaderColor(convert(tint), H, S, V, reflectionIntensity);
}
// The calls from here on store nothing themselves. Colours and vectors are converted to the
// stage's types, while enums, numbers and the engine's data structs pass as they are. The manager
// is fetched anew for each call and not kept.
void sMirelRenderApi::updateSun(bool sunvisible, float sunangular) { manager().UpdateSun(sunvisible, sunangular); }
void sMirelRenderApi::updateSunColor(engine::sColor color) { manager().UpdateSunColor(convert(color)); }
void sMirelRenderApi::updateEquatorColor(engine::sHDRColor color) { manager().UpdateEquatorColor(convert(color)); }
void sMirelRenderApi::updateGroundColor(engine::sHDRColor color) { manager().UpdateGroundColor(convert(color)); }
void sMirelRenderApi::updateSourceType(engine::eSkySourceType type) { manager().UpdateSourceType(type); }
void sMirelRenderApi::updateEnvironmentLight(engine::sHDRColor sky, engine::sHDRColor equator,
                                             engine::sHDRColor ground) {
    // Takes the same three colours as skyAmbientModeGradientUpdate, which writes them into the
    // stage's environment itself; here they go to the manager.
    manager().UpdateEnvironmentLight(convert(sky), convert(equator), convert(ground));
}
void sMirelRenderApi::updateEnvironment(engine::sVector3 euler, float sunStrength, float skyboxStrength,
                                        float reflectProbe) {
    manager().UpdateEnvironment(convert(euler), sunStrength, skyboxStrength, reflectProbe);
}
void sMirelRenderApi::updateShadow(float shadowStrength, float shadowDistance) {
    manager().UpdateShadow(shadowStrength, shadowDistance);
}
void sMirelRenderApi::updateSceneStyle(int sceneStyle) { manager().UpdateSceneStyle(sceneStyle); }
void sMirelRenderApi::updateFog(engine::sFogData data) { manager().UpdateFog(data); }
// Passes the space on for the directional light; the fog has a call of its own below.
void sMirelRenderApi::changeDirectionalLight(engine::eSpaceType space) { manager().ChangeDirectionalLight(space); }
void sMirelRenderApi::changeSpace_Fog(engine::eSpaceType space) { manager().changeSpace_Fog(space); }

// Wind and cloud shadows come in pairs of calls, with one struct to begin with and another for
// later changes. Their order is not checked here, so it is up to the caller.
void sMirelRenderApi::initGlobalWind(engine::sGlobalWindInitData data) { manager().InitGlobalWind(data); }
void sMirelRenderApi::updateGlobalWind(engine::sGlobalWindUpdateData data) { manager().UpdateGlobalWind(data); }
void sMirelRenderApi::initGlobalCloudShadow(engine::sGlobalCloudShadowInitData data) {
    manager().InitGlobalCloudShadow(data);
}
void sMirelRenderApi::updateGlobalCloudShadow(engine::sGlobalCloudShadowUpdateData data) {
    manager().UpdateGlobalCloudShadow(data);
}

} // namespace render_host
