/*
 * Keeps the value of a toggle, its graphic and its group in step. Clicks and setters go through
 * change, which applies the rule of the group, and then through write, which stores, shows and
 * tells. A toggle is in the list of its group only between join and leave, so one that is not
 * active neither obeys the group nor is switched off by it.
 */
#include "stage/ui/toggle.h"
#include "stage/device/platform.h"

namespace stage {

// Groups

Ref<Toggle> ToggleGroup::current() const {
    for (const auto& toggle : m_toggles)
        if (toggle && toggle->isOn()) return toggle;
    return {};
}

void ToggleGroup::turnOn(const Ref<Toggle>& toggle) {
    if (toggle && toggle->group().get() == this) toggle->setOn(true);
}

// The value

void Toggle::change(bool on, Tell tell) {
    if (on == m_isOn) return;
    if (m_group && this->on()) {
        if (on) {
            // Works on a copy, since listeners may change the list. The others go off first, so
            // they are heard before this one.
            for (const auto& other : std::vector(m_group->m_toggles))
                if (other && other.get() != this) other->write(false, tell);
        } else if (!m_group->allowSwitchOff()) {
            return; // one of them stays on
        }
    }
    write(on, tell);
}

void Toggle::write(bool on, Tell tell) {
    if (on == m_isOn) return;
    // Stored before anyone is told, so that listeners read the new value.
    m_isOn = on;
    showGraphic(false);
    if (tell == Tell::yes) valueChanged(on);
}

void Toggle::onPointerClick(PointerData& data) {
    if (data.button == PointerButton::left && reacts()) setOn(!m_isOn);
}

// Its group

void Toggle::setGroup(const Ref<ToggleGroup>& group) {
    if (m_group == group) return;
    // Must come before the assignment, as it takes the toggle out of the old group.
    leave();
    m_group = group;
    if (on()) join();
}

void Toggle::join() {
    if (!m_group) return;
    // Whoever joins switched on wins over those already there. It is not yet in the list and so
    // does not switch itself off.
    if (m_isOn)
        for (const auto& other : std::vector(m_group->m_toggles))
            if (other) other->write(false, Tell::yes);
    m_group->m_toggles.push_back(this);
}

void Toggle::leave() {
    if (m_group) std::erase(m_group->m_toggles, Ref<Toggle>(this));
}

void Toggle::onEnable() {
    Selectable::onEnable();
    join();
    showGraphic(true);
}

void Toggle::onDisable() {
    leave();
    Selectable::onDisable();
}

// How it shows

void Toggle::setGraphic(const Ref<Graphic>& graphic) {
    // Gives the old graphic back fully shown, even if the toggle was off.
    if (m_graphic) m_graphic->setShown(1);
    m_graphic = graphic;
    showGraphic(true);
}

void Toggle::showGraphic(bool atOnce) {
    // Otherwise a fade still running would go on writing its own values.
    m_fading.stop();
    if (!m_graphic) return;
    const float alpha = m_isOn ? 1 : 0;
    if (!atOnce && on() && m_toggleTransition == ToggleTransition::fade)
        m_fading = run(fadeTo(alpha));
    else
        m_graphic->setShown(alpha);
}

Routine<> Toggle::fadeTo(float alpha) {
    constexpr float fadeSeconds = 0.1f;
    const float from = m_graphic->shown();
    for (float time = 0; time < fadeSeconds;) {
        co_await nextFrame();
        // The graphic may have gone during the wait.
        if (!m_graphic) co_return;
        time += platform().clock.unscaledDelta;
        m_graphic->setShown(lerp(from, alpha, time / fadeSeconds));
    }
}

} // namespace stage
