// Cuts what is drawn below an object. Graphics that are not maskable stay whole.
#pragma once
#include "stage/ui/ui_component.h"

namespace stage {

// To the shape of the graphic on the same object: where its picture is not fully transparent.
class Mask : public UiComponent {
public:
    bool showGraphic() const { return m_showGraphic; }
    void setShowGraphic(bool show);

    void enterChildren(CanvasState& state) override;
    bool admits(Vector2 screenPoint, const Camera* camera) const override;

private:
    bool m_showGraphic = true;

    DESCRIBE(Mask, m_showGraphic)
};

// To its rectangle.
class RectMask : public UiComponent {
public:
    void enterChildren(CanvasState& state) override;
    bool admits(Vector2 screenPoint, const Camera* camera) const override;
};

} // namespace stage
