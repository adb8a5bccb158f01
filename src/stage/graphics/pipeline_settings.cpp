#include "stage/graphics/pipeline_settings.h"
#include "stage/core/log.h"
#include "stage/device/platform.h"
#include "stage/scene/resources.h"
#include <algorithm>

namespace stage {
namespace {

struct Quality {
    PipelineSettings standard;
    Asset<PipelineSettings> active;
    int level = 2;
    float factor = 1;
};
Quality& quality() { return ofApp<Quality>(); }

} // namespace

Asset<PipelineSettings> PipelineSettings::active() { return quality().active; }
void PipelineSettings::setActive(const Asset<PipelineSettings>& settings) { quality().active = settings; }

PipelineSettings& PipelineSettings::inForce() {
    Quality& own = quality();
    return own.active ? *own.active : own.standard;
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

int qualityLevel() { return quality().level; }
void setQualityLevel(int wanted) {
    if (wanted >= 0 && wanted <= 4) quality().level = wanted;
}

float resolutionFactor() { return quality().factor; }
void setResolutionFactor(float wanted) {
    quality().factor = wanted;
    Screen& screen = platform().screen;
    screen.setScale(std::min(1.f, wanted * 500 / screen.dpi()));
}

} // namespace stage
