// Lets pointers reach the graphics of the canvas on the same object.
#pragma once
#include "stage/ui/pointer_events.h"
#include "stage/ui/ui_component.h"

namespace stage {

class GraphicRaycaster : public UiComponent {
public:
    // What it reaches comes before that of others with a lower number: the sorting order on an overlay, below all
    // overlays elsewhere. Among equal ones, that comes first which is drawn later.
    virtual int sortPriority() const;
};

// What lies at a point of the screen, the topmost first.
std::vector<PointerHit> raycastUi(Vector2 position);

} // namespace stage
