// Tells of the pointer's drags. Whoever uses it examines it once a frame, after following the pointer: so a drag comes
// as far as the hand went, and ends then.
#pragma once
#include "stage/core/event.h"
#include "stage/device/platform.h"
#include "stage/scene/component.h"
#include <utility>

namespace terrain {

class TerrainHandle : public stage::Component {
public:
    bool IsDragging = false;
    stage::Event<> OnBeginDrag, OnDrag, OnDrop;

    void examine() {
        const stage::Input& input = stage::platform().input;
        const stage::Vector2 before = std::exchange(m_mousePosition, input.pointer());
        if (!input.held(stage::Key::leftButton))
            drop();
        else if (!std::exchange(IsDragging, true))
            OnBeginDrag();
        else if (!(m_mousePosition == before))
            OnDrag();
    }
    // Also while the button is held: then the next frame begins another one.
    void drop() {
        if (std::exchange(IsDragging, false)) OnDrop();
    }
    void onDisable() override { IsDragging = false; }

private:
    stage::Vector2 m_mousePosition; // as it was seen last
};

} // namespace terrain
