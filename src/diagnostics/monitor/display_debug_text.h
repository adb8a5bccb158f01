// Two texts of the engine over everything else on the screen.
#pragma once
#include "stage/scene/script.h"
#include "stage/ui/debug_gui.h"

namespace diagnostics {

class DisplayDebugText : public stage::Script {
public:
    // Made when it is first asked for; none once the app quits.
    static stage::Ref<DisplayDebugText> Instance();

    std::string _textToPrint, ScreenLogText;

    // Where the engine would like it does not count.
    void printTextOnScreen(float x, float y, std::string_view text);
    void flushScreenLog(std::string_view text) { ScreenLogText = text; }

    void onWake() override;
    void onQuit() override;

private:
    void draw(stage::DebugGui& gui);
};

// Lets the engine's calls reach it.
void serveDebugTexts();

} // namespace diagnostics
