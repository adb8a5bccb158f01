// The base of scripts that show what is announced on the event bus.
#pragma once
#include "foundation/event_bus.h"
#include "stage/scene/script.h"

namespace app {

class UiViewCtrl : public stage::Script {
public:
    using EventType = foundation::EventUtil::EventType;
    using Arguments = foundation::EventUtil::Arguments;

    void onWake() override;
    void onDestroy() override;

protected:
    virtual void Initialize() {} // once it hears the events
    virtual void Dispose() {}
    virtual std::vector<EventType> ListEvent() const { return {}; } // what it wants to hear
    virtual void OnEvent(EventType /*type*/, Arguments /*arguments*/) {}

private:
    std::vector<std::pair<EventType, foundation::EventUtil::EventCallback>> m_Events;
};

} // namespace app
