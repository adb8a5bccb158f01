// Shows what the path tracer sees through the main camera. Each frame adds a ray to every pixel, so that the picture
// grows clearer; it does not start again when the camera moves.
#pragma once
#include "graphics/path_tracing/scene_manager.h"
#include "stage/graphics/camera.h"
#include "stage/scene/script.h"

namespace PathTracing {

class CameraBasedRender : public stage::Script {
public:
    stage::Asset<stage::RenderTarget> ResultRT; // the mean of all rays, in linear light
    int MaxBounces = 32;
    int MaxSamplePerFrame = 1;
    int MaxBatchPerFrame = 0;  // pixels; 0 takes all of them
    int SamplePerPixel = 4096; // below 1 it never stops
    bool EnableEmissionGlobal = true;
    stage::Asset<VolumetricLightmapResource> Resource;
    stage::Asset<SceneExtractor> Extractor;

    // The one that is there.
    static stage::Ref<CameraBasedRender> Instance();
    int samples() const { return m_SampleIndex; } // of each pixel so far
    bool finished() const { return SamplePerPixel >= 1 && m_SampleIndex >= SamplePerPixel; }

    void RenderFrame();

    void onWake() override;
    void onEnable() override;
    void onLateUpdate() override { RenderFrame(); }
    void onDisable() override;

private:
    void UpdateState();
    void SetupCameraParam(const stage::Camera& camera, float focusDistance, float aperture);

    TracingShader m_TracingShader;
    stage::Ref<stage::Camera> m_RenderCamera;
    std::shared_ptr<SceneManager> m_SceneManager; // a running bake's, or its own
    int m_NumPixels = 0, m_SampleIndex = 0, m_ProcessedSamples = 0;
};

// The lower left corner and the sides of the plane in which the camera sees sharply.
struct CameraPlane {
    stage::Vector3 corner;
    stage::Vector2 size;
};
CameraPlane CalculateCameraParams(const stage::Camera& camera, float focusDistance);

} // namespace PathTracing
