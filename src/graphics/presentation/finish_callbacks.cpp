/*
 * Applies the engine's wishes for the finished picture to whichever part owns them:
 * post-processing, the screen size manager, the screen blur or the pipeline settings in force.
 * Nothing is kept here except which settings had HDR forced on.
 */
#include "graphics/presentation/finish_callbacks.h"
#include "graphics/presentation/post_processing_manager.h"
#include "quality/screen_size_manager.h"
#include "render_host/textures/screen_blur.h"
#include "stage/graphics/pipeline_settings.h"

namespace graphics {

void FinishCallbacks::updatePostProcessingData(engine::sPostProcessingData data) {
    PostProcessingManager::Instance()->UpdatePostProcessingData(data);
}
void FinishCallbacks::forcePostProcessEnable(bool forceEnable) {
    PostProcessingManager::forcePostProcessEnable() = forceEnable;
    // The flag is set first, so that applying again already takes it into account.
    PostProcessingManager::ApplyAgain();
}

void FinishCallbacks::forceDisableTaauFxaa(bool forceDisableTaau, bool forceDisableFxaa) {
    const auto sizes = quality::ScreenSizeManager::Instance();
    sizes->disableTaau = forceDisableTaau;
    sizes->disableFxaa = forceDisableFxaa;
}

void FinishCallbacks::forceHDREnable(bool forceEnable) {
    struct Former {
        std::map<std::string, bool> oldHdrEnable; // by the name of the settings that were changed
    };
    auto& former = stage::ofApp<Former>().oldHdrEnable;
    stage::PipelineSettings& settings = stage::PipelineSettings::inForce();
    if (forceEnable && !settings.hdr) {
        // Remembered only if HDR was off. Settings that had it on are not listed, so ending the
        // force does not switch it off for them.
        former.emplace(settings.name, false);
        settings.hdr = true;
    } else if (const auto found = former.find(settings.name); !forceEnable && found != former.end()) {
        // Looks under the name of the settings in force now; others that were changed wait until
        // they are in force and the force is ended again.
        settings.hdr = found->second;
    }
}

void FinishCallbacks::updateScreenBlur(float intensity) { render_host::ScreenBlur::Update(intensity); }

float FinishCallbacks::getRenderScale() { return stage::PipelineSettings::inForce().renderScale(); }
void FinishCallbacks::setRenderScale(float scale) { stage::PipelineSettings::inForce().setRenderScale(scale); }

} // namespace graphics
