// How much geometry the engine's scene has, and how much of it the edit camera sees.
#pragma once
#include "diagnostics/models.h"
#include "stage/ui/button.h"
#include "stage/ui/text.h"
#include "stage/ui/toggle.h"

namespace diagnostics {

struct Geometry {
    std::uint32_t SceneVertex = 0, SceneTriangle = 0, ScreenVertex = 0, ScreenTriangle = 0;
    int renderers = 0, renderersInView = 0;
};

// Counts while it is enabled, which takes its time.
class RenderModel : public IModel, public Geometry {
public:
    static Geometry CalcVertexTriangle();

    void Update() override;
    void OnDisable() override { ScreenVertex = ScreenTriangle = 0; }
};

class RenderView : public IView<RenderModel> {
public:
    stage::Ref<stage::Text> SceneVertex, SceneTriangle, ScreenVertex, ScreenTriangle;
    stage::Ref<stage::Toggle> CloseUpdateToggle; // on: it counts
    stage::Ref<stage::Button> ShowDeviceButton;

    void onWake() override;
    void onEnable() override { Model->setEnable(CloseUpdateToggle->isOn()); }
    void onDisable() override { Model->setEnable(false); }
    void onUpdate() override;
    void OnToggleCloseUpdateChanged(bool value) { Model->setEnable(value); }
    void OnShowDeviceInfoClicked();

private:
    void RefreshDeviceInfo() const;

    stage::Ref<stage::Text> m_showDeviceButtonLabel;

    DESCRIBE(RenderView, SceneVertex, SceneTriangle, ScreenVertex, ScreenTriangle, CloseUpdateToggle, ShowDeviceButton)
};

} // namespace diagnostics
