/*
 * Keeps the app's quality state in one object and answers from it which settings hold: the active
 * asset or, while none is set, a standard one that lives in the same state. The list of renderers
 * and the quality level sit beside them and do not depend on which settings are active. The four
 * presets are registered by name, each with a function that builds its settings.
 */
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
    std::vector<PipelineRenderer> renderers{{"default", {}}};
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

std::vector<PipelineRenderer>& pipelineRenderers() { return quality().renderers; }

// -1 means the first without a warning. With one renderer in the list, 0 and -1 give it quietly,
// while 1 or -2 log and give it too. The list must keep at least one entry, or at(0) throws.
PipelineRenderer& pipelineRenderer(int index) {
    std::vector<PipelineRenderer>& all = pipelineRenderers();
    if (index == -1) index = 0;
    if (index >= 0 && index < int(all.size())) return all[index];
    PipelineRenderer& standard = all.at(0);
    logWarning("Renderer at index {0} is missing, falling back to Default Renderer {1}", index, standard.name);
    return standard;
}

void addPipelineSettings() {
    struct Preset {
        const char* name;
        int shaderDetail, shadowMapSize, lampShadows, shadowCascades;
        float shadowDistance;
        bool hdr, fxaa;
    };
    for (const Preset& preset :
         {Preset{"Low", 300, 512, 0, 1, 30, false, false}, Preset{"Medium", 500, 1024, 1, 2, 50, false, false},
          Preset{"High", 700, 1024, 2, 4, 50, true, false}, Preset{"Ultra", 700, 2048, 4, 4, 80, true, true}})
        addAsset(typeid(PipelineSettings), std::string("Settings/") + preset.name, [preset] {
            // The function outlives the loop and its list, so it carries its own copy of the
            // preset.
            auto settings = std::make_shared<PipelineSettings>();
            settings->name = preset.name;
            settings->shaderDetail = preset.shaderDetail;
            settings->shadowMapSize = preset.shadowMapSize;
            settings->lampShadows = preset.lampShadows;
            settings->shadowCascades = preset.shadowCascades;
            settings->setShadowDistance(preset.shadowDistance);
            settings->hdr = preset.hdr;
            settings->fxaa = preset.fxaa;
            return settings;
        });
}

int qualityLevel() { return quality().level; }
void setQualityLevel(int wanted) {
    if (wanted >= 0 && wanted <= 4) quality().level = wanted;
}

void setResolutionFactor(float wanted) {
    quality().factor = wanted;
    // On a screen of 400 dots to the inch, 0.5 gives 0.5 * 500 / 400 = 0.625, while 1 gives 1.25
    // and is cut to 1: never more pixels than the screen has.
    platform().screen.setScale(std::min(1.f, wanted * 500 / dotsPerInch()));
}
float dotsPerInch() {
    constexpr float usual = 160;
    const float dpi = platform().screen.dpi();
    return dpi > 0 ? dpi : usual;
}

} // namespace stage
