// What the engine says of sky, sun, fog, wind and lakes.
#pragma once
#include "bridge/callback.h"

namespace graphics {

// Static entry points without state of their own, through which the engine drives the look of the
// surroundings. Each takes plain values, records or ids, and passes them to the scene's manager,
// the stage environment or, for water, the object named by its id. Wind and cloud shadows come in
// pairs: the init call sets textures and constants, the update call the values that change
// afterwards.
struct EnvironmentCallbacks {
    static void updateSkyLight(engine::cGameEntity entity, int objId);
    static void updateSkyMaterial(engine::sMaterialParamSet set);
    static void skyAmbientModeChanged(engine::eAmbientMode mode);
    static void skyAmbientModeSkyUpdate(float intensity);
    static void skyAmbientModeGradientUpdate(engine::sHDRColor sky, engine::sHDRColor equator,
                                             engine::sHDRColor ground);
    static void skyAmbientModeColorUpdate(engine::sHDRColor ambient);
    // Mode 1 shows the scene's default pictures and ignores the ids, mode 2 shows the six ids, and
    // other modes change nothing.
    static void updateSkydomeTexture(int mode, int idfront, int idback, int idleft, int idright, int idup, int iddown);
    static void updateSkyBoxShaderColor(engine::sColor tint, float H, float S, float V, float reflectionIntensity);
    static void updateSun(bool sunvisible, float sunangular);
    static void updateSunColor(engine::sColor color);
    static void updateEquatorColor(engine::sHDRColor color);
    static void updateGroundColor(engine::sHDRColor color);
    static void updateSourceType(engine::eSkySourceType type);
    static void updateEnvironmentLight(engine::sHDRColor sky, engine::sHDRColor equator, engine::sHDRColor ground);
    static void updateEnvironment(engine::sVector3 euler, float sunStrength, float skyboxStrength, float reflectProbe);
    static void updateShadow(float shadowStrength, float shadowDistance);
    // An index into the manager's list of styles, 0 to 8; others are ignored.
    static void updateSceneStyle(int sceneStyle);
    static void updateFog(engine::sFogData data);
    static void changeDirectionalLight(engine::eSpaceType space);
    static void changeSpace_Fog(engine::eSpaceType space);
    static void initGlobalWind(engine::sGlobalWindInitData data);
    static void updateGlobalWind(engine::sGlobalWindUpdateData data);
    static void initGlobalCloudShadow(engine::sGlobalCloudShadowInitData data);
    static void updateGlobalCloudShadow(engine::sGlobalCloudShadowUpdateData data);
    static void updateWaterMesh(int objId, float waterSegmentSize, engine::sVector3 waterSize);
};

} // namespace graphics
