// A box in the upper right corner that tells what drawing takes. It needs no window, and no engine that runs.
#pragma once
#include "diagnostics/profiler/frame_times.h"
#include "stage/scene/script.h"
#include "stage/ui/debug_gui.h"

namespace diagnostics {

class FrameStatsGUI : public stage::Script {
public:
    enum class ShowMode { None, Simple, Full }; // the last two look the same

    // Made when it is first asked for; none once the app quits.
    static stage::Ref<FrameStatsGUI> Instance();

    void Show(ShowMode mode);

    void onWake() override { stage::debugGui().drawing.add({this, &FrameStatsGUI::draw}); }
    void onUpdate() override;
    void onQuit() override;

private:
    void draw(stage::DebugGui& gui);
    std::string lines() const;

    ShowMode m_mode = ShowMode::None;
    FrameTimes m_times;
    float m_UpdateTime = 0, m_DeltaTime = 0, m_Fps = 0;
    stage::FrameStats m_sampled; // for what changes too fast to be read
};

} // namespace diagnostics
