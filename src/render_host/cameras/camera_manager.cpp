/*
 * Keeps the scene's cameras in step with the camera entities of the engine. An update finds the
 * camera shown for an object id, copies the engine's settings to it, and then settles which camera
 * is the main one. An id that shows no camera is passed over. A camera that draws into a texture
 * carries a TextureCamera, which remembers its former background and whether the engine wants it
 * on, until the camera returns to the screen.
 */
#include "render_host/cameras/camera_manager.h"
#include "bindings/convert.h"
#include "bindings/host_api/classes.h"
#include "bindings/render/classes.h"
#include "render_host/objects/place_manager.h"
#include "render_host/s_mirel_render_api.h"
#include "render_host/textures/render_texture_manager.h"
#include "settings/runtime_value.h"
#include "stage/graphics/additional_data.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"

namespace render_host {
namespace {

using Camera = CameraManager::Camera;
using Data = stage::CameraAdditionalData;
using render_host::RenderTextureManager;
using render_host::sMirelRenderApi;

// None when the id shows nothing, or no camera of the engine.
Camera shownCamera(int objId, const engine::cGameEntity& entity) {
    const auto object = render_host::tryGetRenderGameObject(objId);
    return object && entity.type() == engine::kType_cCamera ? object->component<stage::Camera>() : nullptr;
}

// Writes the angle to the CameraFovManager on the same object as well, so that both start from the
// engine's value.
void UpdateFov(const Camera& camera, float fov) {
    const auto object = camera->object();
    const auto keeper = object->need<CameraFovManager>();
    camera->fieldOfView = keeper->fov = fov;
}

// Any count other than 4 and 2 gives none, so 1 and 3 do too.
Data::ShadowCascades ConvertShadowCascadeOption(int count) {
    using enum Data::ShadowCascades;
    return count == 4 ? four : count == 2 ? two : none;
}

} // namespace

stage::Ref<stage::SceneObject> CameraManager::CreateCamera(const std::string& name, const stage::Vector3& position) {
    const auto prefab = stage::loadAsset<stage::Template>("Prefabs/Camera/MainCamera");
    const auto object = stage::copy(prefab->root.get(), position, {});
    // Must come before RegisterCamera, which goes by the object's name to recognise the
    // EditCamera.
    object->name = name;
    render_host::PlaceManager::Instance().MoveToCurrentPlace(object);
    RegisterCamera(object->component<stage::Camera>());

    const stage::Int2 screen = settings::RuntimeValue::ScreenSize();
    // The engine takes a plain array and its length, hence the 2: a screen of 1920 by 1080 goes
    // out as {1920, 1080}.
    int size[] = {screen.x, screen.y};
    engine::ssMirelApi::_instance().sendCommandScreenSize(size, 2);
    return object;
}

// Does not look for duplicates: a camera registered twice is held twice, and UnregisterCamera
// takes out one entry per call.
void CameraManager::RegisterCamera(const Camera& camera) {
    m_cameras.push_back(camera);
    if (camera->object()->name == "EditCamera") EditCamera = camera;
}

void CameraManager::UnregisterCamera(const Camera& camera) {
    const auto found = std::ranges::find(m_cameras, camera);
    // A camera that is not in the list is passed over; erasing at end() would be undefined.
    if (found != m_cameras.end()) m_cameras.erase(found);
}

// Makes the camera the main one, whichever was before, but does not apply the engine's settings to
// it. That is left to UpdateCamera.
void CameraManager::updateCurrentCamera(int objId, const engine::cGameEntity& entity) {
    const Camera camera = shownCamera(objId, entity);
    if (!camera) return;
    CurrentMainCamera = camera;
    effectsSeenUpTo(entity._sCameraComponent()._particleClipDistance(), false);
    MainCameraMayHaveChanged();
}

void CameraManager::UpdateCamera(int objId, const engine::cGameEntity& entity) {
    const Camera camera = shownCamera(objId, entity);
    if (!camera) return;
    apply(entity._sCameraComponent(), camera);
    // The first camera to be updated becomes the main one until updateCurrentCamera names another.
    // This has to precede the next line, so that the distance for effects is taken from that first
    // camera as well.
    if (!CurrentMainCamera) CurrentMainCamera = camera;
    if (CurrentMainCamera == camera) effectsSeenUpTo(entity._sCameraComponent()._particleClipDistance(), true);
    MainCameraMayHaveChanged();
}

// Copies the settings in full on every update, then deals with the target. The target comes last
// because for a texture camera aim() overrides the enabled state set at the top.
void CameraManager::apply(const engine::sCameraComponent& from, const Camera& to) {
    to->setEnabled(from._actived());
    to->near = from._nearClip();
    to->far = from._farClip();
    to->cullingMask = sMirelRenderApi::cullingMaskFromSpaceBit(from.cullingMask());
    to->orthographicSize = from._orthographicSize();
    to->orthographic = from._projection() == engine::eProjectionMode::KOrthographic;
    const auto [x, y] = from._viewportPosition();
    const auto [width, height] = from._viewportSize();
    to->viewport = {x, y, width, height};
    UpdateFov(to, from._fieldOfView());

    const auto data = stage::additionalData<Data>(*to);
    data->overrideShadowDistance = from._overrideShadowDistance();
    data->shadowDistance = from._shadowDistance();
    // Two outcomes only: whatever is not UsePipeline turns transparent shadows off.
    data->m_TransparentShadow = from._renderTransparentShadow() == engine::eUsePipelineOptionConservative::UsePipeline
                                    ? Data::TransparentShadow::UsePipelineSettings
                                    : Data::TransparentShadow::Off;
    data->overrideShadowCascade = from._overrideShadowCascade();
    data->shadowCascadeOption = ConvertShadowCascadeOption(from._shadowCascadeCount());
    data->shadowCascade2Split = from._shadowCascadeSplit2();
    data->shadowCascade4Split = engine::convert(from._shadowCascadeSplit4());
    data->overrideShadowResolutionFactor = from._overrideShadowResolutionFactor();
    data->shadowResolutionFactor = from._shadowResolutionFactor();

    const int texture = from.targetTextureId();
    // The invalid id is the engine's way to say that the camera draws to the screen and not into a
    // texture.
    const bool onScreen = texture == RenderTextureManager::InvalidRenderTextureId;
    // The sky needs both conditions, as && binds tighter than the choice. A texture camera is
    // cleared to its background colour even if the engine asks for a sky box.
    to->clear = onScreen && from.isSkyBox() ? stage::CameraClear::sky : stage::CameraClear::color;
    to->object()->tag = onScreen ? "MainCamera" : RenderTextureCameraTag;
    // Its presence tells that the camera drew into a texture at the last update, so it separates a
    // switch from a repeat.
    auto aside = to->object()->component<TextureCamera>();
    if (onScreen) {
        // The camera was on the screen already, so there is nothing to undo and its background
        // stays.
        if (!aside) return;
        to->target = nullptr;
        // Has to be read before the component is destroyed in the next line, as nothing else
        // remembers this colour.
        to->background = aside->formerBackground;
        return stage::destroy(aside);
    }
    // Just on the switch from screen to texture. If a later update ran this again, it would store
    // the zero colour as the former background and the true one would be lost.
    if (!aside) {
        aside = to->object()->add<TextureCamera>();
        aside->formerBackground = to->background;
        to->background = {0, 0, 0, 0};
    }
    // Texture and wanted state must be set before aim(), which reads both.
    aside->texture = texture;
    aside->wanted = from._actived();
    aside->aim();
}

// Looks the texture up afresh on every call, so calling it again after the texture has appeared or
// gone brings the camera up to date.
void TextureCamera::aim() {
    const auto camera = object()->component<stage::Camera>();
    camera->target = RenderTextureManager::Instance()->getRenderTexture(texture);
    // Without a target the camera would draw to the screen, so it stays off until there is one.
    // With wanted true and no texture yet it is disabled; with wanted false a texture does not
    // turn it on.
    camera->setEnabled(wanted && camera->target);
}

// Needs a current main camera, which UpdateCamera or updateCurrentCamera sets. It switches the
// whole object, not the camera's own enabled flag, so apply() can go on setting that flag
// meanwhile.
void CameraManager::EnableRender(bool value) {
    CurrentMainCamera->object()->setActive(value);
    MainCameraMayHaveChanged();
}

} // namespace render_host
