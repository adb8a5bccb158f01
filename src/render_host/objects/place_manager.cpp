/*
 * Keeps a root object for each place and remembers which one is current. The engine's numbers
 * become names, 3 being "SandBox3", and lookups go by that name. A lookup first drops the places
 * that are gone, so what it returns is alive or null.
 */
#include "render_host/objects/place_manager.h"
#include "render_host/s_mirel_render_api.h"
#include <algorithm>
#include <ranges>
#include <utility>

namespace render_host {
namespace {

std::string nameOf(int place) { return "SandBox" + std::to_string(place); }

} // namespace

void sMirelRenderApi::createPlace(int place) { PlaceManager::Instance().CreateScene(nameOf(place)); }
void sMirelRenderApi::activePlace(int place) { PlaceManager::Instance().ActiveScene(nameOf(place)); }
void sMirelRenderApi::deactivePlace(int place) { PlaceManager::Instance().UnActiveScene(nameOf(place)); }

PlaceManager::Place PlaceManager::find(const std::string& name) {
    std::erase_if(_scenes, [](const Place& place) { return !place; }); // they go with their scene
    const auto found = std::ranges::find_if(_scenes, [&](const Place& place) { return place->name == name; });
    return found == _scenes.end() ? nullptr : *found;
}

void PlaceManager::CreateScene(const std::string& name) {
    const Place place = _scenes.emplace_back(stage::newObject(name));
    if (!_currentScene) _currentScene = place;
}

void PlaceManager::ActiveScene(const std::string& name) {
    Place place = find(name);
    if (!place) place = _scenes.emplace_back(stage::newObject(name));
    place->setActive(true);
    _currentScene = place;
}

void PlaceManager::UnActiveScene(const std::string& name) {
    const Place place = find(name);
    if (!place) return;
    // Hidden before the search below, so that it cannot be chosen as its own successor.
    place->setActive(false);
    if (place != _currentScene) return;
    // The latest created place that is shown wins. If none is shown, the hidden one stays current.
    for (const Place& other : _scenes | std::views::reverse)
        if (other->activeSelf()) {
            _currentScene = other;
            return;
        }
}

void PlaceManager::DestroyScenes() {
    _currentScene = nullptr;
    // The list is emptied before the first place is destroyed, so it never holds a destroyed one
    // meanwhile.
    for (const Place& place : std::exchange(_scenes, {}))
        if (place) stage::destroy(place);
}

} // namespace render_host
