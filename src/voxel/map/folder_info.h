// References to folders of assets, which outlive a move of the folder: a text names it by id and path.
#pragma once
#include "stage/core/describe.h"
#include "stage/core/random.h"
#include "stage/scene/resources.h"

namespace voxel {

struct FolderInfo {
    std::string guid, path;
    std::string ToString() const { return guid + " " + path; }
    DESCRIBE(FolderInfo, guid, path)
};

namespace Utils {
// Where a moved folder lies now, from "folder_changes.txt" among the app's files: a line each, the id, a blank and the
// path.
std::optional<FolderInfo> GetFolderWithGUID(const std::string& guid);
} // namespace Utils

namespace StringExtensions {

FolderInfo ToFolderInfo(const std::string& text);
// With the slash at its end; "" where there is none.
std::string WithoutLastFolder(const std::string& path);
inline std::string WithoutFileName(const std::string& path) { return WithoutLastFolder(path); }

std::vector<stage::AssetPointer> LoadFolder(const std::type_info& kind, const std::string& reference);
// All assets of a kind in the folder that the text refers to.
template <class T> std::vector<stage::Asset<T>> LoadFolder(const std::string& reference) {
    std::vector<stage::Asset<T>> assets;
    for (stage::AssetPointer& asset : LoadFolder(typeid(T), reference))
        assets.push_back(stage::castAsset<T>(std::move(asset)));
    return assets;
}

} // namespace StringExtensions

namespace ArrayExtensions {
template <class T> int GetRandomIndex(const std::vector<T>& array) {
    return stage::chance().between(0, int(array.size()));
}
template <class T> const T& GetRandomElement(const std::vector<T>& array) {
    if (array.empty()) throw stage::IndexError("an empty list has no element");
    return array[std::size_t(GetRandomIndex(array))];
}
} // namespace ArrayExtensions

} // namespace voxel
