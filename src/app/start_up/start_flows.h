// The steps that need no download.
#pragma once
#include "app/start_up/flow_control.h"

namespace app {

// Looks whether there is room. Without it the client goes no further.
class StartFlow : public FlowBase {
public:
    using FlowBase::FlowBase;
    void Start() override;
};

// Takes over the resources that lie beside the installed program.
class LocalResourceFlow : public FlowBase {
public:
    using FlowBase::FlowBase;
    void Start() override;
};

// Starts the sandbox.
class EndFlow : public FlowBase {
public:
    using FlowBase::FlowBase;
    void Start() override;
    bool IsEnd() const override { return true; }
};

} // namespace app
