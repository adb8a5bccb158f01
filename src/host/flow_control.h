// The steps between the client's first frame and the start of the sandbox.
#pragma once
#include "stage/scene/script.h"

namespace host {

class FlowControl : public stage::Script {
public:
    void onWake() override;
};

} // namespace host
