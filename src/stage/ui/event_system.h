// Takes the pointers to the objects below them. Only the app steps it.
#pragma once
#include "stage/ui/pointer_events.h"

namespace stage {

class InputModule;

class EventSystem : public Script {
public:
    // The one that was switched on last; there may be none.
    static Ref<EventSystem> current();

    // Once a frame: a second call in the same one does nothing.
    void step();
    std::vector<PointerHit> raycast(Vector2 position) const;

    const Ref<SceneObject>& selected() const { return m_selected; }
    // None clears it. Inside the events that this raises, nothing else can be selected.
    void select(const Ref<SceneObject>& object);
    void select(const Ref<SceneObject>& object, PointerData& data);
    static void deselect(const Ref<SceneObject>& object); // if it is the one

protected:
    void turnedOn() override;
    void turnedOff() override;

private:
    Ref<SceneObject> m_selected;
    bool m_selecting = false;
    std::int64_t m_lastFrame = -1;
};

} // namespace stage
