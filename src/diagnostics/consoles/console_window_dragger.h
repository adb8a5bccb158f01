// The handle of the console window that stands in a game's UI. No scene has either yet.
#pragma once
#include "stage/ui/pointer_events.h"
#include "ui/small_scripts.h"

namespace diagnostics {

class ConsoleWindowDragger : public stage::Script,
                             public stage::BeginDragHandler,
                             public stage::DragHandler,
                             public stage::EndDragHandler {
public:
    void onBeginDrag(stage::PointerData&) override { ui::UiConsoleWindow::instance()->isDragging = true; }
    void onDrag(stage::PointerData& data) override {
        ui::UiConsoleWindow::instance()->updateLocalPosition({data.delta.x, data.delta.y, 0});
    }
    void onEndDrag(stage::PointerData&) override { ui::UiConsoleWindow::instance()->isDragging = false; }
};

} // namespace diagnostics
