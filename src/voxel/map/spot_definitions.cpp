/*
 * Holds the list of spot definitions and answers questions about it by name or category.
 * Categories are a derived index, rebuilt from the resource folders on request. Loading prefabs
 * needs a current voxel map first, because the map gives each name the type number under which the
 * stores file its pieces. Null entries in the list are passed over throughout.
 */
#include "voxel/map/spot_definitions.h"
#include "stage/core/log.h"
#include "voxel/map/mesh_stores.h"
#include "voxel/map/voxel_core.h"
#include "voxel/map/voxel_map.h"

namespace voxel {

using stage::Json;

// A simple corner becomes {"name": ..., "spot_definition_type": {"Corner": "Simple20"}}. For a
// center type the inner key is "Center" and the value its type name.
Json SpotDefinitionJsonConverter::WriteJson(const SpotDefinition& definition) {
    const Json type = definition.spotDefinitionType == SpotDefinitionType::CENTER
                          ? Json::object({{"Center", GetCenterTypeName(definition.centerType)}})
                          : Json::object({{"Corner", definition.simpleCorner ? "Simple20" : "Complex53"}});
    return Json::object({{"name", definition.spotDefinitionName}, {"spot_definition_type", type}});
}

std::string SpotDefinitionJsonConverter::GetCenterTypeName(CenterType type) {
    // As unsigned, a negative value becomes a huge one, so this one comparison covers both ends of
    // the table.
    if (unsigned(type) < std::size(native::centerTypeNames)) return std::string(native::centerTypeNames[int(type)]);
    stage::logError("Failed to get center type name for: {0}", int(type));
    return "";
}

void SpotDefinitions::UpdateSpotTypeCategoryToSpotDefinitionDictionary() {
    auto& categories = spotTypeCategoryToSpotDefinition;
    // Starts afresh, so a second run doubles nothing. All three keys are put in even if they stay
    // empty, so a lookup can tell an empty category from an unknown one.
    categories = {{SpotTypeCategory::Terrain, {}}, {SpotTypeCategory::Ornament, {}}, {SpotTypeCategory::Building, {}}};
    for (const auto& definition : spotDefinitions) {
        if (!definition) continue;
        const auto says = [&](const char* keyword) {
            return definition->resourceFolder.find(keyword) != std::string::npos;
        };
        // The order decides: a folder with both keywords counts as terrain. Ornament takes
        // whatever matches neither, so its own keyword isn't searched for.
        categories[says(TERRAIN_CATEGORY_KEYWORD)    ? SpotTypeCategory::Terrain
                   : says(BUILDING_CATEGORY_KEYWORD) ? SpotTypeCategory::Building
                                                     : SpotTypeCategory::Ornament]
            .push_back(definition);
    }
}

void SpotDefinitions::LoadPrefabs() {
    for (const auto& definition : spotDefinitions) {
        if (!definition) continue;
        const VoxelMap* const map = object()->component<VoxelCore>()->GetCurrentVoxelMap();
        // Checked inside the loop, so a list without definitions needs no map.
        if (!map) throw stage::NullReference("there is no voxel map yet to number the types of spots");
        // The number belongs to the current map, and the stores must be asked with the same one.
        const int type = map->GetSpotTypeByName(definition->GetName());
        if (definition->spotDefinitionType == SpotDefinitionType::CENTER)
            CenterMeshes::Instance()->LoadCenterPrefabs(type, *definition);
        else
            object()->component<cornerMeshes>()->LoadCornerPrefabs(type, *definition);
    }
}

std::string SpotDefinitions::SerializeAsJson() const {
    // Follows the order of the list, and an empty list gives an empty array.
    Json list = Json::array();
    for (const auto& definition : spotDefinitions)
        if (definition) list.add(SpotDefinitionJsonConverter::WriteJson(*definition));
    return list.write();
}

const SpotDefinitions::List* SpotDefinitions::GetSpotDefinitionsBySpotTypeCategory(SpotTypeCategory category) const {
    const auto found = spotTypeCategoryToSpotDefinition.find(category);
    if (found != spotTypeCategoryToSpotDefinition.end()) return &found->second;
    // In the order of the enum, whose number is the index: Terrain 0, Ornament 1, Building 2. A
    // value outside these is logged as its number.
    static constexpr const char* keywords[] = {TERRAIN_CATEGORY_KEYWORD, ORNAMENT_CATEGORY_KEYWORD,
                                               BUILDING_CATEGORY_KEYWORD};
    stage::logError("Failed to get spot definitions by spot type category: {0}",
                    unsigned(category) < std::size(keywords) ? keywords[int(category)] : std::to_string(int(category)));
    return nullptr;
}

stage::Asset<SpotDefinition> SpotDefinitions::GetSpotDefinitionByName(const std::string& name) const {
    // The first match wins if a name occurs twice.
    for (const auto& definition : spotDefinitions)
        if (definition && definition->spotDefinitionName == name) return definition;
    stage::log("Type:{0} does not exist!", name);
    return nullptr;
}

void SpotDefinitions::RemoveSpotDefinition() {
    // Takes the last one off the list only; the category index keeps it until it is rebuilt.
    if (!spotDefinitions.empty()) spotDefinitions.pop_back();
}

bool SpotDefinitions::GetEnableRoofBaseVariants(const std::string& name) const {
    // No name means no variants, and returning here keeps the lookup from logging a missing type.
    if (name.empty()) return false;
    const auto definition = GetSpotDefinitionByName(name);
    return definition->spotDefinitionType != SpotDefinitionType::CENTER && definition->enableRoofBaseVariants;
}

bool SpotDefinitions::IsSightBlocking(const std::string& name) const {
    // Center types never block sight, whatever their name. All others do, except the one named
    // "Water".
    return GetSpotDefinitionByName(name)->spotDefinitionType != SpotDefinitionType::CENTER && name != "Water";
}

} // namespace voxel
