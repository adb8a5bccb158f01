#include "ui/sandbox/ui_camera_view.h"
#include "stage/graphics/pipeline.h"
#include "stage/scene/layers.h"

namespace ui {
namespace {

constexpr const char* layer = "RenderTarget";

} // namespace

std::uint32_t UiCameraView::layerOfCamera() { return stage::layerMask({layer}); }

void UiCameraView::onInit() {
    m_graphic = m_rawImage = m_gameObject->component<stage::RawImage>();
    m_rawImage->setColor(stage::Color::clear); // there is no picture yet
    m_renderTexture = stage::makeAsset<stage::RenderTarget>(256, 256);
    m_camera = stage::newObject("MeshUiCamera")->add<stage::Camera>();
    m_camera->setEnabled(false);
    stage::pipelineHooks().beginCamera.add({this, &UiCameraView::beginCamera});
    stage::pipelineHooks().endCamera.add({this, &UiCameraView::endCamera});
}

void UiCameraView::onDestory() {
    stage::pipelineHooks().beginCamera.remove({this, &UiCameraView::beginCamera});
    stage::pipelineHooks().endCamera.remove({this, &UiCameraView::endCamera});
    if (m_camera) stage::destroy(m_camera->object());
    if (m_rawImage) m_rawImage->setTexture({});
}

void UiCameraView::setRenderSize(const engine::sVector2& size) {
    m_renderTexture->setSize(std::max(1, stage::toInt(size.x)), std::max(1, stage::toInt(size.y)));
}

void UiCameraView::beginCamera(stage::Camera& camera) {
    if (&camera != m_camera.get()) return;
    OnBeginCameraRendering();
    camera.target = m_renderTexture;
    camera.cullingMask = layerOfCamera();
    camera.clear = stage::CameraClear::color;
    camera.background = stage::Color::clear;
    for (auto& target : m_meshTargets) target.setLayers(stage::layerNumber(layer));
}

void UiCameraView::endCamera(stage::Camera& camera) {
    if (&camera != m_camera.get()) return;
    for (const auto& target : m_meshTargets) target.restoreLayers();
    OnEndCameraRendering();
}

} // namespace ui
