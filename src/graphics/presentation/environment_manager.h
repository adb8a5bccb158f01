// The sky, the sun, the light from all sides, fog, wind and the shadows of clouds, as the engine wants them.
#pragma once
#include "engine_api/records.h"
#include "stage/graphics/light.h"
#include "stage/graphics/material.h"
#include "stage/scene/script.h"
#include <array>

namespace engine {
class sGlobalCloudShadowInitData;
class sGlobalCloudShadowUpdateData;
class sGlobalWindInitData;
class sGlobalWindUpdateData;
} // namespace engine

namespace graphics {

class EnvironmentManager : public stage::Script {
public:
    using Light = stage::Ref<stage::Light>;
    using Texture = stage::Asset<stage::Texture>;

    // The one of the scene; none where no games are shown.
    static stage::Ref<EnvironmentManager> Instance();

    Light m_Sun;          // off until the engine switches it on
    Light ArcheTypeLight; // shines in its place where archetypes are shown

    // Set by the scene.
    stage::Asset<stage::Material> SkyboxMaterial;
    Texture SkyboxFront, SkyboxBack, SkyboxLeft, SkyboxRight, SkyboxUp, SkyboxDown;
    bool m_isFogInit = false; // the scene has a fog of its own, in place of the default one

    // The own sun gives way to one of the engine, and takes over again when that is gone.
    void setSun(const Light& sun);
    void UpdateSunEnable(bool enabled) { sun()->setEnabled(enabled); }
    void UpdateSunColor(const stage::Color& color) { sun()->color = color; }
    void ChangeDirectionalLight(native::eSpaceType space);
    void UpdateEnvironment(const stage::Vector3& euler, float sunStrength, float skyboxStrength, float reflectProbe);
    void UpdateShadow(float shadowStrength, float shadowDistance);
    void UpdateShadowCascade(float x, float y, float z);

    // The own sky.
    void UpdateSkydomeTexture(int mode, int idfront, int idback, int idleft, int idright, int idup, int iddown);
    void UpdateSun(bool sunvisible, float sunangular);
    void updateSkyBoxShaderColor(const stage::Color& color, float H, float S, float V, float reflectionIntensity);

    void UpdateSourceType(native::eSkySourceType sourceType);
    void UpdateEnvironmentLight(const stage::Color& sky, const stage::Color& equator, const stage::Color& ground);
    void UpdateEquatorColor(const stage::Color& color);
    void UpdateGroundColor(const stage::Color& color);
    void UpdateSceneStyle(int sceneStyle);

    void UpdateFog();
    void UpdateFog(const native::sFogData& data);
    void changeSpace_Fog(native::eSpaceType space);

    void InitGlobalWind(const engine::sGlobalWindInitData& data);
    void UpdateGlobalWind(const engine::sGlobalWindUpdateData& data);
    void InitGlobalCloudShadow(const engine::sGlobalCloudShadowInitData& data);
    void UpdateGlobalCloudShadow(const engine::sGlobalCloudShadowUpdateData& data);

    // All is as if no game had been played.
    void endGame();

    void onWake() override { addSuns(); }
    void onStart() override;
    void onDestroy() override;

private:
    void addSuns();
    void showOwnWorld();
    const Light& sun();
    void setFaces(const std::array<Texture, 6>& faces);

    Light m_ownSun;
    stage::Asset<stage::Material> m_runtimeMaterial; // the own sky's
    std::vector<Texture> m_rampTexs;                 // for each style of scenes
    native::eSpaceType m_spaceType{};
};

// Puts the environment of a scene for games into the one that is being built.
stage::Ref<EnvironmentManager> addEnvironment();

} // namespace graphics
