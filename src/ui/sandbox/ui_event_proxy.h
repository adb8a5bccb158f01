// Fingers on the sandbox UI, as the engine hears of them: what they hover over, which buttons they press, and where
// they are on widgets that want to know. Games are made for fingers; a mouse can be told from them.
#pragma once
#include "foundation/sandbox_behaviour.h"
#include "stage/device/input.h"
#include "stage/ui/event_system.h"
#include "stage/ui/input_module.h"
#include "ui/sandbox/ui_button.h"

namespace ui {

// Also the input module of the app's event system, which finds what lies below each finger.
class UiEventProxy : public stage::InputModule {
public:
    static constexpr std::size_t MAX_TOUCH_COUNT = 10;

    // Else the mouse hovers and presses in their place, with three buttons.
    bool onlyProcessTouchEvents = true;

    // Right after the module's work. What it found counts once.
    void processEvents();
    // The left mouse button goes down; nobody else has heard of it yet, and only what is left of them does.
    stage::Event<Hits&> leftPressed;

    static void printRaycastResult(const Hits& hits); // to the log

protected:
    void onLeftPress(Hits& hits) override { leftPressed(hits); }
    void onFingerPass() override { m_cachedTouchRaycastResult.clear(); }
    void onFinger(const stage::PointerData& data) override;
    void onMouse(const stage::PointerData& data) override;
    stage::Ref<stage::SceneObject> carrierOf(const stage::SceneObject& object) const override;
    void onDragBeyondPress(stage::PointerData&) override { m_mouseButtonData = {}; }

private:
    struct EnterLeaveData {
        stage::Ref<UiBase> lastHoveredControl;
        stage::Vector2 lastMovePosition;
        bool hasPressed = true; // and has neither stopped nor scrolled a list or panel
    };
    // One finger at a time holds a button, which hears of its down and up alone. Each clicks it.
    struct MouseButtonData {
        stage::Ref<UiButton> pressedButton, heldButton;
    };
    // As if it were a mouse of its own.
    struct Finger : EnterLeaveData, MouseButtonData {};
    struct Touched {
        stage::Touch touch;
        Hits hits;
    };

    using ButtonEvent = void (engine::sUiButtonComponent::*)() const;
    struct MouseButton {
        stage::Key key;
        ButtonEvent down, up, click; // what the engine hears
    };
    static const MouseButton mouseButtons[3]; // a finger presses with the first

    void simluteMouseEventsFromTouch(const std::vector<Touched>& touches);
    void processMouseEvents();
    void processMouseEnterLeave(EnterLeaveData& pointer, const stage::Ref<UiBase>& topmost,
                                stage::Vector2 position) const;
    void processMouseDown(MouseButtonData& data, const Hits& hits, const MouseButton& with) const;
    static void processMouseUp(MouseButtonData& data, const EnterLeaveData& pointer, const MouseButton& with,
                               bool clicks);
    static bool ignoreButtonClickEvent(const stage::Ref<UiButton>& button, const EnterLeaveData& pointer);
    static void sendTouchEvents(const std::vector<Touched>& touches);

    std::map<int, Hits> m_cachedTouchRaycastResult; // by finger, like the next
    std::map<int, Finger> m_fingers;
    std::optional<Hits> m_cachedMouseRaycastResult;
    EnterLeaveData m_mouseMoveData;
    std::array<MouseButtonData, 3> m_mouseButtonData;
};

// Steps the app's event system on the engine's frame, where the engine may be called; and on that of the app while the
// engine stands still.
class UiEventSystem : public foundation::SandboxBehaviour {
public:
    bool forceUpdate = false; // on both

    void onUpdate() override;
    void SandboxUpdate() override;

private:
    bool m_stepped = false; // by the engine's last frame
};

// "EventSystem", into the first scene.
void addEventSystem();

} // namespace ui
