/*
 * Expands the mask of each piece into the masks it can serve, so that a lookup is one search in a
 * map. Init fills that map and must run before GetSceneConfigData. It doesn't clear what is there,
 * so for doors a second run meets its own masks and throws.
 */
#include "voxel/editor/procedural_generation.h"
#include "voxel/map/bit_mask.h"

namespace voxel {

void ProceduralGenerationData::Init() {
    const bool isDoor = centerType == CenterType::ROLL_UP_DOORS;
    const auto addDoor = [&](std::uint8_t mask, const SceneConfigData& data) {
        if (!configurationData.emplace(mask, data).second)
            throw stage::KeyTaken(stage::format("{0}: two pieces for the mask {1}", name, mask));
    };
    for (const auto& [id, mask] : prefabID2BitMask) {
        if (isDoor) {
            addDoor(mask, {0, false, mask});
            if (rollUpDoorsMirroredPrefabIDs.contains(id)) addDoor(bitMask::SwapBits(mask, 3, 7, 1), {0, true, mask});
            continue;
        }
        // Two bits make a quarter turn: mask 1 also serves 4, 16 and 64. The first entry for a
        // mask stays, so a symmetric piece keeps the smallest turn.
        for (int turn = 0; turn < 4; ++turn)
            configurationData.emplace(bitMask::RotateLeft(mask, 2 * turn), SceneConfigData{turn, false, mask});
    }
}

const SceneConfigData* ProceduralGenerationData::GetSceneConfigData(std::uint8_t bitMask) const {
    const auto found = configurationData.find(bitMask);
    if (found != configurationData.end()) return &found->second;
    stage::logWarning("{0}: Failed to find config with bitMask: {1}", name, bitMask);
    return nullptr;
}

SpotRegion::SpotRegion(std::string spotType, std::set<FFiVector3_int> spotCoords)
    : spotType(std::move(spotType))
    , spotCoords(std::move(spotCoords)) {
    // The parameter of the same name has been moved from, hence this->.
    for (const auto& spot : this->spotCoords) minY = std::min(minY, float(spot.y));
}

} // namespace voxel
