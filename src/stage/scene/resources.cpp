/*
 * Finds assets by kind and path and keeps what it loaded for the next request. A request tries the
 * loaded map first, then a registered builder, then a file below the asset folder whose ending
 * fits the kind. The deferred request reads the file on a worker, but parses it and answers on the
 * main thread. All maps live in one app part and end with the app.
 */
#include "stage/scene/resources.h"
#include "stage/core/background.h"
#include "stage/core/files.h"
#include "stage/device/platform.h"
#include "stage/scene/of_app.h"
#include <map>
#include <set>
#include <typeindex>

namespace stage {
namespace {

struct Kind {
    std::vector<std::string> endings;
    ReadAsset read;
};
using AssetKey = std::pair<std::type_index, std::string>;

struct Resources {
    std::map<std::type_index, Kind> kinds;
    std::map<AssetKey, std::function<AssetPointer()>> builders;
    std::map<AssetKey, AssetPointer> loaded;
    std::map<AssetKey, std::vector<std::function<void(AssetPointer)>>> awaited; // while a worker reads them

    Resources() {
        kinds[typeid(TextAsset)] = {{".txt", ".csv", ".json"}, [](const std::string&, BytesView content) {
                                        return std::make_shared<TextAsset>(std::string(textOf(content)));
                                    }};
    }
};

Resources& resources() { return ofApp<Resources>(); }

const std::string& root() { return platform().facts.assetFolder; }

// "" when there is none.
std::string fileOf(const AssetKey& key) {
    const auto kind = resources().kinds.find(key.first);
    if (kind == resources().kinds.end()) return {};
    // The order of the endings decides: for a TextAsset "notes", notes.txt wins over notes.csv.
    for (const std::string& ending : kind->second.endings)
        if (std::string file = below(root(), key.second + ending); hasFile(file)) return file;
    return {};
}

AssetPointer loaded(const AssetKey& key) {
    const auto found = resources().loaded.find(key);
    // A destroyed asset counts as not loaded, so the next request makes it again and keep replaces
    // the entry.
    return found == resources().loaded.end() || found->second->destroyed() ? nullptr : found->second;
}

AssetPointer keep(const AssetKey& key, const std::function<AssetPointer()>& make) {
    AssetPointer asset;
    guard([&] { return "the asset " + key.second; }, [&] { asset = make(); });
    // A failed or null result is not stored, so a later request tries again.
    if (asset) resources().loaded[key] = asset;
    return asset;
}

AssetPointer read(const AssetKey& key, BytesView content) {
    return keep(key, [&] { return resources().kinds.at(key.first).read(key.second, content); });
}

} // namespace

void addAssetKind(const std::type_info& kind, std::vector<std::string> endings, ReadAsset read) {
    resources().kinds[kind] = {std::move(endings), std::move(read)};
}

void addAsset(const std::type_info& kind, const std::string& path, std::function<AssetPointer()> build) {
    resources().builders[{kind, path}] = std::move(build);
}

AssetPointer findAsset(const std::type_info& kind, const std::string& path) {
    const AssetKey key(kind, path);
    if (AssetPointer asset = loaded(key)) return asset;
    if (const auto builder = resources().builders.find(key); builder != resources().builders.end())
        return keep(key, builder->second);
    const std::string file = fileOf(key);
    return file.empty() ? nullptr : read(key, readFile(file));
}

void findAssetLater(const std::type_info& kind, const std::string& path, std::function<void(AssetPointer)> done) {
    const AssetKey key(kind, path);
    const std::string file = loaded(key) || resources().builders.contains(key) ? std::string() : fileOf(key);
    // Answers inside this call when nothing has to be read, with null if there is no file either.
    if (file.empty()) return done(findAsset(kind, path));
    auto& waiting = resources().awaited[key];
    waiting.push_back(std::move(done));
    if (waiting.size() > 1) return; // a page of texts asks for one font many times
    // The worker uses only its own copies of key, path and file name; the maps are left to the
    // main thread.
    runOnWorker([=] {
        Bytes content;
        const bool well = guard([&] { return "reading " + file; }, [&] { content = readFile(file); });
        toMainThread([=, content = std::move(content)] {
            // Taken out before anyone is answered, so an answer that asks for the same key again
            // cannot change the list being walked.
            const auto answered = resources().awaited.extract(key);
            if (!answered) return; // an app that has ended had asked
            // A findAsset call may have loaded it meanwhile; taking that one avoids a second
            // object for the same key.
            AssetPointer asset = loaded(key);
            if (!asset && well) asset = read(key, content);
            for (const auto& answer : answered.mapped())
                guard([&] { return "who waited for " + path; }, [&] { answer(asset); });
        });
    });
}

std::vector<std::string> assetsBelow(const std::type_info& kind, const std::string& folder) {
    // The slash keeps a folder "ui" from matching a builder's "uikit/logo". A file notes.txt in
    // "ui" is listed as "ui/notes", the form that findAsset takes.
    const std::string start = folder.empty() || folder.ends_with('/') ? folder : folder + '/';
    // A set, as a builder and a file may share one path; it also sorts the answer.
    std::set<std::string> paths;
    for (const auto& [key, builder] : resources().builders)
        if (key.first == kind && key.second.starts_with(start)) paths.insert(key.second);
    const auto found = resources().kinds.find(kind);
    const std::string inside = below(root(), folder);
    if (found != resources().kinds.end() && hasFolder(inside))
        for (const std::string& file : filesIn(inside, Depth::tree))
            for (const std::string& ending : found->second.endings)
                if (file.ends_with(ending)) paths.insert(start + file.substr(0, file.size() - ending.size()));
    return {paths.begin(), paths.end()};
}

// A count of 1 means that only the map still holds the asset. If A holds B, erasing A lowers B
// from 2 to 1, and a further pass catches B if this one has gone by it; a pass that erases nothing
// ends the loop.
void dropUnused() {
    // One asset may be the last holder of another.
    while (std::erase_if(resources().loaded, [](const auto& entry) { return entry.second.use_count() == 1; })) {}
}

} // namespace stage
