/*
 * Adjusts two things in each frame: the scale at which the picture is drawn, and the resolution of
 * the screen itself. Both take their pixel counts from the sizes of the current quality level, so
 * a new level takes effect without a call from outside. The picture is fitted at once; the screen
 * goes through a cycle of measuring and waiting, kept in `needUpdate` and `waitFrame`.
 */
#include "quality/screen_size_manager.h"
#include "quality/device_quality_mgr.h"
#include "stage/device/platform.h"
#include "stage/graphics/pipeline_settings.h"
#include <algorithm>

namespace quality {
namespace {

struct Newest {
    stage::Ref<ScreenSizeManager> manager;
};

int shortSide() {
    const stage::Int2 size = stage::platform().screen.size();
    return std::min(size.x, size.y);
}

} // namespace

stage::Ref<ScreenSizeManager> ScreenSizeManager::Instance() { return stage::ofApp<Newest>().manager; }
void ScreenSizeManager::onWake() { stage::ofApp<Newest>().manager = this; }

float ScreenSizeManager::renderScale() {
    const auto manager = Instance();
    return manager ? manager->GetRenderScale() : 1;
}

bool ScreenSizeManager::IsPc() { return stage::platform().facts.platform == stage::PlatformKind::desktop; }

ScreenSizeManager::Sizes ScreenSizeManager::sizes() const {
    const Sizes* const levels[] = {&veryLow, &low, &medium, &high, &ultra};
    const QualityLevel level = DeviceQualityMgr::Instance().m_currentLevel;
    if (level >= QualityLevel::VeryLow && level <= QualityLevel::Ultra) return *levels[int(level)];
    // With the default sizes this is a screen of 540 and a picture of 480.
    return {low.screen, veryLow.render, veryLow.render, veryLow.taaScale}; // not known yet
}

void ScreenSizeManager::onUpdate() {
    fitPicture();
    fitScreen();
}

void ScreenSizeManager::fitPicture() const {
    stage::PipelineSettings& settings = stage::PipelineSettings::inForce();
    const stage::Int2 screen = stage::platform().screen.size();
    // A desktop ignores the level here: a window of 1280 by 720 is drawn at double size, one of
    // 1920 by 1080 as it is.
    if (IsPc()) return settings.setRenderScale(std::max(screen.x, screen.y) < 1920 ? 2 : 1);
    const auto side = float(shortSide());
    const bool taa = GetTaaScaleSize() > 0 && !disableTaau;
    // The half pixel guards against rounding: 640.5 / 1080 times 1080 cuts down to 640, while 640
    // / 1080 might end just below it.
    settings.setRenderScale((float(GetRenderSize()) + 0.5f) / side);
    settings.taaScale = (float(GetTaaScaleSize()) + 0.5f) / side;
    settings.taa = taa;
    settings.fxaa = !taa && !disableFxaa;
}

// Measures the screen at its full size before it makes it smaller: then a few frames pass until it stands.
void ScreenSizeManager::fitScreen() {
    constexpr int patience = 6;
    constexpr float all = 2;
    // A count set to 1 lets five frames pass and acts on the sixth.
    if (waitFrame++ < patience) return;
    const int side = shortSide(), wanted = GetScrrenSize();
    if (needUpdate) {
        // Holds only at full size; measured on a reduced screen, the part would be too large. With
        // 540 wanted of 1080 at 400 dots per inch, the factor is 0.5 * 400 / 500 = 0.4.
        const float part = float(wanted) / float(side);
        stage::setResolutionFactor(part > 1 ? all : part * stage::dotsPerInch() / 500);
        needUpdate = false;
        waitFrame = 1;
    } else if (std::abs(side - wanted) > 10) {
        stage::setResolutionFactor(all);
        needUpdate = true;
        waitFrame = 1;
    }
}

} // namespace quality
