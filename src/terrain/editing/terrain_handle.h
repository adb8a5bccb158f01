// Tells of the pointer's drags. Whoever uses it examines it once a frame.
#pragma once
#include "stage/core/event.h"
#include "stage/device/platform.h"
#include "stage/scene/component.h"

namespace terrain {

class TerrainHandle : public stage::Component {
public:
    bool IsDragging = false;
    stage::Event<> OnBeginDrag, OnDrag, OnDrop;

    void examine() {
        const stage::Input& input = stage::platform().input;
        constexpr auto button = stage::Key::leftButton;
        const stage::Vector2 pointer = input.pointer();
        if (input.wentDown(button)) {
            m_mousePosition = pointer;
            IsDragging = true;
            OnBeginDrag();
        } else if (IsDragging && !input.held(button)) {
            IsDragging = false;
            OnDrop();
        } else if (IsDragging && !(pointer == m_mousePosition)) {
            OnDrag();
            m_mousePosition = pointer;
        }
    }
    void onDisable() override { IsDragging = false; }

private:
    stage::Vector2 m_mousePosition; // as it was seen last
};

} // namespace terrain
