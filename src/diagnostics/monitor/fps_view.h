// The frame rate as figures and as a graph. It is measured while this shows.
#pragma once
#include "diagnostics/fps_model.h"
#include "stage/ui/image.h"
#include "stage/ui/text.h"

namespace diagnostics {

class FPSView : public IView<FPSModel> {
public:
    stage::Ref<stage::Text> MinFPSText, MaxFPSText, FPSText, SPFText, TargetFPS, VSync;
    stage::Ref<stage::Image> FPSGraph;

    void onWake() override;
    void onEnable() override;
    void onDisable() override;
    void onUpdate() override;

private:
    stage::Asset<stage::Material> m_fpsMat;

    DESCRIBE(FPSView, MinFPSText, MaxFPSText, FPSText, SPFText, TargetFPS, VSync, FPSGraph)
};

} // namespace diagnostics
