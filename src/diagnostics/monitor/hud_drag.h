// Lets a finger drag its panel, even off the screen.
#pragma once
#include "stage/ui/canvas.h"
#include "stage/ui/pointer_events.h"

namespace diagnostics {

class HUDDrag : public stage::UiComponent, public stage::DragHandler {
public:
    void onDrag(stage::PointerData& data) override {
        rect().setAnchoredPosition(rect().anchoredPosition() + data.delta / canvas()->scaleFactor());
    }

    DESCRIBE(HUDDrag)
};

} // namespace diagnostics
