#include "stage/graphics/pipeline_settings.h"
#include "stage/core/log.h"

namespace stage {
namespace {

Asset<PipelineSettings> activeSettings;

} // namespace

Asset<PipelineSettings> PipelineSettings::active() { return activeSettings; }
void PipelineSettings::setActive(const Asset<PipelineSettings>& settings) { activeSettings = settings; }

PipelineSettings& PipelineSettings::inForce() {
    static PipelineSettings standard;
    return activeSettings ? *activeSettings : standard;
}

PipelineRenderer& PipelineSettings::renderer(int index) {
    if (index == -1) index = defaultRenderer;
    if (index >= 0 && index < int(renderers.size())) return renderers[index];
    PipelineRenderer& standard = renderers.at(defaultRenderer);
    logWarning("Renderer at index {0} is missing, falling back to Default Renderer {1}", index, standard.name);
    return standard;
}

} // namespace stage
