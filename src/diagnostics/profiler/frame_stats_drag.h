// Lets the player drag the profiler's window, and keeps it on the screen.
#pragma once
#include "stage/ui/pointer_events.h"
#include "stage/ui/rect_transform.h"

namespace diagnostics {

class FrameStatsDrag : public stage::Script,
                       public stage::BeginDragHandler,
                       public stage::DragHandler,
                       public stage::EndDragHandler {
public:
    stage::Ref<stage::RectTransform> m_canvasTransform, m_profilerMain, m_profilerShrink;
    bool m_isDragging = false;

    // All of the full window, or else the bar that stands in its upper left corner.
    void DragRangeLimit(bool isFullScreen) const;

    void onBeginDrag(stage::PointerData&) override { m_isDragging = true; }
    void onDrag(stage::PointerData& data) override { move(data.delta); }
    void onEndDrag(stage::PointerData&) override { m_isDragging = false; }

private:
    void move(stage::Vector2 pixels) const;

    DESCRIBE(FrameStatsDrag, m_canvasTransform, m_profilerMain, m_profilerShrink)
};

} // namespace diagnostics
