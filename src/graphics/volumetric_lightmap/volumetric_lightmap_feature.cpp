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

    const char* const name;
    const Draw draw;
};

// Over what the camera has drawn, whose sky stays.
struct CameraBasedPTPass : stage::RenderPass {
    CameraBasedPTPass() { event = stage::beforePostProcessing; }
    void execute(stage::CommandList& list, const stage::CameraTurn& turn) override {
        const auto traced = CameraBasedRender::Instance();
        if (!traced || !traced->ResultRT || stage::Camera::main() != stage::Ref(&turn.camera)) return;
        list.beginScope("CameraBasedPT_Preview");
        static const auto over = stage::makeAsset<stage::Material>(stage::Shader::find("Copy"));
        list.blit(traced->ResultRT, turn.color, over, over->pass("over"));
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

} // namespace PathTracing
