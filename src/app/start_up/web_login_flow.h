// A start-up step for clients that sign players in on a web page: waits until somebody has.
#pragma once
#include "app/start_up/flow_control.h"
#include "foundation/event_bus.h"

namespace app {

class WebLoginFlow : public FlowBase {
public:
    using FlowBase::FlowBase;
    ~WebLoginFlow() override;
    void Start() override;

private:
    void OnLoginFlowEnd(foundation::EventUtil::Arguments) {
        if (!IsEnd()) End(); // later logins are none of its business
    }
};

} // namespace app
