// What the player switches on and off, alone or as one choice of several.
#pragma once
#include "stage/ui/selectable.h"

namespace stage {

class Toggle;

// Keeps at most one of its toggles on.
class ToggleGroup : public UiComponent {
public:
    // Whether the player may switch off the last one that is on.
    bool allowSwitchOff() const { return m_allowSwitchOff; }
    void setAllowSwitchOff(bool allow) { m_allowSwitchOff = allow; }

    // Those that are active, in the order in which they joined.
    const std::vector<Ref<Toggle>>& toggles() const { return m_toggles; }
    Ref<Toggle> current() const; // that is on
    void turnOn(const Ref<Toggle>& toggle);

private:
    friend class Toggle;

    std::vector<Ref<Toggle>> m_toggles;
    bool m_allowSwitchOff = false;

    DESCRIBE(ToggleGroup, m_allowSwitchOff)
};

enum class ToggleTransition : std::int32_t { none, fade };

class Toggle : public Selectable, public PointerClickHandler {
public:
    Event<bool> valueChanged;

    bool isOn() const { return m_isOn; }
    // One that is switched on first switches off the others of its group.
    void setOn(bool on) { change(on, Tell::yes); }
    // Nobody hears of it, nor of the others.
    void setSilently(bool on) { change(on, Tell::no); }

    // Shows only while it is on.
    const Ref<Graphic>& graphic() const { return m_graphic; }
    void setGraphic(const Ref<Graphic>& graphic);
    ToggleTransition toggleTransition() const { return m_toggleTransition; }
    void setToggleTransition(ToggleTransition transition) { m_toggleTransition = transition; }
    const Ref<ToggleGroup>& group() const { return m_group; }
    void setGroup(const Ref<ToggleGroup>& group);

    void onPointerClick(PointerData& data) override;
    void onEnable() override;
    void onDisable() override;

private:
    friend class ToggleGroup;
    enum class Tell { no, yes };

    void change(bool on, Tell tell);
    void write(bool on, Tell tell); // whatever the group says
    void join();
    void leave();
    void showGraphic(bool atOnce);
    Routine<> fadeTo(float alpha);

    bool m_isOn = false;
    Ref<Graphic> m_graphic;
    ToggleTransition m_toggleTransition = ToggleTransition::fade;
    Ref<ToggleGroup> m_group;
    Running m_fading;

    DESCRIBE(Toggle, base(Selectable), m_isOn, m_graphic, m_toggleTransition, m_group)
};

} // namespace stage
