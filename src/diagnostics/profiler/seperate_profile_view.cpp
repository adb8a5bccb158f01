/*
 * Lets a tester turn off parts of a frame one by one through toggles. addDebugSwitches builds the
 * column and its initial state; onEnable connects each toggle to the method that carries out its
 * change, and onDisable disconnects them. Logic, rendering, UI updates and UI drawing are turned
 * on again when the view is hidden, which works through those same connections.
 */
#include "diagnostics/profiler/seperate_profile_view.h"
#include "bridge/sandbox_dll.h"
#include "diagnostics/look.h"
#include "diagnostics/monitor/occlusion_buffer.h"
#include "host/sandbox_manager.h"
#include "render_host/cameras/camera_manager.h"
#include "stage/graphics/pipeline_settings.h"
#include "ui/sandbox/ui_event_proxy.h"
#include "ui/sandbox/ui_runtime.h"

namespace diagnostics {

// The one list of what is connected, used for adding as well as removing, so the two can't drift
// apart. enableForward isn't in it, because nothing follows from it.
std::vector<SeperateProfileView::Switch> SeperateProfileView::switches() const {
    using View = SeperateProfileView;
    return {{enableLogic, &View::OnEanbleLogic},         {enableRender, &View::OnEanbleRender},
            {enableUpdateUI, &View::OnEnableUpdateUI},   {enableRenderUI, &View::OnEnableUiRenderUI},
            {showOccBuffer, &View::OnShowOccBufferView}, {enableSOCCulling, &View::OnEnableCulling},
            {enableSRPBatch, &View::OnSwitchSRPBatch}};
}

void SeperateProfileView::onEnable() {
    // addDebugSwitches adds the component first and fills in its toggles afterwards, so they can
    // still be empty here.
    if (!enableLogic) return; // it is being made
    for (const auto& [toggle, change] : switches()) toggle->valueChanged.add({this, change});
    // Takes over the setting in force, which may have changed while the view was hidden. If this
    // calls the handler, it writes the same value back.
    enableSRPBatch->setOn(stage::PipelineSettings::inForce().srpBatcher);
}

void SeperateProfileView::onDisable() {
    if (!enableLogic) return;
    // Must come before the handlers are removed, since it is they who turn the parts on again.
    for (const auto& toggle : {enableRender, enableLogic, enableRenderUI, enableUpdateUI}) toggle->setOn(true);
    for (const auto& [toggle, change] : switches()) toggle->valueChanged.remove({this, change});
}

// Without the engine's frames, the UI goes on with those of the app.
void SeperateProfileView::OnEanbleLogic(bool on) {
    if (const auto host = host::SandboxManager::instance()) host->enableSandboxUpdate = on;
    if (const auto events = stage::findComponent<ui::UiEventSystem>()) events->forceUpdate = !on;
}

void SeperateProfileView::OnEanbleRender(bool on) {
    auto& cameras = render_host::CameraManager::Instance();
    // Comes before m_hidden is replaced, or the camera hidden earlier would be lost. If A was
    // hidden and the game has moved on to B, turning rendering on activates A again, and
    // EnableRender then applies to B.
    if (m_hidden) m_hidden->object()->setActive(true); // the game may look through another one by now
    m_hidden = on ? nullptr : cameras.CurrentMainCamera;
    if (cameras.CurrentMainCamera) cameras.EnableRender(on); // else its game has ended
}
void SeperateProfileView::OnEnableUpdateUI(bool on) {
    // Without a UI runtime there is nothing to switch, and the call is ignored.
    if (const auto runtime = ui::UiRuntime::Instance()) runtime->m_enabledUpdateUI = on;
}
void SeperateProfileView::OnEnableUiRenderUI(bool on) {
    if (const auto runtime = ui::UiRuntime::Instance()) runtime->SetEnabledRenderUI(on);
}
void SeperateProfileView::OnEnableCulling(bool on) { engine::SandboxDLL::enableCulling(on); }
void SeperateProfileView::OnSwitchSRPBatch(bool on) { stage::PipelineSettings::inForce().srpBatcher = on; }

void addDebugSwitches(const stage::Ref<stage::SceneObject>& column) {
    const auto view = column->add<SeperateProfileView>();
    // Makes a row of two toggles and stores each in the view's field that the member pointer
    // names.
    const auto pair = [&](SeperateProfileView::Toggle SeperateProfileView::* left, const char* leftLabel,
                          SeperateProfileView::Toggle SeperateProfileView::* right, const char* rightLabel) {
        const auto row = look::row("Switches", column);
        // Each toggle starts on, except showOccBuffer, whose picture is hidden below.
        for (const auto& [toggle, label] : {std::pair(left, leftLabel), {right, rightLabel}}) {
            *view.*toggle = look::toggle(label, row, label);
            (*view.*toggle)->setOn(toggle != &SeperateProfileView::showOccBuffer);
        }
    };
    using View = SeperateProfileView;
    pair(&View::enableLogic, "Logic", &View::enableRender, "Rendering");
    pair(&View::enableUpdateUI, "UI updates", &View::enableRenderUI, "UI");
    pair(&View::enableSOCCulling, "Culling", &View::showOccBuffer, "Occlusion");
    pair(&View::enableForward, "Forward", &View::enableSRPBatch, "Batches");
    const auto picture = look::part("OccBufferView", column);
    picture->add<OcclusionBuffer>()->image = picture->add<stage::RawImage>();
    look::wish(picture, -1, 160);
    // Hidden to match its toggle, which starts off.
    picture->setActive(false);
    // Needed by OnShowOccBufferView, which uses it unchecked.
    view->occBufferView = picture;
}

} // namespace diagnostics
