#include "stage/ui/canvas_group.h"
#include "stage/ui/canvas_picture.h"

namespace stage {

void CanvasGroup::enterObject(CanvasState& state) {
    if (m_ignoreParentGroups) {
        state.alpha = 1;
        state.blocksRaycasts = true;
    }
    state.alpha *= m_alpha;
    state.blocksRaycasts &= m_blocksRaycasts;
}

bool CanvasGroup::allowsInteraction(const SceneObject& object) {
    for (const SceneObject* at = &object; at; at = at->parent().get()) {
        const auto group = at->component<CanvasGroup>();
        if (!group || !group->on()) continue;
        if (!group->m_interactable) return false;
        if (group->m_ignoreParentGroups) break;
    }
    return true;
}

void CanvasGroup::changed() {
    if (!object()) return;
    rect().markCanvas();
    tellBelow(*object());
}

void CanvasGroup::tellBelow(const SceneObject& object) {
    for (const auto& component : object.componentsBelow<UiComponent>(true))
        if (component) component->onGroupChanged();
}

} // namespace stage
