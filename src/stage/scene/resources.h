// Assets by kind and path, without the file's ending: from assets/, or from code that builds them.
#pragma once
#include "stage/core/files.h"
#include "stage/core/json.h"
#include "stage/scene/of_app.h"
#include "stage/scene/scene_object.h"

namespace stage {

// What copy() makes scene objects from.
class Template : public SharedAsset {
public:
    explicit Template(std::shared_ptr<SceneObject> root) : root(std::move(root)) {}
    const std::shared_ptr<SceneObject> root;
};

class TextAsset : public SharedAsset {
public:
    explicit TextAsset(std::string text) : text(std::move(text)) {}
    const std::string text;
};

// A described record, from a .json file.
template <class Record> class DataAsset : public SharedAsset {
public:
    explicit DataAsset(Record data) : data(std::move(data)) {}
    const Record data;
};

using AssetPointer = std::shared_ptr<SharedAsset>;

// How files with these endings become assets of a kind. What it throws is logged, and the asset is none.
using ReadAsset = std::function<AssetPointer(const std::string& path, BytesView content)>;
void addAssetKind(const std::type_info& kind, std::vector<std::string> endings, ReadAsset read);
// An asset that code makes when it is first asked for. It goes before a file of the same path.
void addAsset(const std::type_info& kind, const std::string& path, std::function<AssetPointer()> build);

// The same path gives the same asset, until it is destroyed or dropped.
AssetPointer findAsset(const std::type_info& kind, const std::string& path);
// Reads the file on a worker and answers on the main thread: once for each request, at once when it is loaded already.
void findAssetLater(const std::type_info& kind, const std::string& path, std::function<void(AssetPointer)> done);
// The paths of all of a kind below a folder, in order; "" stands for all folders.
std::vector<std::string> assetsBelow(const std::type_info& kind, const std::string& folder);
// Forgets what nobody holds.
void dropUnused();

template <class T> Asset<T> castAsset(AssetPointer asset) {
    return Asset<T>(std::static_pointer_cast<T>(std::move(asset)));
}
// None when it is missing or of another kind.
template <class T> Asset<T> loadAsset(const std::string& path) { return castAsset<T>(findAsset(typeid(T), path)); }
template <class T> void loadAssetLater(const std::string& path, std::function<void(Asset<T>)> done) {
    findAssetLater(typeid(T), path,
                   [done = std::move(done)](AssetPointer asset) { done(castAsset<T>(std::move(asset))); });
}
template <class Record> Asset<DataAsset<Record>> loadData(const std::string& path) {
    using Data = DataAsset<Record>;
    struct Kind {
        Kind() {
            addAssetKind(typeid(Data), {".json"}, [](const std::string&, BytesView content) {
                return std::make_shared<Data>(Json::parse(textOf(content)).as<Record>());
            });
        }
    };
    ofApp<Kind>();
    return loadAsset<Data>(path);
}

} // namespace stage
