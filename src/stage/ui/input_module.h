// Turns fingers and the mouse into events, for the event system on the same object.
#pragma once
#include "stage/ui/pointer_events.h"
#include <array>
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
    virtual void onFingerPass() {}                  // before the first finger
    virtual void onFinger(const PointerData&) {}    // after each one's events, before it is lifted
    virtual void onMouse(const PointerData&) {}     // after the mouse's events, as its left button has it
    virtual void onLeftPress(Hits&) {}              // of the mouse, be it a finger too; only what it leaves hears it
    virtual void onDragBeyondPress(PointerData&) {} // each time that something other than the pressed object is dragged
    // What moves along when something on it is dragged.
    virtual Ref<SceneObject> carrierOf(const SceneObject&) const { return {}; }

private:
    struct Drag {
        Ref<SceneObject> object;
        bool begun = false;
    };
    // One finger or mouse button on its way.
    struct Pointer {
        PointerData data;
        std::vector<Ref<SceneObject>> entered{}; // the hit object and its parents, from below
        Ref<SceneObject> clicked{};
        std::array<Drag, 2> drags{}; // what lies below it, and what moves along
    };

    void processFinger(const Touch& touch);
    void lift(int id, bool clicks);
    void processMouse();
    static void move(Pointer& pointer, Vector2 position, Vector2 delta, Hits hits);
    void enter(Pointer& pointer, const Ref<SceneObject>& object);
    void press(Pointer& pointer);
    bool isDraggedList(const Ref<SceneObject>& object) const;
    void beginDrags(Pointer& pointer, Vector2 from);
    void drag(Pointer& pointer);
    void release(Pointer& pointer);

    EventSystem* m_system = nullptr; // while it is processed
    std::map<int, Pointer> m_pointers;
    bool m_hasMouse = false;
};

} // namespace stage
