// Dresses a joystick and lays it out; the joystick itself tells the engine what the player does with it.
#pragma once
#include "stage/ui/image.h"
#include "ui/sandbox/joystick.h"
#include "ui/sandbox/ui_factory.h"

namespace ui {

class UiJoystick : public UiBase {
public:
    void updateImage() override;
    void setUiMaterial(const stage::Asset<stage::Material>& material) override;

protected:
    void onInit() override;
    void onUpdate() override;
    void onPreIncUpdate() override { m_rectTransformRefresh = false; }
    void onPostIncUpdate() override;
    const PropertyHandlers& handlers() const override;

private:
    void updateJoystickRectTransform();
    void updateJoystickColor();
    void updateControl();

    stage::Ref<VariableJoystick> m_joystick;
    stage::Ref<stage::Image> m_background, m_handle, m_arrow;
    engine::sUiJoystickComponent m_joystickComp;
    bool m_rectTransformRefresh = false;
};

struct cUiJoystickFactory : UiFactory<UiJoystick, engine::kType_cUiJoystickObject> {
    cUiJoystickFactory() : UiFactory("Variable Joystick") {}
};

} // namespace ui
