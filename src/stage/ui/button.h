// Does something when the player clicks it.
#pragma once
#include "stage/ui/selectable.h"

namespace stage {

class Button : public Selectable, public PointerClickHandler {
public:
    Event<> clicked;

    void onPointerClick(PointerData& data) override {
        if (data.button == PointerButton::left && reacts()) clicked();
    }

    DESCRIBE(Button, base(Selectable))
};

} // namespace stage
