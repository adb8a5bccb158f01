#pragma once
#include "stage/core/maths.h"
#include "stage/scene/script.h"

namespace foundation {

// Turns its object about the vertical axis, 100 degrees a second.
class Rotate : public stage::Script {
public:
    void onStart() override;
    void onUpdate() override;

private:
    stage::Vector3 angle;
};

} // namespace foundation
