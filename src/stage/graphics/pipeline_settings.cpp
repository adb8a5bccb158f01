#include "stage/graphics/pipeline_settings.h"
#include "stage/core/log.h"
#include "stage/device/platform.h"
#include "stage/scene/resources.h"
#include <algorithm>

namespace stage {
namespace {

Asset<PipelineSettings> activeSettings;
int level = 2;
float factor = 1;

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

void addPipelineSettings() {
    struct Preset {
        const char* name;
        int shadowMapSize, shadowCascades;
        float shadowDistance;
        bool hdr;
    };
    for (const Preset& preset : {Preset{"Low", 512, 1, 30, false}, Preset{"Medium", 1024, 2, 50, false},
                                 Preset{"High", 1024, 4, 80, true}, Preset{"Ultra", 2048, 4, 120, true}})
        addAsset(typeid(PipelineSettings), std::string("Settings/") + preset.name, [preset] {
            auto settings = std::make_shared<PipelineSettings>();
            settings->name = preset.name;
            settings->shadowMapSize = preset.shadowMapSize;
            settings->shadowCascades = preset.shadowCascades;
            settings->setShadowDistance(preset.shadowDistance);
            settings->hdr = preset.hdr;
            return settings;
        });
}

int qualityLevel() { return level; }
void setQualityLevel(int wanted) {
    if (wanted >= 0 && wanted <= 4) level = wanted;
}

float resolutionFactor() { return factor; }
void setResolutionFactor(float wanted) {
    factor = wanted;
    Screen& screen = platform().screen;
    screen.setScale(std::min(1.f, wanted * 500 / screen.dpi()));
}

} // namespace stage
