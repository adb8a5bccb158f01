// Two texts of the engine over everything else on the screen.
#pragma once
#include "diagnostics/single_script.h"
#include "stage/ui/debug_gui.h"

namespace diagnostics {

class DisplayDebugText : public SingleScript<DisplayDebugText> {
public:
    static constexpr const char* objectName = "[DisplayDebugText]";

    std::string _textToPrint, ScreenLogText;

    // Where the engine would like it does not count.
    void printTextOnScreen(float x, float y, std::string_view text);
    void flushScreenLog(std::string_view text) { ScreenLogText = text; }

    void onWake() override;
    void onStart() override;

private:
    void draw(stage::DebugGui& gui);
};

// Lets the engine's calls reach it.
void serveDebugTexts();

} // namespace diagnostics
