/*
 * Shows a copy of a world object through a camera that is placed by the engine's monitor
 * component. onUpdate lays out the widget and marks it as outdated; the copy and the camera are
 * renewed later, in frameUpdate. While the watched object is missing or inactive the mark stays,
 * so the next frameUpdate tries again.
 */
#include "ui/sandbox/ui_monitor.h"
#include "bindings/render/classes.h"
#include "bindings/scene/find_object.h"
#include "render_host/objects/uncovered.h"
#include "stage/scene/copy.h"
#include "stage/scene/layers.h"

namespace ui {

using engine::convert;
using stage::Quaternion;

void UiMonitor::onInit() {
    UiCameraView::onInit();
    m_uiMonitorComponent = m_bindingObject._sUiMonitorComponent();
}

void UiMonitor::onDestory() {
    UiCameraView::onDestory();
    // The copy belongs to this widget and has to go with it.
    stage::destroy(m_meshObj);
}

void UiMonitor::onUpdate() {
    updateUiTransform();
    m_outdated = true;
}

// What it watches has its look by then.
void UiMonitor::frameUpdate() {
    UiCameraView::frameUpdate();
    if (!m_outdated || !m_gameObject || !m_uiMonitorComponent) return;
    const engine::sGuid guid = m_uiMonitorComponent.api_getMeshObjectGuid();
    const bool watches = guid != engine::sGuid{}; // or it keeps what it has shown
    // With a default guid nothing is copied and the mark is cleared, yet the size, camera and
    // colour below still reach a copy made earlier.
    m_outdated = watches && !copyMesh(guid);
    if (m_outdated || !m_meshObj) return;
    setRenderSize(m_uiMonitorComponent.api_getRenderSize());
    m_camera->object()->setPlacement(convert(m_uiMonitorComponent.api_getCameraPosition()),
                                     Quaternion::euler(convert(m_uiMonitorComponent.api_getCameraRotation())));
    m_camera->setEnabled(true);
    m_rawImage->setColor(convert(m_uiMonitorComponent.api_getImageColor()));
    m_rawImage->setTexture(m_renderTexture);
}

bool UiMonitor::copyMesh(const engine::sGuid& guid) {
    const auto entity = engine::findObject(guid);
    const int id = entity ? entity._sRenderComponent().platformId() : -1;
    const Object watched = render_host::tryGetRenderGameObject(id);
    // Checked before the former copy is destroyed, so a failed try leaves that one in place.
    if (!watched || !watched->active()) return false;
    // Lives until the method returns, and so spans the copying.
    const render_host::Uncovered uncovered({id});
    stage::destroy(m_meshObj);
    m_meshObj = stage::copy(watched, convert(m_uiMonitorComponent.api_getMeshPosition()),
                            Quaternion::euler(convert(m_uiMonitorComponent.api_getMeshRotation())));
    m_meshObj->name = "tempUiMeshObject";
    m_meshObj->setLocalScale(convert(m_uiMonitorComponent.api_getMeshSize()));
    // Out of sight but for the camera's turn.
    render_host::setLayerRecursive(m_meshObj, stage::layerNumber("NullSpace"));
    return true;
}

} // namespace ui
