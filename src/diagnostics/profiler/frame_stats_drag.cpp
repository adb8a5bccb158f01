/*
 * Moves the profiler's full window and its small bar together, while dragging or to bring them
 * back onto the screen. Both ways go through move, which takes screen pixels and turns them into
 * canvas units, so at a canvas scale of 2 a step of 10 pixels is 5 units.
 */
#include "diagnostics/profiler/frame_stats_drag.h"
#include "diagnostics/profiler/profiler_main_view.h"
#include "stage/device/platform.h"

namespace diagnostics {

void FrameStatsDrag::move(stage::Vector2 pixels) const {
    const stage::Vector3& scale = m_canvasTransform->object()->localScale();
    m_profilerMain->setAnchoredPosition(m_profilerMain->anchoredPosition() + pixels / scale.xy());
    // Set after the window, because it is worked out from the window's new position.
    m_profilerShrink->setAnchoredPosition(m_profilerMain->anchoredPosition() -
                                          stage::Vector2{m_profilerMain->size().x / 2, 0});
}

void FrameStatsDrag::DragRangeLimit(bool isFullScreen) const {
    const stage::Rect main = ProfilerMainView::GetWorldRect(*m_profilerMain),
                      bar = ProfilerMainView::GetWorldRect(*m_profilerShrink);
    const stage::Int2 screen = stage::platform().screen.size();
    const stage::Vector2 shown = isFullScreen ? main.size() : bar.size();
    // On a screen that is too small, the upper left corner counts.
    const float left = std::max(0.0f, std::min(main.x, float(screen.x) - shown.x));
    // Height counts upward: on a screen 1080 high, a window 600 high with its top at 1200 goes
    // down to 1080, and one with its top at 300 goes up to 600.
    const float top = std::min(float(screen.y), std::max(main.y + main.height, shown.y));
    move({left - main.x, top - main.y - main.height});
}

} // namespace diagnostics
