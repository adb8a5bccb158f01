/*
 * Translates between places from 0 to 1 on a track and its rectangle. Both ways mirror the place
 * for directions that run against the axis.
 */
#include "stage/ui/track.h"
#include "stage/graphics/camera.h"

namespace stage {
namespace {

bool runsBackwards(Direction direction) {
    return direction == Direction::rightToLeft || direction == Direction::topToBottom;
}

} // namespace

void cover(RectTransform& part, Direction direction, float from, float to) {
    Vector2 min{0, 0}, max{1, 1};
    const bool backwards = runsBackwards(direction);
    // From 0 to 0.25, top to bottom, gives anchors from 0.75 to 1. The other axis stays covered
    // from 0 to 1.
    along(min, axisOf(direction)) = backwards ? 1 - to : from;
    along(max, axisOf(direction)) = backwards ? 1 - from : to;
    part.setAnchorMin(min);
    part.setAnchorMax(max);
}

std::optional<float> placeOn(const RectTransform& track, Direction direction, const PointerData& data) {
    const auto point = screenToLocal(track, data.position, data.pressCamera.get());
    const Rect rect = track.rect();
    const float length = along(rect.size(), axisOf(direction));
    if (!point || !(length > 0)) return {};
    // At 50 of 200 pixels this is 0.25, or 0.75 from right to left.
    const float place = along(*point - rect.min(), axisOf(direction)) / length;
    return runsBackwards(direction) ? 1 - place : place;
}

} // namespace stage
