#include "editor/layout/ui_editor_manager.h"
#include "bindings/host_api/classes.h"
#include "editor/layout/cursor_manager.h"
#include "editor/layout/surface_move_camera.h"
#include "editor/layout/ui_drag_operation.h"
#include "settings/runtime_value.h"
#include "stage/device/platform.h"
#include "stage/scene/of_app.h"
#include "stage/ui/control_factory.h"
#include "stage/ui/graphic_raycaster.h"
#include "ui/sandbox/joystick.h"
#include "ui/sandbox/ui_canvas_impl.h"
#include "ui/sandbox/ui_event_proxy.h"
#include "ui/sandbox/ui_panel.h"
#include "ui/sandbox/ui_runtime.h"

namespace editor {
namespace {

struct Current {
    stage::Ref<UiEditorManager> editor;
};

bool isPressed(stage::Key key) {
    const int state = engine::ssMirelApi::_instance().getSandboxKeyState(int(key));
    return state == 1 || state == 2;
}

// Units are pixels, as nothing scales it.
stage::Ref<stage::Canvas> addCanvas(const char* name, int order) {
    const auto canvas = stage::newObject(name, ui::UiRuntime::Instance()->UiRoot)->add<stage::Canvas>();
    canvas->setSortingOrder(order);
    canvas->object()->add<stage::GraphicRaycaster>();
    return canvas;
}

// Panels and joysticks have pictures that nobody sees in a game.
void veil(const ui::Object& object, bool shown) {
    const auto paint = [&](const ui::Object& picture, float alpha) {
        if (const auto image = picture ? picture->component<stage::Image>() : nullptr)
            image->setColor({1, 1, 1, shown ? alpha : 0});
    };
    if (object->component<ui::UiPanelImpl>()) paint(object, 100 / 255.f);
    if (object->component<ui::VariableJoystick>()) paint(object->find("Image"), 50 / 255.f);
}

} // namespace

stage::Ref<UiEditorManager> UiEditorManager::Instance() { return stage::ofApp<Current>().editor; }

bool UiEditorManager::isOn() { return settings::runtimeValue().isUiEditorMode; }
bool UiEditorManager::handleClickShift() {
    return isPressed(stage::Key::leftShift) || isPressed(stage::Key::rightShift);
}
bool UiEditorManager::handleClickCtrl() {
    return isPressed(stage::Key::leftControl) || isPressed(stage::Key::rightControl);
}
bool UiEditorManager::isOtherUiEditorLogicProcessing() {
    const stage::Input& input = stage::platform().input;
    // A press in the frame in which it ends counts as one after it.
    const bool isOver = input.wentUp(stage::Key::middleButton) && input.wentDown(stage::Key::leftButton);
    return input.held(stage::Key::space) || (input.drags(stage::Key::middleButton) && !isOver);
}

void UiEditorManager::SandboxAwake() {
    const auto runtime = ui::UiRuntime::Instance();
    runtime->DefaultCanvs = addCanvas("DefaultCanvas", ui::UiCanvasImpl::Normal);
    const auto panel = stage::newObject("Panel", addCanvas("IdeCanvas", ui::UiCanvasImpl::Top)->object());
    panel->add<stage::RectTransform>()->stretch();
    panel->component<stage::RectTransform>()->setPivot({});
    runtime->IdeCanvasPanel = panel;

    // From below.
    lines.emplace(*this, panel);
    frame = UiDragOperation::create(*this, panel);
    selection.emplace(*this);
    alignment.emplace(*this);
    band.emplace(*this);
    canvases.emplace(*this);
    camera = runtime->object()->add<SurfaceMoveCamera>();
    cursor = stage::makeImage(panel)->object()->add<CursorManager>();
    cursor->object()->name = "CustomCursor";
    runtime->releasing.add({this, &UiEditorManager::onReleasing});
    if (const auto events = stage::findComponent<ui::UiEventProxy>())
        events->leftPressed.add({this, &UiEditorManager::onLeftPress});
    stage::ofApp<Current>().editor = this;
}

void UiEditorManager::SandboxUpdate() {
    if (isOn() && settings::runtimeValue().isRunning()) setMode(false); // games are played, not edited
    ui::UiRuntime::Instance()->DefaultCanvs->object()->setActive(isOn() &&
                                                                 !settings::runtimeValue().isScreenUiShowMode);
    if (isOn()) {
        canvases->update();
        veilHollowWidgets(true);
        band->update();
        frame->update();
        lines->update();
    }
    selection->update();
}

void UiEditorManager::setMode(bool on) {
    settings::RuntimeValue& modes = settings::runtimeValue();
    if (on) modes.isScreenUiShowMode = false;
    if (std::exchange(modes.isUiEditorMode, on) == on) return;
    modes.isUiDraggingResource = false; // the engine may not say that it ends
    if (on) return cursor->SwitchOn();
    cursor->SwitchOff();
    if (selection->SelectedCount() > 0) {
        selection->ClearAllSelected();
        selection->sendSelectionToSandbox();
    }
    frame->setSelectRectActive(false);
    band->end();
    lines->hideAll();
    canvases->leave();
    camera->ReturnOriginalPosition();
    veilHollowWidgets(false);
}

void UiEditorManager::edit(Widgets children) {
    veilHollowWidgets(false);
    curEditUiObjectChildren = std::move(children);
}

void UiEditorManager::resetView() {
    CurEditUiScale = 1;
    CurEditUiLocalPosition = {};
}

float UiEditorManager::pixelsPerUnit() const {
    return CurEditUiScale * (IsEditingScreenUi ? ui::UiRuntime::Instance()->getScreenScale() : 1);
}

void UiEditorManager::veilHollowWidgets(bool shown) const {
    for (const Widget& widget : curEditUiObjectChildren)
        if (widget) veil(widget->gameObject(), shown);
}

// The next widget of its object may be one that is played with.
void UiEditorManager::onReleasing(ui::UiBase& widget) {
    veil(widget.gameObject(), false);
    ScreenEditorManager::setRectMask(widget, true);
}

} // namespace editor
