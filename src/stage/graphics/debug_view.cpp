/*
 * Holds the debug mode and its range for the whole program and passes each change on to shaders,
 * as global properties and a keyword.
 */
#include "stage/graphics/debug_view.h"
#include "stage/graphics/shader_globals.h"

namespace stage {
namespace {

DebugMode shown = DebugMode::none; // every draw asks
Vector2 range{0, 1};

} // namespace

DebugMode debugMode() { return shown; }

void setDebugMode(DebugMode mode) {
    // objectId is 16, so 17 or -1 ends as none and switches the keyword off. A mode added behind
    // objectId must replace it in this test.
    shown = mode < DebugMode::none || mode > DebugMode::objectId ? DebugMode::none : mode;
    globalProperties().set("_DebugMode", int(shown));
    setGlobalKeyword("_DEBUG_VIEW", shown != DebugMode::none);
}

Vector2 debugRange() { return range; }

void setDebugRange(Vector2 wanted) {
    range = wanted;
    globalProperties().set("_DebugRange", Vector4{range.x, range.y, 0, 0});
}

} // namespace stage
