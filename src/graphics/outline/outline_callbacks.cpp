#include "graphics/outline/outline_callbacks.h"
#include "bindings/convert.h"
#include "graphics/outline/selection_outline_mgr.h"
#include "host/not_built.h"

namespace graphics {

void OutlineCallbacks::showSelectionOutline(int objId, engine::sColor color, float width, bool canOccluded, bool soft,
                                            bool enableOverlap) {
    if (enableOverlap) return host::notBuiltYet("EditingSoftOutlineManager");
    SelectionOutlineMgr::Instance().Select(objId, {engine::convert(color), width, canOccluded, soft});
}

void OutlineCallbacks::hideSelectionOutline(int objId) { SelectionOutlineMgr::Instance().UnSelect(objId); }

} // namespace graphics
