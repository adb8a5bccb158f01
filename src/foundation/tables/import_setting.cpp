/*
 * Loads the table settings asset, looks up naming rules in it and cuts paths down to the part
 * below a folder.
 */
#include "foundation/tables/import_setting.h"
#include "stage/scene/resources.h"

namespace CSVDataUtility {

MirelImportSetting MirelImportSetting::Instance() {
    if (const auto asset = stage::loadData<MirelImportSetting>("CsvImportSetting")) return asset->data;
    throw stage::NullReference("Cannot find generator setting in resources folder.");
}

const GenerationRule* MirelImportSetting::FindRuleByCsvName(std::string_view csvName) const {
    // The first matching rule wins. The pointer refers into this object's vector, so the setting
    // must outlive it.
    for (const GenerationRule& rule : additionalRules)
        if (stage::sameText(rule.csvName, csvName)) return &rule;
    return nullptr;
}

std::string Helper::GetRelativePathToFolder(std::string_view path, std::string_view folderIdentifier) {
    const std::size_t found = path.rfind(folderIdentifier);
    if (found == path.npos) return {};
    path.remove_prefix(found + folderIdentifier.size());
    // The min covers a path with nothing but slashes left, where the search gives npos.
    return std::string(path.substr(std::min(path.find_first_not_of("\\/"), path.size())));
}

std::string Helper::GetRelativePathToResourcesFolder(std::string_view path) {
    return GetRelativePathToFolder(path, "Resources");
}

} // namespace CSVDataUtility
