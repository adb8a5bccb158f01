// Shows surfaces in other ways, and tries other sizes of the picture at every quality level.
#pragma once
#include "quality/screen_size_manager.h"
#include "stage/ui/dropdown.h"
#include "stage/ui/slider.h"

namespace diagnostics {

class DebugView : public stage::Script {
public:
    stage::Ref<stage::Dropdown> debugMode;
    stage::Ref<stage::Slider> clampMax, clampMin, screenSize, renderScale, taaScale;
    stage::Ref<stage::Text> screenSizeName, renderScaleName, taaScaleName;

    void onWake() override;
    // Shows the sizes that hold now. Only a hand at the sliders changes them.
    void onEnable() override;

    void changeDebugMode(int index);
    void changeClampMax(float value);
    void changeClampMin(float value);
    void changeScreenSize(float value);
    void changeRenderScale(float value);
    void changeTaaScale(float value);

private:
    using Sizes = quality::ScreenSizeManager::Sizes;
    void writeSizes(std::initializer_list<int Sizes::*> sizes, float value) const;

    bool m_showing = false; // the sliders are moved by us

    DESCRIBE(DebugView, debugMode, clampMax, clampMin, screenSize, renderScale, taaScale, screenSizeName,
             renderScaleName, taaScaleName)
};

} // namespace diagnostics
