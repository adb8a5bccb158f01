// What the player can press or select, and how it shows that. Alone, or as the base of the controls.
#pragma once
#include "stage/ui/image.h"
#include "stage/ui/pointer_events.h"
#include <set>

namespace stage {

enum class Transition : std::int32_t { none, tint, spriteSwap, animation }; // without animations, the last does nothing

struct SelectableColors {
    Color normal{1, 1, 1, 1}, highlighted{0.96f, 0.96f, 0.96f, 1}, pressed{0.78f, 0.78f, 0.78f, 1};
    Color selected{0.96f, 0.96f, 0.96f, 1}, disabled{0.78f, 0.78f, 0.78f, 0.5f};
    float multiplier = 1;
    float fadeSeconds = 0.1f;

    DESCRIBE(SelectableColors, normal, highlighted, pressed, selected, disabled, multiplier, fadeSeconds)
};
// None: the image's own.
struct SelectableSprites {
    Asset<Sprite> highlighted, pressed, selected, disabled;

    DESCRIBE(SelectableSprites, highlighted, pressed, selected, disabled)
};

class Selectable : public UiComponent,
                   public PointerDownHandler,
                   public PointerUpHandler,
                   public PointerEnterHandler,
                   public PointerExitHandler,
                   public SelectHandler,
                   public DeselectHandler {
public:
    // Its own switch.
    bool interactable() const { return m_interactable; }
    void setInteractable(bool interactable) { set(m_interactable, interactable); }
    // Whether it reacts: the groups above have a say too.
    bool reacts() const { return on() && m_interactable && m_groupsAllow; }
    bool isPressed() const { return m_finger.has_value(); }
    bool isEntered() const { return !m_over.empty(); } // a pointer is over it
    Event<> stateChanged;                              // also when it is shown again, and free

    Transition transition() const { return m_transition; }
    const Ref<Graphic>& targetGraphic() const { return m_targetGraphic; }
    const SelectableColors& colors() const { return m_colors; }
    const SelectableSprites& sprites() const { return m_sprites; }
    void setTransition(Transition transition);
    void setTargetGraphic(const Ref<Graphic>& graphic);
    void setColors(const SelectableColors& colors) { set(m_colors, colors); }
    void setSprites(const SelectableSprites& sprites) { set(m_sprites, sprites); }

    // Whoever overrides one of these calls it too.
    void onPointerDown(PointerData& data) override;
    void onPointerUp(PointerData& data) override;
    void onPointerEnter(PointerData& data) override;
    void onPointerExit(PointerData& data) override;
    void onSelect(PointerData& data) override;
    void onDeselect(PointerData& data) override;
    void onGroupChanged() override;
    void onEnable() override;
    void onDisable() override;

protected:
    // Whether this pointer may move it: the left one, unless another finger holds it.
    bool obeys(const PointerData& data) const {
        return reacts() && data.button == PointerButton::left && m_finger.value_or(data.id) == data.id;
    }

private:
    enum class State { disabled, pressed, selected, highlighted, normal };
    enum class Fade { no, yes };

    template <class T> void set(T& value, const T& to) {
        value = to;
        show(Fade::no);
    }
    template <class T> void change(T& state, const std::type_identity_t<T>& now);
    State state() const;
    void show(Fade fade);
    void clear(); // leaves the graphic as it is on its own
    Routine<> fadeTo(Color tint);

    bool m_interactable = true;
    Transition m_transition = Transition::tint;
    Ref<Graphic> m_targetGraphic;
    SelectableColors m_colors;
    SelectableSprites m_sprites;

    bool m_groupsAllow = true, m_selected = false;
    std::set<int> m_over;        // the pointers
    std::optional<int> m_finger; // that holds it; others may touch it meanwhile
    Running m_fade;

    DESCRIBE(Selectable, m_interactable, m_transition, m_targetGraphic, m_colors, m_sprites)
};

} // namespace stage
