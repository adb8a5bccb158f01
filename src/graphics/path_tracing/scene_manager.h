// Bakes the light that comes off the walls of the scene, one bake at a time and over many frames: finds what rays can
// meet, lets a render trace them, and tells its listeners. The view of a camera and the debug view use its scene
// without a bake.
#pragma once
#include "graphics/path_tracing/acceleration_structure.h"
#include "graphics/path_tracing/light_grid.h"
#include "graphics/path_tracing/misc_util.h"
#include "graphics/path_tracing/scene_extractor.h"
#include "graphics/presentation/spherical_harmonics_utils.h"
#include "graphics/volumetric_lightmap/volumetric_lightmap_resource.h"
#include "stage/core/event.h"

namespace PathTracing {

class VolumetricLightmap;

struct ProgressProxy {
    std::string title, info, error;
    float progress = 0; // of the stage
};

// The light of the sky, for kernels.
struct SkyAmbient {
    graphics::SphericalHarmonicsUtils::Params params{};

    void InitAmbientSH(); // as the scene has it now
    void SetAmbientSH(TracingShader& shader) const;
};

class SceneManager : public std::enable_shared_from_this<SceneManager> {
public:
    struct ExtractedRenderer {
        stage::Ref<stage::MeshRenderer> renderer;
        stage::Asset<stage::Mesh> mesh;
        std::string meshName;
        ExtractedMaterial extractedMaterial;
    };
    struct Content {
        std::vector<ExtractedRenderer> renderers;
        std::vector<stage::Ref<stage::Light>> lights;
        bool hasEmission = false;
    };

    // The latest one that is still held. A bake's ends with the bake, or with the last view that shares it.
    static std::shared_ptr<SceneManager> Instance();
    static std::shared_ptr<SceneManager> Create();
    // The scene for a view: that of the instance, or else one of its own. Without resource or extractor it takes those
    // of every bake.
    static std::shared_ptr<SceneManager> ForView(const stage::Asset<VolumetricLightmapResource>& resource,
                                                 const stage::Asset<SceneExtractor>& extractor);

    VolumetricLightmapSetting Setting;
    PathTracing::TracingResource TracingResource;
    PathTracing::TracingShader TracingShader;
    stage::Asset<VolumetricLightmapResource> Resource;
    stage::Event<const ProgressProxy&> OnProgress;
    // The lightmap and its bytes, or none when the bake came to nothing; then the seconds that it took.
    stage::Event<const stage::Ref<VolumetricLightmap>&, stage::BytesView, float> OnFinished;
    std::vector<stage::Ref<stage::MeshRenderer>> Renderers; // those that rays can meet
    std::string LightmapDataPath;                           // a folder to save in; empty: the bytes stay in memory
    std::string AccelerationStructureTempPath;
    ProgressProxy Progress;

    void SetResourceAndExtractor(const stage::Asset<VolumetricLightmapResource>& resource,
                                 const stage::Asset<SceneExtractor>& extractor);
    // Adds a script of class T to an object of its own, which takes the bake on frame by frame and ends with it.
    template <class T> void AddBakingTicker() {
        const auto ticker = stage::newObject("[GPUBakingTicker]")->template add<T>();
        ticker->manager = shared_from_this();
        ticker->TickFunc = RenderProbesFunc();
    }

    // These act on the instance; without one, or when its bake runs already, nothing happens.
    static void StartBake();
    static void CancelBake();
    bool IsProcessing() const { return m_IsProcessing; }
    // The bake itself. What a step throws ends it, as cancelling does: the lightmap is then as it was before.
    stage::Routine<> RenderProbesFunc();
    // For those who run it, once it is over.
    void FinishBake();

    Content PrepareScene() const;
    void PrepareScene(bool enableDebugAccelerationStructure); // all of it at once, for views
    stage::Routine<> CreateLightData(std::vector<stage::Ref<stage::Light>> lights, float lightGridDensity);
    stage::Routine<> CreateAccelerationStructure(std::vector<ExtractedRenderer> renderers, bool enableCPUDebug);
    const std::shared_ptr<AccelerationStructure>& AccelerationStructureRR() const { return m_AccelStructureRR; }
    bool isPrepared() const { return m_isPrepared; } // for rays
    // Tells the shader of the scene, its lights and its sky.
    void UpdateAccelerationStructure(PathTracing::TracingShader& shader) const;

private:
    void EnableProgressBarGUI();
    std::vector<ExtractedRenderer> PostProcessRenderers(const std::vector<stage::Ref<stage::MeshRenderer>>& renderers,
                                                        bool& hasEmission) const;
    void report(std::string title, std::string info, float progress);
    void fail(const std::string& error);
    stage::Routine<> bake();
    // Takes the inner routine on, a step a frame, and tells how far it is. False once the bake is cancelled.
    stage::Routine<bool> run(stage::Routine<> inner, std::string pattern);

    stage::Asset<SceneExtractor> m_SceneExtractor;
    stage::Asset<stage::GpuBuffer> m_SceneLightsBuffer;
    int m_LightCount = 0;
    SkyAmbient m_SkyAmbient;
    std::shared_ptr<AccelerationStructure> m_AccelStructureRR;
    LightGrid m_LightGrid;
    bool m_IsProcessing = false, m_IsFinished = false, m_isPrepared = false;
    double m_StartTime = 0;
    stage::Ref<VolumetricLightmap> m_Lightmap;
    SerializedDataProxy m_BakedData;
};

} // namespace PathTracing
