/*
 * Passes masking on to what lies below: enterChildren changes the state that children are handled
 * with, and admits tests the pointer against the rectangle, for a Mask too.
 */
#include "stage/ui/mask.h"
#include "stage/ui/canvas_picture.h"

namespace stage {

void Mask::setShowGraphic(bool show) {
    if (m_showGraphic == show) return;
    m_showGraphic = show;
    rect().markCanvas();
}

void Mask::enterChildren(CanvasState& state) {
    ++state.masks;
    state.maskShows = m_showGraphic;
}

bool Mask::admits(Vector2 screenPoint, const Camera* camera) const {
    return containsScreenPoint(rect(), screenPoint, camera);
}

void RectMask::enterChildren(CanvasState& state) {
    const Rect own = boundsOf(state.placement, rect().localCorners());
    // A nested clip can only shrink, being cut with the inherited one.
    state.clip = state.clip ? common(own, *state.clip) : own;
}

bool RectMask::admits(Vector2 screenPoint, const Camera* camera) const {
    return containsScreenPoint(rect(), screenPoint, camera);
}

} // namespace stage
