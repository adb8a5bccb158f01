#include "stage/graphics/debug_view.h"
#include "stage/graphics/shader_globals.h"

namespace stage {
namespace {

const PropertyId shownMode = "_DebugMode";

} // namespace

DebugMode debugMode() { return DebugMode(globalProperties().integer(shownMode)); }

void setDebugMode(DebugMode mode) {
    if (mode < DebugMode::none || mode > DebugMode::objectId) mode = DebugMode::none;
    globalProperties().set(shownMode, int(mode));
    setGlobalKeyword("_DEBUG_VIEW", mode != DebugMode::none);
}

} // namespace stage
