/*
 * Draws chosen world objects into a texture, seen as by one of the engine's cameras, and shows
 * that texture as a raw image. hasInitialized() guards the work: it needs a mesh target and a
 * reference camera that has been found. At the camera's turn, OnBeginCameraRendering takes over
 * the reference camera's state and adjusts the lights, and OnEndCameraRendering undoes the latter
 * and marks the picture as ready. A static widget's camera switches itself off after its turn,
 * until updateRenderTexture or a camera update enables it again.
 */
#include "ui/sandbox/ui_mesh_ui.h"
#include "render_host/objects/utils.h"
#include "stage/graphics/environment.h"
#include "stage/scene/layers.h"
#include "ui/sandbox/ui_runtime.h"

namespace ui {

namespace Utils = render_host::Utils;

void UiMeshUi::onInit() {
    UiCameraView::onInit();
    m_meshUiComp = m_bindingObject._sUiMeshUiComponent();
}

void UiMeshUi::onUpdate() {
    updateUiTransform();
    updateRenderSize();
    updateColor();
    updateMeshTarget();
    updateCamera();
    updateStatic();
}

void UiMeshUi::updateRenderSize() {
    // Taken before the size is set, to tell a real change from the same size sent again. After a
    // real one even a static widget must draw anew.
    const auto former = m_renderTexture->description();
    setRenderSize(m_meshUiComp.api_getRenderSize());
    if (m_renderTexture->description() != former) updateRenderTexture();
}

void UiMeshUi::updateColor() {
    m_imageColor = engine::convert(m_meshUiComp.api_getImageColor());
    refreshRawImage();
}

void UiMeshUi::updateStatic() {
    m_affectedByDayLight = m_meshUiComp.api_getAffectedByDayLight();
    m_isStatic = m_meshUiComp.api_getIsStatic();
    // A widget that stops being static needs its camera back, which the end of the last turn
    // switched off. The other way round needs nothing here, since the next turn's end switches it
    // off.
    if (!m_isStatic) updateRenderTexture();
}

void UiMeshUi::updateRenderTexture() {
    // Enabling the camera merely asks for the picture; it is drawn at the camera's next turn.
    if (hasInitialized()) m_camera->setEnabled(true);
}

// What is seen

void UiMeshUi::updateMeshTarget() {
    m_meshTargetPlatformId = m_meshUiComp.api_getMeshTargetPlatformId();
    // With another target the former ids stay until updateMeshTargetIds brings the new ones.
    if (m_meshTargetPlatformId == -1) m_meshTargetIds.clear();
    refreshRawImage();
}

void UiMeshUi::updateMeshTargetIds(std::span<const int> ids) {
    m_meshTargetIds.assign(ids.begin(), ids.end());
    refreshRawImage();
}

// The id of what is gone may later be another's.
void UiMeshUi::frameUpdate() {
    UiCameraView::frameUpdate();
    std::erase_if(m_meshTargetIds, [](int id) { return !render_host::tryGetRenderGameObject(id); });
}

std::vector<Object> UiMeshUi::shownObjects() {
    std::vector<Object> shown;
    // An object that went away after the last frameUpdate still has its id here and gives an empty
    // entry.
    for (const int id : m_meshTargetIds) shown.push_back(render_host::tryGetRenderGameObject(id));
    return shown;
}

// The engine may name a camera that it shows only later in the frame.
void UiMeshUi::updateCamera() {
    m_referenceCameraPlatformId = m_meshUiComp.api_getCameraPlatformId();
    updateReferenceCamera();
    // An id of -1 means that no camera is wanted, so there is nothing to wait for.
    if (m_referenceCamera || m_referenceCameraPlatformId == -1) return;
    UiRuntime::Instance()->after(0, [self = stage::Ref<UiMeshUi>(this)] {
        // By then the widget may be gone, or another update may have found the camera; both are
        // checked before the second try.
        if (self && !self->m_referenceCamera) self->updateReferenceCamera();
    });
}

void UiMeshUi::updateReferenceCamera() {
    m_referenceCamera = Utils::getComponent<stage::Camera>(m_referenceCameraPlatformId);
    // This also makes a static widget draw once more with the camera it has just found.
    m_camera->setEnabled(bool(m_referenceCamera));
    refreshRawImage();
}

// Nothing is seen until there is a picture.
void UiMeshUi::refreshRawImage() {
    // Waiting means that both ids are named but no turn has ended yet. If either is -1, the image
    // gets its own colour and no texture.
    const bool waits = m_referenceCameraPlatformId != -1 && m_meshTargetPlatformId != -1 && !m_isRenderTextureReady;
    m_rawImage->setTexture(hasInitialized() ? m_renderTexture : nullptr);
    m_rawImage->setColor(waits ? stage::Color::clear : m_imageColor);
}

// The camera's turn

// What is drawn once, and the first picture: they are there when the widget appears.
bool UiMeshUi::drawsHidden() const { return hasInitialized() && (m_isStatic || !m_isRenderTextureReady); }

void UiMeshUi::OnBeginCameraRendering() {
    if (!hasInitialized()) return;
    // Held as a member because it has to last until OnEndCameraRendering resets it.
    m_uncovered.emplace(m_meshTargetIds);
    m_camera->copyFrom(*m_referenceCamera);
    // Lights of the widget's own layer shine on what it shows, others do not.
    const int layer = m_gameObject->layer;
    const auto sun = stage::environment().activeSun();
    for (stage::Light* const light : stage::Light::all()) {
        // The sun follows the daylight setting whatever its layer. Any other light must share the
        // widget's layer, and that layer must not be TransparentFX.
        const bool shines = light == sun.get()
                                ? m_affectedByDayLight
                                : light->object()->layer == layer && layer != stage::layerNumber("TransparentFX");
        m_masks.emplace_back(light, light->cullingMask);
        // The camera's layer bit alone is changed: with a mask of 0101 and a layer bit of 1000, a
        // light that shines gets 1101 and another keeps 0101.
        light->cullingMask = shines ? light->cullingMask | layerOfCamera() : light->cullingMask & ~layerOfCamera();
    }
}

void UiMeshUi::OnEndCameraRendering() {
    m_uncovered.reset();
    // Put back before the check below, since the target or the camera may have gone during the
    // turn and the world's lights must recover even so. The exchange empties the list for the next
    // turn.
    for (const auto& [light, mask] : std::exchange(m_masks, {}))
        if (light) light->cullingMask = mask;
    if (!hasInitialized()) return;
    if (m_isStatic) m_camera->setEnabled(false);
    m_isRenderTextureReady = true;
    refreshRawImage();
}

const PropertyHandlers& UiMeshUi::handlers() const {
    static const auto all = UiBase::handlers().with<UiMeshUi>({
        {{"m_renderSize"}, &UiMeshUi::updateRenderSize},
        {{"m_imageColor"}, &UiMeshUi::updateColor},
        {{"m_meshTarget"}, &UiMeshUi::updateMeshTarget},
        {{"m_camera"}, &UiMeshUi::updateCamera},
        {{"m_isStatic", "m_affectedByDayLight"}, &UiMeshUi::updateStatic},
    });
    return all;
}

} // namespace ui
