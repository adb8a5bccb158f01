/*
 * Keeps the stage environment, the own sky material and the global shader properties in step with
 * what the engine asks for. On waking it makes two lights, on starting it loads the ramps and
 * shows a default world, and endGame returns to that world. In between, each update writes its
 * values at once; little is stored here but the lights, the sky material and the current space.
 * Helpers then derive what depends on several values: whether shaders need the air effects, and
 * how wind and clouds drift. They read the global properties back, so the inputs must be set
 * before they run.
 */
#include "graphics/presentation/environment_manager.h"
#include "bindings/convert.h"
#include "bindings/environment/classes.h"
#include "render_host/textures/platform_texture_container.h"
#include "settings/setting.h"
#include "stage/core/log.h"
#include "stage/device/platform.h"
#include "stage/graphics/environment.h"
#include "stage/graphics/pipeline_settings.h"
#include "stage/graphics/shader_globals.h"
#include "stage/scene/resources.h"
#include "stage/scene/scenes.h"

namespace graphics {
namespace {

using engine::convert;
using engine::eSpaceType;
using stage::AmbientMode;
using stage::Color;
using stage::globalProperties;
using stage::Vector3;
using stage::Vector4;

// The position is the number the engine sends and the name is that of the ramp's asset, so order
// and spelling both matter: style 3 loads Textures/Ramp/kAutumn.
constexpr const char* styles[] = {"kDefault", "kSpring", "kSummer", "kAutumn",     "kWinter",
                                  "kDay",     "kNight",  "kSwamp",  "kContrastAid"};

// The fourth component is 0, as for a direction, which moving the origin does not change.
Vector4 direction(const stage::Vector3& v) { return {v.x, v.y, v.z, 0}; }
Color opaque(const float (&rgb)[3]) { return {rgb[0], rgb[1], rgb[2]}; }

stage::Asset<stage::Texture> shown(int id) { return render_host::PlatformTextureContainer::Instance().findTexture(id); }
// Shaders leave out what the game does not ask for: the ramps of styles, low fog, the shadows of clouds.
void showAir() {
    const stage::PropertyBlock& globals = globalProperties();
    const auto ramp = globals.texture("_Ramp");
    // Told by the name of the asset, so the default ramp must be called like the first style.
    const bool isTinted = ramp && ramp->name != styles[0]; // which is white
    // One of the three is enough. Whoever changes the ramp, the fog density or the cloud strength
    // has to call this again, or the keyword stays as it was.
    stage::setGlobalKeyword("_WORLD_AIR", isTinted || globals.vector("heightFogParameter").x > 0 ||
                                              globals.number("_CloudNoiseShadowStrength") > 0);
}
// One that the engine has not sent leaves things as they are.
void setGlobalTexture(const char* property, int id) {
    if (const auto texture = shown(id)) globalProperties().set(property, texture);
}

// Shaders count from the time how far a picture has drifted. One that changes its speed goes on from where it is.
void setDrift(const char* property, float speed) {
    // In a drift vector x and y hold the offsets at time 0, z and w the speeds along the two axes
    // of the picture.
    const Vector4 wind = globalProperties().vector("_WindDirection"), before = globalProperties().vector(property);
    const float now = float(stage::platform().clock.time);
    const auto along = [&](float start, float formerSpeed, float part) {
        // A product that is infinite or not a number would spoil the stored offset for good, so it
        // counts as standing still.
        const float velocity = std::isfinite(part * speed) ? part * speed : 0;
        // Chooses the start so that old and new motion meet now. With start 0.25, speed going from
        // 0.1 to 0.3 and time 10, the picture stood at 1.25; the new start is -1.75, and -1.75 + 3
        // is 1.25 again.
        const float from = start + (formerSpeed - velocity) * now;
        // Whole turns of a repeating picture do not show, so only the fraction is kept: -1.75
        // becomes 0.25. This also keeps the number small.
        return std::pair(std::isfinite(from) ? from - std::floor(from) : 0, velocity);
    };
    const auto [x, speedX] = along(before.x, before.z, wind.x);
    // The picture lies on the ground, so its second axis follows the wind's z; the wind's height
    // is left out.
    const auto [y, speedY] = along(before.y, before.w, wind.z);
    // With both speeds unchanged the start comes out the same, and nothing needs to be written.
    if (speedX != before.z || speedY != before.w) globalProperties().set(property, Vector4{x, y, speedX, speedY});
}
void driftOn() {
    const stage::PropertyBlock& globals = globalProperties();
    setDrift("_WindDrift", globals.number("_WindTexOffsetSpeed"));
    // The clouds' speed is a product of two globals that different calls set, so both are read
    // back here. Wind and clouds also share the wind direction, which is why either update
    // refreshes both drifts.
    setDrift("_CloudDrift", globals.number("_CloudShadowTexOffsetSpeed") * globals.number("_CloudShadowMoveSpeedMult"));
}

} // namespace

stage::Ref<EnvironmentManager> EnvironmentManager::Instance() {
    struct Found {
        stage::Ref<EnvironmentManager> manager;
    };
    auto& manager = stage::ofApp<Found>().manager;
    // Searches only while nothing is held. A manager that went with its scene is replaced by the
    // next one, and while there is none each call searches again.
    if (!manager) manager = stage::findComponent<EnvironmentManager>();
    return manager;
}

// Without the sky material or one of the six faces it stops early, and no sky is set up.
void EnvironmentManager::onStart() {
    if (!SkyboxMaterial) return stage::logError("Skybox Material is null");
    if (!(SkyboxFront && SkyboxBack && SkyboxLeft && SkyboxRight && SkyboxUp && SkyboxDown))
        return stage::logError("Default Skybox Texture is null");
    for (const std::string style : styles) {
        // A ramp that fails to load still takes its place in the list, or all later styles would
        // move down by one.
        const Texture& ramp = m_rampTexs.emplace_back(stage::loadAsset<stage::Texture>("Textures/Ramp/" + style));
        if (ramp)
            ramp->wrap = stage::Wrap::clamp;
        else
            stage::logError("Ramp texture is null > {0}", style);
    }
    // Comes after the ramps are loaded, since it picks style 0 from them.
    showOwnWorld();
}

// Both lights are made on waking, as children of this object and switched off. They have to exist
// before onStart, where the sky material takes the sun's direction.
void EnvironmentManager::addSuns() {
    const auto light = [this](const char* name) {
        const auto sun = stage::newObject(name, object());
        sun->setLocalRotation(stage::Quaternion::euler(50, -30, 0));
        const auto made = sun->add<stage::Light>();
        made->type = stage::LightType::directional;
        made->shadows = stage::LightShadows::soft;
        made->setEnabled(false);
        return made;
    };
    m_Sun = m_ownSun = light("Sun");
    ArcheTypeLight = light("ArcheTypeLight");
}

void EnvironmentManager::showOwnWorld() {
    // A copy, so that later changes do not reach the scene's own material, from which the next
    // world is made.
    m_runtimeMaterial = SkyboxMaterial->copy();
    m_runtimeMaterial->set("_SunDir", direction(m_Sun->object()->forward()));
    // Clears the whole environment first, including a sun or sky that the engine put there;
    // whatever is to last must be set after this line.
    stage::Environment& environment = stage::environment() = {};
    environment.sky = m_runtimeMaterial;
    environment.ambientMode = AmbientMode::gradient;
    environment.fog = true;
    settings::Setting::recoveryRenderSetting();

    m_spaceType = eSpaceType::kDefaultSpace;
    // Global properties keep what a game wrote until someone overwrites them, so those that matter
    // are put back one by one.
    stage::PropertyBlock& globals = globalProperties();
    globals.set("_FogEnable", 1);
    globals.set("_WindDirection", direction(Vector3::right));
    globals.set("_CloudShadowMoveSpeedMult", 1.f);
    // Without these, whatever else was said of wind, clouds and low fog does not count.
    globals.set("_BendStrength", 0);
    globals.set("_CloudNoiseShadowStrength", 0);
    globals.set("heightFogParameter", Vector4());
    // Last, because it also works out the air keyword from the fog and cloud values cleared just
    // above.
    UpdateSceneStyle(0);
}

void EnvironmentManager::endGame() {
    // Destroys the lights made here, not m_Sun, which may belong to the engine.
    for (const Light& light : {m_ownSun, ArcheTypeLight}) stage::destroy(light->object());
    // Renews m_Sun, which showOwnWorld reads.
    addSuns();
    showOwnWorld();
}

void EnvironmentManager::onDestroy() {
    // A sky that someone else has put there since is left alone.
    if (stage::environment().sky == m_runtimeMaterial) stage::environment().sky = nullptr;
}

// ---- The sun

const EnvironmentManager::Light& EnvironmentManager::sun() {
    // Checked at each use, because the engine's light can vanish with its object at any time.
    if (!m_Sun) m_Sun = m_ownSun;
    return m_Sun;
}

void EnvironmentManager::setSun(const Light& sun) {
    // Passing the own sun itself must not put it out, hence the comparison. The new light is not
    // switched on here.
    if (m_ownSun && m_ownSun != sun) m_ownSun->setEnabled(false);
    m_Sun = sun;
}

void EnvironmentManager::ChangeDirectionalLight(eSpaceType space) {
    // Stored even for spaces that leave the lights alone, since UpdateFog asks for it. For the two
    // below exactly one of the lights shines.
    m_spaceType = space;
    if (space != eSpaceType::kDefaultSpace && space != eSpaceType::kArchetypeSpace) return;
    sun()->setEnabled(space == eSpaceType::kDefaultSpace);
    ArcheTypeLight->setEnabled(space == eSpaceType::kArchetypeSpace);
}

void EnvironmentManager::UpdateEnvironment(const stage::Vector3& euler, float sunStrength, float skyboxStrength,
                                           float) {
    // The call to sun() also repairs m_Sun if its light is gone, so the lines below can use m_Sun
    // directly.
    sun()->object()->setLocalRotation(stage::Quaternion::euler(euler));
    // Under a flat light, a sun below the horizon casts none.
    const bool shadows = stage::environment().ambientMode != AmbientMode::color || euler.x > 0;
    m_Sun->shadows = shadows ? stage::LightShadows::soft : stage::LightShadows::none;
    m_Sun->intensity = sunStrength;
    // Taken after the turn above, so that the sun in the sky stands where the light comes from.
    m_runtimeMaterial->set("_SunDir", direction(m_Sun->object()->forward()));
    m_runtimeMaterial->set("_Exposure", skyboxStrength);
}

void EnvironmentManager::UpdateShadow(float shadowStrength, float shadowDistance) {
    sun()->shadowStrength = shadowStrength;
    // Negative distances, and those that are not a number, fail the comparison and become 0.
    stage::environment().shadowDistance = shadowDistance > 0 ? shadowDistance : 0;
}

void EnvironmentManager::UpdateShadowCascade(float x, float y, float z) {
    stage::PipelineSettings::inForce().shadowCascade4Split = {x, y, z};
}

// ---- The sky

void EnvironmentManager::setFaces(const std::array<Texture, 6>& faces) {
    // Front, back, left, right, up, down: callers must list the faces in this same order.
    constexpr const char* properties[] = {"_FrontTex", "_BackTex", "_LeftTex", "_RightTex", "_UpTex", "_DownTex"};
    for (int i = 0; i < 6; ++i) {
        // Clamped so that filtering at the rim of a face does not blend in its opposite edge and
        // show a seam.
        if (faces[i]) faces[i]->wrap = stage::Wrap::clamp;
        m_runtimeMaterial->set(properties[i], faces[i]);
    }
}

void EnvironmentManager::UpdateSkydomeTexture(int mode, int idfront, int idback, int idleft, int idright, int idup,
                                              int iddown) {
    if (mode == 1) setFaces({SkyboxFront, SkyboxBack, SkyboxLeft, SkyboxRight, SkyboxUp, SkyboxDown});
    // An id without a texture leaves its face empty here; the former picture is not kept.
    if (mode == 2) setFaces({shown(idfront), shown(idback), shown(idleft), shown(idright), shown(idup), shown(iddown)});
}

void EnvironmentManager::UpdateSun(bool sunvisible, float sunangular) {
    m_runtimeMaterial->set("_SunIntensity", sunvisible ? 1 : 0);
    // The wider the sun, the smaller the number: 0.5 gives 4000. The floor of 0.1 limits it to
    // 20000 and avoids dividing by 0.
    m_runtimeMaterial->set("_SunAngularSize", 2000 / std::max(0.1f, sunangular));
}

void EnvironmentManager::updateSkyBoxShaderColor(const Color& color, float H, float S, float V, float) {
    m_runtimeMaterial->set("_Tint", color);
    m_runtimeMaterial->set("_H", H);
    m_runtimeMaterial->set("_S", S);
    m_runtimeMaterial->set("_V", V);
}

// ---- The light from all sides

void EnvironmentManager::UpdateSourceType(engine::eSkySourceType sourceType) {
    // Other source types leave the mode as it is.
    if (sourceType == engine::eSkySourceType::Gradient) stage::environment().ambientMode = AmbientMode::gradient;
    if (sourceType == engine::eSkySourceType::Color) stage::environment().ambientMode = AmbientMode::color;
}

void EnvironmentManager::UpdateEnvironmentLight(const Color& sky, const Color& equator, const Color& ground) {
    stage::environment().ambientSky = stage::environment().ambientColor = sky; // for both kinds of light
    UpdateEquatorColor(equator);
    UpdateGroundColor(ground);
}
void EnvironmentManager::UpdateEquatorColor(const Color& color) { stage::environment().ambientEquator = color; }
void EnvironmentManager::UpdateGroundColor(const Color& color) { stage::environment().ambientGround = color; }

void EnvironmentManager::UpdateSceneStyle(int sceneStyle) {
    // Before the ramps are loaded the list is empty, so each style is ignored then.
    if (sceneStyle < 0 || sceneStyle >= int(m_rampTexs.size())) return;
    globalProperties().set("_Ramp", m_rampTexs[sceneStyle]);
    showAir();
}

// ---- Fog

void EnvironmentManager::UpdateFog() {
    if (m_isFogInit) return;
    stage::Environment& environment = stage::environment();
    // Touches only the fog by distance; the height fog keeps its values.
    environment.fogColor = {0.75f, 0.75f, 0.75f};
    environment.fogStart = 100;
    environment.fogEnd = 300;
}

void EnvironmentManager::UpdateFog(const engine::sFogData& data) {
    stage::Environment& environment = stage::environment();
    environment.fogColor = opaque(data.fogColor);
    environment.fogStart = data.fogStart;
    // Linear fog divides by the distance between start and end, so equal values are set apart: 50
    // and 50 become 50 and 50.01.
    environment.fogEnd = stage::approximately(data.fogStart, data.fogEnd) ? data.fogStart + 0.01f : data.fogEnd;

    // Density 0 takes the height fog out where archetypes are shown. The data is not kept, so a
    // change of space has its effect with the next data.
    const float density = m_spaceType == eSpaceType::kArchetypeSpace ? 0 : data.heightFogDensity;
    const float scattering = data.heightFogScattering;
    stage::PropertyBlock& globals = globalProperties();
    // The density has to stay in x, where showAir looks for it.
    globals.set("heightFogParameter",
                Vector4{density, 1 / data.heightFallOff, data.heightFogOffset, data.heightFogStartRadius});
    globals.set("heightFogFadeEnd", Vector4{data.heightFogFade, data.heightFogEndRadius, 0, 0});
    globals.set("heightFogColor", opaque(data.heightFogColor));
    // Worked out once here instead of in the shaders: a scattering of 0.5 is passed as 0.5 and
    // 0.25.
    globals.set("heightFogScattering",
                Vector4{scattering, scattering * scattering, data.heightFogScatteringIntensity / (4 * stage::pi), 0});
    showAir();
}

void EnvironmentManager::changeSpace_Fog(eSpaceType space) {
    // Spaces other than these two leave the switch as it is.
    if (space == eSpaceType::kDefaultSpace) globalProperties().set("_FogEnable", 1);
    if (space == eSpaceType::kArchetypeSpace) globalProperties().set("_FogEnable", 0);
}

// ---- Wind and clouds

void EnvironmentManager::InitGlobalWind(const engine::sGlobalWindInitData& data) {
    setGlobalTexture("_WindRandomTex", data.windNoiseTex());
    setGlobalTexture("_WindVectorFieldTex", data.gustNoiseTex());
    stage::PropertyBlock& globals = globalProperties();
    globals.set("_WindTexTiling", data.windTexTiling());
    globals.set("_GlobalIdleWindSpeed", data.globalIdleWindSpeed());
    globals.set("_GlobalIdleWindTiling", data.globalIdleWindTiling());
    globals.set("_WindDirection", direction(convert(data.windDirection())));
    globals.set("_WindStretch", data.windStrength());
    globals.set("_BendStrength", data.bendStrength());
    // Last, because the drift is computed from the wind direction set above.
    UpdateGlobalWind(data.updateData());
}

void EnvironmentManager::UpdateGlobalWind(const engine::sGlobalWindUpdateData& data) {
    // Set before driftOn, which reads the speed back from the globals.
    globalProperties().set("_WindTexOffsetSpeed", data.windTexOffsetSpeed());
    driftOn();
}

void EnvironmentManager::InitGlobalCloudShadow(const engine::sGlobalCloudShadowInitData& data) {
    setGlobalTexture("_CloudShadowNoiseTex", data.cloudShadowTex());
    stage::PropertyBlock& globals = globalProperties();
    // Only three components are handed on; the fourth is always 0.
    globals.set("_CloudShadowTexTillingOffset", direction(convert(data.cloudShadowTexTillingOffset()).xyz()));
    globals.set("_CloudShadowMoveSpeedMult", data.cloudShadowMoveSpeedMult());
    globals.set("_CloudShadowSmooth", direction(convert(data.cloudShadowSmooth()).xyz()));
    globals.set("_CloudNoiseShadowStrength", data.cloudShadowStrength());
    globals.set("_GlobalShadowStrength", data.globalShadowStrength());
    globals.set("_GlobalNdotLStrength", data.globalNdotLStrength());
    globals.set("_HorizonFade", data.horizonOcclusion());
    // After the strength is set, which decides whether the shaders need the air effects.
    showAir();
    // The speed multiplier must already be in the globals, since the drift is worked out in this
    // call.
    UpdateGlobalCloudShadow(data.updateData());
}

void EnvironmentManager::UpdateGlobalCloudShadow(const engine::sGlobalCloudShadowUpdateData& data) {
    globalProperties().set("_CloudShadowCloudMix", data.cloudMix());
    globalProperties().set("_CloudShadowTexOffsetSpeed", data.cloudShadowTexOffsetSpeed());
    driftOn();
}

// ---- The scene's part

stage::Ref<EnvironmentManager> addEnvironment() {
    const auto root = stage::newObject("Environment");
    const auto manager = root->add<EnvironmentManager>();
    // The material and all six faces must be in place before the manager's onStart, which gives up
    // without them.
    manager->SkyboxMaterial = stage::loadAsset<stage::Material>("Materials/Sky/Dome");
    const auto face = [](const char* name) {
        return stage::loadAsset<stage::Texture>(std::string("Textures/Skybox/") + name);
    };
    // One picture serves all four sides.
    manager->SkyboxFront = manager->SkyboxBack = manager->SkyboxLeft = manager->SkyboxRight = face("Side");
    manager->SkyboxUp = face("Up");
    manager->SkyboxDown = face("Down");
    return manager;
}

} // namespace graphics
