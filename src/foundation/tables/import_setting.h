// Where data tables lie and what their classes are called: the packaged asset "CsvImportSetting".
#pragma once
#include "stage/core/describe.h"

namespace CSVDataUtility {

struct GenerationRule {
    std::string csvName, tableName, entryName;
    DESCRIBE(GenerationRule, csvName, tableName, entryName)
};

struct MirelImportSetting {
    std::string dataEntryFolderPath = "Assets/Script/Data/";
    std::string csvFolderPath = "Assets/Resources/Data/";
    std::string dataAssetFolderPath = "Assets/Resources/DataAsset/";
    bool useScriptableObject = false; // tables come from data assets first
    std::vector<GenerationRule> additionalRules;
    DESCRIBE(MirelImportSetting, dataEntryFolderPath, csvFolderPath, dataAssetFolderPath, useScriptableObject,
             additionalRules)

    // Read anew each time. A null reference when the asset is missing.
    static MirelImportSetting Instance();

    // Null when there is none. Letter case does not matter.
    const GenerationRule* FindRuleByCsvName(std::string_view csvName) const;
};

namespace Helper {

// What follows the last occurrence of the identifier, without slashes in front; empty when there is none.
std::string GetRelativePathToFolder(std::string_view path, std::string_view folderIdentifier);
std::string GetRelativePathToResourcesFolder(std::string_view path);

} // namespace Helper
} // namespace CSVDataUtility
