/*
 * Keeps the functions that build scenes and searches the objects of those loaded. loadScene() only
 * notes a name; carryOutSceneLoad() later destroys the old roots and builds the new scene. The
 * searches by name and tag go through first(), which walks depth first and leaves out inactive
 * branches.
 */
#include "stage/scene/scenes.h"
#include "stage/scene/of_app.h"
#include "stage/scene/world.h"
#include <algorithm>
#include <map>

namespace stage {
namespace {

struct Scenes {
    std::map<std::string, std::function<void()>, std::less<>> builders;
};
auto& builders() { return ofApp<Scenes>().builders; }

// The first active object, parents first, that matches.
Ref<SceneObject> first(const std::vector<Ref<SceneObject>>& objects, auto matches) {
    for (const auto& object : objects) {
        // Nothing below an inactive object is active, so the whole branch is skipped.
        if (!object->active()) continue;
        if (matches(*object)) return object;
        if (auto below = first(object->children(), matches)) return below;
    }
    return {};
}

// The active ones with this name or tag, parents first.
std::vector<Ref<SceneObject>> all(std::string SceneObject::* text, std::string_view wanted) {
    std::vector<Ref<SceneObject>> matches;
    first(rootObjects(), [&](SceneObject& each) {
        if (each.*text == wanted) matches.push_back(&each);
        // Refusing each match keeps first() walking, so it visits all active objects.
        return false;
    });
    return matches;
}

} // namespace

void addScene(std::string name, std::function<void()> build) { builders()[std::move(name)] = std::move(build); }

void loadScene(const std::string& name) {
    if (!builders().contains(name)) throw NotFound("there is no scene '" + name + "'");
    // A second request before the load is carried out replaces the first.
    world().wantedScene = name;
}

void carryOutSceneLoad() {
    if (world().wantedScene.empty()) return;
    // The wish is cleared before hooks and builder run, so a loadScene() from one of them stays
    // for the next time.
    const std::string name = world().loadedScene = std::exchange(world().wantedScene, {});
    auto leaving = rootObjects();
    std::reverse(leaving.begin(), leaving.end()); // the last of a long list goes fastest
    // The hooks of one root may have destroyed another, whose reference is then none.
    for (const auto& root : leaving)
        if (root && !root->staysLoaded) destroy(root);
    // Frees the old objects before the new ones are built.
    world().freeDead();
    guard([&] { return "building the scene " + name; }, builders()[name]);
}

const std::string& loadedScene() { return world().loadedScene; }

std::vector<Ref<SceneObject>> rootObjects() {
    std::vector<Ref<SceneObject>> roots;
    for (const auto& root : world().roots) roots.push_back(root.get());
    return roots;
}

Ref<SceneObject> findObject(std::string_view name) {
    if (!name.starts_with('/')) return first(rootObjects(), [&](const SceneObject& each) { return each.name == name; });
    name.remove_prefix(1);
    // "/Menu/Panel" gives the root "Menu" and the path "Panel".
    const std::string_view rootName = name.substr(0, name.find('/'));
    for (const auto& root : rootObjects()) {
        if (root->name != rootName || !root->active()) continue;
        const auto match = rootName.size() == name.size() ? root : root->find(name.substr(rootName.size() + 1));
        // find() also returns inactive objects, so the match is checked here. On a miss the next
        // root of that name is tried.
        if (match && match->active()) return match;
    }
    return {};
}

std::vector<Ref<SceneObject>> findAllNamed(std::string_view name) { return all(&SceneObject::name, name); }

Ref<SceneObject> findTagged(std::string_view tag) {
    return first(rootObjects(), [&](const SceneObject& each) { return each.tag == tag; });
}

std::vector<Ref<SceneObject>> findAllTagged(std::string_view tag) { return all(&SceneObject::tag, tag); }

} // namespace stage
