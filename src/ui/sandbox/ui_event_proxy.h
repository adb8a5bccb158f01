// Fingers on the sandbox UI, as the engine hears of them: what they hover over, which buttons they press, and where
// they are on widgets that want to know.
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

    // Right after the module's work. What it found counts once.
    void processEvents();
    // The left mouse button goes down; nobody else has heard of it yet.
    stage::Event<const Hits&> leftPressed;

protected:
    void onLeftPress(const Hits& hits) override { leftPressed(hits); }
    void onFingerPass() override { m_cachedTouchRaycastResult.clear(); }
    void onFingerHits(const stage::PointerData& data) override { m_cachedTouchRaycastResult[data.id] = data.hits; }

private:
    // A finger, as if it were a mouse of its own.
    struct Finger {
        stage::Ref<UiBase> lastHoveredControl;
        stage::Vector2 lastMovePosition;
        stage::Ref<UiButton> pressedButton;
    };
    struct Touched {
        stage::Touch touch;
        Hits hits;
    };

    static void processMouseEnterLeave(Finger& finger, const stage::Ref<UiBase>& topmost, stage::Vector2 position);
    static void processMouseUp(Finger& finger, const stage::Ref<UiBase>& hovered);
    static stage::Ref<UiButton> processMouseDown(const Hits& hits);
    static void sendTouchEvents(const std::vector<Touched>& touches);

    std::map<int, Hits> m_cachedTouchRaycastResult; // by finger, like the next
    std::map<int, Finger> m_fingers;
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
