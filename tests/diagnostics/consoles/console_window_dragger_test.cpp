/*
 * Drags a window by touch and checks that it follows the finger and that the console on the same
 * object knows when it is being dragged.
 */
#include "diagnostics/consoles/console_window_dragger.h"
#include "support/ui.h"

TEST_F(TouchTest, AHandleMovesTheConsoleOfTheGamesUi) {
    const auto window = image("window", {50, 20, 100, 50}, canvas->object())->object();
    const auto console = window->add<ui::UiConsoleWindow>();
    window->add<diagnostics::ConsoleWindowDragger>();
    step();
    const stage::Vector3 before = window->localPosition();
    finger({75, 30}, stage::TouchPhase::began);
    finger({95, 40}, stage::TouchPhase::moved);
    EXPECT_TRUE(console->isDragging);
    // The finger goes from (75, 30) to (95, 40), so the window must move by 20 and 10.
    EXPECT_EQ(window->localPosition(), before + stage::Vector3(20, 10, 0));
    finger({95, 40}, stage::TouchPhase::ended);
    EXPECT_FALSE(console->isDragging);
}
