/*
 * Takes two strings from the engine and draws them through the debug GUI. The static callbacks
 * pass each string to the single script, which stores it; draw then paints the stored strings each
 * time the GUI's drawing event fires. A new string replaces the old one, so nothing piles up.
 */
#include "diagnostics/monitor/display_debug_text.h"
#include "bindings/host_api/classes.h"
#include "diagnostics/close_with_game.h"
#include "stage/device/platform.h"
#define ENGINE_LIST "engine_api/classes/host_api.def"
#include "bindings/serve.h"

namespace diagnostics {
namespace {

struct DebugTextCallbacks {
    static void printOnScreen(float x, float y, engine::Text printString) {
        // With no instance the text is dropped, and an absent string becomes an empty one, which
        // draw skips.
        if (const auto shown = DisplayDebugText::Instance()) shown->printTextOnScreen(x, y, printString.value_or(""));
    }
    static void flushScreenLog(engine::Text logString) {
        if (const auto shown = DisplayDebugText::Instance()) shown->flushScreenLog(logString.value_or(""));
    }
};

} // namespace

void DisplayDebugText::printTextOnScreen(float, float, std::string_view text) { _textToPrint = text; }

void DisplayDebugText::onWake() { stage::debugGui().drawing.add({this, &DisplayDebugText::draw}); }

void DisplayDebugText::onStart() {
    // The callback takes the script as its argument and empties both texts, so those of one game
    // do not stay on for the next.
    closeWithGame(*this, [](DisplayDebugText& texts) { texts._textToPrint = texts.ScreenLogText = ""; });
}

void DisplayDebugText::draw(stage::DebugGui& gui) {
    const stage::Int2 screen = stage::platform().screen.size();
    // Text height is two percent of the screen's: 1080 gives 21. Multiplying first matters, as 2 /
    // 100 in integers is 0.
    const int height = screen.y * 2 / 100;
    const stage::DebugStyle style{.size = height, .color = {0, 0, 0.5f, 1}};
    const float width = float(screen.x);
    if (!_textToPrint.empty()) gui.label({0, 50, width, float(height)}, _textToPrint, style);
    if (!ScreenLogText.empty()) gui.label({width / 2, 0, width, float(height)}, ScreenLogText, style);
}

void serveDebugTexts() { engine::serve<DebugTextCallbacks>(); }

} // namespace diagnostics
