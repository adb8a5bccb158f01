/*
 * Finds the toolkit's objects for engine entities and turns a few engine values into the
 * toolkit's. Lookups go from entity to component to id to object, and a gap at any of these steps
 * gives an empty result instead of an error.
 */
#include "ui/vorko/ui_utils.h"
#include "bindings/render/classes.h"
#include "render_host/objects/rendering_object.h"

namespace ui {

VorkoUIManager::Object UIUtils::getObject(const engine::cGameEntity& entity) {
    if (IsEmpty(entity)) return {};
    const auto rect = entity._sVorkoUIRectTransformComponent();
    return rect ? VorkoUIManager::getObject(rect.id()) : nullptr;
}

stage::Ref<stage::Camera> UIUtils::getCamera(const engine::cGameEntity& entity) {
    if (IsEmpty(entity)) return {};
    const auto component = entity._sCameraRenderComponent();
    if (!component) return {};
    const auto object = render_host::tryGetRenderGameObject(component.platformId());
    return object ? object->component<stage::Camera>() : nullptr;
}

// Destroys the components that SafeAddListener put on this object, whichever event they listen to.
void UIUtils::RemoveListeners(const stage::SceneObject& object) {
    for (const auto& listener : object.components<EngineListener>()) stage::destroy(listener);
}

// Edges of 1, 2, 3, 4 give top 1, right 2, bottom 3 and left 4.
stage::LayoutPadding UIUtils::ToRectOffset(const stage::Vector4& edges) {
    using stage::toInt;
    return {.left = toInt(edges.w), .right = toInt(edges.y), .top = toInt(edges.x), .bottom = toInt(edges.z)};
}

std::vector<stage::OptText> UIUtils::ToStringArray(const engine::sStringVectorBinding& texts) {
    std::vector<stage::OptText> all;
    while (int(all.size()) < texts.size()) all.push_back(texts.getValue(int(all.size())));
    return all;
}

} // namespace ui
