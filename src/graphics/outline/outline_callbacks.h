// What the engine says of outlines.
#pragma once
#include "bridge/callback.h"

namespace graphics {

struct OutlineCallbacks {
    static void showSelectionOutline(int objId, engine::sColor color, float width, bool canOccluded, bool soft,
                                     bool enableOverlap);
    static void hideSelectionOutline(int objId);
};

} // namespace graphics
