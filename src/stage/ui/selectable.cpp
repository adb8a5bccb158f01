/*
 * Turns pointer, selection and group events into one state and shows it on the target graphic as a
 * tint or another sprite. The state is not stored but worked out from the fields whenever it is
 * shown. The event handlers hand a field and its new value to change, which shows the result with
 * a fade and then tells the listeners. Setters and enabling show it at once.
 */
#include "stage/ui/selectable.h"
#include "stage/device/platform.h"
#include "stage/ui/canvas_group.h"

namespace stage {

// What it is like

Selectable::State Selectable::state() const {
    // The first that holds wins: what is both pressed and selected shows as pressed.
    if (!m_interactable || !m_groupsAllow) return State::disabled;
    return m_finger ? State::pressed : m_selected ? State::selected : isEntered() ? State::highlighted : State::normal;
}

template <class T> void Selectable::change(T& state, const std::type_identity_t<T>& now) {
    if (state == now) return;
    state = now;
    show(Fade::yes);
    stateChanged();
}

void Selectable::onPointerDown(PointerData& data) {
    if (data.button == PointerButton::left && !m_finger) change(m_finger, data.id);
}
void Selectable::onPointerUp(PointerData& data) {
    // Another finger's release changes nothing, as only the holder's id matches.
    if (m_finger == data.id) change(m_finger, {});
}
void Selectable::onPointerEnter(PointerData& data) {
    // A copy, since change must still find the old set to compare with.
    auto over = m_over;
    over.insert(data.id);
    change(m_over, over);
}
void Selectable::onPointerExit(PointerData& data) {
    auto over = m_over;
    over.erase(data.id);
    change(m_over, over);
}
void Selectable::onSelect(PointerData&) { change(m_selected, true); }
void Selectable::onDeselect(PointerData&) { change(m_selected, false); }
void Selectable::onGroupChanged() { change(m_groupsAllow, CanvasGroup::allowsInteraction(*object())); }

void Selectable::onEnable() {
    m_groupsAllow = CanvasGroup::allowsInteraction(*object());
    show(Fade::no);
    stateChanged();
}

void Selectable::onDisable() {
    // Set directly, so that nobody is told and nothing fades.
    m_selected = false;
    m_over.clear();
    m_finger.reset();
    clear();
}

// How it shows that

void Selectable::setTransition(Transition transition) {
    // Before the new one is set: show touches only what the present transition uses, so an old
    // tint or sprite would stay.
    clear();
    set(m_transition, transition);
}

void Selectable::setTargetGraphic(const Ref<Graphic>& graphic) {
    clear();
    set(m_targetGraphic, graphic);
}

void Selectable::clear() {
    // A fade that ran on would tint the graphic again in the next frame.
    m_fade.stop();
    if (!m_targetGraphic) return;
    m_targetGraphic->setTint(Color::white);
    if (const auto image = m_targetGraphic.as<Image>()) image->showInstead(nullptr);
}

void Selectable::show(Fade fade) {
    if (!on() || !m_targetGraphic) return;
    const State state = this->state();
    if (m_transition == Transition::tint) {
        // In the order of State, whose number is the index.
        const Color* const colors[] = {&m_colors.disabled, &m_colors.pressed, &m_colors.selected, &m_colors.highlighted,
                                       &m_colors.normal};
        const Color tint = *colors[int(state)] * m_colors.multiplier;
        m_fade.stop();
        if (fade == Fade::yes && m_colors.fadeSeconds > 0)
            m_fade = run(fadeTo(tint));
        else
            m_targetGraphic->setTint(tint);
    } else if (m_transition == Transition::spriteSwap) {
        const Asset<Sprite> sprites[] = {m_sprites.disabled, m_sprites.pressed, m_sprites.selected,
                                         m_sprites.highlighted, nullptr};
        if (const auto image = m_targetGraphic.as<Image>()) image->showInstead(sprites[int(state)]);
    }
}

// In real time: menus live on while the game stands still.
Routine<> Selectable::fadeTo(Color tint) {
    // From the present tint, so a fade that cuts off another does not jump.
    const Color from = m_targetGraphic->tint();
    float time = 0;
    while (time < m_colors.fadeSeconds) {
        co_await nextFrame();
        if (!m_targetGraphic) co_return;
        time += platform().clock.unscaledDelta;
        // With 0.1 seconds and frames of 0.04, it is at 0.4, 0.8 and then exactly at the tint.
        m_targetGraphic->setTint(time < m_colors.fadeSeconds ? lerp(from, tint, time / m_colors.fadeSeconds) : tint);
    }
}

} // namespace stage
