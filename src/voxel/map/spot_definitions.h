// The kinds of spots that a map may hold, as their authors describe them.
#pragma once
#include "stage/core/json.h"
#include "stage/scene/script.h"
#include "stage/ui/sprite.h"
#include "voxel/map/records.h"
#include <map>

namespace voxel {

struct SpotDefinition : stage::SharedAsset {
    std::string spotDefinitionName;
    std::string resourceFolder; // has the meshes; written as a FolderInfo
    stage::Asset<stage::Sprite> thumbnail;
    SpotDefinitionType spotDefinitionType = SpotDefinitionType::CORNER;
    bool simpleCorner = false; // a corner set of 20 pieces in place of 53
    CenterType centerType = CenterType::GUARDRAILS;
    bool enableRoofBaseVariants = false;
    std::vector<stage::Asset<stage::Sprite>> subtypeThumbnails;

    const std::string& GetName() const { return spotDefinitionName; }
};

// How the library is told of them. It never tells us.
namespace SpotDefinitionJsonConverter {
inline constexpr bool CanRead = false;
stage::Json WriteJson(const SpotDefinition& definition);
// "" and an error in the log for a number that is none of them.
std::string GetCenterTypeName(CenterType type);
} // namespace SpotDefinitionJsonConverter

// One spot of a prefab.
struct SpotInfo {
    stage::Int3 localPos;
    std::string type;
};

class SpotDefinitions : public stage::Script {
public:
    using List = std::vector<stage::Asset<SpotDefinition>>;
    static constexpr char TERRAIN_CATEGORY_KEYWORD[] = "Terrain", ORNAMENT_CATEGORY_KEYWORD[] = "Ornament",
                          BUILDING_CATEGORY_KEYWORD[] = "Building";

    List spotDefinitions; // the library numbers them in this order
    std::map<SpotTypeCategory, List> spotTypeCategoryToSpotDefinition;

    void onWake() override { UpdateSpotTypeCategoryToSpotDefinitionDictionary(); }
    void onStart() override { LoadPrefabs(); }
    void UpdateSpotTypeCategoryToSpotDefinitionDictionary();
    // Hands all meshes to the mesh stores. The voxel core must have its map by then.
    void LoadPrefabs();

    std::string SerializeAsJson() const;
    const List& GetSpotDefinitionList() const { return spotDefinitions; }
    // Null and an error in the log before the script has woken.
    const List* GetSpotDefinitionsBySpotTypeCategory(SpotTypeCategory category) const;
    // The first of that name; none and a line in the log where there is none.
    stage::Asset<SpotDefinition> GetSpotDefinitionByName(const std::string& name) const;
    bool IsSpotTypeValid(const std::string& name) const { return bool(GetSpotDefinitionByName(name)); }

    void AddSpotDefinition() { spotDefinitions.push_back(stage::makeAsset<SpotDefinition>()); }
    void RemoveSpotDefinition();

    // These two ask for a name that exists.
    bool GetEnableRoofBaseVariants(const std::string& name) const;
    bool IsSightBlocking(const std::string& name) const;
};

} // namespace voxel
