/*
 * Puts an object id either into the editing outline's set, where colour, width and the other flags
 * are dropped, or into the selection outlines; hiding clears both, since the call doesn't tell
 * which of them holds the id.
 */
#include "graphics/outline/outline_callbacks.h"
#include "bindings/convert.h"
#include "graphics/outline/editing_soft_outline.h"
#include "graphics/outline/selection_outline_mgr.h"

namespace graphics {

void OutlineCallbacks::showSelectionOutline(int objId, engine::sColor color, float width, bool canOccluded, bool soft,
                                            bool enableOverlap) {
    if (enableOverlap)
        editingSoftOutline().m_drawObjs.insert(objId);
    else
        SelectionOutlineMgr::Instance().Select(objId, {engine::convert(color), width, canOccluded, soft});
}

void OutlineCallbacks::hideSelectionOutline(int objId) {
    editingSoftOutline().m_drawObjs.erase(objId);
    SelectionOutlineMgr::Instance().UnSelect(objId);
}

} // namespace graphics
