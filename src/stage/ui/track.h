// The line along which sliders and scroll bars run: places on it go from 0 to 1.
#pragma once
#include "stage/ui/pointer_events.h"
#include "stage/ui/rect_transform.h"

namespace stage {

enum class Direction : std::int32_t { leftToRight, rightToLeft, bottomToTop, topToBottom };

constexpr Axis axisOf(Direction direction) {
    return direction == Direction::bottomToTop || direction == Direction::topToBottom ? Axis::vertical
                                                                                      : Axis::horizontal;
}

// Lays a part over a stretch of the track that is its parent.
void cover(RectTransform& part, Direction direction, float from, float to);
// Where a pointer stands, which may be beyond the ends; none while the track has no length or is missed.
std::optional<float> placeOn(const RectTransform& track, Direction direction, const PointerData& data);

} // namespace stage
