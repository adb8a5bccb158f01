// Scenes by name, and what is found in those that are loaded.
#pragma once
#include "stage/scene/scene_object.h"
#include <functional>

namespace stage {

// A scene is a function that builds objects. A second one of a name takes its place.
void addScene(std::string name, std::function<void()> build);
// At the frame's end it replaces all roots but those that stay loaded. An unknown name is a not-found error.
void loadScene(const std::string& name);
void carryOutSceneLoad();
// The scene loaded last, "" before the first.
const std::string& loadedScene();

std::vector<Ref<SceneObject>> rootObjects();
// Active ones only. "/Name" looks at roots, "/Name/Child" follows the path from there.
Ref<SceneObject> findObject(std::string_view name);
std::vector<Ref<SceneObject>> findAllNamed(std::string_view name); // parents first
Ref<SceneObject> findTagged(std::string_view tag);
std::vector<Ref<SceneObject>> findAllTagged(std::string_view tag);

template <class T> Ref<T> findComponent(bool withInactive = false) {
    for (const auto& root : rootObjects())
        if (Ref<T> match = root->componentBelow<T>(withInactive)) return match;
    return {};
}
template <class T> std::vector<Ref<T>> findComponents(bool withInactive = false) {
    std::vector<Ref<T>> matches;
    for (const auto& root : rootObjects())
        for (const Ref<T>& match : root->componentsBelow<T>(withInactive)) matches.push_back(match);
    return matches;
}

} // namespace stage
