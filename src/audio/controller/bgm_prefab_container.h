// What the controller manager makes objects from, and how closest-objects behave: authored, and found by name.
#pragma once
#include "stage/scene/resources.h"
#include <optional>

namespace audio {

class BGMPrefabContainer : public stage::SharedAsset {
public:
    template <class T> struct Pair {
        std::string Key;
        T value;
    };
    using Prefab = stage::Asset<stage::Template>;

    std::vector<Prefab> InitBGMControllerPrefabList; // made with the manager
    std::vector<Pair<Prefab>> KeyPrefabPreloadList;
    std::vector<Pair<float>> KeyRatioList; // how fast the closest-objects of a group follow
    std::vector<Pair<bool>> KeyAutoList;   // whether a closest-object is off while its group is

    // The first of this key.
    std::optional<Prefab> getPrefabByKey(std::string_view key) const { return first(KeyPrefabPreloadList, key); }
    std::optional<float> getLerpRatioByKey(std::string_view key) const { return first(KeyRatioList, key); }
    std::optional<bool> getAutoByKey(std::string_view key) const { return first(KeyAutoList, key); }

private:
    template <class T> static std::optional<T> first(const std::vector<Pair<T>>& list, std::string_view key) {
        for (const auto& pair : list)
            if (pair.Key == key) return pair.value;
        return {};
    }
};

} // namespace audio
