// Switches for parts of a frame, to see what each of them takes.
#pragma once
#include "stage/graphics/camera.h"
#include "stage/ui/toggle.h"

namespace diagnostics {

// Gives back what it took as soon as it is hidden.
class SeperateProfileView : public stage::Script {
public:
    using Toggle = stage::Ref<stage::Toggle>;

    Toggle enableRender, enableLogic, enableRenderUI, enableUpdateUI, enableSOCCulling, showOccBuffer, enableSRPBatch;
    Toggle enableForward; // without effect: the stage draws in one way
    stage::Ref<stage::SceneObject> occBufferView;

    void onEnable() override;
    void onDisable() override;

private:
    void OnEanbleLogic(bool on);
    void OnEanbleRender(bool on);
    void OnEnableUpdateUI(bool on);
    void OnEnableUiRenderUI(bool on);
    void OnShowOccBufferView(bool on) { occBufferView->setActive(on); }
    void OnEnableCulling(bool on);
    void OnSwitchSRPBatch(bool on);

    struct Switch {
        Toggle toggle;
        void (SeperateProfileView::*change)(bool on);
    };
    std::vector<Switch> switches() const;

    stage::Ref<stage::Camera> m_hidden;

    DESCRIBE(SeperateProfileView, enableRender, enableLogic, enableRenderUI, enableUpdateUI, enableForward,
             enableSOCCulling, showOccBuffer, enableSRPBatch, occBufferView)
};

// With its toggles, in a column.
void addDebugSwitches(const stage::Ref<stage::SceneObject>& column);

} // namespace diagnostics
