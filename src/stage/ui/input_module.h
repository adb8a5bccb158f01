// Turns fingers and the mouse into events, for the event system on the same object.
#pragma once
#include "stage/ui/pointer_events.h"
#include <map>

namespace stage {

class EventSystem;
struct Touch;

class InputModule : public Script {
public:
    // Fingers in the device's order, then the mouse if there was none. A phone has no mouse before one stirs.
    void process(EventSystem& system);

protected:
    using Hits = std::vector<PointerHit>;
    // Hooks
    virtual void onFingerPass() {}                   // before the first finger
    virtual void onFingerHits(const PointerData&) {} // after each one's raycast
    virtual void onMouseHits(const Hits&) {}         // after the mouse's events
    virtual void onLeftPress(const Hits&) {}         // of the mouse, be it a finger too; before it is delivered
    virtual void onDragBeyondPress(PointerData&) {} // each time that something other than the pressed object is dragged

private:
    // One finger or mouse button on its way.
    struct Pointer {
        PointerData data;
        std::vector<Ref<SceneObject>> entered{}; // the hit object and its parents, from below
        Ref<SceneObject> pressed{}, clicked{}, dragged{};
    };

    void processFinger(const Touch& touch);
    void lift(int id, bool clicks);
    void processMouse();
    void move(Pointer& pointer, Vector2 position);
    void enter(Pointer& pointer, const Ref<SceneObject>& object);
    void press(Pointer& pointer);
    void drag(Pointer& pointer);
    void release(Pointer& pointer);

    EventSystem* m_system = nullptr; // while it is processed
    std::map<int, Pointer> m_pointers;
    bool m_hasMouse = false;
};

} // namespace stage
