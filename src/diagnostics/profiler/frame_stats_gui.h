// A box in the upper right corner that tells what drawing takes. It needs no window, and no engine that runs.
#pragma once
#include "diagnostics/profiler/frame_times.h"
#include "diagnostics/single_script.h"
#include "stage/ui/debug_gui.h"

namespace diagnostics {

class FrameStatsGUI : public SingleScript<FrameStatsGUI> {
public:
    static constexpr const char* objectName = "[FrameStats]";

    enum class ShowMode { None, Simple, Full }; // the last two look the same

    void Show(ShowMode mode);

    void onWake() override { stage::debugGui().drawing.add({this, &FrameStatsGUI::draw}); }
    void onStart() override;
    void onUpdate() override;

private:
    void draw(stage::DebugGui& gui);
    std::string lines() const;

    ShowMode m_mode = ShowMode::None;
    FrameTimes m_times;
    float m_UpdateTime = 0, m_DeltaTime = 0, m_Fps = 0;
    stage::FrameStats m_sampled; // for what changes too fast to be read
};

} // namespace diagnostics
