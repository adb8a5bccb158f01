// Which piece of a center type stands where its neighbours have a certain pattern: a piece fits as it is, turned or
// mirrored.
#pragma once
#include "stage/core/ref.h"
#include "voxel/map/records.h"
#include <map>
#include <set>

namespace voxel {

using IntByteDictionary = std::map<std::int32_t, std::uint8_t>; // the mask of neighbours by the number of a piece

struct SceneConfigData {
    int rotationNum = 0; // quarters, counted from the base
    bool requireFlip = false;
    std::uint8_t baseOrderByte = 0; // the mask of the piece itself
};

class ProceduralGenerationData : public stage::SharedAsset {
public:
    static inline const std::set<int> rollUpDoorsMirroredPrefabIDs{2, 7, 10, 11};

    std::string name;
    CenterType centerType = CenterType::GUARDRAILS;
    IntByteDictionary prefabID2BitMask;
    std::map<std::uint8_t, SceneConfigData> configurationData;

    // Fills the configurations; for roll-up doors, two pieces for one mask are an error.
    void Init();
    // Null and a warning for a mask without one.
    const SceneConfigData* GetSceneConfigData(std::uint8_t bitMask) const;
    CenterType GetCenterType() const { return centerType; }
};

// Spots of one type.
class SpotRegion {
public:
    SpotRegion(std::string spotType, std::set<FFiVector3_int> spotCoords);
    float GetMinY() const { return minY; } // of the lowest layer; the largest number without any spots

    std::string spotType;
    std::set<FFiVector3_int> spotCoords;

private:
    float minY = std::numeric_limits<float>::max();
};

} // namespace voxel
