/*
 * Hooks the graphics code up at start: callbacks for the engine, factories for its entities,
 * features of the first renderer, and handlers for device quality, released objects and group
 * drawing. What is hung up here runs later, when the engine or the renderer calls for it. It is
 * meant for a single call, as a second one would push the same features again.
 */
#include "graphics/start.h"
#include "bindings/render_api/classes.h"
#include "graphics/characters/avatar_bones.h"
#include "graphics/characters/character_callbacks.h"
#include "graphics/characters/presenters.h"
#include "graphics/instancing/hierarchical_instancing.h"
#include "graphics/instancing/instancing_callbacks.h"
#include "graphics/outline/outline_callbacks.h"
#include "graphics/outline/selection_outline_feature.h"
#include "graphics/path_tracing/baking_callbacks.h"
#include "graphics/path_tracing/scene_extractor.h"
#include "graphics/picking/start.h"
#include "graphics/presentation/environment_callbacks.h"
#include "graphics/presentation/finish_callbacks.h"
#include "graphics/presentation/post_processing_manager.h"
#include "graphics/presentation/water_object.h"
#include "graphics/sightview/start.h"
#include "graphics/volumetric_lightmap/baked_light_callbacks.h"
#include "graphics/volumetric_lightmap/volumetric_lightmap.h"
#include "graphics/volumetric_lightmap/volumetric_lightmap_feature.h"
#include "graphics/volumetric_lightmap/volumetric_lightmap_resource.h"
#include "quality/device_quality_mgr.h"
#define ENGINE_LIST "engine_api/classes/render_api.def"
#include "bindings/serve.h"

namespace graphics {

void startPresentation(stage::App&) {
    engine::serve<CharacterCallbacks>();
    serveAvatarBones();
    render_host::BindingObjectFactory::declare<cCharacterMaterialNode, cCharacterMeshObject, cWaterObject>();
    engine::serve<EnvironmentCallbacks>();
    engine::serve<FinishCallbacks>();
    // Both handlers hang on the same event. ApplyAgain takes no argument, so its lambda drops the
    // one that comes with the event.
    quality::DeviceQualityMgr::Instance().levelApplied.add(PathTracing::VolumetricLightmap::followDevice);
    quality::DeviceQualityMgr::Instance().levelApplied.add([](auto) { PostProcessingManager::ApplyAgain(); });
    engine::serve<InstancingCallbacks>();
    engine::serve<OutlineCallbacks>();
    // Runs for released objects, so that no selection outline outlasts its object.
    render_host::objectNews().released.add(OutlineCallbacks::hideSelectionOutline);
    // Features stand in the order they are pushed: of these three the outline comes first, then
    // the fog from startSightView, then the lightmap below.
    stage::pipelineRenderers()[0].features.push_back(std::make_shared<SelectionOutlineFeature>());
    startPicking();
    startSightView();
    // The instance is looked up inside the lambda, thus at each drawing and not at start.
    stage::pipelineHooks().drawGroups.add(
        [](stage::GroupWork& work) { HierarchicalInstancedData::instance().DrawAllInstances(work); });
    engine::serve<PathTracing::BakedLightCallbacks>();
    engine::serve<PathTracing::BakingCallbacks>();
    PathTracing::addSceneExtractor();
    PathTracing::addLightmapResources();
    render_host::BindingObjectFactory::declare<PathTracing::cVolumetricLightObject,
                                               PathTracing::cVolumetricLightVolumeObject>();
    stage::pipelineRenderers()[0].features.push_back(std::make_shared<PathTracing::VolumetricLightmapFeature>());
}

} // namespace graphics
