/*
 * Receives the engine's messages about the surroundings of a scene and turns its vectors and
 * colours into those of the stage. Most go on to the scene's EnvironmentManager, which is looked
 * up anew for each call. The sky light, the sky material and the ambient modes are written
 * straight into the shared stage environment instead, where the manager writes as well, so the
 * later call wins. Water is apart from both: it only changes the mesh of one object.
 */
#include "graphics/presentation/environment_callbacks.h"
#include "bindings/convert.h"
#include "bindings/environment/classes.h"
#include "graphics/presentation/environment_manager.h"
#include "graphics/presentation/water_volume.h"
#include "render_host/materials/material_manager.h"
#include "render_host/objects/utils.h"
#include "stage/graphics/environment.h"

namespace graphics {

using engine::convert;
using stage::AmbientMode;

namespace {

// An error where the scene has none.
EnvironmentManager& manager() { return *EnvironmentManager::Instance(); }

} // namespace

// The light is looked up by its object id, and an id without a light changes nothing. Once the
// manager has it, later calls about colour, strength and direction of the sun act on this light.
void EnvironmentCallbacks::updateSkyLight(engine::cGameEntity, int objId) {
    const auto light = render_host::Utils::getComponent<stage::Light>(objId);
    if (!light) return;
    light->shadows = stage::LightShadows::soft;
    light->shadowNearPlane = 2;
    stage::environment().sun = light;
    manager().setSun(light);
}

void EnvironmentCallbacks::updateSkyMaterial(engine::sMaterialParamSet set) {
    stage::Environment& environment = stage::environment();
    // Assigned before the check, so a set that yields no material takes the sky away, while the
    // reflection stays as it was.
    environment.sky = render_host::MaterialManager::Instance().GetMaterialFromParameterSet_BuildIn(set);
    if (!environment.sky) return;
    // Texture and exposure are read once, here. If the material changes later, the reflection
    // follows only with the next call.
    environment.reflection = environment.sky->texture("_Tex");
    environment.reflectionIntensity = environment.sky->number("_Exposure");
}

void EnvironmentCallbacks::skyAmbientModeChanged(engine::eAmbientMode mode) {
    // A mode other than the three below leaves the current one in force.
    AmbientMode& current = stage::environment().ambientMode;
    if (mode == engine::eAmbientMode::Skybox) current = AmbientMode::sky;
    if (mode == engine::eAmbientMode::Gradient) current = AmbientMode::gradient;
    if (mode == engine::eAmbientMode::Color) current = AmbientMode::color;
}
void EnvironmentCallbacks::skyAmbientModeSkyUpdate(float intensity) {
    stage::environment().ambientIntensity = intensity;
}
// The colours are stored whatever the mode, so they may come before or after the switch to the
// gradient.
void EnvironmentCallbacks::skyAmbientModeGradientUpdate(engine::sHDRColor sky, engine::sHDRColor equator,
                                                        engine::sHDRColor ground) {
    stage::environment().ambientSky = convert(sky);
    stage::environment().ambientEquator = convert(equator);
    stage::environment().ambientGround = convert(ground);
}
// Sets the flat colour alone, whereas updateEnvironmentLight gives its sky colour to the flat
// light and the gradient both.
void EnvironmentCallbacks::skyAmbientModeColorUpdate(engine::sHDRColor ambient) {
    stage::environment().ambientColor = convert(ambient);
}

void EnvironmentCallbacks::updateSkydomeTexture(int mode, int idfront, int idback, int idleft, int idright, int idup,
                                                int iddown) {
    manager().UpdateSkydomeTexture(mode, idfront, idback, idleft, idright, idup, iddown);
}
void EnvironmentCallbacks::updateSkyBoxShaderColor(engine::sColor tint, float H, float S, float V,
                                                   float reflectionIntensity) {
    manager().updateSkyBoxShaderColor(convert(tint), H, S, V, reflectionIntensity);
}
void EnvironmentCallbacks::updateSun(bool sunvisible, float sunangular) { manager().UpdateSun(sunvisible, sunangular); }
void EnvironmentCallbacks::updateSunColor(engine::sColor color) { manager().UpdateSunColor(convert(color)); }
void EnvironmentCallbacks::updateEquatorColor(engine::sHDRColor color) { manager().UpdateEquatorColor(convert(color)); }
void EnvironmentCallbacks::updateGroundColor(engine::sHDRColor color) { manager().UpdateGroundColor(convert(color)); }
void EnvironmentCallbacks::updateSourceType(engine::eSkySourceType type) { manager().UpdateSourceType(type); }
void EnvironmentCallbacks::updateEnvironmentLight(engine::sHDRColor sky, engine::sHDRColor equator,
                                                  engine::sHDRColor ground) {
    manager().UpdateEnvironmentLight(convert(sky), convert(equator), convert(ground));
}
void EnvironmentCallbacks::updateEnvironment(engine::sVector3 euler, float sunStrength, float skyboxStrength,
                                             float reflectProbe) {
    manager().UpdateEnvironment(convert(euler), sunStrength, skyboxStrength, reflectProbe);
}
void EnvironmentCallbacks::updateShadow(float shadowStrength, float shadowDistance) {
    manager().UpdateShadow(shadowStrength, shadowDistance);
}
void EnvironmentCallbacks::updateSceneStyle(int sceneStyle) { manager().UpdateSceneStyle(sceneStyle); }
void EnvironmentCallbacks::updateFog(engine::sFogData data) { manager().UpdateFog(data); }
// Besides switching lights this records the space, which the manager consults when fog data comes.
// It has to come before updateFog for the height fog to suit the new space.
void EnvironmentCallbacks::changeDirectionalLight(engine::eSpaceType space) { manager().ChangeDirectionalLight(space); }
// Only turns the fog switch; it does not record the space.
void EnvironmentCallbacks::changeSpace_Fog(engine::eSpaceType space) { manager().changeSpace_Fog(space); }

// The init record carries the update values too, so no separate update is needed after it.
void EnvironmentCallbacks::initGlobalWind(engine::sGlobalWindInitData data) { manager().InitGlobalWind(data); }
void EnvironmentCallbacks::updateGlobalWind(engine::sGlobalWindUpdateData data) { manager().UpdateGlobalWind(data); }
void EnvironmentCallbacks::initGlobalCloudShadow(engine::sGlobalCloudShadowInitData data) {
    manager().InitGlobalCloudShadow(data);
}
void EnvironmentCallbacks::updateGlobalCloudShadow(engine::sGlobalCloudShadowUpdateData data) {
    manager().UpdateGlobalCloudShadow(data);
}

// Builds a new mesh from size and segment length on each call and puts it in place of the former.
// An object without a mesh holder is passed over.
void EnvironmentCallbacks::updateWaterMesh(int objId, float waterSegmentSize, engine::sVector3 waterSize) {
    if (const auto holder = render_host::Utils::getComponent<stage::MeshHolder>(objId))
        holder->setSharedMesh(WaterVolume{convert(waterSize), waterSegmentSize}.generateMesh());
}

} // namespace graphics
