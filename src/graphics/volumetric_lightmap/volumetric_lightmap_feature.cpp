/*
 * Adds three passes to a camera's turn: the probes and the boxes of the current lightmap, and the
 * picture that rays have found, laid over the main camera's colours. The passes are made once and
 * reused; each looks up its lightmap or picture when it runs, so either may come, change or go
 * between frames.
 */
#include "graphics/volumetric_lightmap/volumetric_lightmap_feature.h"
#include "graphics/path_tracing/camera_based_render.h"
#include "graphics/volumetric_lightmap/volumetric_lightmap.h"

namespace PathTracing {
namespace {

struct PreviewPass : stage::RenderPass {
    using Draw = void (VolumetricLightmap::*)(stage::CommandList*) const;

    PreviewPass(const char* name, int at, Draw draw) : name(name), draw(draw) { event = at; }
    void execute(stage::CommandList& list, const stage::CameraTurn&) override {
        const auto lightmap = VolumetricLightmap::Instance();
        if (!lightmap) return;
        list.beginScope(name);
        (*lightmap.*draw)(&list);
        list.endScope();
    }

    // Held as a bare pointer: the text must outlive the pass, as string literals do.
    const char* const name;
    const Draw draw;
};

// What rays have found for this camera, if they look for it.
stage::Asset<stage::RenderTarget> tracedPicture(const stage::Camera& camera) {
    const auto traced = CameraBasedRender::Instance();
    // Cameras other than the main one get nothing, so the traced picture is not laid over theirs.
    return traced && stage::Camera::main().get() == &camera ? traced->ResultRT : nullptr;
}

// Over what the camera has drawn, whose sky stays.
struct CameraBasedPTPass : stage::RenderPass {
    CameraBasedPTPass() { event = stage::beforePostProcessing; }
    void execute(stage::CommandList& list, const stage::CameraTurn& turn) override {
        const auto traced = tracedPicture(turn.camera);
        if (!traced) return;
        list.beginScope("CameraBasedPT_Preview");
        // Made at the first use and then shared by later frames.
        static const auto over = stage::makeAsset<stage::Material>(stage::Shader::find("Copy"));
        list.blit(traced, turn.color, over, over->pass("over"));
        list.endScope();
    }
};

} // namespace

VolumetricLightmapFeature::VolumetricLightmapFeature() {
    name = "VolumetricLightmapFeature";
    m_passes = {std::make_shared<PreviewPass>("VolumetricProbe_Preview", stage::afterSky,
                                              &VolumetricLightmap::DrawProbePreview),
                std::make_shared<PreviewPass>("VolumetricVolume_Preview", stage::afterTransparent,
                                              &VolumetricLightmap::DrawVolumePreview),
                std::make_shared<CameraBasedPTPass>()};
}

void VolumetricLightmapFeature::addPasses(stage::CameraTurn& turn) {
    for (const auto& pass : m_passes) turn.add(pass);
}

// Asks just what CameraBasedPTPass asks, so a camera holds still exactly while that pass has a
// picture to lay over it.
bool VolumetricLightmapFeature::holdsStill(const stage::Camera& camera) const { return bool(tracedPicture(camera)); }

} // namespace PathTracing
