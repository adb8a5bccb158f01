/*
 * Collects the marked objects from one object up to the root and writes them as a JSON list, the
 * innermost first.
 */
#include "app/shell/ui_track.h"
#include "stage/core/json.h"
#include "stage/scene/scene_object.h"

namespace app {

std::string UiAction::ToJson(const std::vector<BaseUiStack>& entries) {
    stage::Json list = stage::Json::array();
    for (const BaseUiStack& entry : entries)
        list.add(stage::Json::object({{entry.kind == BaseUiStack::page ? "page" : "button", entry.name}}));
    return list.write({.ascii = true});
}

void UiTrack::onWake() {
    // A name that was given is kept.
    if (!stage::hasText(name)) name = object()->name;
}

std::vector<BaseUiStack> UiTrack::getAllUiStatcks(const stage::Ref<stage::SceneObject>& target) {
    std::vector<BaseUiStack> entries;
    for (auto at = target; at; at = at->parent())
        if (const auto track = at->component<UiTrack>()) entries.push_back(track->uiStack());
    return entries;
}

} // namespace app
