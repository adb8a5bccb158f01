// Moves its camera with the mouse while the middle button is held: for scenes that test something.
#pragma once
#include "stage/core/describe.h"
#include "stage/scene/script.h"

namespace diagnostics {

class SceneCameraControl : public stage::Script {
public:
    float moveSpeed = 0.2f; // units for each pixel

    void onUpdate() override;

    DESCRIBE(SceneCameraControl, moveSpeed)
};

} // namespace diagnostics
