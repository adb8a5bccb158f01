/*
 * Builds in code what a bake works with, and hands out the one in use. addLightmapResources
 * registers the builder, Resource loads the default on first need and keeps it, and SetResource
 * puts another in its place.
 */
#include "graphics/volumetric_lightmap/volumetric_lightmap_resource.h"
#include "stage/core/log.h"
#include "stage/ui/canvas.h"
#include "stage/ui/canvas_scaler.h"
#include "stage/ui/control_factory.h"

namespace PathTracing {
namespace {

using stage::Asset;
using stage::loadAsset;

// Kept by way of ofApp, not in a static variable, so that it belongs to the app.
struct Current {
    Asset<VolumetricLightmapResource> resource;
};

Asset<stage::Template> progressBar() {
    const auto root = stage::newTemplate("BakingProgressBar");
    const auto canvas = root->add<stage::Canvas>();
    canvas->setSortingOrder(1000);
    root->add<stage::CanvasScaler>();
    const auto place = [](const stage::Component& part, const char* name, float up, stage::Vector2 size) {
        part.object()->name = name;
        const auto rect = part.object()->component<stage::RectTransform>();
        // Anchored to the middle of the lower edge: the offsets 40 and 64 count upwards from
        // there, which puts the text above the bar.
        rect->setAnchor({0.5f, 0});
        rect->setAnchoredPosition({0, up});
        rect->setSizeDelta(size);
    };
    // The parts are to be found by the names given here, so these must stay.
    place(*stage::makeScrollBar(root.get()), "Scrollbar", 40, {420, 12});
    const auto info = stage::makeText(root.get());
    info->set(&stage::TextSettings::anchor, stage::TextAnchor::middleCenter);
    info->setColor(stage::Color::white);
    place(*info, "Info", 64, {420, 30});
    return stage::makeAsset<stage::Template>(root);
}

stage::AssetPointer build() {
    const auto resource = std::make_shared<VolumetricLightmapResource>();
    const auto kernels = [](const char* name) {
        return loadAsset<stage::ComputeShader>(std::string("shaders/") + name);
    };
    const auto tracing = kernels("probe_tracing");
    resource->TracingResource = {.VoxelCullingShader = tracing,
                                 .DefaultTracingShader = tracing,
                                 .AccumulateCSShader = kernels("probe_accumulation"),
                                 .BrickManagementCSShader = kernels("brick_management"),
                                 .LightGridCSShader = kernels("light_grid"),
                                 .VoxelizationShader = stage::Shader::find("Hidden/Voxelization")};
    resource->ProgressBar = progressBar();
    // Inside of a volume its light takes the place of the sky's: so that must be in it.
    resource->Setting.GISetting.EnableAmbientSH = true;
    return resource;
}

} // namespace

Asset<VolumetricLightmapResource> VolumetricLightmapResource::Resource() {
    Asset<VolumetricLightmapResource>& current = stage::ofApp<Current>().resource;
    // Tried again on each call while there is none, with an error logged for each failure. So an
    // empty resource given to SetResource brings the default back at the next call.
    if (!current) current = loadAsset<VolumetricLightmapResource>("DefaultVolumetricLightmapResource");
    if (!current) stage::logError("[VolumetricLightmap]Load Default Resource Failed.");
    return current;
}
void VolumetricLightmapResource::SetResource(Asset<VolumetricLightmapResource> resource) {
    stage::ofApp<Current>().resource = std::move(resource);
}

void addLightmapResources() {
    // The same builder stands behind both paths. It has to be registered before Resource() first
    // looks for the default.
    for (const char* path : {"DefaultVolumetricLightmapResource", "Settings/VolumetricLightmapResource"})
        stage::addAsset(typeid(VolumetricLightmapResource), path, build);
}

} // namespace PathTracing
