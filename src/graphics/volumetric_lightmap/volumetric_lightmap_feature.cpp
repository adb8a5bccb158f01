#include "graphics/volumetric_lightmap/volumetric_lightmap_feature.h"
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

} // namespace

VolumetricLightmapFeature::VolumetricLightmapFeature() {
    name = "VolumetricLightmapFeature";
    m_passes = {std::make_shared<PreviewPass>("VolumetricProbe_Preview", stage::afterSky,
                                              &VolumetricLightmap::DrawProbePreview),
                std::make_shared<PreviewPass>("VolumetricVolume_Preview", stage::afterTransparent,
                                              &VolumetricLightmap::DrawVolumePreview)};
}

void VolumetricLightmapFeature::addPasses(stage::CameraTurn& turn) {
    for (const auto& pass : m_passes) turn.add(pass);
}

} // namespace PathTracing
