// What a game lays over the finished picture.
//
//     Lens frost;
//     frost.with(ePostProcessingType::kIce).ice_radius = 0.5f;
//     Viewfinder(world).look(frost);
#pragma once
#include "native/engine/builders/world.h"

namespace standin {

struct Lens {
    Lens() {
        for (int i = 0; i < 4; ++i) data.colorGrading_colorFilter[i] = 1;
        data.colorGrading_mixerred[0] = data.colorGrading_mixergreen[1] = data.colorGrading_mixerblue[2] = 100;
        data.colorGrading_gradingMethod = int(eGradingMethod::kLUT); // as it is
    }
    // Switches an effect on.
    sPostProcessingData& with(ePostProcessingType effect) {
        data.enable |= 1 << int(effect);
        return data;
    }

    sPostProcessingData data{};
};

// The player looks through one at a time.
class Viewfinder {
public:
    explicit Viewfinder(World& world)
        : m_engine(world.engine())
        , m_our(world.engine().callbacks().sMirelRenderApi)
        , m_api(renderApi(world.engine())) {
        world.other(kType_cPostProcessing, kType_sPostProcessingComponent, "lens", [] {}, [] {});
    }
    void look(const Lens& lens) const { m_our.updatePostProcessingData(m_api, lens.data); }
    // Whether anything of it is seen: pictures of less than medium quality change nothing but their colours.
    bool shows(const Lens& lens) const {
        constexpr int medium = 2, colors = 1 << int(ePostProcessingType::kColorGrading);
        return lens.data.enable & colors || m_our.getBenchmarkQualityLevel(m_api) >= medium;
    }
    // What lies behind a page, out of focus; the texture of this id shows it.
    void blurScreen(float intensity) const { m_our.updateScreenBlur(m_api, intensity); }
    int blurredScreen() const { return m_engine.get(m_api, "blurRenderTextureId").as<int>(); }

private:
    Control& m_engine;
    const sMirelRenderApiCallbacks& m_our;
    void* const m_api;
};

} // namespace standin
