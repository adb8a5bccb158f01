/*
 * Traces the view of the main camera into a floating-point target, a batch of pixels at a time.
 * `onEnable` makes the target and gets the scene, and `RenderFrame` then waits until that scene is
 * prepared before it dispatches anything. Two counters carry the progress from frame to frame:
 * `m_ProcessedSamples` is the number of pixels done in the current pass, `m_SampleIndex` the
 * number of whole passes. Enabling sets both back to zero.
 */
#include "graphics/path_tracing/camera_based_render.h"
#include "graphics/path_tracing/texture_extension.h"

namespace PathTracing {
namespace {

using stage::Vector3;

stage::Ref<CameraBasedRender> instance;

} // namespace

stage::Ref<CameraBasedRender> CameraBasedRender::Instance() { return instance; }
// The last one to wake takes the place of an earlier one; `onDisable` leaves it set.
void CameraBasedRender::onWake() { instance = this; }

void CameraBasedRender::onEnable() {
    m_RenderCamera = stage::Camera::main();
    // Without a camera the number of pixels stays 0, and `RenderFrame` does nothing.
    if (!m_RenderCamera) return;
    const stage::Rect pixels = m_RenderCamera->pixels();
    ResultRT = TextureExtension::CreateRT2D(stage::toInt(pixels.width), stage::toInt(pixels.height),
                                            stage::GraphicsFormat::RGBA32Float, true, "_CameraBaseRT");
    m_NumPixels = ResultRT->width() * ResultRT->height();
    m_SampleIndex = m_ProcessedSamples = 0;
    m_SceneManager = SceneManager::ForView(Resource, Extractor);
    m_TracingShader = TracingShader(stage::loadAsset<stage::ComputeShader>("shaders/camera_tracing"));
    m_TracingShader.InitSetter("PathTracingRayGen");
}

void CameraBasedRender::onDisable() {
    m_SceneManager = nullptr;
    if (ResultRT) ResultRT->destroy();
    ResultRT = nullptr;
    // Keeps `RenderFrame` away from the target and the scene that have just been let go.
    m_NumPixels = 0;
}

void CameraBasedRender::RenderFrame() {
    if (!m_RenderCamera || m_NumPixels == 0 || finished()) return;
    // The bake that it shares may have come to nothing before there was a scene.
    if (!m_SceneManager->isPrepared() && !m_SceneManager->IsProcessing())
        m_SceneManager = SceneManager::ForView(Resource, Extractor);
    if (!m_SceneManager->isPrepared()) return;
    // Once a frame, before the loop: between the batches of a frame only the sample index and the
    // offset change.
    UpdateState();
    const int batch = MaxBatchPerFrame > 0 ? std::min(MaxBatchPerFrame, m_NumPixels) : m_NumPixels;
    // Counts batches, not whole passes. With 2500 pixels and a batch of 1000, the dispatches cover
    // 1000, 1000 and 500 pixels, so that at one a frame each pass takes three frames.
    for (int i = 0; i < MaxSamplePerFrame; ++i) {
        const int count = std::min(batch, m_NumPixels - m_ProcessedSamples);
        m_TracingShader.Set("_FrameIndex", m_SampleIndex);
        m_TracingShader.Set("_BatchOffset", m_ProcessedSamples);
        m_TracingShader.Dispatch(count);
        m_ProcessedSamples += count;
        // The index moves on only after the last pixel, so that all batches of a pass get the same
        // `_FrameIndex`.
        if (m_ProcessedSamples < m_NumPixels) continue;
        ++m_SampleIndex;
        m_ProcessedSamples = 0;
    }
}

void CameraBasedRender::UpdateState() {
    m_TracingShader.Set("_Bounces", MaxBounces);
    m_TracingShader.Set("_EnableEmissionGlobal", EnableEmissionGlobal ? 1.f : 0.f);
    m_TracingShader.Set("_OutputTarget", ResultRT);
    m_TracingShader.Set("_OutputTargetSize", stage::Vector4{float(ResultRT->width()), float(ResultRT->height()), 0, 0});
    SetupCameraParam(*m_RenderCamera, 100, 0.001f);
    m_SceneManager->UpdateAccelerationStructure(m_TracingShader);
}

void CameraBasedRender::SetupCameraParam(const stage::Camera& camera, float focusDistance, float aperture) {
    const stage::SceneObject& object = *camera.object();
    const auto [corner, size] = CalculateCameraParams(camera, focusDistance);
    const auto set = [this](stage::PropertyId id, const Vector3& value) {
        m_TracingShader.Set(id, MathUtil::ToVector4(value));
    };
    m_TracingShader.Set("_InvCameraViewProj", camera.culling().inverse());
    set("_WorldSpaceCameraPos", object.position());
    m_TracingShader.Set("_CameraFarDistance", camera.far);
    set("_CameraLeftBottomCorner", corner);
    set("_CameraSize", {size.x, size.y, 0});
    set("_CameraRight", object.right());
    set("_CameraUp", object.up());
    m_TracingShader.Set("_CameraHalfAperture", aperture * 0.5f);
}

CameraPlane CalculateCameraParams(const stage::Camera& camera, float focusDistance) {
    const stage::SceneObject& object = *camera.object();
    // These are half the sides, since the angle is halved. At 90 degrees, a distance of 100 and an
    // aspect of 2, `height` is 100 and `width` 200; the corner lies that far down and left of the
    // middle, and the returned size is 400 by 200.
    const float height = focusDistance * std::tan(camera.fieldOfView * stage::degree / 2);
    const float width = height * camera.aspect();
    return {object.position() + object.forward() * focusDistance - object.right() * width - object.up() * height,
            {width * 2, height * 2}};
}

} // namespace PathTracing
