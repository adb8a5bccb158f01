// Turns an element to the player's camera.
#pragma once
#include "stage/graphics/camera.h"
#include "stage/scene/scene_object.h"
#include "stage/scene/script.h"

namespace ui {

class VorkoUIBillboard : public stage::Script {
public:
    bool billboard = false;

    void onLateUpdate() override {
        if (!billboard) return;
        if (const auto camera = stage::Camera::main()) object()->setRotation(camera->object()->rotation());
    }
};

} // namespace ui
