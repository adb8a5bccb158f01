#include "stage/graphics/debug_view.h"
#include "stage/graphics/shader_globals.h"

namespace stage {
namespace {

DebugMode shown = DebugMode::none; // every draw asks

} // namespace

DebugMode debugMode() { return shown; }

void setDebugMode(DebugMode mode) {
    shown = mode < DebugMode::none || mode > DebugMode::objectId ? DebugMode::none : mode;
    globalProperties().set("_DebugMode", int(shown));
    setGlobalKeyword("_DEBUG_VIEW", shown != DebugMode::none);
}

} // namespace stage
