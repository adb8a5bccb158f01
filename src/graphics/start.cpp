#include "graphics/start.h"
#include "bindings/render_api/classes.h"
#include "graphics/instancing/hierarchical_instancing.h"
#include "graphics/instancing/instancing_callbacks.h"
#include "graphics/presentation/camera_callbacks.h"
#include "graphics/presentation/environment_callbacks.h"
#include "graphics/quality/quality_callbacks.h"
#define ENGINE_LIST "engine_api/classes/render_api.def"
#include "bindings/serve.h"

namespace graphics {

void startPresentation(stage::App&) {
    engine::serve<CameraCallbacks>();
    engine::serve<EnvironmentCallbacks>();
    engine::serve<QualityCallbacks>();
    engine::serve<InstancingCallbacks>();
    stage::pipelineHooks().drawGroups.add(
        [](stage::GroupWork& work) { HierarchicalInstancedData::instance().DrawAllInstances(work); });
}

} // namespace graphics
