#include "editor/layout/ui_drag_operation.h"
#include "bindings/host_api/classes.h"
#include "editor/layout/ui_editor_manager.h"
#include "settings/runtime_value.h"
#include "stage/device/platform.h"
#include "stage/scene/app.h"
#include "stage/ui/event_system.h"
#include "stage/ui/image.h"
#include "ui/sandbox/ui_panel.h"
#include "ui/sandbox/ui_runtime.h"

namespace editor {

using enum MouseDragMode;
using stage::Axis;
using stage::Key;
using stage::RectTransform;
using stage::Vector2;

namespace {

constexpr CursorLook moveCursor{"cursor_move", {0.5f, 0.5f}};
constexpr float ALGIN_THRESHOLD = 5;         // pixels a frame: faster steps do not snap
constexpr float RESIZE_ROUND_THRESHOLD = 10; // pixels that are left at least

const stage::Input& input() { return stage::platform().input; }

} // namespace

engine::sUiWidgetComponent UiDragOperation::componentOf(const Widget& widget) {
    return widget && widget->hasBinding() ? widget->bindingObject()._sUiWidgetComponent()
                                          : engine::sUiWidgetComponent();
}

// Each frame

void UiDragOperation::update() {
    for (const auto& step : std::exchange(m_pendingUpdate, {})) stage::guard("a step of the layout editor", step);
    m_mouseDelta = {};
    const bool resource = settings::runtimeValue().isUiDraggingResource;
    const bool held = (input().held(Key::leftButton) || resource) && stage::App::current().focused();
    if (resource) m_moveMode = DragMove;
    if (UiEditorManager::isOtherUiEditorLogicProcessing()) {
        m_leftButtonLastRefreshPos = input().pointer();   // the canvas takes the widgets along
    } else if (held || input().wentUp(Key::leftButton)) { // as far as the hand went
        if (held && (m_cursorInObject || resource) && !m_editor->band->UserIsDragging()) setDragState(true);
        if (m_isDraging) doDragOperation();
    }
    initializeMultiSelect();
    updateAnchors(); // which are on the frame
    if (!held) endDrag();
    object()->component<stage::Image>()->setRaycastTarget(!looksThrough());
}

// With Control the widgets below it are meant.
bool UiDragOperation::looksThrough() const {
    return m_editor->selection->IsMultiSelected() && UiEditorManager::handleClickCtrl();
}

// What a press has selected comes along from there on, though the frame does not lie below the pointer yet.
void UiDragOperation::grab() {
    if (looksThrough() || settings::runtimeValue().isScreenUiShowMode) return;
    m_moveMode = DragMove;
    setDragState(true);
}

void UiDragOperation::endDrag() {
    releaseAnchor();
    if (!m_isDraging) return;
    for (const Widget& widget : Widgets(m_editor->selection->selectGameObjects())) setBindObject(widget, true);
    setDragState(false);
    arm(nullptr);
}

void UiDragOperation::setDragState(bool dragging) {
    if (std::exchange(m_isDraging, dragging) == dragging) return;
    const auto engine = engine::ssMirelApi::_instance();
    if (!dragging) {
        m_editor->lines->hideAlignment();
        return engine.endMirelDrag();
    }
    engine.beginMirelDrag();
    const stage::Rect bounds = boundsOnScreen(m_editor->selection->selectGameObjects());
    m_leftButtonLastRefreshPos = input().pointer();
    m_editor->alignment->keepSnap();
    m_firstShiftClickDir.reset();
    m_middle = bounds.center();
    if (bounds.width > 0 && bounds.height > 0) m_aspectRatio = bounds.width / bounds.height;
}

void UiDragOperation::doDragOperation() {
    const Vector2 pointer = input().pointer();
    Vector2 way = m_mouseDelta = pointer - std::exchange(m_leftButtonLastRefreshPos, pointer);
    const bool keepsWay = UiEditorManager::handleClickShift();
    if (!keepsWay) m_firstShiftClickDir.reset();
    if (way == Vector2()) return;
    if (m_moveMode == DragResize) return doResizeOperation(way);
    if (m_moveMode == DragRotate) return doRotateOperation(way);
    if (m_moveMode != DragMove) return;
    if (keepsWay) {
        if (!m_firstShiftClickDir)
            m_firstShiftClickDir = std::abs(way.x) > std::abs(way.y) ? Axis::horizontal : Axis::vertical;
        (*m_firstShiftClickDir == Axis::horizontal ? way.y : way.x) = 0;
    }
    doMoveOperation(way);
}

// Steps

// On the screen widgets keep to whole units.
void UiDragOperation::doMoveOperation(Vector2 way) {
    m_editor->cursor->SetCursorImage(moveCursor);
    Vector2 units = way;
    if (m_editor->IsEditingScreenUi) {
        const float unit = m_editor->pixelsPerUnit();
        if (!(unit > 0)) return; // too small to be seen
        units = rounded(way / unit);
        way = units * unit;
    }
    m_editor->alignment->undoSnap();
    const Widgets moved = m_editor->selection->movable();
    for (const Widget& widget : moved) moveOnScreen(widget, way);
    finishStep(moved, length(units) < ALGIN_THRESHOLD);
}

// All widgets, and the places between them, grow with the frame.
void UiDragOperation::doResizeOperation(Vector2 way) {
    m_editor->alignment->undoSnap();
    const Widgets resized = m_editor->selection->movable();
    const stage::Rect before = boundsOnScreen(resized);
    Vector2 growth = way * m_side, least{RESIZE_ROUND_THRESHOLD, RESIZE_ROUND_THRESHOLD};
    if (UiEditorManager::handleClickShift()) {
        const float ratio = m_aspectRatio;
        if (growth.x == 0 || (growth.y != 0 && growth.x / growth.y > ratio)) growth.x = growth.y * ratio;
        growth.y = growth.x / ratio;
        (ratio > 1 ? least.x : least.y) *= std::max(ratio, 1 / ratio);
        // That of the drag's begin comes back, whatever became of it before.
        if (before.width > 0 && before.height > 0) growth.x += before.height * ratio - before.width;
    }
    Vector2 corner = before.min(), size = before.size();
    for (const Axis axis : {Axis::horizontal, Axis::vertical}) {
        if (along(growth, axis) == 0 || !(along(size, axis) > 0)) continue; // without a size it does not grow
        const float now = std::max(along(size, axis) + along(growth, axis), along(least, axis));
        if (along(m_side, axis) < 0) along(corner, axis) -= now - along(size, axis); // the other side stays
        along(size, axis) = now;
    }
    for (const Widget& widget : resized) stretchOnScreen(widget, before, {corner.x, corner.y, size.x, size.y});
    finishStep(resized, length(way) < ALGIN_THRESHOLD);
}

// As far as the pointer goes round the pivot, or round the middle of several.
void UiDragOperation::doRotateOperation(Vector2 way) {
    if (!m_canRotate) return;
    const Widget single = m_editor->selection->single();
    const Vector2 middle = single ? pivotOnScreen(rectOf(single)) : m_middle;
    const Vector2 to = m_leftButtonLastRefreshPos - middle, from = to - way;
    const float radians = std::atan2(from.x * to.y - from.y * to.x, dot(from, to));
    if (radians == 0) return;
    const float sine = std::sin(radians), cosine = std::cos(radians);
    const Widgets turning = m_editor->selection->movable();
    for (const Widget& widget : turning) {
        RectTransform& rect = rectOf(widget);
        const Vector2 place = pivotOnScreen(rect), arm = place - middle;
        const float angle = rect.object()->localRotation().euler().z + radians / stage::degree;
        rect.object()->setLocalRotation(stage::Quaternion::euler(0, 0, angle));
        const Vector2 turned{arm.x * cosine - arm.y * sine, arm.x * sine + arm.y * cosine};
        if (!(turned == arm)) moveOnScreen(widget, turned - arm);
    }
    m_editor->lines->hideAlignment();
    for (const Widget& widget : turning) setBindObject(widget, false);
}

void UiDragOperation::finishStep(const Widgets& changed, bool slow) {
    if (m_editor->lines->enableMoveUpdate) m_editor->alignment->updateAlignLines(changed, slow);
    for (const Widget& widget : changed) setBindObject(widget, false);
}

void UiDragOperation::setBindObject(const Widget& widget, bool endDrag) const {
    const auto component = componentOf(widget);
    if (!component) return;
    RectTransform& rect = rectOf(widget);
    const auto number = [](Vector2 v) { return Vector2{std::isnan(v.x) ? 0 : v.x, std::isnan(v.y) ? 0 : v.y}; };
    const Vector2 place = number(rect.anchoredPosition()), size = number(rect.sizeDelta());
    rect.setAnchoredPosition(place);
    rect.setSizeDelta(size);
    component.applyMirelDrag(place.x, place.y, size.x, size.y, rect.object()->localRotation().euler().z, endDrag);
}

// The frame

void UiDragOperation::initializeMultiSelect() {
    const UiSelectManager& selection = *m_editor->selection;
    const bool shown = UiEditorManager::isOn() && !settings::runtimeValue().isScreenUiShowMode &&
                       std::ranges::any_of(selection.selectGameObjects(), isSeen);
    if (shown != object()->activeSelf()) setSelectRectActive(shown);
    const Widget single = shown ? selection.single() : nullptr;
    m_pivotImage->setActive(bool(single));
    if (!shown) return;
    // A selected input field would take the creator's keys.
    const auto events = stage::EventSystem::current();
    if (events && ui::UiRuntime::getControlFromGameObject(events->selected())) events->select(object());
    const stage::Rect bounds = boundsOnScreen(selection.selectGameObjects());
    const auto rect = object()->component<RectTransform>();
    rect->setAnchoredPosition(bounds.min());
    rect->setSizeDelta(bounds.size());
    if (!single) return;
    m_canRotate = !single->gameObject()->component<ui::UiPanelImpl>();
    const Vector2 pivot = pivotOnScreen(rectOf(single));
    m_pivotImage->setPosition({pivot.x, pivot.y, 0});
    m_pivotImage->setLocalRotation(stage::Quaternion::euler(0, 0, single->gameObject()->rotation().euler().z));
}

void UiDragOperation::setSelectRectActive(bool active) {
    object()->setActive(active);
    if (active) return;
    m_pivotImage->setActive(false);
    m_pointerInside = m_cursorInObject = false; // an inactive object hears of no pointer
    m_hoveredAnchor = nullptr;
    releaseAnchor();
    setDragState(false);
    arm(nullptr);
}

// A drag from outside takes the widgets along. A pressed mouse that becomes a finger leaves and enters at once: to the
// frame it has stayed.
void UiDragOperation::onPointerEnter(stage::PointerData&) {
    m_pointerInside = true;
    if (std::exchange(m_cursorInObject, true) || m_isDraging || m_editor->band->UserIsDragging()) return;
    if (!input().held(Key::leftButton) || input().wentDown(Key::leftButton)) return;
    m_moveMode = m_hoveredAnchor ? DragNone : DragMove;
}

void UiDragOperation::onPointerExit(stage::PointerData&) {
    m_pointerInside = false;
    addUpdateDelegate([this] { m_cursorInObject = m_pointerInside; });
}

void UiDragOperation::onPointerDown(stage::PointerData& data) {
    if (data.button == stage::PointerButton::left && !m_isDraging) m_moveMode = DragMove;
}

void UiDragOperation::onPointerUp(stage::PointerData& data) {
    const bool clicked = data.button == stage::PointerButton::left && data.clicks && data.way == Vector2();
    if (clicked) m_editor->selection->cycle();
}

} // namespace editor
