/*
 * Turns a request from the engine into a bake and carries the outcome back to the light component
 * that asked for it. The manager gets its resources, settings, handlers and ticker first and is
 * started last. The work then goes on over later frames, driven by the ticker, and reports through
 * the two handlers.
 */
#include "graphics/path_tracing/baking_callbacks.h"
#include "bindings/environment/classes.h"
#include "bindings/scene/classes.h"
#include "graphics/path_tracing/baking_ticker.h"
#include "graphics/volumetric_lightmap/volumetric_lightmap.h"
#include "render_host/objects/utils.h"
#include "stage/core/log.h"
#include "stage/scene/scenes.h"

namespace PathTracing {

void BakingCallbacks::startBake(int objID) {
    // One bake at a time: a request during another is dropped silently, as is one whose id leads
    // to no object or no light component.
    if (const auto running = SceneManager::Instance(); running && running->IsProcessing()) return;
    const render_host::Object object = render_host::tryGetRenderGameObject(objID);
    if (!object) return;
    const engine::sVolumetricLightComponent component =
        render_host::Utils::getObject(object)._sVolumetricLightComponent();
    if (!component) return;
    stage::log("Baking Scene: {0}", stage::loadedScene());

    const auto manager = SceneManager::Create();
    manager->SetResourceAndExtractor(VolumetricLightmapResource::Resource(),
                                     stage::loadAsset<SceneExtractor>("Settings/SceneExtractor"));
    // Values are copied once, so changes to the component during a bake count for the next one.
    // The voxel method and the single filter pass are fixed here.
    VolumetricLightmapSetting& setting = manager->Setting;
    setting.PreviewBaking = component._progressiveView();
    setting.DetailDensity = component._detailDensity();
    setting.VoxelCullingFraction = component._voxelCullingFraction();
    setting.SceneVoxelMethod = VoxelMethod::Aggresive;
    setting.GISetting.SamplePerFrame = component._samplePerFrame();
    setting.GISetting.BatchPerFrame = component._batchPerFrame();
    setting.GISetting.SamplePerPixel = component._samplePerPixel();
    setting.GISetting.EnableEmissionGlobal = component._enableEmission();
    setting.GISetting.Bounces = component._bounces();
    setting.GISetting.FilterPass = 1;

    // Both handlers keep their own handle to the component and test it at each call, as it may
    // vanish while the bake runs.
    manager->OnProgress.add([component](const ProgressProxy& progress) {
        if (component) component.updateProgress(progress.title, progress.info, progress.progress);
    });
    manager->OnFinished.add([component](const stage::Ref<VolumetricLightmap>& lightmap, stage::BytesView bytes, float) {
        // Without a lightmap or bytes nothing is written, and the component keeps what it had.
        if (!component || !lightmap || bytes.empty()) return;
        component.setLightData(const_cast<std::uint8_t*>(bytes.data()), int(bytes.size()));
        const stage::Vector3 &min = lightmap->volumeMin, &size = lightmap->volumeSize;
        component.setVolumeMin(min.x, min.y, min.z);
        component.setVolumeSize(size.x, size.y, size.z);
        const stage::Vector3 grid = MathUtil::ToVector3(lightmap->volumeGrid);
        component.setVolumeGrid(grid.x, grid.y, grid.z);
        component.setVolumeDensity(lightmap->densityDetail);
    });
    manager->AddBakingTicker<LowPolyBakingTicker>();
    SceneManager::StartBake();
}

// Takes no id, so it isn't tied to the object that began the bake.
void BakingCallbacks::cancelBake() { SceneManager::CancelBake(); }

} // namespace PathTracing
