// A button that also tells of long presses, double clicks, and of a finger that comes, goes, presses and lets go.
#pragma once
#include "stage/effects/timeline.h"
#include "stage/ui/button.h"

namespace ui {

// In scaled seconds, as the game goes.
struct ButtonExtValues {
    float onLongWaitTime = 1.5f;    // a press that lasts longer is a long one
    bool onLongContinue = false;    // and another one each time that this has passed again
    float onDoubleClickTime = 0.5f; // the longest from one press to the next
    std::string customEventName;    // the sound of a click

    // Carried for those who play them.
    bool needDownAndUpAnim = true;
    stage::Ref<stage::TimelineDirector> showDirector, hideDirector, downDirector, upDirector;

    DESCRIBE(ButtonExtValues, onLongWaitTime, onLongContinue, onDoubleClickTime, customEventName, needDownAndUpAnim,
             showDirector, hideDirector, downDirector, upDirector)
};

class ButtonExt : public stage::Button, public ButtonExtValues {
public:
    // As flags.
    enum class EventType : std::int32_t {
        Click = 1,
        LongPress = 2,
        Down = 4,
        Up = 8,
        Enter = 16,
        Exit = 32,
        DoubleClick = 64
    };
    EventType eventType = EventType::Click; // which of them a scene means to use; all are raised

    // In place of `clicked`.
    stage::Event<> onClick, onLongPress, onDoubleClick, onDown, onUp, onEnter, onExit;

    bool IsDown() const { return _isPointerDown; }
    bool IsEnter() const { return isEntered(); }

    void onPointerClick(stage::PointerData& data) override;
    void onPointerDown(stage::PointerData& data) override;
    void onPointerUp(stage::PointerData& data) override;
    void onPointerEnter(stage::PointerData& data) override;
    void onPointerExit(stage::PointerData& data) override;
    void onDisable() override;

private:
    void Press();
    void Down();
    void Up();
    void PlaySound() const;
    stage::Routine<> TryLongPress();

    stage::Running _longPressCoroutine;
    bool _isPointerDown = false;
    double _lastClickTime = 0; // of the last press; 0 before the first
    double _downTime = 0;      // when the wait for a long press began

    DESCRIBE(ButtonExt, base(stage::Button), base(ButtonExtValues), eventType)
};

} // namespace ui
