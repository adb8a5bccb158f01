/*
 * Undoes and redoes edits by putting spot types back into the core's current map. The stack holds
 * operations that are done already and an index to the last one in force: undo reverts that one
 * and steps back, redo steps forward and runs the next. Adding an operation cuts off those that
 * were undone.
 */
#include "voxel/editor/op_stack.h"
#include "stage/core/log.h"
#include "voxel/map/voxel_core.h"
#include "voxel/map/voxel_map.h"

namespace voxel {

VoxelMap& StackOperation::map() const {
    // Asked for on each put, so an operation works on the map that is current then, not on the one
    // it was made for.
    if (VoxelMap* const map = voxelCore->GetCurrentVoxelMap()) return *map;
    throw stage::NullReference("there is no voxel map to edit");
}
void StackOperation::put(stage::Int3 coord, int spotType, stage::Int3 surfaceNormal) const {
    map().EnableSpot(coord, spotType, surfaceNormal);
}

CursorOp::CursorOp(const stage::Ref<VoxelCore>& voxelCore, bool enable, stage::Int3 spotCoord, int spotType,
                   stage::Int3 surfaceNormal, int formerType)
    : StackOperation(voxelCore)
    , enable(enable)
    , spotCoord(spotCoord)
    , spotType(spotType)
    , surfaceNormal(surfaceNormal)
    , formerType(formerType) {}

void CursorOp::set(bool enabled) const {
    // For a spot that was removed, enable is false, so its undo puts spotType and its redo
    // formerType.
    if (enabled)
        put(spotCoord, spotType, surfaceNormal);
    else
        put(spotCoord, formerType);
}
void CursorOp::ForwardRevert() {
    stage::log("CursorOp UNDO");
    set(!enable);
}
void CursorOp::BackwardRevert() {
    stage::log("CursorOp REDO");
    set(enable);
}

MultiSpotCursorOp::MultiSpotCursorOp(const stage::Ref<VoxelCore>& voxelCore, stage::Int3 mins, stage::Int3 maxs,
                                     int spotType, SpotActions spotActions)
    : StackOperation(voxelCore)
    , mins(mins)
    , maxs(maxs)
    , spotType(spotType)
    , spotActions(std::move(spotActions)) {}

void MultiSpotCursorOp::ForwardRevert() {
    stage::log("MultiSpotCursorOp:ForwardRevert()");
    // Spots missing from spotActions were empty and get -1, the others their former type.
    forEachSpot(mins, maxs, [&](stage::Int3 coord) {
        const auto before = spotActions.find(FFiVector3_int::from(coord));
        put(coord, before == spotActions.end() ? -1 : before->second.spotType);
    });
}
void MultiSpotCursorOp::BackwardRevert() {
    stage::log("MultiSpotCursorOp:BackwardRevert()");
    forEachSpot(mins, maxs, [&](stage::Int3 coord) { put(coord, spotType); });
}

void OpStack::AddOperation(std::unique_ptr<StackOperation> stackOperation) {
    // With five operations and two undone the index is 2: three stay, and the new one becomes
    // number 3.
    opStack.resize(std::size_t(currStackIndex + 1));
    opStack.push_back(std::move(stackOperation));
    ++currStackIndex;
}
void OpStack::ForwardRevert() {
    if (currStackIndex >= 0) opStack[std::size_t(currStackIndex--)]->ForwardRevert();
}
void OpStack::BackwardRevert() {
    if (currStackIndex + 1 < int(opStack.size())) opStack[std::size_t(++currStackIndex)]->BackwardRevert();
}

} // namespace voxel
