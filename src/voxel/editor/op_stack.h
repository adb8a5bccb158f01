// What was done to a map, so that it can be taken back and done again.
#pragma once
#include "stage/core/ref.h"
#include "voxel/map/records.h"
#include <map>

namespace voxel {

class VoxelCore;
class VoxelMap;

class StackOperation {
public:
    explicit StackOperation(const stage::Ref<VoxelCore>& voxelCore) : voxelCore(voxelCore) {}
    virtual ~StackOperation() = default;
    virtual void ForwardRevert() = 0;  // undo
    virtual void BackwardRevert() = 0; // redo

protected:
    VoxelMap& map() const; // throws while the core has none
    // Subtypes are not remembered.
    void put(stage::Int3 coord, int spotType, stage::Int3 surfaceNormal = {}) const;

private:
    const stage::Ref<VoxelCore> voxelCore;
};

class CursorOp : public StackOperation {
public:
    CursorOp(const stage::Ref<VoxelCore>& voxelCore, bool enable, stage::Int3 spotCoord, int spotType,
             stage::Int3 surfaceNormal, int formerType = -1); // -1: there was nothing
    void ForwardRevert() override;
    void BackwardRevert() override;

private:
    void set(bool enabled) const;

    const bool enable;
    const stage::Int3 spotCoord;
    const int spotType;
    const stage::Int3 surfaceNormal;
    const int formerType;
};

// What a spot was before.
struct SpotAction {
    std::int32_t spotType = -1;
    SpotDirection spotDirection = SpotDirection::UNDEFINED;
};

class MultiSpotCursorOp : public StackOperation {
public:
    using SpotActions = std::map<FFiVector3_int, SpotAction>;

    // Both corners belong to the box.
    MultiSpotCursorOp(const stage::Ref<VoxelCore>& voxelCore, stage::Int3 mins, stage::Int3 maxs, int spotType,
                      SpotActions spotActions);
    void ForwardRevert() override;
    void BackwardRevert() override;

private:
    const stage::Int3 mins, maxs;
    const int spotType;
    const SpotActions spotActions;
};

// Upwards layer by layer.
template <class Action> void forEachSpot(stage::Int3 mins, stage::Int3 maxs, Action&& action) {
    for (int y = mins.y; y <= maxs.y; ++y)
        for (int x = mins.x; x <= maxs.x; ++x)
            for (int z = mins.z; z <= maxs.z; ++z) action(stage::Int3{x, y, z});
}

class OpStack {
public:
    // Of something that is done already. What was taken back before it is gone.
    void AddOperation(std::unique_ptr<StackOperation> stackOperation);
    void ForwardRevert();
    void BackwardRevert();

private:
    std::vector<std::unique_ptr<StackOperation>> opStack;
    int currStackIndex = -1; // the last one that counts
};

} // namespace voxel
