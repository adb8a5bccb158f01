/*
 * Draws chosen scene objects into a texture with a camera that belongs to the widget. The hooks of
 * the pipeline frame that camera's turn: the objects move to its layer before it draws and get
 * their former layers back afterwards. Once per frame the camera's object is switched on or off
 * with the widget. What onInit registers is tied to this widget, so onDestory has to take it back.
 */
#include "ui/sandbox/ui_camera_view.h"
#include "foundation/sandbox_behaviour.h"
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
    // A size to start with, until setRenderSize is called.
    m_renderTexture = stage::makeAsset<stage::RenderTarget>(
        stage::RenderTargetDescription{.width = 256, .height = 256, .samples = 4});
    m_camera = stage::newObject("MeshUiCamera")->add<stage::Camera>();
    m_camera->target = m_renderTexture;
    // Stays off until a derived class switches it on.
    m_camera->setEnabled(false);
    stage::pipelineHooks().beginCamera.add({this, &UiCameraView::beginCamera});
    stage::pipelineHooks().endCamera.add({this, &UiCameraView::endCamera});
    foundation::SandboxBehaviourManager::Instance().RegisterUpdate({this, &UiCameraView::frameUpdate});
}

void UiCameraView::onDestory() {
    // Left in place, these entries would go on calling a widget that is gone.
    foundation::SandboxBehaviourManager::Instance().UnregisterUpdate({this, &UiCameraView::frameUpdate});
    stage::pipelineHooks().beginCamera.remove({this, &UiCameraView::beginCamera});
    stage::pipelineHooks().endCamera.remove({this, &UiCameraView::endCamera});
    if (m_camera) stage::destroy(m_camera->object());
    if (m_rawImage) m_rawImage->setTexture({});
}

void UiCameraView::frameUpdate() {
    // Switches the object and not the camera, so a derived class keeps its own say over whether
    // the camera is on.
    if (m_camera) m_camera->object()->setActive((m_gameObject && m_gameObject->active()) || drawsHidden());
}

void UiCameraView::setRenderSize(const engine::sVector2& size) {
    constexpr int most = 4096; // more than any screen shows
    // Starts from the present description, so the samples are kept. A width of 0 becomes 1, and
    // one of 5000 becomes 4096.
    auto wanted = m_renderTexture->description();
    wanted.width = std::clamp(stage::toInt(size.x), 1, most);
    wanted.height = std::clamp(stage::toInt(size.y), 1, most);
    stage::guard("the picture of a widget", [&] { // which else stays as it is
        m_renderTexture->setDescription(stage::RenderTarget::affordable(wanted, m_renderTexture->description()));
    });
}

void UiCameraView::beginCamera(stage::Camera& camera) {
    // The hook also runs for other cameras, whose turns must not move the objects.
    if (&camera != m_camera.get()) return;
    OnBeginCameraRendering();
    camera.target = m_renderTexture;
    camera.cullingMask = layerOfCamera();
    camera.clear = stage::CameraClear::color;
    camera.background = stage::Color::clear;
    for (const Object& shown : shownObjects()) m_meshTargets.emplace_back(shown).setLayers(stage::layerNumber(layer));
}

// For an object named twice, the second entry has only seen the layer of the widget's camera.
// Undone first, it is corrected by the first entry, which knows the real one.
void UiCameraView::endCamera(stage::Camera& camera) {
    if (&camera != m_camera.get()) return;
    // The last one first: a thing may be named twice.
    for (; !m_meshTargets.empty(); m_meshTargets.pop_back()) m_meshTargets.back().restoreLayers();
    OnEndCameraRendering();
}

} // namespace ui
