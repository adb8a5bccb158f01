// Fades its object with all below, or takes it out of the player's reach.
#pragma once
#include "stage/ui/ui_component.h"

namespace stage {

class CanvasGroup : public UiComponent {
public:
    float alpha() const { return m_alpha; }
    bool interactable() const { return m_interactable; }
    bool blocksRaycasts() const { return m_blocksRaycasts; }
    bool ignoreParentGroups() const { return m_ignoreParentGroups; }
    void setAlpha(float alpha) { set(m_alpha, alpha); }
    void setInteractable(bool interactable) { set(m_interactable, interactable); }
    void setBlocksRaycasts(bool blocks) { set(m_blocksRaycasts, blocks); }
    void setIgnoreParentGroups(bool ignore) { set(m_ignoreParentGroups, ignore); }

    // What all groups at and above an object say together.
    static bool allowsInteraction(const SceneObject& object);
    // All at and below an object hear that this may have changed.
    static void tellBelow(const SceneObject& object);

    void enterObject(CanvasState& state) override;
    void onEnable() override { changed(); }
    void onDisable() override { changed(); }

private:
    template <class T> void set(T& value, T to) {
        if (value == to) return;
        value = to;
        changed();
    }
    void changed();

    float m_alpha = 1;
    bool m_interactable = true, m_blocksRaycasts = true, m_ignoreParentGroups = false;

    DESCRIBE(CanvasGroup, m_alpha, m_interactable, m_blocksRaycasts, m_ignoreParentGroups)
};

} // namespace stage
