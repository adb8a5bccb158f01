/*
 * Turns a stored folder reference into the assets below that folder. LoadFolder parses the
 * reference and tries the path in it; if that yields nothing, it looks up the id in the table of
 * moved folders and tries the path found there. The table comes from a text file among the app's
 * files, which is created empty when absent.
 */
#include "voxel/map/folder_info.h"
#include "stage/core/files.h"
#include "stage/core/log.h"
#include "stage/device/platform.h"

namespace voxel {

namespace {

constexpr std::string_view resources = "Resources/";

struct MovedFolders {
    std::vector<FolderInfo> all;

    MovedFolders() {
        const std::string file = stage::platform().facts.persistentFolder + "/folder_changes.txt";
        if (!stage::hasFile(file)) stage::writeText(file, "");
        const std::string text = stage::readText(file);
        for (std::string_view line : stage::split(text, '\n')) {
            if (line.ends_with('\r')) line.remove_suffix(1);
            // Splitting "id path\n" leaves an empty piece that starts at the very end of the text,
            // and that piece ends the loop. An empty line further up starts earlier, so it falls
            // through and throws for want of a blank.
            if (line.empty() && line.data() == text.data() + text.size()) break; // behind the last line
            const std::size_t blank = line.find(' ');
            if (blank == std::string_view::npos)
                throw stage::IndexError("a moved folder without its path: " + std::string(line));
            // Only the first blank divides, so the path may contain blanks itself, while the id
            // may not.
            all.push_back({std::string(line.substr(0, blank)), std::string(line.substr(blank + 1))});
        }
    }
};

std::vector<stage::AssetPointer> load(const std::type_info& kind, const std::string& path) {
    // The last "Resources/" counts: "A/Resources/B/Resources/C" is looked up as "C". A path
    // without it is used whole.
    const std::size_t at = path.rfind(resources);
    const std::string folder = at == std::string::npos ? path : path.substr(at + resources.size());
    std::vector<stage::AssetPointer> assets;
    for (const std::string& each : stage::assetsBelow(kind, folder))
        if (stage::AssetPointer asset = stage::findAsset(kind, each)) assets.push_back(std::move(asset));
    return assets;
}

} // namespace

std::optional<FolderInfo> Utils::GetFolderWithGUID(const std::string& guid) {
    for (const FolderInfo& folder : stage::ofApp<MovedFolders>().all)
        if (folder.guid == guid) return folder;
    return std::nullopt;
}

FolderInfo StringExtensions::ToFolderInfo(const std::string& text) { return stage::Json::parse(text).as<FolderInfo>(); }

// "a/b/c" gives "a/b/". Without a slash, rfind gives npos, and adding 1 wraps to 0, hence the
// empty result.
std::string StringExtensions::WithoutLastFolder(const std::string& path) { return path.substr(0, path.rfind('/') + 1); }

std::vector<stage::AssetPointer> StringExtensions::LoadFolder(const std::type_info& kind,
                                                              const std::string& reference) {
    const FolderInfo folder = ToFolderInfo(reference);
    // This check comes before the id is used, so such a path ends the search even if the table
    // knows the folder.
    if (folder.path.find(resources) == std::string::npos) {
        stage::logError("The folder at path {0} must be located in Resources if you want to load it.", folder.path);
        return {};
    }
    // An existing folder without assets of this kind also counts as not found and leads to the
    // table.
    if (auto assets = load(kind, folder.path); !assets.empty()) return assets;
    const auto moved = Utils::GetFolderWithGUID(folder.guid);
    return moved ? load(kind, moved->path) : std::vector<stage::AssetPointer>();
}

} // namespace voxel
